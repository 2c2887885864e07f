/*
 * Turns a press and release of the left button into one ButtonClicked call, and draws the picture
 * by state. OnMouse arms isPressed_, which OnDraw reads to pick between highlight and brightness.
 */
#include "UI/Support/Widgets/GxUiButton.h"

#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support {

Core::Types::Composite::Vector2i GxUiButton::GetPreferredSize() const {
    float scale = GetSpace().GetDpiScale();
    return {int32_t(float(size_.x) * scale), int32_t(float(size_.y) * scale)};
}

bool GxUiButton::OnMouse(MouseEvent kind, Vector2i, Vector2f, uint32_t) {
    if (kind == MouseEvent::LeftDown) {
        // A disabled button takes the press without being armed, so the release does nothing.
        isPressed_ = isEnabled_;
        return true;
    }
    if (kind != MouseEvent::LeftUp) return false;
    // Disarmed before the handler is called. A release outside the button gives up the click.
    if (std::exchange(isPressed_, false) && IsCursorInside()) handler_.ButtonClicked(*this);
    return true;
}

void GxUiButton::OnDraw(Buffer& buffer, DrawState state) {
    const GxUiSpace::Theme& theme = GetSpace().theme;
    bool isHot = IsCursorInside();
    float width = float(GetWidth()), height = float(GetHeight());
    if (isHot && !isPressed_) {
        state.blending = Buffer::Blending::AddByAlpha;
        state.color = theme.hover;
        buffer.AddRectangle(state, 0, 0, width, height);
        // Puts the picture above the highlight.
        ++state.layer;
    }
    if (!image_) return;
    float brightness = !isEnabled_ ? theme.disabled : isPressed_ && isHot ? theme.hot : theme.normal;
    state.blending = Buffer::Blending::Over;
    state.color = Core::Types::Colour::Scale(theme.foreground, brightness);
    state.picture = image_.Get();
    buffer.AddRectangle(state, 0, 0, width, height);
}

} // namespace UI::Support
