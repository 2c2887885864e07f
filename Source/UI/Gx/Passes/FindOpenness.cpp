/*
 * Works out at half size how open each surface is to ambient light. Reduced depth and normals feed
 * the occlusion program, and its result is smoothed along x and then along y. Without ambient and
 * fill light nothing is written, and AddAmbientLight does not read the texture then either.
 */
#include "UI/Gx/Passes/Passes.h"

namespace UI::Gx {

using enum LiveTexture;
using Core::Types::Ref;
using Core::Types::Composite::Vector2f;

void FindOpenness(Frame& frame) {
    if (!frame.HasAmbientLight() && !frame.HasFillLight()) return;
    const GlobalResources& resources = frame.resources;
    const LiveTextures& textures = frame.textures;
    const Ref<Texture>& openness = textures[Openness];
    // The simple quality only clears the texture to 1, which stands for fully open, so that the
    // ambient pass can read it without a case of its own.
    if (frame.context.quality == Quality::AutomaticSimple) {
        OutputDescriptor output;
        output.color[0] = {.texture = openness, .clear = {1, 1, 1, 1}};
        frame.commandBuffer.Append(SetOutputCommand{output});
        return;
    }
    const PictureSize half = frame.size / 2;
    RunPass(frame, {.program = resources.depthBufferDownsamplingPoint,
                    .inputs = {textures[Depth]},
                    .target = textures[HalfDepth],
                    .size = half});
    RunPass(frame, {.program = resources.pointInterpolation,
                    .inputs = {textures[Normals]},
                    .target = textures[HalfNormals],
                    .size = half});
    RunPass(frame, {.program = resources.ssao,
                    .inputs = {textures[HalfDepth], textures[HalfNormals]},
                    .parameters = frame.GetUsedPart(),
                    .target = openness,
                    .size = half});
    auto smooth = [&](const Ref<Texture>& from, const Ref<Texture>& to, Vector2f direction) {
        RunPass(frame, {.program = resources.ssaoProcessing,
                        .inputs = {textures[HalfDepth], textures[HalfNormals], from},
                        .parameters = direction,
                        .target = to,
                        .size = half});
    };
    // The direction is one pixel of the texture: 1/960 at a width of 960. The second call goes
    // back from the temporary texture, so the result ends up in openness, where it is expected.
    smooth(openness, textures[OpennessBlur], {1 / float(openness->GetWidth()), 0});
    smooth(textures[OpennessBlur], openness, {0, 1 / float(openness->GetHeight())});
}

} // namespace UI::Gx
