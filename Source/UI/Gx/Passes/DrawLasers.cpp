/*
 * Draws laser beams in haze as lines and triangles that are added to Light. DrawLasers leaves
 * early without a lit laser or without haze, then sets up one pass for all groups, in which just
 * the lights, the beam's slot, its matrix and its vertices change. DrawRays builds the rays of one
 * beam from its laser picture on the processor and sends them at once.
 */
#include "UI/Gx/Lights/LaserRays.h"
#include "UI/Gx/Lights/LightSources.h"
#include "UI/Gx/Live/Haze.h"
#include "UI/Gx/Passes/Passes.h"

namespace UI::Gx {

using Core::Types::Degree;
using enum LiveTexture;

namespace {

void DrawRays(const Frame& frame, RenderCommandEncoder& encoder, const LightBeamInstance& beam) {
    const Core::Types::Composite::Vector2f& scale = beam.GetParameters().Scale;
    // Half the cone, as the rays spread to both sides of the axis: 60 degrees give tan 30, about
    // 0.58 metres to each side per metre of range.
    const float tangent = std::tan(beam.GetCone().angle * Degree / 2);
    // A null time stands for rays without flicker. The picture is dereferenced, so the caller has
    // to make sure there is one.
    const LaserRays rays = BuildLaserRays(*beam.GetState().LaserPicture,
                                          {beam.GetApertureSize(), tangent, beam.GetRange(), scale.x, scale.y},
                                          frame.context.view.laserFlicker ? &frame.context.time : nullptr);
    static const VertexElementDescriptor Layout =
        VertexElementDescriptor().Add(VertexSemantic::Position, 3).Add(VertexSemantic::Color, 4);
    auto draw = [&](PrimitiveKind primitive, const std::vector<LaserRays::Vertex>& vertices) {
        if (vertices.empty()) return;
        encoder.SetVertexData(Layout, vertices.data(), uint32_t(vertices.size() * sizeof(LaserRays::Vertex)));
        encoder.Draw(primitive, uint32_t(vertices.size()));
    };
    encoder.model = beam.GetLensMatrix();
    draw(PrimitiveKind::LineList, rays.lines);
    draw(PrimitiveKind::TriangleList, rays.triangles);
}

} // namespace

void DrawLasers(Frame& frame) {
    const auto& groups = frame.scene.GetLights().GetGroups();
    auto isSeen = [](const auto& group) { return group->GetCategory().IsLaser() && group->HasLitMember(); };
    if (std::ranges::none_of(groups, isSeen)) return;
    const VolumetricParameters parameters = GetVolumetricParameters(frame);
    if (parameters.smokeCount == 0) return;
    // Set only after the tests above, so that flicker does not keep a view moving in which no
    // laser can be seen.
    frame.isMoving |= frame.context.view.laserFlicker;

    OutputDescriptor output;
    output.color[0] = {.texture = frame.textures[Light], .load = LoadAction::Keep};
    // The second picture and the program that fills it are chosen by the same flag and must stay
    // in step.
    if (frame.hasFrontHaze) output.color[1] = {.texture = frame.textures[FrontHaze], .load = LoadAction::Keep};
    output.depth = {.texture = frame.textures[Depth], .load = LoadAction::Keep};
    DrawBodies(frame, PassType::Forward, output, [&](BodyPass&, RenderCommandEncoder& encoder) {
        encoder.ResetState();
        encoder.SetBlendState(Blending::Add);
        DrawState& state = encoder.state;
        state.depthCompare = Compare::Less;
        state.vertexProgram = frame.resources.volumetricLaserLighting.vertex;
        state.fragmentProgram = frame.hasFrontHaze ? frame.resources.volumetricTransparentLaserLighting
                                                   : frame.resources.volumetricLaserLighting.fragment;
        state.textures[1] = frame.resources.noise;
        state.textures[2] = frame.textures[TransparentDepth];
        encoder.SetParameters(ParameterSlot::Fragment0, parameters);
        for (const auto& group : groups) {
            if (!isSeen(group)) continue;
            encoder.EmptyDrawList().lights = group->GetBuffer();
            for (const LightBeamInstance* beam : group->GetBeams()) {
                // A group with one lit member may still hold dark beams.
                if (!beam->IsLit() || !beam->GetState().LaserPicture) continue;
                // Tells the program which of the group's lights the following rays belong to.
                encoder.SetParameters(ParameterSlot::Fragment1, beam->slot);
                DrawRays(frame, encoder, *beam);
            }
        }
    });
}

} // namespace UI::Gx
