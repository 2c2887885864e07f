/*
 * Prepares the split of haze at the transparent bodies and clouds, and later adds the front part.
 * SplitHaze draws their depth and sets the flags in the frame that tell what was prepared;
 * AddFrontHaze goes by such flags. The clouds must be found before the split, and the front haze
 * must be added after the bodies it lies before.
 */
#include "UI/Gx/Passes/Passes.h"
#include "UI/Gx/Scene/BodyPass.h"

namespace UI::Gx {

using enum LiveTexture;

namespace {

void DrawTransparentDepth(Frame& frame, const Core::Types::Ref<Texture>& target, PictureSize size) {
    // A second frame with the same textures but a size of its own, so that the bodies can be drawn
    // smaller. Flags set in it would not reach the caller's frame.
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
        DrawCloudDepth(frame, encoder);
    });
}

bool IsAnythingTransparent(const Frame& frame) {
    const RenderingContext& context = frame.context;
    return !frame.clouds.empty() ||
           std::ranges::any_of(frame.scene.GetBodies().GetTransparent(), [&](const BodyRenderInstance* body) {
               // A bounding sphere that only touches the view is enough, so a body may count
               // though none of it shows.
               const BoundingSphere& bounds = body->GetWorldBounds();
               return context.frustum.Test(bounds.center, bounds.radius) != Core::Types::Composite::Frustum::Outside;
           });
}

} // namespace

void SplitHaze(Frame& frame) {
    const LiveTextures& textures = frame.textures;
    // Without the texture, smoke or anything transparent in view there is nothing to split, and
    // the flags stay as they are.
    if (!textures[TransparentHalfDepth] || frame.scene.GetSmokes().empty() || !IsAnythingTransparent(frame)) return;
    frame.splitsHaze = true;
    if (frame.context.quality != Quality::Offline) {
        DrawTransparentDepth(frame, textures[TransparentHalfDepth], GetHazeSize(frame.size) / 2);
    }
    // The half-size depth may be all that is wanted; the full-size one is drawn only if there is a
    // texture for front haze.
    if (!textures[FrontHaze]) return;
    DrawTransparentDepth(frame, textures[TransparentDepth], frame.size);
    OutputDescriptor output;
    output.color[0].texture = textures[FrontHaze];
    // AddFrontHaze adds this texture to Light, so nothing old may remain in it.
    frame.commandBuffer.Append(SetOutputCommand{output}); // dark
    frame.hasFrontHaze = true;
}

void AddFrontHaze(Frame& frame) {
    const LiveTextures& textures = frame.textures;
    if (frame.hasFrontHaze) {
        RunPass(frame, {.program = frame.resources.pointInterpolation,
                        .inputs = {textures[FrontHaze]},
                        .target = textures[Light],
                        .blending = Blending::Add});
    }
    // Independent of the flag above: either part, both or none may be added.
    if (frame.hasHalfFrontHaze) AddHalfHaze(frame, FrontHalfHaze);
}

} // namespace UI::Gx
