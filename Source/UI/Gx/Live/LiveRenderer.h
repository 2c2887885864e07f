#pragma once

#include "UI/Gx/Live/AdaptiveResolution.h"
#include "UI/Gx/Live/Exposure.h"
#include "UI/Gx/Live/FrameTimes.h"

namespace UI::Gx {

/// Draws lit pictures of the scene: first its surfaces, then the light on them, then what the camera makes of it. One
/// for each view, because the camera's exposure follows what it has seen.
class LiveRenderer final {
  public:
    explicit LiveRenderer(const GlobalResources& resources)
        : resources_(resources)
        , exposure_(resources) {}

    /// Before the scene is prepared for a picture, which counts as a part of it.
    void Begin() { times_.Begin(resources_.GetRenderer().GetDevice()); }
    /// Submits its drawing itself, in several parts. The context's pass changes. A target of floats takes the light as
    /// it comes in, before the camera makes a picture of it. False when the card has no room.
    bool Render(RenderingContext& context, ProjectRenderer& scene, const Core::Types::Ref<Texture>& target);
    /// Writes how far away the last picture's surfaces are.
    void CopyDepth(CommandBuffer& commandBuffer, const Core::Types::Ref<Texture>& target) const;

    /// Whether the next picture will differ from the last although nothing changes.
    bool IsMoving() const { return isMoving_ || exposure_.IsAdapting(); }

    /// While the view shows something else: others may have its share of the card.
    void Rest();

    const AdaptiveResolution& GetResolution() const { return resolution_; }
    const FrameRate& GetFrameRate() const { return frameRate_; }
    const FrameTimes& GetTimes() const { return times_; }
    PictureSize GetSize() const { return size_; } ///< that was drawn, before it filled the target

  private:
    float ChooseResolution(const RenderingContext& context, ProjectRenderer& scene);
    double GetShare(ProjectRenderer& scene) const;

    const GlobalResources& resources_;
    LiveTextures textures_;
    PictureSize size_; // of the last picture
    Exposure exposure_;
    AdaptiveResolution resolution_;
    FrameTimes times_;
    FrameRate frameRate_;
    std::shared_ptr<PictureSize> share_; // the size of its textures, among those of all live views
    bool isMoving_ = false;

    /// All that a picture shows but haze. Equal when nothing has changed.
    struct Look {
        Core::Types::Composite::Matrix4f view, projection;
        PictureSize size;
        uint32_t revision = 0, livePictures = 0;
        friend bool operator==(const Look&, const Look&) = default;
    };
    Look look_;              // of the last picture
    uint32_t lastTime_ = 0;  // when it was begun, in milliseconds
    bool hasMotion_ = false; // in it
};

} // namespace UI::Gx
