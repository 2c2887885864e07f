#pragma once

#include "Core/Types/Property.h"
#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

/// Shows from which side the view looks. Left and right are those of the stage, as seen by who stands on it.
class ViewCube final : public GxUiWindow {
  public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    static constexpr uint32_t Size = 80; ///< in 1/96 inch

    ViewCube(GxUiWindow& parent, const Core::Types::ColorProperty& color)
        : GxUiWindow(parent, 0)
        , color_(color) {}

    /// From the world to the camera.
    void SetOrientation(const Matrix4f& view) { orientation_ = view; }

    Vector2i GetPreferredSize() const override { return {ToPixels(Size), ToPixels(Size)}; }
    void OnDraw(Buffer& buffer, DrawState state) override;

  private:
    void DrawFace(Buffer& buffer, DrawState state, const Matrix4f& turn, const String& label);

    const Core::Types::ColorProperty& color_;
    Matrix4f orientation_;
};

} // namespace UI::Support
