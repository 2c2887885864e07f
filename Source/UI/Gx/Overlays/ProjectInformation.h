#pragma once

#include "UI/Gx/Overlays/PrimitiveFont.h"
#include "UI/Gx/Overlays/PrimitiveRenderer.h"
#include "UI/Gx/Scene/RenderingContext.h"

namespace UI::Gx {

/// The title in the lower left corner of lit pictures: the logo and the name of the project, its date and its place.
class ProjectInformation final {
  public:
    explicit ProjectInformation(const GlobalResources& resources)
        : renderer_(resources) {}

    /// Nothing in views that don't want it.
    void Draw(RenderCommandEncoder& encoder, const RenderingContext& context, const Model::Base::Project& project);

  private:
    using DrawState = PrimitiveBuffer::DrawState;
    /// Returns its width.
    float DrawLogo(const DrawState& state, const Core::Imaging::Image& logo, float left, float bottom, float scale);
    void DrawTexts(const DrawState& state, const Model::Base::Project& project, float left, float bottom, float scale,
                   float maximumWidth);

    PrimitiveBuffer buffer_;
    PrimitiveRenderer renderer_;
    Core::Types::Ref<PrimitiveFont> large_, small_; // of the last picture's scale
};

} // namespace UI::Gx
