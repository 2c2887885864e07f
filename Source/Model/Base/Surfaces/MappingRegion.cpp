/*
 * Turns a pixel rectangle into fractions of its picture and stores the region's fields.
 */
#include "Model/Base/Surfaces/MappingRegion.h"

namespace Model::Base {

MappingRegion::NormalizedRect MappingRegion::GetNormalizedRect() const {
    // The sum is made in 64 bits, where two 32-bit numbers can't overflow. An offset of 960 with a
    // width of 960 just fits into 1920 and gives 0.5 to 1.
    auto isInside = [](int64_t offset, int64_t size, int64_t whole) {
        return offset >= 0 && size > 0 && offset + size <= whole;
    };
    if (!isInside(XOffset, Width, ResolutionWidth) || !isInside(YOffset, Height, ResolutionHeight)) return {};
    auto width = float(ResolutionWidth), height = float(ResolutionHeight);
    return {float(XOffset) / width, float(YOffset) / height, float(XOffset + Width) / width,
            float(YOffset + Height) / height, true};
}

void MappingRegion::StreamFields(StreamArchive& archive) {
    archive.Item(*this);
    archive(Name);
    for (auto* number : {&ResolutionWidth, &ResolutionHeight, &XOffset, &YOffset, &Width, &Height}) archive(*number);
}

} // namespace Model::Base
