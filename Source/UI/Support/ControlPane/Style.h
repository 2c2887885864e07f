#pragma once

#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support::ControlPane {

/// How the pane looks. Sizes are in 1/96 inch.
struct Style {
    using Color = Core::Types::Color;
    using Image = Core::Types::Ref<Core::Imaging::Image>;

    Color background = Color::FromRgb(0x1F2D2F);
    Color lightEdge = Color::FromRgb(0x314244);
    Color darkEdge = Color::Black();
    uint32_t optionsWidth = 125;
    uint32_t fixtureWindowWidth = 145; ///< at least; titles and values need it
    uint32_t pictureHeight = 110;      ///< of what is no slider
    uint32_t margin = 5, spacing = 5;
    uint32_t headerSpacing = 3;
    uint32_t iconSize = 18;
    float opacity = 0.75f;

    /// One of the resources below ControlPane; null when there is none.
    static Image LoadImage(const char* name);
    /// The background and edges of everything in the pane. The state is above them afterwards.
    void DrawFrame(Gx::PrimitiveBuffer& buffer, GxUiWindow::DrawState& state, const GxUiWindow& window) const;
};

/// A square picture.
class IconWindow final : public GxUiWindow {
  public:
    IconWindow(GxUiWindow& parent, uint32_t size, Style::Image image)
        : GxUiWindow(parent, 0)
        , size_(size)
        , image_(std::move(image)) {}
    Vector2i GetPreferredSize() const override { return {ToPixels(size_), ToPixels(size_)}; }
    void OnDraw(Buffer& buffer, DrawState state) override;

  private:
    uint32_t size_;
    Style::Image image_;
};

} // namespace UI::Support::ControlPane
