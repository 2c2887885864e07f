/*
 * Holds a laser frame behind a lock and converts it to and from a compact binary form. SetPoints
 * replaces the frame, and GetPoints hands out a copy that callers can use without the lock.
 * WriteTo puts the magic number, the count and three settings before a deflated block of points;
 * ReadFrom takes them in the same order and gives null when a check fails.
 */
#include "Communication/Base/LaserImage.h"

#include <algorithm>
#include <cmath>

namespace Communication::Base {

using namespace Core;
using Core::Types::Ref;

namespace {

constexpr uint32_t Magic = 0x3152534C; // "LSR1"
// Packed bytes of one point: two floats and five single bytes, 8 + 5 = 13. In memory padding makes
// it 16, so a point isn't written whole.
constexpr uint32_t PointSize = 13;
constexpr int32_t CompressionLevel = 2;

} // namespace

LaserImage::LaserImage(uint32_t capacity)
    : identifier_(Types::Uuid::Create())
    , capacity_(capacity) {}

Ref<LaserImage> LaserImage::Create(uint32_t capacity) {
    return new LaserImage(std::min(capacity, MaximumPoints));
}

void LaserImage::SetPoints(std::span<const RawVertex> vertices) {
    CriticalSectionGuard guard(lock_);
    points_.clear();
    for (const RawVertex& vertex : vertices.first(std::min<size_t>(vertices.size(), capacity_))) {
        points_.push_back({vertex.x, vertex.y, vertex.red, vertex.green, vertex.blue, 255, 255});
    }
    ++frameCounter_;
}

std::vector<LaserImage::Point> LaserImage::GetPoints() const {
    CriticalSectionGuard guard(lock_);
    return points_;
}

// Locks apart from GetPoints, so a new frame may come between the two calls.
uint32_t LaserImage::GetFrameCounter() const {
    CriticalSectionGuard guard(lock_);
    return frameCounter_;
}

void LaserImage::WriteTo(IO::StreamWriter& writer) const {
    CriticalSectionGuard guard(lock_);
    writer.WriteValue(Magic);
    writer.WriteValue(uint32_t(points_.size()));
    writer.WriteValue(scale);
    writer.WriteValue(pointRate);
    writer.WriteValue(extent);
    Types::Collections::ValBuffer<uint8_t> packed;
    IO::MemoryStreamWriter memory(&packed);
    IO::DeflateStreamWriter deflater(&memory, CompressionLevel);
    for (const Point& point : points_) {
        deflater.WriteValue(point.x);
        deflater.WriteValue(point.y);
        // The five bytes from red to endScale go out in one write, 13 - 8 = 5, so their order in
        // Point is part of the format.
        deflater.Write(&point.red, PointSize - 2 * sizeof(float));
    }
    deflater.Close();
    writer.WriteValue(packed.GetCount());
    writer.Write(packed.GetData(), packed.GetCount());
}

Ref<LaserImage> LaserImage::ReadFrom(IO::StreamReader& reader) {
    if (reader.ReadUInt32() != Magic) return nullptr;
    uint32_t count = reader.ReadUInt32();
    // Refused here because Create would only lower the capacity, while the loop below would still
    // read count points.
    if (count > MaximumPoints) return nullptr;
    Ref<LaserImage> image = Create(count);
    image->scale = reader.ReadValue<float>();
    image->pointRate = reader.ReadUInt32();
    image->extent = reader.ReadValue<float>();
    Types::Collections::ValBuffer<uint8_t> packed;
    if (!std::isfinite(image->scale) || !std::isfinite(image->extent) ||
        !reader.ReadBlock(packed, reader.ReadUInt32())) {
        return nullptr;
    }
    IO::MemoryStreamReader memory(packed.GetData(), packed.GetCount());
    IO::InflateStreamReader inflater(&memory);
    for (uint32_t i = 0; i < count && !inflater.HasError(); ++i) {
        Point point{};
        point.x = inflater.ReadValue<float>();
        point.y = inflater.ReadValue<float>();
        inflater.ReadBytes(&point.red, PointSize - 2 * sizeof(float));
        if (!std::isfinite(point.x) || !std::isfinite(point.y)) return nullptr;
        // Bypasses SetPoints to keep the stored brightness, so the frame counter of an image just
        // read is 0.
        image->points_.push_back(point);
    }
    // One byte beyond count points means that header and block disagree, which is refused like a
    // block that ends early.
    uint8_t rest;
    return inflater.HasError() || inflater.Read(&rest, 1) ? nullptr : image;
}

} // namespace Communication::Base
