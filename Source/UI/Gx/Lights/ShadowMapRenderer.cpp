/*
 * Draws the bodies in a lamp's way into a slice of its group's shadow maps, as distance and
 * squared distance. A beam's map is usually drawn into a shared texture first, brought to a size
 * that suits the blur, blurred and written to the beam's slice; a beam without blur goes there
 * directly. A sphere gets six unblurred views, one for each face of a cube. The shared textures
 * are made on first use, one set for each size, and are overwritten by the next beam of that size.
 */
#include "UI/Gx/Lights/ShadowMapRenderer.h"

#include "UI/Gx/Drawing/GaussianBlur.h"
#include "UI/Gx/Lights/BeamEffects.h"
#include "UI/Gx/Scene/ProjectRenderer.h"

namespace UI::Gx {

using Core::Types::Pi;
using Core::Types::Ref;
using Core::Types::Composite::Frustum;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

uint32_t ShadowMapRenderer::GetBlurRadius(const LightBeamInstance& beam, uint32_t resolution) {
    const float angle = beam.GetCone().angle;
    if (angle >= 174 || beam.GetCategory().IsLaser()) return 0;
    // How soft a lens of each aperture type is, even without frost.
    constexpr float Softness[] = {0, 0, 0.4f, 0.7f, 0.4f, 0.4f, 0.4f, 0.7f, 0.7f, 0.7f, 0.7f, 0};
    uint32_t type = beam.GetBeam().ApertureType;
    float softness = 0;
    if (type < std::size(Softness)) {
        // Frost covers the rest of the way to 1: softness 0.4 with frost 0.5 gives 0.7.
        softness = Softness[type] + (1 - Softness[type]) * ComputeFrostAmount(beam.GetParameters());
    }
    // Softness 0.4 gives 8 + 10 = 18 texels at 512 and 9 at 256, so the blur covers the same part
    // of the map at each size.
    float radius = std::trunc((std::trunc(softness * 21 + 0.5f) + 10) * float(resolution) / 512);
    if (angle > 100) {
        // From 100 to 174 degrees the blur fades out: at 137 the share is 0.5, and 18 texels
        // become 9.
        float share = (angle - 100) / 74;
        radius = std::trunc((1 - share) * radius + share);
        if (radius <= 2) return 0;
    }
    return uint32_t(radius);
}

const ShadowMapRenderer::Targets& ShadowMapRenderer::GetTargets(uint32_t resolution) {
    // A map keeps its entries in place, so references to one size stay valid while another is
    // added. If a texture could not be made, the next call tries again.
    Targets& targets = targets_[resolution];
    if (targets.render) return targets;
    auto create = [&](const char* name, TextureFormat format) {
        return scene_.GetResources().GetRenderer().CreateTexture(
            {.name = name, .format = format, .width = resolution, .height = resolution});
    };
    targets = {create("VSM Render", TextureFormat::Rg32Float), create("VSM Processing", TextureFormat::Rg32Float),
               create("Shadow Map Depth Buffer", TextureFormat::Depth32Float)};
    return targets;
}

void ShadowMapRenderer::RenderCasters(CommandBuffer& commandBuffer, const Ref<Texture>& target, uint32_t slice,
                                      float reach, const Matrix4f& view, const Matrix4f& projection,
                                      const BodyRenderer::ShadowCasters& casters) {
    const uint32_t resolution = target->GetWidth();
    // Where no body is drawn, the distance is the full reach. Its exact square goes with it, so
    // such texels have no variance and count as unshadowed up to there.
    RenderCommandEncoder encoder(commandBuffer,
                                 {.color = {{.texture = target, .slice = slice, .clear = {reach, reach * reach, 0, 1}}},
                                  .depth = {.texture = GetTargets(resolution).depth},
                                  .stencil = {},
                                  .images = {}});
    encoder.SetTransforms(view, projection);
    encoder.SortDraws();
    const ProgramPair& program = scene_.GetResources().varianceShadowMap;
    encoder.state.vertexProgram = program.vertex;
    encoder.state.fragmentProgram = program.fragment;
    // With depth written, the nearest body wins whatever the order of the draws.
    encoder.state.depthCompare = Compare::Less;
    encoder.state.depthWrite = true;
    for (const BodyRenderer::ShadowCaster* caster : casters) {
        encoder.model = caster->instance->GetWorldMatrix();
        caster->mesh->DrawShadow(encoder);
    }
}

void ShadowMapRenderer::RenderBeamShadowMap(const LightBeamInstance& beam, const Ref<Texture>& shadowMaps,
                                            CommandBuffer& commandBuffer) {
    const uint32_t resolution = shadowMaps->GetWidth();
    uint32_t radius = GetBlurRadius(beam, resolution);
    // Each texel of the map then tells how much of it a body covers, and straight edges have no teeth.
    constexpr uint32_t SharpSize = 512;
    // A 256 map is drawn at 512 for a sharp shadow. Without blur there is no step that would scale
    // it down again, so the size must be that of the map.
    uint32_t size = beam.hasSharpShadow && radius > 0 ? std::max(resolution, SharpSize) : resolution;
    const Targets& targets = GetTargets(size);
    // Without textures the slice keeps what it had.
    if (!targets.render || !targets.processing) return;
    RenderCasters(commandBuffer, radius == 0 ? shadowMaps : targets.render, radius == 0 ? uint32_t(beam.slot) : 0,
                  beam.GetShadowReach(), beam.GetShadowView(), beam.GetShadowProjection(), beam.GetShadowCasters());
    if (radius == 0) return;
    auto scale = [&](const Ref<Texture>& from, const Ref<Texture>& to, uint32_t slice = 0) {
        const GlobalResources& resources = scene_.GetResources();
        RunPass(commandBuffer, resources,
                {.program = resources.bilinearInterpolation, .inputs = {from}, .target = to, .slice = slice});
    };
    // A wide blur leaves nothing that needs so many texels, and takes most of the time.
    constexpr uint32_t SmallestSize = 128, WideRadius = 12;
    const Targets* blurred = &targets;
    // Halves for two reasons: first down to the size of the map, then further while the blur is
    // wide. A 512 map with radius 18 is blurred at 256 with radius 9.
    while (size > resolution || (radius >= WideRadius && size > SmallestSize)) {
        const Targets& smaller = GetTargets(size / 2);
        if (!smaller.render || !smaller.processing) return;
        scale(blurred->render, smaller.render);
        blurred = &smaller;
        // The radius is meant for texels of the map, so it shrinks only with steps below that
        // size. This must be tested before `size` is halved.
        if (size <= resolution) radius = (radius + 1) / 2;
        size /= 2;
    }
    // At the size of the map the blur writes the slice itself; a smaller picture is blurred in
    // place and scaled up into the slice afterwards.
    const bool isWhole = size == resolution;
    Blur(commandBuffer, scene_.GetResources(),
         {.source = blurred->render,
          .temporary = blurred->processing,
          .destination = isWhole ? shadowMaps : blurred->render,
          .destinationSlice = isWhole ? uint32_t(beam.slot) : 0,
          .radius = radius,
          .width = size,
          .height = size});
    if (!isWhole) scale(blurred->render, shadowMaps, uint32_t(beam.slot));
}

void ShadowMapRenderer::RenderSphereShadowMap(const LightSphereInstance& sphere, const Ref<Texture>& shadowMaps,
                                              CommandBuffer& commandBuffer) {
    const Matrix4f faces[] = {Matrix4f::RotationY(-Pi / 2),
                              Matrix4f::RotationY(Pi / 2),
                              Matrix4f::RotationX(Pi / 2),
                              Matrix4f::RotationX(-Pi / 2),
                              Matrix4f(),
                              Matrix4f::RotationY(Pi)};
    // A ball too weak to light anything has range 0; far is then 0.2, which keeps near - far below
    // from becoming zero or positive.
    const float near = 0.1f, far = std::max(sphere.GetRange(), 2 * near);
    // The faces of a cube are seen from within, so both axes are turned.
    const Matrix4f projection = {
        {-1, 0, 0, 0, 0, -1, 0, 0, 0, 0, far / (near - far), -1, 0, 0, near * far / (near - far), 0}};
    const Vector3f& position = sphere.GetPosition();
    // Each view spans 90 degrees, so six cover all directions. The sphere in slot 2 fills slices
    // 12 to 17.
    for (uint32_t face = 0; face < 6; ++face) {
        // The ball is moved to the origin before turning; the other way round it would turn about
        // the origin of the scene.
        const Matrix4f view = Matrix4f::Translation(-position) * faces[face];
        RenderCasters(commandBuffer, shadowMaps, uint32_t(sphere.slot) * 6 + face, far, view, projection,
                      scene_.GetBodies().FindShadowCasters(Frustum::FromMatrix(view * projection), sphere.GetLamp()));
    }
}

} // namespace UI::Gx
