/*
 * Draws the bodies of the forward pass onto Light, keeping the light and the depth that are
 * already there.
 */
#include "UI/Gx/Passes/Passes.h"

namespace UI::Gx {

void DrawLuminousBodies(Frame& frame) {
    OutputDescriptor output;
    output.color[0] = {.texture = frame.textures[LiveTexture::Light], .load = LoadAction::Keep};
    output.depth = {.texture = frame.textures[LiveTexture::Depth], .load = LoadAction::Keep};
    DrawBodies(frame, PassType::Forward, output);
}

} // namespace UI::Gx
