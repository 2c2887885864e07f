#include "UI/Gx/BodyPass.h"
#include "UI/Gx/Passes/Passes.h"

namespace UI::Gx {

using enum LiveTexture;

namespace {

void DrawTransparentDepth(Frame& frame, const Core::Types::Ref<Texture>& target, PictureSize size) {
    Frame part{frame.commandBuffer, frame.context, frame.scene, frame.resources, frame.textures, size};
    OutputDescriptor output;
    output.depth.texture = target;
    DrawBodies(part, PassType::TransparentDepth, output, [&](BodyPass& pass, RenderCommandEncoder& encoder) {
        encoder.state.vertexProgram = frame.resources.transparentDepth.vertex;
        encoder.state.fragmentProgram = frame.resources.transparentDepth.fragment;
        for (const BodyRenderInstance* body : frame.scene.GetBodies().GetTransparent()) {
            if (!pass.Place(*body)) continue;
            encoder.state.material = body->GetMaterial()->resource;
            body->GetMesh()->DrawSurfaces(encoder);
        }
    });
}

} // namespace

void SplitHaze(Frame& frame) {
    const LiveTextures& textures = frame.textures;
    if (frame.scene.GetBodies().GetTransparent().empty() || frame.scene.GetSmokes().empty()) return;
    if (frame.context.quality != Quality::Offline) {
        DrawTransparentDepth(frame, textures[TransparentHalfDepth], frame.size / 2);
    }
    if (!textures[FrontHaze]) return;
    DrawTransparentDepth(frame, textures[TransparentDepth], frame.size);
    OutputDescriptor output;
    output.color[0].texture = textures[FrontHaze];
    frame.commandBuffer.Append(SetOutputCommand{output}); // dark
    frame.hasFrontHaze = true;
}

void AddFrontHaze(Frame& frame) {
    const LiveTextures& textures = frame.textures;
    auto add = [&](const Core::Types::Ref<Shader>& program, LiveTexture haze, LiveTexture depth) {
        RunPass(frame, {.program = program,
                        .inputs = {textures[haze], textures[depth], textures[DepthCopy]},
                        .target = textures[Light],
                        .adds = true});
    };
    if (frame.hasFrontHaze) add(frame.resources.pointInterpolation, FrontHaze, DepthCopy);
    if (frame.hasHalfFrontHaze) add(frame.resources.bilateralUpsampling2x, FrontHalfHaze, HalfDepth);
}

} // namespace UI::Gx
