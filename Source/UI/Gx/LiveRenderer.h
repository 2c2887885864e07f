#pragma once

#include "UI/Gx/LiveTextures.h"
#include "UI/Gx/ProjectRenderer.h"
#include "UI/Gx/RenderingContext.h"

namespace UI::Gx {

/// Draws lit pictures of the scene: first its surfaces, then the light on them, then what the camera makes of it. One
/// for each view, because the camera's exposure follows what it has seen.
///
/// The passes stand in Render in their order; each reads what earlier ones have left in the textures.
class LiveRenderer final {
  public:
    explicit LiveRenderer(const GlobalResources& resources);

    /// The context's pass changes. Nothing is drawn when the card has no room for it.
    void Render(CommandBuffer& commandBuffer, RenderingContext& context, ProjectRenderer& scene,
                const Core::Types::Ref<Texture>& target);
    /// Writes how far away the last picture's surfaces are.
    void CopyDepth(CommandBuffer& commandBuffer, const Core::Types::Ref<Texture>& target) const;

    /// After the picture was submitted: whether the exposure still follows its brightness.
    bool IsAdapting() const;

  private:
    using Vector2f = Core::Types::Composite::Vector2f;

    /// What all passes of a picture need.
    struct Frame {
        CommandBuffer& commandBuffer;
        RenderingContext& context;
        ProjectRenderer& scene;
    };

    void DrawSurfaces(const Frame& frame);
    void DrawLight(const Frame& frame);
    void FindOpenness(const Frame& frame);
    void DrawLuminousBodies(const Frame& frame);
    void AddBloom(const Frame& frame);
    void MeasureLuminance(const Frame& frame);
    void Expose(const Frame& frame);
    void Smooth(const Frame& frame, const Core::Types::Ref<Texture>& target);

    Vector2f GetUsedPart() const;

    const GlobalResources& resources_;
    LiveTextures textures_;
    PictureSize renderSize_;

    Core::Types::Ref<Texture> luminances_[4];       // 64, 16, 4 and 1 pixels wide
    Core::Types::Ref<Texture> adaptedLuminance_[2]; // now and before
    bool hasAdapted_ = false;
    uint32_t lastFrameTime_ = 0; // ms
};

} // namespace UI::Gx
