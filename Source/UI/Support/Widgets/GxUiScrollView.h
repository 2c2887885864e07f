#pragma once

#include "UI/Support/Widgets/GxUiScrollbar.h"

namespace UI::Support {

/// Shows a part of something larger, with bars and the wheel to move it.
class GxUiScrollView final : public GxUiWindow, private GxUiScrollbarHandler {
  public:
    explicit GxUiScrollView(GxUiWindow& parent);

    /// What is put in here is seen. Whoever fills it gives it its full size.
    GxUiWindow& GetContent() const { return *content_; }
    /// For the whole width of the content, at this height.
    int32_t GetRequiredWidth(int32_t height) const;

    void ScrollToStart();

    Vector2i GetPreferredSize() const override { return {}; }
    void SetBounds(const Rect& bounds) override;
    bool OnMouse(MouseEvent kind, Vector2i position, Vector2f wheel, uint32_t modifiers) override;

  private:
    /// Tells the view when its size changes.
    class Content;

    void Scrolled(GxUiScrollbar&) override { PlaceContent(); }
    void PlaceContent();

    Ref<GxUiWindow> viewport_;
    Ref<GxUiWindow> content_;
    Ref<GxUiScrollbar> vertical_, horizontal_;
};

} // namespace UI::Support
