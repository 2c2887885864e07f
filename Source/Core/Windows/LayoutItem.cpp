/*
 * Scales layout sizes to the DPI of a window and moves or hides the control that belongs to an
 * item.
 */
#include "Core/Windows/LayoutItem.h"

namespace Core::Windows {

Vector2i LayoutItem::Measure(WindowHandle window) const {
    return hidden_ ? Vector2i() : Scale(preferredSize_, window);
}

int32_t LayoutItem::Scale(int32_t length, WindowHandle window) {
    // Rounds to the nearest pixel, halves away from zero: 5 at a scale of 1.5 gives 8.
    return int32_t(std::lround(float(length) * window.GetDpiScale()));
}

void LayoutWindowItem::SetHidden(bool hidden) {
    LayoutItem::SetHidden(hidden);
    window_.Show(!hidden);
}

void LayoutWindowItem::Arrange(WindowHandle window, int32_t x, int32_t y, int32_t width, int32_t height) {
    // Keeps the whole place, before any centring.
    bounds_ = Rect::FromSize(x, y, width, height);
    int32_t measured = Measure(window).y;
    // A control measuring 24 in a place 40 high moves down by 8.
    if ((flags_ & CentreVertically) && measured < height) {
        y += (height - measured) / 2;
        height = measured;
    }
    window_.Move(x, y, width, height);
}

} // namespace Core::Windows
