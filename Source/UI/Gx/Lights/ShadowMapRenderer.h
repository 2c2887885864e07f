#pragma once

#include "UI/Gx/Lights/LightBeamInstance.h"
#include "UI/Gx/Lights/LightSphereInstance.h"

namespace UI::Gx {

class ProjectRenderer;

/// Draws what stands in the way of lamps: for each direction the distance of the nearest body and its square, from
/// which the light passes tell soft shadows. Lamps of one size share the textures on the way.
class ShadowMapRenderer final {
  public:
    explicit ShadowMapRenderer(ProjectRenderer& scene)
        : scene_(scene) {}

    /// Into the beam's slice. Wide sources throw softer shadows.
    void RenderBeamShadowMap(const LightBeamInstance& beam, const Core::Types::Ref<Texture>& shadowMaps,
                             CommandBuffer& commandBuffer);
    /// Into the sphere's cube.
    void RenderSphereShadowMap(const LightSphereInstance& sphere, const Core::Types::Ref<Texture>& shadowMaps,
                               CommandBuffer& commandBuffer);

    /// In texels; 0 for shadows that stay sharp.
    static uint32_t GetBlurRadius(const LightBeamInstance& beam, uint32_t resolution);

  private:
    using Matrix4f = Core::Types::Composite::Matrix4f;

    struct Targets {
        Core::Types::Ref<Texture> render, processing, depth;
    };
    const Targets& GetTargets(uint32_t resolution);
    /// `reach`: how far the light goes, where nothing is in its way.
    void RenderCasters(CommandBuffer& commandBuffer, const Core::Types::Ref<Texture>& target, uint32_t slice,
                       float reach, const Matrix4f& view, const Matrix4f& projection,
                       const BodyRenderer::ShadowCasters& casters);

    ProjectRenderer& scene_;
    std::map<uint32_t, Targets> targets_; // by resolution
};

} // namespace UI::Gx
