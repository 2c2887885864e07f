/*
 * Draws the faces of lamps as flat shapes, once as glass in the G-buffer pass and once added as
 * light in the forward pass. DrawLenses sets the state they share and goes through the groups of
 * beams, and DrawLens passes on what differs from beam to beam.
 */
#include "UI/Gx/Lights/Lenses.h"

#include "UI/Gx/Lights/LightSources.h"

namespace UI::Gx {

using Core::Types::Composite::Vector2f;
using Model::Base::ApertureFamily;
namespace ApertureTypes = Model::Base::ApertureTypes;

namespace {

void DrawLens(RenderCommandEncoder& encoder, const LightBeamInstance& beam) {
    const uint32_t type = beam.GetBeam().ApertureType;
    const ApertureFamily family = Model::Base::GetApertureFamily(type);
    const auto& aperture = beam.GetBeam().Configurations.front();
    // Both sizes must be positive, since the values below divide by DimC and their ratio would be
    // zero without DimD. A DimA of 0.5 with a DimC of 0.01 gives 50 pixels across.
    const bool isPanel = type == ApertureTypes::Panel && aperture.DimC > 0 && aperture.DimD > 0;
    const struct {
        Vector2f emitterSize;
        int32_t lightIndex, apertureDataStart, lensShape;
        float lensRipples;
        uint32_t showsPicture;
        float panelPixelRatio;
        Vector2f panelPixelCount;
    } parameters = {beam.GetEmitterSize(),
                    beam.slot,
                    beam.slot * int32_t(beam.GetCategory().aperturesPerLight),
                    family == ApertureFamily::Circle ? 0
                    : family == ApertureFamily::Ring ? 2
                                                     : 1,
                    type == ApertureTypes::Fresnel ? 15.0f : 0,
                    beam.GetBeam().EmissionKind == Model::Base::LightBeam::Emission::VideoSurface,
                    isPanel ? aperture.DimD / aperture.DimC : 0,
                    isPanel
                        ? Vector2f{std::round(aperture.DimA / aperture.DimC), std::round(aperture.DimB / aperture.DimC)}
                        : Vector2f()};
    encoder.SetParameters(ParameterSlot::Vertex0, parameters);
    encoder.SetParameters(ParameterSlot::Fragment0, parameters);
    encoder.model = beam.GetLensMatrix();
    // Six vertices, two triangles, for each aperture colour; no vertex buffer is set here.
    encoder.Draw(PrimitiveKind::TriangleList, 6 * uint32_t(beam.GetColors().size()));
}

} // namespace

void DrawLenses(const Frame& frame, RenderCommandEncoder& encoder) {
    const bool isGlass = frame.context.pass == PassType::GBuffer;
    if (!isGlass && frame.context.pass != PassType::Forward) return;
    encoder.ResetState();
    DrawState& state = encoder.state;
    state.vertexProgram = frame.resources.apertureEmissiveVertex;
    state.fragmentProgram = isGlass ? frame.resources.apertureGBuffer : frame.resources.apertureEmissive;
    state.depthCompare = Compare::LessOrEqual;
    // Pulls the lens towards the viewer, so that it wins the depth test against a housing in the
    // same plane.
    state.depthBias = state.slopeScaledDepthBias = -2; // housings end where lenses are
    if (!isGlass) encoder.SetBlendState(Blending::Add);
    for (const auto& group : frame.scene.GetLights().GetGroups()) {
        if (group->IsForSpheres() || !group->GetBuffer()) continue;
        bool isFirst = true;
        for (const LightBeamInstance* beam : group->GetBeams()) {
            // Glass is there whether the lamp is lit or not, so only the forward pass asks for
            // visible beams.
            if (beam->IsHidden() || !(isGlass || beam->IsVisible())) continue;
            // The group's buffer is bound once, and not at all if none of its beams is drawn.
            if (std::exchange(isFirst, false)) encoder.EmptyDrawList().lights = group->GetBuffer();
            DrawLens(encoder, *beam);
        }
    }
}

} // namespace UI::Gx
