#include "UI/Gx/Passes/Passes.h"

namespace UI::Gx {

using enum LiveTexture;
using Core::Types::Ref;
using Core::Types::Composite::Vector2f;

void Smooth(Frame& frame, const Ref<Texture>& target) {
    const PictureSize size = frame.textures.GetSize(), picture = {frame.context.width, frame.context.height};
    const bool fits = size == picture && frame.size == size;
    RunPass(frame, {.program = frame.resources.fxaa.fragment,
                    .inputs = {frame.textures[Exposed]},
                    .parameters = 1.0f, // brightness
                    .target = fits ? target : frame.textures[Smoothed]});
    if (!fits) Scale(frame, frame.textures[Smoothed], target);
}

void Scale(Frame& frame, const Ref<Texture>& source, const Ref<Texture>& target) {
    const PictureSize size = frame.textures.GetSize(), picture = {frame.context.width, frame.context.height};
    // A little more than half a pixel inside, so that nothing from beyond the used part is mixed in.
    const Vector2f last = {(float(frame.size.width) - 0.55f) / float(size.width),
                           (float(frame.size.height) - 0.55f) / float(size.height)};
    RunPass(frame, {.program = frame.resources.bilinearScaling,
                    .inputs = {source},
                    .parameters = std::array{frame.GetUsedPart(), last},
                    .target = target,
                    .size = picture});
}

} // namespace UI::Gx
