/*
 * Puts an ICC profile together in memory: a header, a table of tags and the tags' data. The small
 * functions turn numbers and texts into the profile's encodings. MakeSrgbProfile builds the tags
 * first, because the table needs their sizes, and the header last, because it begins with the size
 * of the whole.
 */
#include "Core/Imaging/SrgbProfile.h"

#include <cmath>
#include <cstdint>
#include <initializer_list>
#include <string_view>

namespace Core::Imaging {

namespace {

/// Big-endian, like everything in a profile.
std::string Number(uint32_t value) {
    return {char(value >> 24), char(value >> 16), char(value >> 8), char(value)};
}

/// With 16 bits behind the point.
std::string Fractions(std::initializer_list<double> values) {
    // 2.4 becomes 157286. Negative values pass through int32_t to keep their two's complement
    // bits.
    std::string result;
    for (double value : values) result += Number(uint32_t(int32_t(std::lround(value * 65536))));
    return result;
}

std::string Xyz(double x, double y, double z) {
    return "XYZ " + Number(0) + Fractions({x, y, z});
}

/// One text, in American English.
std::string Text(std::string_view text) {
    // The text begins at byte 28, after seven fields of four bytes. Each character takes two
    // bytes, the first of them zero, so only ASCII may be passed.
    std::string result =
        "mluc" + Number(0) + Number(1) + Number(12) + "enUS" + Number(uint32_t(text.size() * 2)) + Number(28);
    for (char character : text) result += {'\0', character};
    return result;
}

} // namespace

std::string MakeSrgbProfile() {
    // The colours are those of sRGB after adaptation from its own white to D50, which profiles refer to.
    const std::string curve =
        "para" + Number(0) + Number(3 << 16) + Fractions({2.4, 1 / 1.055, 0.055 / 1.055, 1 / 12.92, 0.04045});
    const struct {
        const char* signature;
        std::string data;
    } tags[] = {
        {"desc", Text("sRGB")},
        {"cprt", Text("No copyright")},
        {"wtpt", Xyz(0.9642, 1, 0.8249)},
        {"chad", "sf32" + Number(0) +
                     Fractions({1.04788, 0.02292, -0.05022, 0.02959, 0.99048, -0.01707, -0.00925, 0.01508, 0.75168})},
        {"rXYZ", Xyz(0.43607, 0.22249, 0.01392)},
        {"gXYZ", Xyz(0.38515, 0.71687, 0.09708)},
        {"bXYZ", Xyz(0.14307, 0.06061, 0.71410)},
        {"rTRC", curve},
        {"gTRC", curve},
        {"bTRC", curve},
    };

    constexpr uint32_t headerSize = 128;
    // With ten tags the data begins at 128 + 4 + 120 = 252.
    uint32_t offset = uint32_t(headerSize + 4 + 12 * std::size(tags));
    std::string table = Number(uint32_t(std::size(tags)));
    std::string data;
    for (const auto& [signature, tag] : tags) {
        table += signature + Number(offset + uint32_t(data.size())) + Number(uint32_t(tag.size()));
        data += tag;
        // Tags begin at multiples of four, while the table has their size without the filling. A
        // text with an odd number of characters needs two bytes of it.
        data.resize((data.size() + 3) / 4 * 4);
    }

    std::string header = Number(offset + uint32_t(data.size())) + Number(0) + Number(0x04300000) + "mntrRGB XYZ " +
                         std::string("\x07\xE6\0\1\0\1\0\0\0\0\0\0", 12) + "acsp" + std::string(28, '\0') +
                         Fractions({0.9642, 1, 0.8249});
    // The fields above take 80 bytes; the other 48 become zeros.
    header.resize(headerSize);
    return header + table + data;
}

} // namespace Core::Imaging
