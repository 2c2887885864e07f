/*
 * A scrollbar knows only fractions, not the size of what it scrolls. Its owner sets the thumb
 * fraction and position, and hears through the handler when the user drags. Setting the position
 * from code doesn't call the handler.
 */
#pragma once

#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

class GxUiScrollbar;

class GxUiScrollbarHandler {
  public:
    virtual void Scrolled(GxUiScrollbar& scrollbar) = 0;

  protected:
    // Not virtual but protected: a handler can't be deleted through this interface.
    ~GxUiScrollbarHandler() = default;
};

class GxUiScrollbar final : public GxUiWindow {
  public:
    enum class Direction : uint8_t { Horizontal, Vertical };
    GxUiScrollbar(GxUiWindow& parent, Direction direction, GxUiScrollbarHandler& handler)
        : GxUiWindow(parent, 0)
        , direction_(direction)
        , handler_(handler) {}

    /// The part of the whole that is seen, up to 1.
    void SetThumbFraction(float fraction) { thumbFraction_ = fraction; }
    /// From 0 to 1.
    void SetPosition(float position) { position_ = position; }
    float GetPosition() const { return position_; }

    Vector2i GetPreferredSize() const override;
    bool OnMouse(MouseEvent kind, Vector2i position, Vector2f wheel, uint32_t modifiers) override;
    void OnDraw(Buffer& buffer, DrawState state) override;

  private:
    int32_t GetLength() const { return direction_ == Direction::Vertical ? GetHeight() : GetWidth(); }
    // Rounded to whole pixels: a quarter of 200 is 50.
    int32_t GetThumbLength() const { return int32_t(float(GetLength()) * thumbFraction_ + 0.5f); }
    Rect GetThumb() const;

    Direction direction_;
    // Must outlive the bar's use of it.
    GxUiScrollbarHandler& handler_;
    float thumbFraction_ = 1;
    float position_ = 0;
    bool isDragged_ = false;
    Vector2i pressPoint_;
    // The position at the press, to which the distance dragged is added.
    float pressPosition_ = 0;
};

} // namespace UI::Support
