/*
 * Clears Light to black and lets lamps, ambient light and reflections add to it in turn. The
 * clearing must come first, since the passes here blend by adding and would otherwise build on an
 * older picture.
 */
#include "UI/Gx/Lights/FillLights.h"
#include "UI/Gx/Passes/Passes.h"

namespace UI::Gx {

using enum LiveTexture;
using Core::Types::Composite::Vector3f;
using Core::Types::Composite::Vector4f;

namespace {

/// The camera's own, and what comes back from other surfaces.
void AddAmbientLight(Frame& frame) {
    const FillLights& fillLights = frame.scene.GetFillLights();
    // Fill light counts only if it is switched on and has entries; without it and without ambient
    // light the pass is left out. Whenever the pass does run, FindOpenness has found light too and
    // has written the openness.
    const bool isFilled = frame.HasFillLight() && !fillLights.IsEmpty();
    if (!frame.HasAmbientLight() && !isFilled) return;
    const LiveTextures& textures = frame.textures;
    const CameraViewParameters& camera = frame.context.camera;
    const Vector3f light = camera.ambientColor * (100 * camera.ambientIntensity);
    // One program serves both kinds of light. Without fill light the colours stay bound, and
    // default parameters take the place of the real ones.
    RunPass(frame, {.program = frame.resources.deferredAmbientShadingSSAO,
                    .inputs = {textures[DepthCopy], textures[BaseColor], textures[Normals], textures[Properties],
                               textures[Openness], fillLights.GetColors()},
                    .parameters = Vector4f{light.x, light.y, light.z, 0},
                    .moreParameters = isFilled ? fillLights.GetParameters(camera.fillAmount) : FillLights::Parameters(),
                    .target = textures[Light],
                    .bodies = textures[Depth],
                    .blending = Blending::Add});
}

} // namespace

void LightSurfaces(Frame& frame) {
    OutputDescriptor output;
    output.color[0].texture = frame.textures[Light];
    frame.commandBuffer.Append(SetOutputCommand{output}); // dark

    // Every kind of light adds to what is there.
    LightFromLamps(frame);
    AddAmbientLight(frame);
    AddReflections(frame);
}

} // namespace UI::Gx
