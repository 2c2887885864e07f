#pragma once

#include "Core/Imaging/Image.h"

#include <cstddef>
#include <vector>

namespace Core::Imaging {

struct PixelSize {
    uint32_t width = 0, height = 0;
    friend bool operator==(const PixelSize&, const PixelSize&) = default;
};

// A target no larger than its source in both directions averages the area under each pixel; any other repeats the
// nearest pixel. The caller allocates the target.

/// Averages colours in linear light and alpha as it is.
void ResizeBgra(const Types::Color* source, PixelSize sourceSize, Types::Color* target, PixelSize targetSize);
/// One to four bytes a pixel, averaged as they are.
void ResizeChannels(const uint8_t* source, PixelSize sourceSize, uint8_t* target, PixelSize targetSize,
                    uint32_t channels);

/// In the middle of a square that is no larger, over black, or over white if nothing could be seen there.
Types::Ref<Image> FitIntoSquare(const Image& image, uint32_t side);

/// The source position under each target position.
std::vector<uint32_t> NearestPositions(uint32_t sourceCount, uint32_t targetCount);

} // namespace Core::Imaging
