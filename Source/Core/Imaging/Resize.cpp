/*
 * Scales pixel buffers and fits pictures into squares. ResizeBgra and ResizeChannels choose a
 * format, whose Decode turns bytes into floats and whose Encode turns them back, and Resize picks
 * averaging or repeating by the sizes. Averaging works from footprints, calculated apart for
 * columns and rows; repeating copies whole pixels and never converts them. FitIntoSquare lays the
 * picture on its ground first and then goes through ResizeBgra. Rows follow each other without
 * gaps in source and target.
 */
#include "Core/Imaging/Resize.h"

#include <array>
#include <cmath>
#include <cstring>

namespace Core::Imaging {

namespace {

/// The channels of one pixel, calculated with at once.
using Lanes = float __attribute__((vector_size(16)));

/// The source positions that a target position covers. The weights of all of them add up to 1.
struct Footprint {
    uint32_t first, last;
    float firstWeight, innerWeight, lastWeight;

    // The first position is tested first: where first and last are the same, firstWeight already
    // holds the whole weight and lastWeight must not be used.
    float GetWeight(uint32_t position) const {
        return position == first ? firstWeight : position == last ? lastWeight : innerWeight;
    }
};

std::vector<Footprint> GetFootprints(uint32_t sourceCount, uint32_t targetCount) {
    std::vector<Footprint> footprints(targetCount);
    uint64_t start = 0; // in parts of which a source position has targetCount and a target position sourceCount
    for (Footprint& footprint : footprints) {
        uint64_t end = start + sourceCount;
        footprint.first = uint32_t(start / targetCount);
        // The end is exclusive. Without the subtraction the last footprint would reach position
        // sourceCount, one past the source.
        footprint.last = uint32_t((end - 1) / targetCount);
        // With equal counts the footprint ends within its first position, and the weight becomes
        // 1.
        uint64_t firstEnd = std::min(end, (uint64_t(footprint.first) + 1) * targetCount);
        footprint.firstWeight = float(firstEnd - start) / float(sourceCount);
        footprint.innerWeight = float(targetCount) / float(sourceCount);
        footprint.lastWeight = float(end - uint64_t(footprint.last) * targetCount) / float(sourceCount);
        start = end;
    }
    return footprints;
}

/// A format has Size bytes a pixel, and turns them into lanes and back.
template<class Format>
void AverageAreas(const Format& format, const uint8_t* source, PixelSize sourceSize, uint8_t* target,
                  PixelSize targetSize) {
    const std::vector<Footprint> columns = GetFootprints(sourceSize.width, targetSize.width);
    const std::vector<Footprint> rows = GetFootprints(sourceSize.height, targetSize.height);
    // One sum for each target column, filled from all source rows under the current target row and
    // then written at once. A source row on the border of two target rows is read for both, with a
    // different weight.
    std::vector<Lanes> sums(targetSize.width);
    for (const Footprint& row : rows) {
        std::fill(sums.begin(), sums.end(), Lanes{});
        for (uint32_t y = row.first; y <= row.last; ++y) {
            const float rowWeight = row.GetWeight(y);
            const uint8_t* line = source + size_t(y) * sourceSize.width * Format::Size;
            Lanes* sum = sums.data();
            for (const Footprint& column : columns) {
                const uint8_t* pixel = line + size_t(column.first) * Format::Size;
                const uint8_t* last = line + size_t(column.last) * Format::Size;
                Lanes value = format.Decode(pixel) * column.firstWeight;
                // A footprint of one column is complete with its first weight; the loop below
                // would run past `last`.
                if (pixel != last) {
                    Lanes inner{};
                    for (pixel += Format::Size; pixel != last; pixel += Format::Size) inner += format.Decode(pixel);
                    value += inner * column.innerWeight + format.Decode(last) * column.lastWeight;
                }
                *sum++ += value * rowWeight;
            }
        }
        for (const Lanes& sum : sums) {
            format.Encode(sum, target);
            target += Format::Size;
        }
    }
}

template<uint32_t Channels>
struct PlainFormat {
    static constexpr uint32_t Size = Channels;

