/*
 * Draws the bodies' base colour, normals, properties and depth, which the later light passes read.
 */
#include "UI/Gx/Passes/Passes.h"

namespace UI::Gx {

using enum LiveTexture;

void DrawSurfaces(Frame& frame) {
    OutputDescriptor output;
    output.color[0].texture = frame.textures[BaseColor];
    output.color[1] = {.texture = frame.textures[Normals], .clear = {0.5f, 0.5f, 0.5f, 1}}; // no normal, no surface
    output.color[2].texture = frame.textures[Properties];
    output.depth.texture = frame.textures[Depth];
    DrawBodies(frame, PassType::GBuffer, output);
    // Both names can stand for one texture, which must not be read and written in the same pass.
    if (frame.textures[DepthCopy] == frame.textures[Depth]) return;
    RunPass(frame, {.program = frame.resources.pointInterpolation,
                    .inputs = {frame.textures[Depth]},
                    .target = frame.textures[DepthCopy]});
}

} // namespace UI::Gx
