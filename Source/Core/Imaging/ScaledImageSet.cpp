/*
 * Answers with the source itself, a size made before or a new one scaled and kept.
 */
#include "Core/Imaging/ScaledImageSet.h"

namespace Core::Imaging {

Types::Ref<Image> ScaledImageSet::Select(PixelSize size) {
    auto sizeOf = [](const Image& image) { return PixelSize{image.GetWidth(), image.GetHeight()}; };
    if (sizeOf(*source_) == size) return source_;
    for (const Types::Ref<Image>& image : scaled_) {
        if (sizeOf(*image) == size) return image;
    }
    Types::Ref<Image> image = Image::CreateWithNewId(size.width, size.height, source_->HasAlpha());
    if (!image) return nullptr;
    // Scaled from the source and not from another size, so that losses don't add up.
    ResizeBgra(source_->GetPixels().data(), sizeOf(*source_), image->GetPixels().data(), size);
    scaled_.Append(image);
    return image;
}

} // namespace Core::Imaging
