/*
 * Draws the masks of LED cells and keeps them for reuse. A request is answered from the list if
 * kind and sizes match exactly; otherwise masks that nobody else holds are dropped and a new one
 * is drawn. Its identifier follows from the same values and the resolution.
 */
#include "Model/Wizards/PanelMasks.h"

#include "Core/Constants.h"
#include "Core/Types/Hash.h"

#include <algorithm>
#include <cmath>

namespace Model::Wizards {

using namespace Core;
using Core::Types::Color;
using Core::Types::Hash;
using Core::Types::Ref;
using Core::Types::Uuid;

namespace {

using Image = PanelMasks::Image;
constexpr auto Resolution = PanelMasks::Resolution;

/// Equal masks have equal identifiers in every project.
Uuid GetIdentifier(PanelMasks::Kinds kind, float width, float height) {
    uint32_t key = Hash::Seed;
    Hash::Value(key, uint32_t(kind));
    Hash::Value(key, width);
    Hash::Value(key, height);
    Hash::Value(key, Resolution);
    return Uuid::CreateFromName(Core::Constants::PanelMaskImages, key);
}

template<class F>
void Fill(Image& image, F&& isLit) {
    for (int32_t y = 0; y < Resolution; ++y) {
        for (int32_t x = 0; x < Resolution; ++x) {
            image.GetRow(uint32_t(y))[x] = isLit(x, y) ? Color::White() : Color(0, 0, 0, 0);
        }
    }
}

Ref<Image> CreateMask(PanelMasks::Kinds kind, float width, float height) {
    Ref<Image> image = Image::Create(GetIdentifier(kind, width, height), Resolution, Resolution, false);
    if (!image) return nullptr;
    const float halfWidth = width * Resolution / 2, halfHeight = height * Resolution / 2;
    if (kind == PanelMasks::Kinds::Pixel) {
        constexpr float middle = (Resolution - 1) / 2.0f;
        // Rounds outwards, so even a pixel of size 0 lights the two middle texels. A width of 0.45
        // gives half of 28.8 and lights texels 34 to 93.
        auto isWithin = [](int32_t at, float half) {
            return float(at) >= std::floor(middle - half) && float(at) <= std::ceil(middle + half);
        };
        Fill(*image, [&](int32_t x, int32_t y) { return isWithin(x, halfWidth) && isWithin(y, halfHeight); });
    } else {
        // Half of the gap lies at either edge, and the halves join when the cell repeats. A width
        // of 0.1 darkens texels 0 to 6 and 122 to 127.
        auto isGap = [](int32_t at, float half) { return float(at) < half || float(at) > Resolution - half; };
        Fill(*image, [&](int32_t x, int32_t y) {
            // A direction without a gap contributes false, which leaves the decision to the other
            // one.
            return (width > 0) != isGap(x, halfWidth) || (height > 0) != isGap(y, halfHeight);
        });
    }
    return image;
}

} // namespace

Ref<Image> PanelMasks::Get(Kinds kind, float width, float height) {
    // A size that is not a number equals nothing, itself included, so it would never be found in
    // the list.
    if (!std::isfinite(width) || !std::isfinite(height)) return nullptr;
    auto found = std::ranges::find_if(
        masks_, [&](const Mask& mask) { return mask.kind == kind && mask.width == width && mask.height == height; });
    if (found != masks_.end()) return found->image;
    // Dragging a size would leave one behind at every step.
    std::erase_if(masks_, [](const Mask& mask) { return mask.image->GetReferenceCount() == 1; });
    Ref<Image> image = CreateMask(kind, width, height);
    // A failed image isn't kept, so the next call tries again.
    if (image) masks_.push_back({kind, width, height, image});
    return image;
}

} // namespace Model::Wizards
