/*
 * Turns an ILDA file into lists of points, with a frame for each section of the first projector
 * that has any. Load goes from header to header: each tells the format and number of the records
 * behind it, which either change the palette or become points through GetPoint. The palette lasts
 * from one section to the next, so indexed frames take the colours set before them, and the order
 * in the file matters.
 */
#include "Interoperability/ILDA/ILDAFile.h"

#include "Core/IO/File.h"
#include "Core/IO/StreamReader.h"

namespace Interoperability::ILDA {

using namespace Core;
using Types::Ref;

namespace {

struct Rgb {
    uint8_t red = 0, green = 0, blue = 0;
};

/// The format's own colours, for files without a palette.
constexpr uint32_t DefaultColors[64] = {
    0xFF0000, 0xFF1000, 0xFF2000, 0xFF3000, 0xFF4000, 0xFF5000, 0xFF6000, 0xFF7000, // red
    0xFF8000, 0xFF9000, 0xFFA000, 0xFFB000, 0xFFC000, 0xFFD000, 0xFFE000, 0xFFF000, //
    0xFFFF00, 0xE0FF00, 0xC0FF00, 0xA0FF00, 0x80FF00, 0x60FF00, 0x40FF00, 0x20FF00, // yellow
    0x00FF00, 0x00FF24, 0x00FF49, 0x00FF6D, 0x00FF92, 0x00FFB6, 0x00FFDB, 0x00FFFF, // green to cyan
    0x00E3FF, 0x00C6FF, 0x00AAFF, 0x008EFF, 0x0071FF, 0x0055FF, 0x0038FF, 0x001CFF, //
    0x0000FF, 0x2000FF, 0x4000FF, 0x6000FF, 0x8000FF, 0xA000FF, 0xC000FF, 0xE000FF, // blue
    0xFF00FF, 0xFF20FF, 0xFF40FF, 0xFF60FF, 0xFF80FF, 0xFFA0FF, 0xFFC0FF, 0xFFE0FF, // magenta
    0xFFFFFF, 0xFFE0E0, 0xFFC0C0, 0xFFA0A0, 0xFF8080, 0xFF6060, 0xFF4040, 0xFF2020, // white
};

// Numbers are big-endian. A section is a header, then records of one of these formats.
constexpr uint32_t HeaderSize = 32;
enum Formats : uint8_t { Indexed3D = 0, Indexed2D = 1, Palette = 2, TrueColor3D = 4, TrueColor2D = 5 };

/// 0 for a format that doesn't exist.
uint32_t GetRecordSize(uint8_t format) {
    // In a point, x and y take two bytes each and z another two, then come the status and either
    // an index or three colours: Indexed3D has 6 + 1 + 1 = 8.
    static constexpr uint32_t Sizes[] = {8, 6, 3, 0, 10, 8};
    return format < std::size(Sizes) ? Sizes[format] : 0;
}

float GetCoordinate(const uint8_t* bytes) {
    // The cast brings back the sign: bytes 80 00 are -32768 and give 0, 7F FF are 32767 and give
    // 1.
    auto value = int16_t(bytes[0] << 8 | bytes[1]);
    return (float(value) + 32768) / 65535;
}

ILDAFile::Point GetPoint(uint8_t format, const uint8_t* record, const Rgb (&palette)[256]) {
    constexpr uint8_t blanked = 0x40;
    ILDAFile::Point point{GetCoordinate(record), GetCoordinate(record + 2), 0, 0, 0};
    const uint8_t* status = record + (format == Indexed3D || format == TrueColor3D ? 6 : 4);
    if (*status & blanked) return point;
    bool isIndexed = format == Indexed3D || format == Indexed2D;
    Rgb color = isIndexed ? palette[status[1]] : Rgb{status[3], status[2], status[1]};
    point.red = color.red, point.green = color.green, point.blue = color.blue;
    return point;
}

} // namespace

Ref<ILDAFile> ILDAFile::Load(const Types::String& path) {
    IO::File file(path);
    if (!file.OpenRead()) return nullptr;
    IO::FileStreamReader reader(&file);

    Rgb palette[256];
    // Entries from 64 on stay black until a palette section sets them.
    std::ranges::transform(DefaultColors, palette, [](uint32_t color) {
        return Rgb{uint8_t(color >> 16), uint8_t(color >> 8), uint8_t(color)};
    });
    Ref<ILDAFile> result = new ILDAFile;
    std::vector<uint8_t> records;
    bool hasEnded = false;
    while (reader.GetRemaining()) {
        uint8_t header[HeaderSize] = {};
        uint32_t headerSize = reader.Read(header, HeaderSize);
        // Some programs leave bytes behind the last section.
        if (std::memcmp(header, "ILDA", 4) != 0) return hasEnded ? result : nullptr;
        if (headerSize < HeaderSize) break;
        uint8_t format = header[7], projector = header[30];
        uint32_t count = header[24] << 8 | header[25];
        uint32_t recordSize = GetRecordSize(format);
        // An empty section marks the end whatever its format, so this comes before the format is
        // checked.
        hasEnded = count == 0;
        if (hasEnded) continue;
        if (!recordSize || (format == Palette && count > std::size(palette))) return nullptr;

        // Sections for other projectors are read as well, since that takes the reader to the next
        // header.
        records.resize(count * recordSize);
        // Only whole records count when the file is cut short: 25 bytes of 8-byte records give 3.
        count = reader.Read(records.data(), uint32_t(records.size())) / recordSize;
        if (format == Palette) {
            // A short palette leaves the entries beyond it as they were.
            for (uint32_t i = 0; i < count; ++i) {
                palette[i] = {records[3 * i], records[3 * i + 1], records[3 * i + 2]};
            }
        } else if (projector == 0 && count) {
            Frame& frame = result->frames_.emplace_back();
            frame.reserve(count);
            for (uint32_t i = 0; i < count; ++i) {
                frame.push_back(GetPoint(format, &records[i * recordSize], palette));
            }
        }
    }
    return result;
}

} // namespace Interoperability::ILDA
