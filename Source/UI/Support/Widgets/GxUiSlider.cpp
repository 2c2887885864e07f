/*
 * Lets the user drag a value or a range between 0 and 1, and draws it. A press on a handle grabs
 * it, moves add scaled steps to the value or to the ends of the range, and the release puts the
 * cursor back on the handle. content_ says which of value_ and range_ counts, while drag_ says
 * what is held; Control can turn a value into a range in the middle of a drag. The setters don't
 * call the handler, only input does. Handles are computed from the current content whenever they
 * are needed.
 */
#include "UI/Support/Widgets/GxUiSlider.h"

#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support {

using Core::Types::Colour::Scale;
using Core::Windows::Window;

namespace {

// Part of the whole range that a drag over the full track covers.
constexpr float Speed = 0.5f, FineSpeed = 0.05f;

// The lower bound is applied last and wins if the bounds cross.
float Limit(float value, float low = 0, float high = 1) {
    return std::max(std::min(value, high), low);
}

Core::Types::Composite::Vector2i GetMiddle(const Core::Types::Composite::Rect& rectangle) {
    return {(rectangle.left + rectangle.right) / 2, (rectangle.top + rectangle.bottom) / 2};
}

/// Nothing is left of what is too small.
Core::Types::Composite::Rect Inset(const Core::Types::Composite::Rect& rectangle, int32_t distance) {
    Core::Types::Composite::Rect result = {rectangle.left + distance, rectangle.top + distance,
                                           rectangle.right - distance, rectangle.bottom - distance};
    // A rectangle 4 pixels wide, from 0 to 3, inset by 2 would run from 2 to 1 and becomes
    // invalid.
    result.valid = result.right >= result.left && result.bottom >= result.top;
    return result;
}

} // namespace

void GxUiSlider::SetValue(float value) {
    content_ = Content::Value;
    value_ = Limit(value);
}

// Each end is limited by itself and the two aren't sorted, so low must not be above high.
void GxUiSlider::SetRange(GxUiRange range) {
    content_ = Content::Range;
    range_ = {Limit(range.low), Limit(range.high)};
}

void GxUiSlider::Clear() {
    content_ = Content::None;
}

std::optional<float> GxUiSlider::GetValue() const {
    return content_ == Content::Value ? std::optional(value_) : std::nullopt;
}

std::optional<GxUiRange> GxUiSlider::GetRange() const {
    return content_ == Content::Range ? std::optional(range_) : std::nullopt;
}

Core::Types::Composite::Vector2i GxUiSlider::GetPreferredSize() const {
    const GxUiSpace::Theme& theme = GetSpace().theme;
    return {ToPixels(theme.sliderHandleWidth), ToPixels(theme.sliderHandleHeight)};
}

// The track starts a third of a handle in from each side, so a handle at either end sticks out
// over it. A handle 12 wide gives an inset of 4.
Core::Types::Composite::Rect GxUiSlider::GetTrack() const {
    int32_t inset = ToPixels(GetSpace().theme.sliderHandleWidth) / 3;
    return {inset, 0, GetWidth() - inset - 1, GetHeight() - 1};
}

Core::Types::Composite::Rect GxUiSlider::GetHandle(float value) const {
    int32_t width = ToPixels(GetSpace().theme.sliderHandleWidth);
    int32_t height = ToPixels(GetSpace().theme.sliderHandleHeight);
    // The handle stays within the slider: with a width of 112 and a handle of 12, the value 0.5
    // puts its left edge at 50 and 1 puts it at 100.
    int32_t x = int32_t(float(GetWidth() - width) * value + 0.5f);
    return Rect::FromSize(x, GetHeight() / 2 - height / 2, width, height);
}

// Low comes before high; Release and OnDraw count on this order.
std::vector<Core::Types::Composite::Rect> GxUiSlider::GetHandles() const {
    if (content_ == Content::Value) return {GetHandle(value_)};
    if (content_ == Content::Range) return {GetHandle(range_.low), GetHandle(range_.high)};
    return {};
}

// --- input ---

bool GxUiSlider::OnMouse(MouseEvent kind, Vector2i position, Vector2f, uint32_t modifiers) {
    switch (kind) {
    case MouseEvent::LeftDown:
        if (isEnabled_) Press(position);
        return true;
    case MouseEvent::Move:
        if (drag_ != Drag::None) Move(position, modifiers);
        return true;
    case MouseEvent::LeftUp:
        if (drag_ != Drag::None) Release();
        return true;
    default:
        return false;
    }
}

