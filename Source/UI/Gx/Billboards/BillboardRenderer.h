#pragma once

#include "UI/Gx/Overlays/PrimitiveFont.h"
#include "UI/Gx/Overlays/PrimitiveRenderer.h"
#include "UI/Gx/Scene/RenderingContext.h"

namespace UI::Gx {

/// What views draw of objects besides their bodies: icons of those that have none, frames of selected ones, measures,
/// snappers, and what fixtures are doing. One for each project, used under the render lock.
class BillboardRenderer final {
  public:
    using Object = Model::Base::Object;

    explicit BillboardRenderer(const GlobalResources& resources);

    /// Takes note of all that the project holds now. To be called before a frame when objects came or went.
    void Update(Model::Base::Project& project);

    /// Finds out what the context's pass shows. False when that is nothing, and Draw need not be called.
    bool Collect(const RenderingContext& context);
    /// Hides behind what the encoder's depth buffer holds. The encoder has neither state nor transforms afterwards.
    void Draw(RenderCommandEncoder& encoder, const RenderingContext& context);

  private:
    const GlobalResources& resources_;
    PrimitiveRenderer renderer_;
    Core::Types::Ref<PrimitiveFont> font_; // for the display's scale
    const Core::Types::Ref<PrimitiveFont> sceneFont_;
    std::vector<Object*> objects_;
    // Widened lines have no dashes.
    PrimitiveBuffer thinLines_, wideLines_{true};
};

} // namespace UI::Gx