    Lanes Decode(const uint8_t* pixel) const {
        Lanes lanes{};
        for (uint32_t i = 0; i < Channels; ++i) lanes[i] = pixel[i];
        return lanes;
    }
    // Adding a half before the cut rounds to the nearest byte: 127.5 gives 128. A sum slightly
    // above 255 still gives 255.
    void Encode(Lanes lanes, uint8_t* pixel) const {
        for (uint32_t i = 0; i < Channels; ++i) pixel[i] = uint8_t(lanes[i] + 0.5f);
    }
};

/// Blue, green and red by the sRGB curve, alpha as it is.
class SrgbFormat {
  public:
    static constexpr uint32_t Size = 4;

    SrgbFormat() {
        auto decode = [](double value) {
            return float(value <= 0.04045 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4));
        };
        for (int i = 0; i < 256; ++i) {
            linear_[i] = decode(i / 255.0);
            // The border lies halfway between two bytes, measured on the curve. The last one is 2,
            // which no average reaches, so that the searches stop at 255.
            nextByte_[i] = i < 255 ? decode((i + 0.5) / 255) : 2;
        }
        uint8_t byte = 0;
        // Both the steps and the borders rise, so one pass with a byte that never goes back fills
        // the table.
        for (uint32_t i = 0; i < lowestByte_.size(); ++i) {
            while (float(i) / Steps >= nextByte_[byte]) ++byte;
            lowestByte_[i] = byte;
        }
    }

    Lanes Decode(const uint8_t* pixel) const {
        return Lanes{linear_[pixel[0]], linear_[pixel[1]], linear_[pixel[2]], float(pixel[3])};
    }
    void Encode(Lanes lanes, uint8_t* pixel) const {
        for (int i = 0; i < 3; ++i) {
            // The table gives the byte for the lower end of the step, and the loop moves on if a
            // border lies between there and the value. The average of black and white is 0.5, step
            // 2048, and gives 188, not 128.
            uint8_t byte = lowestByte_[uint32_t(lanes[i] * Steps)];
            while (lanes[i] >= nextByte_[byte]) ++byte;
            pixel[i] = byte;
        }
        pixel[3] = uint8_t(lanes[3] + 0.5f);
    }

  private:
    // A step, about 0.00024, is narrower than the smallest distance between two borders, 1 / 255 /
    // 12.92 or about 0.0003. So at most one border falls into a step.
    static constexpr uint32_t Steps = 4096;
    float linear_[256];
    float nextByte_[256];                       // the linear value from which the next byte is nearer
    std::array<uint8_t, Steps + 2> lowestByte_; // by the linear value; rounding may pass 1 a little
};

template<uint32_t Size>
void RepeatNearest(const uint8_t* source, PixelSize sourceSize, uint8_t* target, PixelSize targetSize) {
    const std::vector<uint32_t> columns = NearestPositions(sourceSize.width, targetSize.width);
    for (uint32_t y : NearestPositions(sourceSize.height, targetSize.height)) {
        const uint8_t* line = source + size_t(y) * sourceSize.width * Size;
        for (uint32_t x : columns) {
            std::memcpy(target, line + size_t(x) * Size, Size);
            target += Size;
        }
    }
}

template<class Format>
void Resize(const Format& format, const uint8_t* source, PixelSize sourceSize, uint8_t* target, PixelSize targetSize) {
    // An empty source has no pixel to repeat, and its footprints would have no valid end. The
    // target stays as it was.
    if (!sourceSize.width || !sourceSize.height || !targetSize.width || !targetSize.height) return;
    if (targetSize.width <= sourceSize.width && targetSize.height <= sourceSize.height) {
        AverageAreas(format, source, sourceSize, target, targetSize);
    } else {
        RepeatNearest<Format::Size>(source, sourceSize, target, targetSize);
    }
}

} // namespace