// A value or range is only grabbed by its handles; a press elsewhere changes nothing. Where both
// handles of a range overlap, the low one is taken.
void GxUiSlider::Press(Vector2i position) {
    if (content_ == Content::Value) {
        if (GetHandle(value_).Contains(position)) Grab(Drag::Value, GetHandle(value_), position);
    } else if (content_ == Content::Range) {
        if (GetHandle(range_.low).Contains(position)) {
            Grab(Drag::Low, GetHandle(range_.low), position);
        } else if (GetHandle(range_.high).Contains(position)) {
            Grab(Drag::High, GetHandle(range_.high), position);
        }
    } else if (Rect track = GetTrack(); track.GetWidth() > 0) {
        // An empty slider takes its value from the place pressed: 50 pixels into a track of 200
        // gives 0.25. The drag then goes on from there.
        SetValue(float(position.x - track.left) / float(track.GetWidth()));
        Grab(Drag::Value, GetHandle(value_), position);
        // After Grab, which sets it. The call below already reports the first change, so later
        // moves of this drag must not.
        isFirstChange_ = false;
        handler_.ValueChanged(*this, value_, true);
    }
}

void GxUiSlider::Grab(Drag drag, const Rect& handle, Vector2i position) {
    drag_ = drag;
    // Kept so that Release can put the cursor at the same point of the handle, wherever that is by
    // then.
    grip_ = position - GetMiddle(handle);
    lastPosition_ = position;
    isFirstChange_ = true;
    hiddenCursor_.emplace(GetSpace().GetHost());
}

void GxUiSlider::Move(Vector2i position, uint32_t modifiers) {
    int32_t length = GetTrack().GetWidth();
    if (length <= 0) return;
    // Steps are relative to the last move, so pressing Shift during a drag changes the speed
    // without a jump. On a track of 200, 20 pixels make 0.05, or 0.005 with Shift.
    float distance = float(position.x - lastPosition_.x) / float(length);
    distance *= modifiers & Window::Shift ? FineSpeed : Speed;
    lastPosition_ = position;
    if (drag_ == Drag::Value) {
        MoveValue(distance, modifiers & Window::Control);
    } else {
        MoveRange(distance, modifiers);
    }
}

void GxUiSlider::MoveValue(float distance, bool makesRange) {
    // Taken once for both calls below: if the range is refused, ValueChanged still hears that this
    // is the first change.
    bool isFirst = std::exchange(isFirstChange_, false);
    if (makesRange && distance != 0) {
        // Opens evenly around the value: 0.5 moved by -0.1 asks for 0.4 to 0.6.
        GxUiRange range = {Limit(value_ - std::abs(distance)), Limit(value_ + std::abs(distance))};
        if (handler_.RangeRequested(*this, range, distance < 0, isFirst)) {
            SetRange(range);
            // The end that lies in the direction of the movement is held from now on, and further
            // moves go to MoveRange.
            drag_ = distance > 0 ? Drag::High : Drag::Low;
            return;
        }
    }
    value_ = Limit(value_ + distance);
    handler_.ValueChanged(*this, value_, isFirst);
}

// By default only the held end moves. Control is looked at before Alt, so it wins if both are
// down.
void GxUiSlider::MoveRange(float distance, uint32_t modifiers) {
    float low = distance, high = distance;
    if (modifiers & Window::Control) {
        (drag_ == Drag::Low ? high : low) = -distance;
    } else if (!(modifiers & Window::Alt)) {
        (drag_ == Drag::Low ? high : low) = 0;
    }
    // The ends can meet but not cross. In 0.4 to 0.6, moving the low end by 0.3 stops it at 0.6.
    // The high end is limited after this, against the new low.
    range_.low = Limit(std::min(range_.low + low, range_.high));
    range_.high = Limit(range_.high + high, range_.low);
    handler_.RangeChanged(*this, range_, std::exchange(isFirstChange_, false));
}

