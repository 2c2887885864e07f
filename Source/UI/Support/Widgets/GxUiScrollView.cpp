/*
 * Shows a window-sized part of larger content by sliding a content window about inside a clipping
 * viewport. SetBounds decides which bars are needed, sizes the viewport to what they leave and
 * ends in PlaceContent, which turns the bar positions into the content's offset. The bars hold the
 * scroll position; dragging them, the wheel and ScrollToStart change it there and then place the
 * content again. When the content gets a new size it makes the view repeat its own layout.
 */
#include "UI/Support/Widgets/GxUiScrollView.h"

#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support {

namespace {

constexpr uint32_t WheelStep = 10; // in 1/96 inch; a notch is two

} // namespace

class GxUiScrollView::Content final : public GxUiWindow {
  public:
    Content(GxUiWindow& viewport, GxUiScrollView& view)
        : GxUiWindow(viewport, 0)
        , view_(view) {}

    // The sizes are compared before the base class takes the new bounds. PlaceContent comes
    // through here too, but it only moves the content, so the view isn't laid out again and the
    // two don't call each other forever.
    void SetBounds(const Rect& bounds) override {
        bool isResized = bounds.GetWidth() != GetWidth() || bounds.GetHeight() != GetHeight();
        GxUiWindow::SetBounds(bounds);
        // A view that has no bounds yet does this work when it first gets them.
        if (isResized && view_.GetBounds().valid) view_.SetBounds(view_.GetBounds());
    }

  private:
    GxUiScrollView& view_;
};

// The content is a child of the viewport, so viewport_ has to be declared, and thereby
// constructed, before content_.
GxUiScrollView::GxUiScrollView(GxUiWindow& parent)
    : GxUiWindow(parent, 0)
    , viewport_(new GxUiWindow(*this, ClipToBounds))
    , content_(new Content(*viewport_, *this))
    , vertical_(new GxUiScrollbar(*this, GxUiScrollbar::Direction::Vertical, *this))
    , horizontal_(new GxUiScrollbar(*this, GxUiScrollbar::Direction::Horizontal, *this)) {}

int32_t GxUiScrollView::GetRequiredWidth(int32_t height) const {
    return content_->GetWidth() + (content_->GetHeight() > height ? vertical_->GetPreferredSize().x : 0);
}

void GxUiScrollView::SetBounds(const Rect& bounds) {
    GxUiWindow::SetBounds(bounds);
    int32_t width = GetWidth(), height = GetHeight();
    int32_t contentWidth = content_->GetWidth(), contentHeight = content_->GetHeight();
    int32_t barWidth = vertical_->GetPreferredSize().x, barHeight = horizontal_->GetPreferredSize().y;
    // One bar takes room from the other direction and can make the second necessary. With a view
    // of 100 x 100, bars of 10 and content of 120 x 95, the horizontal bar leaves a height of 90,
    // so both bars appear.
    bool isTooHigh = contentHeight > height || (contentWidth > width && contentHeight + barHeight > height);
    bool isTooWide = contentWidth > width || (isTooHigh && contentWidth + barWidth > width);
    int32_t viewWidth = std::max(width - (isTooHigh ? barWidth : 0), 1);
    int32_t viewHeight = std::max(height - (isTooWide ? barHeight : 0), 1);
    viewport_->SetBounds(Rect::FromSize(0, 0, viewWidth, viewHeight));

    vertical_->SetVisible(isTooHigh);
    if (isTooHigh) {
        vertical_->SetThumbFraction(std::min(float(viewHeight) / float(contentHeight), 1.0f));
        vertical_->SetBounds(Rect::FromSize(viewWidth, 0, barWidth, viewHeight));
    }
    horizontal_->SetVisible(isTooWide);
    if (isTooWide) {
        horizontal_->SetThumbFraction(std::min(float(viewWidth) / float(contentWidth), 1.0f));
        horizontal_->SetBounds(Rect::FromSize(0, viewHeight, viewWidth, barHeight));
    }
    PlaceContent();
}

void GxUiScrollView::ScrollToStart() {
    vertical_->SetPosition(0);
    horizontal_->SetPosition(0);
    PlaceContent();
}

// Offsets are zero or negative: with 200 pixels hidden and a position of 0.25, the content starts
// at -50. A direction without a bar starts at 0, whatever position its bar still holds. Content
// without valid bounds is left alone.
void GxUiScrollView::PlaceContent() {
    auto getOffset = [](const GxUiScrollbar& bar, int32_t hidden) {
        return bar.IsVisible() ? -int32_t(float(std::max(hidden, 0)) * bar.GetPosition() + 0.5f) : 0;
    };
    Rect place = Rect::FromSize(getOffset(*horizontal_, content_->GetWidth() - viewport_->GetWidth()),
                                getOffset(*vertical_, content_->GetHeight() - viewport_->GetHeight()),
                                content_->GetWidth(), content_->GetHeight());
    if (content_->GetBounds().valid && place != content_->GetBounds()) content_->SetBounds(place);
}

bool GxUiScrollView::OnMouse(MouseEvent kind, Vector2i, Vector2f wheel, uint32_t) {
    if (kind != MouseEvent::Wheel) return false;
    int32_t hidden = std::max(content_->GetHeight() - viewport_->GetHeight(), 0);
    // The wheel moves by pixels, which are then turned back into a bar position. With 200 hidden,
    // a top of -50 and a step of 10 pixels, a wheel.y of -2 gives -70 and thus 0.35.
    int32_t top =
        std::clamp(content_->GetBounds().top + int32_t(float(GetSpace().ToPixels(WheelStep)) * wheel.y), -hidden, 0);
    vertical_->SetPosition(hidden ? -float(top) / float(hidden) : 0);
    PlaceContent();
    // Taken even if nothing is hidden, so the wheel doesn't go on to a parent.
    return true;
}

} // namespace UI::Support
