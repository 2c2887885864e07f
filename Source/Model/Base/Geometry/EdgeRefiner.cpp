#include "Model/Base/Geometry/EdgeRefiner.h"

#include <bit>

namespace Model::Base {

using Core::Types::Degree;
using Core::Types::Pi;
using Core::Types::Composite::Vector3f;

namespace {

constexpr uint32_t None = 0xFFFFFFFF;

/// Items numbered in the order of their addition and found by a hash.
template<class T>
class HashedItems {
  public:
    explicit HashedItems(uint32_t expectedCount)
        : buckets_(std::bit_ceil(size_t(expectedCount) + 1), None) {}

    template<class F>
    uint32_t Find(uint64_t hash, F&& matches) const {
        uint32_t index = buckets_[GetBucket(hash)];
        while (index != None && !matches(items_[index].value)) index = items_[index].next;
        return index;
    }
    uint32_t Add(uint64_t hash, const T& value) {
        uint32_t& bucket = buckets_[GetBucket(hash)];
        items_.push_back({value, bucket});
        return bucket = uint32_t(items_.size() - 1);
    }
    T& operator[](uint32_t index) { return items_[index].value; }
    uint32_t GetCount() const { return uint32_t(items_.size()); }

  private:
    struct Item {
        T value;
        uint32_t next;
    };
    size_t GetBucket(uint64_t hash) const { return hash & (buckets_.size() - 1); }

    std::vector<uint32_t> buckets_;
    std::vector<Item> items_;
};

uint64_t Mix(uint64_t value) {
    value = (value ^ value >> 32) * 0xD6E8FEB86659FD93;
    return value ^ value >> 32;
}

/// Gives equal corners one number. Corners closer than the tolerance are equal: models come with coordinates that were
/// rounded here and there.
class Welder {
  public:
    explicit Welder(uint32_t cornerCount)
        : corners_(cornerCount) {}

    uint32_t GetNumber(const Vector3f& corner) {
        // Space is divided into cells. An equal corner lies in the same one, or across a border that is near.
        const float coordinates[] = {corner.x, corner.y, corner.z};
        double cell[3], neighbour[3];
        uint32_t nearBorders = 0;
        for (int i = 0; i < 3; ++i) {
            double position = coordinates[i] / CellSize;
            cell[i] = std::floor(position);
            double offset = position - cell[i];
            neighbour[i] = offset < 0.5 ? cell[i] - 1 : cell[i] + 1;
            if (std::min(offset, 1 - offset) * CellSize <= Tolerance) nearBorders |= 1u << i;
        }
        auto getHash = [&](uint32_t crossedBorders) {
            uint64_t hash = 0;
            for (int i = 0; i < 3; ++i) {
                double index = (crossedBorders >> i & 1 ? neighbour : cell)[i] + 0.0; // there is a -0
                hash = Mix(hash ^ std::bit_cast<uint64_t>(index));
            }
            return hash;
        };
        auto isEqual = [&](const Vector3f& other) { return Vector3f::Compare(corner, other, Tolerance) == 0; };
        for (uint32_t crossedBorders = 0; crossedBorders < 8; ++crossedBorders) {
            if (crossedBorders & ~nearBorders) continue;
            if (uint32_t number = corners_.Find(getHash(crossedBorders), isEqual); number != None) return number;
        }
        return corners_.Add(getHash(0), corner);
    }

  private:
    static constexpr float Tolerance = 0.001f;
    // Corners that differ are few in one cell, and few corners are near a border.
    static constexpr double CellSize = 0.008;

    HashedItems<Vector3f> corners_;
};

struct Edge {
    uint32_t from, to;
    uint32_t polygonCount = 0;
    uint32_t polygons[2] = {};
    bool isVisible = false;
};

struct Polygon {
    uint32_t edges[3] = {None, None, None};
    Vector3f normal;
};

uint32_t GetOctant(const Vector3f& direction) {
    return (direction.x >= 0 ? 1 : 0) + (direction.y >= 0 ? 2 : 0) + (direction.z >= 0 ? 4 : 0);
}

/// Whether two faces meet in a line worth drawing, whichever of their sides they show.
bool IsCrease(const Vector3f& a, const Vector3f& b, float threshold) {
    constexpr float flat = 0.005f;
    float angle = Vector3f::AngleBetween(a, b);
    float bend = std::min(angle, std::abs(Pi - angle));
    if (bend > threshold) return true;
    // A round body would show no line at all, so it gets one where it turns into another octant.
    return bend > flat && GetOctant(a) != GetOctant(angle < Pi / 2 ? b : -b);
}

} // namespace

void EdgeRefiner::Refine(BodyModel& model, float angle, bool keep) {
    const float threshold = angle * Degree;
    const uint32_t cornerCount = model.GetPolygonCount() * 3;
    Welder welder(cornerCount);
    HashedItems<Edge> edges(cornerCount);
    std::vector<Polygon> polygons(model.GetPolygonCount());
    for (uint32_t i = 0; i < polygons.size(); ++i) {
        const Vector3f* corners = &model.Positions[3 * i];
        const Vector3f &a = corners[0], &b = corners[1], &c = corners[2];
        if (a == b || b == c || c == a || !a.IsFinite() || !b.IsFinite() || !c.IsFinite()) continue;
        polygons[i].normal = Cross(b - a, c - a).Normalized();
        uint32_t numbers[3];
        for (int k = 0; k < 3; ++k) numbers[k] = welder.GetNumber(corners[k]);
        for (int k = 0; k < 3; ++k) {
            auto [from, to] = std::minmax(numbers[k], numbers[(k + 1) % 3]);
            uint64_t hash = Mix(uint64_t(from) << 32 | to);
            uint32_t index = edges.Find(hash, [&](const Edge& edge) { return edge.from == from && edge.to == to; });
            if (index == None) index = edges.Add(hash, {from, to});
            Edge& edge = edges[index];
            if (edge.polygonCount < 2) edge.polygons[edge.polygonCount] = i;
            ++edge.polygonCount;
            polygons[i].edges[k] = index;
        }
    }

    for (uint32_t i = 0; i < edges.GetCount(); ++i) {
        Edge& edge = edges[i];
        edge.isVisible = edge.polygonCount != 2 ||
                         IsCrease(polygons[edge.polygons[0]].normal, polygons[edge.polygons[1]].normal, threshold);
    }

    // The first triangle that may draw an edge does, the others don't.
    model.EdgeFlags.Resize(cornerCount);
    for (uint32_t corner = 0; corner < cornerCount; ++corner) {
        uint32_t index = polygons[corner / 3].edges[corner % 3];
        bool draws = index != None && edges[index].isVisible && (!keep || model.EdgeFlags[corner]);
        model.EdgeFlags[corner] = draws;
        if (draws) edges[index].isVisible = false;
    }
}

} // namespace Model::Base
