/*
 * Adds the fill lights to Light in a single pass that reads the surfaces' stored depth, colours,
 * normals and properties, with the camera's fill amount worked into the parameters; without fill
 * light in the frame or with an empty list nothing is drawn.
 */
#include "UI/Gx/Lights/FillLights.h"
#include "UI/Gx/Passes/Passes.h"

namespace UI::Gx {

using enum LiveTexture;

void AddFillLight(Frame& frame) {
    const FillLights& lights = frame.scene.GetFillLights();
    if (!frame.HasFillLight() || lights.IsEmpty()) return;
    const LiveTextures& textures = frame.textures;
    RunPass(frame, {.program = frame.resources.deferredFillLightShading,
                    .inputs = {textures[DepthCopy], textures[BaseColor], textures[Normals], textures[Properties],
                               textures[Openness], lights.GetColors()},
                    .moreParameters = lights.GetParameters(frame.context.camera.fillAmount),
                    .target = textures[Light],
                    .bodies = textures[Depth],
                    .blending = Blending::Add});
}

} // namespace UI::Gx
