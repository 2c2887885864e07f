/*
 * Draws a scrollbar and turns dragging its thumb into a position from 0 to 1. Length, thumb
 * fraction and position give the thumb's rectangle, which serves both for hit testing and for
 * drawing. A press notes where the drag began, each move derives the position from that and then
 * tells the handler, which reads it back from the bar.
 */
#include "UI/Support/Widgets/GxUiScrollbar.h"

#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support {

// Only the thickness is asked for; the length is up to whoever places the bar.
Core::Types::Composite::Vector2i GxUiScrollbar::GetPreferredSize() const {
    int32_t thickness = ToPixels(GetSpace().theme.scrollbarThickness);
    return direction_ == Direction::Vertical ? Vector2i{thickness, 0} : Vector2i{0, thickness};
}

// The edges are inclusive and a line is left free all round. A vertical bar 100 long with a
// fraction of 0.25 at 0.5 has its thumb start at 38; with a line of 1 pixel it runs from 39 to 61.
Core::Types::Composite::Rect GxUiScrollbar::GetThumb() const {
    int32_t length = GetThumbLength(), line = ToPixels(1);
    int32_t start = int32_t(float(GetLength() - length) * position_ + 0.5f);
    return direction_ == Direction::Vertical
               ? Rect(line, start + line, GetWidth() - 1 - line, start + length - 1 - line)
               : Rect(start + line, line, start + length - 1 - line, GetHeight() - 1 - line);
}

bool GxUiScrollbar::OnMouse(MouseEvent kind, Vector2i position, Vector2f, uint32_t) {
    switch (kind) {
    case MouseEvent::LeftDown:
        isDragged_ = GetThumb().Contains(position);
        pressPoint_ = position;
        pressPosition_ = position_;
        // A press beside the thumb is taken but starts no drag.
        return true;
    case MouseEvent::LeftUp:
        isDragged_ = false;
        return true;
    case MouseEvent::Move: {
        int32_t room = GetLength() - GetThumbLength();
        // Without room the thumb fills the bar, and the division below would have no meaning.
        if (!isDragged_ || room <= 0) return true;
        Vector2i moved = position - pressPoint_;
        float distance = float(direction_ == Direction::Vertical ? moved.y : moved.x) / float(room);
        // Counted from the press and not from the last move, so a pointer that went past the end
        // and returns meets the thumb at the same spot.
        position_ = std::clamp(pressPosition_ + distance, 0.0f, 1.0f);
        handler_.Scrolled(*this);
        return true;
    }
    default:
        return false;
    }
}

void GxUiScrollbar::OnDraw(Buffer& buffer, DrawState state) {
    using Core::Types::Colour::Scale;
    const GxUiSpace::Theme& theme = GetSpace().theme;
    Rect thumb = GetThumb();
    int32_t line = ToPixels(1);
    if (isDragged_ || thumb.Contains(GetMousePoint())) {
        state.color = theme.hover;
        state.blending = Buffer::Blending::AddByAlpha;
        buffer.AddRectangle(state, Rect(line, line, GetWidth() - 1 - line, GetHeight() - 1 - line));
        state.blending = Buffer::Blending::Off;
        // Each part goes a layer higher to cover the one before.
        ++state.layer;
    }
    float brightness = isDragged_ ? theme.hot : theme.normal;
    state.color = Scale(theme.track, brightness);
    buffer.AddRectangle(state, thumb);
    ++state.layer;
    state.color = Scale(theme.foreground, brightness);
    buffer.AddRectangle(state, Rect(thumb.left + line, thumb.top + line, thumb.right - line, thumb.bottom - line));
}

} // namespace UI::Support
