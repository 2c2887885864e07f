/*
 * Keeps a width and a height together as one value to count, divide and compare.
 */
#pragma once

#include <cstdint>

namespace UI::Gx {

/// In pixels.
struct PictureSize {
    uint32_t width = 0, height = 0;

    double CountPixels() const { return double(width) * height; }
    // Drops remainders: 5 / 2 gives 2.
    PictureSize operator/(uint32_t divisor) const { return {width / divisor, height / divisor}; }
    friend bool operator==(const PictureSize&, const PictureSize&) = default;
};

} // namespace UI::Gx
