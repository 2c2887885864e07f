#pragma once

#include "UI/Gx/Live/LiveRenderer.h"
#include "UI/Gx/ObjectPicks.h"
#include "UI/Gx/Overlays/ProjectInformation.h"
#include "UI/Gx/StatusTexts.h"

namespace UI::Gx {

/// Draws a project as one view shows it, and finds out what lies under the view's pixels. Every window has its own.
/// All operations take the render lock and then the document's read lock, so nobody calls them from within a
/// transaction.
class ViewportRenderer final {
  public:
    using Object = Model::Base::Object;
    using Rect = Core::Types::Composite::Rect;
    using SimulatorView = Model::Base::SimulatorView;
    using Vector2i = Core::Types::Composite::Vector2i;
    using Vector3f = Core::Types::Composite::Vector3f;
    /// Draws over the finished picture. Where something is selected, the scene's depths are there.
    using Overlay = std::function<void(RenderCommandEncoder&)>;

    ViewportRenderer(Model::Base::Project& project, GlobalResources& resources)
        : project_(project)
        , resources_(resources)
        , live_(resources)
        , projectInformation_(resources)
        , statusTexts_(resources) {}

    /// The target is what WindowSurface::BeginFrame returns, or any other texture of format Bgra8Srgb. One of format
    /// Rgba16Float takes the light of a lit view, and nothing that lies over it, unless the output has a high range.
    /// True when the next picture will differ although nothing changes: haze drifts, or the exposure still adapts. Does
    /// nothing with a null target.
    bool Render(const Core::Types::Ref<Texture>& target, const SimulatorView& view, const ViewportOptions& options = {},
                const Overlay& overlay = {});

    /// Whether the card had room for the last picture.
    bool IsComplete() const { return isComplete_; }
    /// What the lit pictures took.
    const LiveRenderer& GetLive() const { return live_; }

    /// Whether anything in the project has changed since the last picture, or a video that it shows.
    bool IsOutdated() const;

    // What a picture of this size shows. Positions are pixels from the top left.

    /// None where nothing is drawn.
    std::optional<Vector3f> PickPoint(const SimulatorView& view, const ViewportOptions& options, Vector2i size,
                                      Vector2i position);
    /// The nearest within two pixels, or null. Objects on unselectable layers are looked through unless asked for.
    Object* PickObject(const SimulatorView& view, const ViewportOptions& options, Vector2i size, Vector2i position,
                       bool picksUnselectable = false);
    /// All that the rectangle touches, its last pixels included, or only what lies wholly in it. Nothing can hide
    /// behind something else.
    std::vector<Object*> PickObjects(const SimulatorView& view, const ViewportOptions& options, Vector2i size,
                                     const Rect& rectangle, bool wholly, bool picksUnselectable = false);

  private:
    /// False when the card has no room for them.
    bool FitTextures(const RenderingContext& context, TextureFormat format);
    float MoveHaze(const RenderingContext& context);
    void DrawFlatView(CommandBuffer& commandBuffer, RenderingContext& context, ProjectRenderer& scene);
    /// What shows through a lit picture: outlines of selected objects, and billboards.
    void DrawMarks(CommandBuffer& commandBuffer, RenderingContext& context, ProjectRenderer& scene);
    void DrawAspectMask(RenderCommandEncoder& encoder, const RenderingContext& context) const;
    /// Draws the context's pass into the textures for picking.
    bool DrawForPicking(RenderingContext& context, const Rect* rectangle = nullptr);

    Model::Base::Project& project_;
    GlobalResources& resources_;
    LiveRenderer live_;
    ProjectInformation projectInformation_;
    StatusTexts statusTexts_;
    ProjectRenderer* scene_ = nullptr; // since the first picture
    // Of the last one.
    ProjectRenderer::Light light_;
    uint32_t revision_ = 0, livePictures_ = 0;
    bool showsMaterials_ = false;
    uint32_t lastTime_ = 0;
    double hazeTime_ = 0; // see RenderingContext
    bool isComplete_ = false;
    bool isMoving_ = false; // the last picture asked for the next

    // Of the picture's size.
    PictureSize size_;
    TextureFormat format_ = TextureFormat::Bgra8Srgb;
    uint32_t sampleCount_ = 0;
    Core::Types::Ref<Texture> color_, depth_; // with several samples for each pixel
    Core::Types::Ref<Texture> numbers_, pickDepth_;
    Core::Types::Ref<Texture> pickMap_; // see ObjectPicks
};

} // namespace UI::Gx