void ResizeBgra(const Types::Color* source, PixelSize sourceSize, Types::Color* target, PixelSize targetSize) {
    // The tables are filled at the first call and only read afterwards.
    static const SrgbFormat format;
    Resize(format, reinterpret_cast<const uint8_t*>(source), sourceSize, reinterpret_cast<uint8_t*>(target),
           targetSize);
}

void ResizeChannels(const uint8_t* source, PixelSize sourceSize, uint8_t* target, PixelSize targetSize,
                    uint32_t channels) {
    // The count becomes a template argument here, so that the inner loops have a fixed pixel size.
    // Any other count leaves the target untouched.
    switch (channels) {
    case 1:
        Resize(PlainFormat<1>(), source, sourceSize, target, targetSize);
        break;
    case 2:
        Resize(PlainFormat<2>(), source, sourceSize, target, targetSize);
        break;
    case 3:
        Resize(PlainFormat<3>(), source, sourceSize, target, targetSize);
        break;
    case 4:
        Resize(PlainFormat<4>(), source, sourceSize, target, targetSize);
        break;
    }
}

Types::Ref<Image> FitIntoSquare(const Image& image, uint32_t side) {
    const PixelSize size{image.GetWidth(), image.GetHeight()};
    const uint32_t longer = std::max(size.width, size.height);
    side = std::min(side, longer);
    // At least one pixel stays of a very long picture: 1000 by 10 with a side of 50 gives 50 by 1,
    // where the division alone gives 0.
    auto scale = [=](uint32_t length) { return std::max(uint32_t(uint64_t(length) * side / longer), 1u); };
    const PixelSize target{scale(size.width), scale(size.height)};
    Types::Ref<Image> square = Image::CreateWithNewId(side, side, false);
    if (!square) return nullptr;
    std::vector<Types::Color> seen(image.GetPixels().begin(), image.GetPixels().end());
    // Seen on black means that the strongest channel times alpha is above 32 of 255. An opaque
    // grey of 32 doesn't count, one of 33 does, and a single such pixel decides for black.
    auto isSeen = [](Types::Color c) { return c.alpha * std::max({c.red, c.green, c.blue}) > 255 * 32; };
    const auto ground = uint8_t(std::ranges::any_of(seen, isSeen) ? 0 : 255);
    std::ranges::fill(square->GetPixels(), Types::Color(ground, ground, ground));
    // Before scaling, since ResizeBgra doesn't weight colours by alpha: the hidden colours of
    // transparent pixels would otherwise bleed into their neighbours. Black with alpha 51 over
    // white becomes 204.
    for (Types::Color& pixel : seen) {
        auto lay = [&, alpha = pixel.alpha](uint8_t c) { return uint8_t((c * alpha + ground * (255 - alpha)) / 255); };
        pixel = {lay(pixel.red), lay(pixel.green), lay(pixel.blue)};
    }
    std::vector<Types::Color> scaled(size_t(target.width) * target.height);
    ResizeBgra(seen.data(), size, scaled.data(), target);
    // An odd remainder goes below and to the right: one row in a square of 50 has 24 rows above it
    // and 25 below.
    for (uint32_t y = 0; y < target.height; ++y) {
        std::copy_n(&scaled[size_t(y) * target.width], target.width,
                    square->GetRow(y + (side - target.height) / 2) + (side - target.width) / 2);
    }
    return square;
}

// Rounds down, so the result stays below sourceCount. From 2 to 5 the positions are 0, 0, 0, 1, 1.
// The product needs 64 bits.
std::vector<uint32_t> NearestPositions(uint32_t sourceCount, uint32_t targetCount) {
    std::vector<uint32_t> positions(targetCount);
    for (uint32_t i = 0; i < targetCount; ++i) positions[i] = uint32_t(uint64_t(i) * sourceCount / targetCount);
    return positions;
}

} // namespace Core::Imaging
