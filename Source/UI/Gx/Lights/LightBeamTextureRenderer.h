#pragma once

#include "UI/Gx/Drawing/TextureCache.h"
#include "UI/Gx/Lights/LightBeamInstance.h"

namespace UI::Gx {

/// Draws the two textures that give a beam its look: how its brightness falls off from the axis, and what its aperture
/// projects, with blades, gobos, colours, frost and prisms.
class LightBeamTextureRenderer final {
  public:
    LightBeamTextureRenderer(GlobalResources& resources, TextureCache& textures);

    // Both draw into the beam's slice.
    void RenderIntensity(const LightBeamInstance& beam, const Core::Types::Ref<Texture>& intensities,
                         CommandBuffer& commandBuffer);
    void RenderImage(const LightBeamInstance& beam, const Core::Types::Ref<Texture>& images,
                     CommandBuffer& commandBuffer);

  private:
    using Parameters = Model::Base::LightBeamRealTimeParameters;
    using FrameDescription = Model::Base::FrameDescription;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    template<class T>
    using Ref = Core::Types::Ref<T>;

    void DrawApertureShapes(RenderCommandEncoder& encoder, const LightBeamInstance& beam, bool hasPrism, float frost);
    void DrawVideoImage(RenderCommandEncoder& encoder, const LightBeamInstance& beam);
    void DrawLaserImage(RenderCommandEncoder& encoder, const LightBeamInstance& beam);
    void DrawWheels(RenderCommandEncoder& encoder, const Parameters& parameters);
    /// A picture or a colour filter, which the transform places in the beam.
    void DrawFrame(RenderCommandEncoder& encoder, const FrameDescription& frame, const Matrix4f& transform,
                   float rotation);
    void FillWithColor(RenderCommandEncoder& encoder, const Core::Types::Composite::Vector3f& color);
    void DrawQuad(RenderCommandEncoder& encoder, const Ref<Shader>& program, const Matrix4f& transform = {},
                  const Matrix4f& textureTransform = {});

    struct Effect;
    void ApplyEffect(CommandBuffer& commandBuffer, const Ref<Texture>& source, const Ref<Texture>& target,
                     uint32_t slice, const Effect& effect);

    Ref<Texture> GetPhotometricTexture(const Model::Base::PhotometricDataImage& image);
    struct ProcessingTextures {
        Ref<Texture> first, second;
    };
    const ProcessingTextures& GetProcessingTextures(uint32_t resolution);

    GlobalResources& resources_;
    TextureCache& textures_;
    std::map<Core::Types::Uuid, Ref<Texture>> photometricTextures_;
    std::map<uint32_t, ProcessingTextures> processingTextures_; // by resolution
};

} // namespace UI::Gx
