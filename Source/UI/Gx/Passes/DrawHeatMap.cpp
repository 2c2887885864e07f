/*
 * Shows how much light falls on the focus planes. MeasureLight draws each plane once for every lit
 * group of lamps except lasers and sums the light in HeatMap, hidden by whatever is nearer in
 * Depth. DrawHeatMap then turns the sums into the picture in target, between the two bounds from
 * the project's settings. Nothing is drawn if the frame has no HeatMap texture.
 */
#include "Model/Base/Project/Project.h"
#include "UI/Gx/Lights/LightSources.h"
#include "UI/Gx/Passes/Passes.h"
#include "UI/Gx/Scene/BodyPass.h"

namespace UI::Gx {

using enum LiveTexture;
using Core::Types::Ref;

namespace {

void MeasureLight(Frame& frame) {
    OutputDescriptor output;
    output.color[0] = {.texture = frame.textures[HeatMap], .clear = {0, 0, 0, 0}};
    output.depth = {.texture = frame.textures[Depth], .load = LoadAction::Keep};
    DrawBodies(frame, PassType::Heatmap, output, [&](BodyPass& pass, RenderCommandEncoder& encoder) {
        encoder.state.vertexProgram = frame.resources.emissiveMaterial.vertex;
        for (const BodyRenderInstance* plane : frame.scene.GetBodies().GetFocusPlanes()) {
            if (!pass.Place(*plane)) continue;
            encoder.state.material = plane->GetMaterial()->resource;
            // A plane's first group writes depth and replaces the light, so a nearer plane wipes
            // out what one behind it had gathered. The loop below changes these states, which is
            // why they are set again for each plane.
            encoder.state.depthCompare = Compare::Less;
            encoder.state.depthWrite = true;
            encoder.state.depthBias = encoder.state.slopeScaledDepthBias = BodyPass::FocusPlaneBias;
            encoder.SetBlendState(Blending::Off);
            for (const auto& group : frame.scene.GetLights().GetGroups()) {
                if (!group->HasLitMember() || group->GetCategory().IsLaser()) continue;
                encoder.EmptyDrawList().lights = group->GetBuffer();
                encoder.state.fragmentProgram =
                    group->IsForSpheres() ? frame.resources.heatmapOmniShading : frame.resources.heatmapBeamShading;
                plane->GetMesh()->DrawSurfaces(encoder);
                // The others add to the same pixels.
                encoder.state.depthCompare = Compare::LessOrEqual;
                encoder.state.depthWrite = false;
                encoder.SetBlendState(Blending::Add);
            }
        }
    });
}

} // namespace

void DrawHeatMap(Frame& frame, const Ref<Texture>& target) {
    if (!frame.textures[HeatMap]) return;
    MeasureLight(frame);
    const Model::Base::RenderingSettings& settings = *frame.scene.GetProject().RenderingSettings.Get();
    // The bounds may come in either order: 500 and 100 give 100 and 500. From a list std::minmax
    // returns values, so nothing refers to the list afterwards.
    auto [least, most] = std::minmax({settings.HeatMapBoundA.Get(), settings.HeatMapBoundB.Get()});
    // Equal bounds would leave a range without width; 300 and 300 become 299.5 and 300.5.
    if (least == most) least -= 0.5f, most += 0.5f;
    const struct {
        Core::Types::Composite::Vector2f usedPart;
        float least, most;
    } parameters = {frame.GetUsedPart(), least, most};
    RunPass(frame, {.program = frame.resources.heatmapProcessing,
                    .inputs = {frame.textures[HeatMap]},
                    .parameters = parameters,
                    .target = target,
                    .size = {frame.context.width, frame.context.height}});
}

} // namespace UI::Gx