void GxUiSlider::Release() {
    // A range closed to a point becomes a plain value again. This precedes GetHandles, which then
    // gives a single handle that is both front and back.
    if (content_ == Content::Range && range_.low == range_.high) SetValue(range_.low);
    std::vector<Rect> handles = GetHandles();
    Drag drag = std::exchange(drag_, Drag::None);
    hiddenCursor_.reset();
    // The cursor comes back where it holds the handle.
    if (!handles.empty()) {
        SetCursorPosition(GetMiddle(drag == Drag::High ? handles.back() : handles.front()) + grip_);
    }
}

// --- drawing ---

void GxUiSlider::DrawStandardTrack(Buffer& buffer, DrawState& state, float brightness) {
    const GxUiSpace::Theme& theme = GetSpace().theme;
    Rect band = GetTrack();
    // Centres the band: a height of 20 and a thickness of 6 give an inset of 7, leaving rows 7 to
    // 12.
    int32_t inset = band.GetHeight() / 2 - ToPixels(theme.sliderTrackThickness) / 2;
    band.top += inset;
    band.bottom -= inset;
    state.color = Scale(theme.track, brightness);
    buffer.AddRectangle(state, band);
    ++state.layer;

    Rect inner = Inset(band, ToPixels(1));
    if (style_ == Style::Hues) {
        // White leaves the colours of the ramp as they are, apart from the brightness.
        state.color = Scale(Color::White(), brightness);
        state.picture = GetSpace().GetHueRamp();
    } else {
        state.color = Scale(style_ == Style::Gradient ? gradient_[0] : theme.trackFill, brightness);
    }
    buffer.AddRectangle(state, inner);
    state.picture = nullptr;
    ++state.layer;
    if (style_ != Style::Gradient) return;
    // The first colour already fills the track. The second goes over it with alpha rising along
    // the ramp, which blends from one to the other.
    state.color = Scale(gradient_[1], brightness);
    state.blending = Buffer::Blending::Over;
    state.picture = GetSpace().GetAlphaRamp();
    buffer.AddRectangle(state, inner);
    state.picture = nullptr;
    state.blending = Buffer::Blending::Off;
    ++state.layer;
}

void GxUiSlider::OnDraw(Buffer& buffer, DrawState state) {
    const GxUiSpace::Theme& theme = GetSpace().theme;
    std::vector<Rect> handles = GetHandles();
    Vector2i mouse = GetMousePoint();
    bool isHot =
        drag_ != Drag::None || std::ranges::any_of(handles, [&](const Rect& handle) { return handle.Contains(mouse); });
    Rect whole = Rect::FromSize(0, 0, GetWidth(), GetHeight());
    if (style_ == Style::Custom) {
        // Custom drawing is told of the pointer even when the slider is disabled; the standard
        // highlight is left out then.
        DrawBackground(buffer, state, whole, isHot);
    } else if (isHot && isEnabled_) {
        state.color = theme.hover;
        state.blending = Buffer::Blending::AddByAlpha;
        buffer.AddRectangle(state, whole);
        state.blending = Buffer::Blending::Off;
        ++state.layer;
    }

    float brightness = drag_ != Drag::None ? theme.hot : isEnabled_ ? theme.normal : theme.disabled;
    if (style_ == Style::Custom) {
        DrawTrack(buffer, state, GetTrack());
    } else {
        DrawStandardTrack(buffer, state, brightness);
    }
    int32_t line = ToPixels(1);
    if (handles.size() == 2) {
        // The bar between the handles fits inside the track's outline, a line less on either side.
        int32_t thickness = ToPixels(theme.sliderTrackThickness) - 2 * line;
        int32_t from = GetMiddle(handles[0]).x, to = GetMiddle(handles[1]).x;
        state.color = Scale(theme.foreground, brightness);
        // Both middles are included: from 40 to 60 makes 21 pixels.
        buffer.AddRectangle(state, Rect::FromSize(from, (GetHeight() - thickness) / 2, to - from + 1, thickness));
        ++state.layer;
    }
    for (const Rect& handle : handles) {
        if (style_ == Style::Custom) {
            DrawHandle(buffer, state, handle);
            continue;
        }
        state.color = Scale(theme.track, brightness);
        buffer.AddRectangle(state, handle);
        ++state.layer;
        state.color = Scale(theme.foreground, brightness);
        buffer.AddRectangle(state, Inset(handle, line));
    }
}

} // namespace UI::Support
