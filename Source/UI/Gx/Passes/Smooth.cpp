/*
 * Smooths the edges of the exposed picture and brings it to the target's size. Smooth writes
 * straight into the target if no scaling is needed; otherwise it goes through Smoothed, which
 * Scale reads.
 */
#include "UI/Gx/Passes/Passes.h"

namespace UI::Gx {

using enum LiveTexture;
using Core::Types::Ref;
using Core::Types::Composite::Vector2f;

void Smooth(Frame& frame, const Ref<Texture>& target) {
    const PictureSize size = frame.textures.GetSize(), picture = {frame.context.width, frame.context.height};
    // Textures, drawn part and target picture must all have one size. FullHd always goes through
    // Scale, which keeps its shape.
    const bool fits = size == picture && frame.size == size && frame.context.quality != FullHd;
    RunPass(frame, {.program = frame.resources.fxaa,
                    .inputs = {frame.textures[Exposed]},
                    .parameters = frame.context.output.brightness,
                    .target = fits ? target : frame.textures[Smoothed]});
    if (!fits) Scale(frame, frame.textures[Smoothed], target);
}

void Scale(Frame& frame, const Ref<Texture>& source, const Ref<Texture>& target) {
    const PictureSize size = frame.textures.GetSize(), picture = {frame.context.width, frame.context.height};
    // A little more than half a pixel inside, so that nothing from beyond the used part is mixed in.
    const Vector2f last = {(float(frame.size.width) - 0.55f) / float(size.width),
                           (float(frame.size.height) - 0.55f) / float(size.height)};
    PictureSize filled = picture;
    if (frame.context.quality == FullHd) {
        // The largest area of 16 to 9 that fits: 1920 by 1200 gives 1920 by 1080. The lower limit
        // of 1 keeps tiny pictures from rounding down to nothing.
        filled = {std::min(picture.width, std::max(1u, picture.height * 16 / 9)),
                  std::min(picture.height, std::max(1u, picture.width * 9 / 16))};
    }
    Vector2f scaling = frame.GetUsedPart();
    // In the same example y grows by 1200 / 1080, about 1.11, and x stays.
    scaling.x *= float(picture.width) / float(filled.width);
    scaling.y *= float(picture.height) / float(filled.height);
    const bool takesFloats = target->GetFormat() == TextureFormat::Rgba16Float;
    // If the filled area is smaller than the picture, the target is cleared, so that the borders
    // hold nothing old.
    RunPass(frame, {.program = takesFloats ? frame.resources.hdrOutput : frame.resources.bilinearScaling,
                    .inputs = {source},
                    .parameters = std::array{scaling, last},
                    .target = target,
                    .load = filled == picture ? LoadAction::Keep : LoadAction::Clear,
                    .size = filled});
}

} // namespace UI::Gx
