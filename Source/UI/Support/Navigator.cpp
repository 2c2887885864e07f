#include "UI/Support/Navigator.h"

#include "UI/Support/Configuration.h"

#include <cstdlib>

namespace UI::Support {

using Core::Windows::CursorShape;
using Core::Windows::Window;
using PickMode = Model::Base::Selection::PickMode;

static PickMode GetPickMode(uint32_t modifiers) {
    return modifiers & Window::Shift     ? PickMode::Add
           : modifiers & Window::Control ? PickMode::Toggle
                                         : PickMode::Replace;
}

void Navigator::OnMouse(MouseEvent kind, Vector2i position, float wheel, uint32_t modifiers) {
    if (kind == MouseEvent::LeftDown && modifiers & Window::Alt) kind = MouseEvent::MiddleDown;
    switch (kind) {
    case MouseEvent::LeftDown:
    case MouseEvent::LeftDoubleClick:
        if (mode_ != Mode::Idle) break;
        RecordPress(position);
        BeginMode(kind == MouseEvent::LeftDown ? Mode::Clicking : Mode::DoubleClicking);
        break;
    case MouseEvent::MiddleDown:
        if (mode_ != Mode::Idle) break;
        handler_.BeginNavigation(false);
        BeginMode(Mode::Navigating);
        UpdateNavigationType(modifiers);
        RecordPress(position);
        break;
    case MouseEvent::LeftUp:
    case MouseEvent::MiddleUp:
        Release(position, modifiers);
        break;
    case MouseEvent::Move:
        Move(position);
        break;
    case MouseEvent::Wheel:
        TurnWheel(position, wheel, modifiers);
        break;
    default:
        break;
    }
}

bool Navigator::OnKey(uint32_t key, uint32_t modifiers) {
    if (mode_ != Mode::Navigating || key != Core::Windows::Key::ShiftOrControl) return false;
    UpdateNavigationType(modifiers);
    handler_.Refresh();
    return true;
}

void Navigator::BeginMode(Mode mode) {
    // The hidden cursor stays where it is, so that a drag has no edge of the screen.
    if (mode == Mode::Navigating) {
        host_.StoreCursorPosition();
        host_.SetCursor(CursorShape::Hidden);
    }
    mode_ = mode;
    handler_.Refresh();
}

void Navigator::EndMode() {
    if (mode_ == Mode::Navigating) {
        handler_.EndNavigation(false);
        host_.RestoreCursorPosition();
        host_.SetCursor(CursorShape::Arrow);
    }
    mode_ = Mode::Idle;
    handler_.Refresh();
}

void Navigator::Release(Vector2i position, uint32_t modifiers) {
    if (mode_ == Mode::Idle) return;
    Update(position);
    if (mode_ == Mode::Clicking || mode_ == Mode::DoubleClicking) {
        Vector2i from = HasDragged() ? press_ : previous_;
        int32_t width = std::abs(previous_.x - press_.x), height = std::abs(previous_.y - press_.y);
        DominantAxis axis = width == 0 && height == 0 ? DominantAxis::None
                            : width > height          ? DominantAxis::Horizontal
                                                      : DominantAxis::Vertical;
        PickMode mode = mode_ == Mode::DoubleClicking ? PickMode::Deeper : GetPickMode(modifiers);
        handler_.SelectInRectangle(from.x, from.y, previous_.x, previous_.y, mode, axis);
    }
    EndMode();
}

void Navigator::Move(Vector2i position) {
    if (mode_ == Mode::Idle) return;
    Update(position);
    Vector2i delta = current_ - previous_;
    if (mode_ == Mode::Navigating) {
        handler_.Navigate(type_, delta.x, delta.y, false);
    } else {
        handler_.Refresh();
    }
}

void Navigator::TurnWheel(Vector2i position, float wheel, uint32_t modifiers) {
    if (mode_ != Mode::Idle) return;
    int32_t amount = int32_t(wheel * (configuration_.InvertZoom.GetValue() ? -40 : 40));
    UpdateNavigationType(modifiers);
    handler_.BeginZoom(false);
    handler_.ZoomAt(type_, position.x, position.y, amount, false);
    handler_.EndZoom(false);
}

bool Navigator::HasDragged() const {
    return std::abs(press_.x - previous_.x) >= 4 || std::abs(press_.y - previous_.y) >= 4;
}

void Navigator::UpdateNavigationType(uint32_t modifiers) {
    bool shift = modifiers & Window::Shift, control = modifiers & Window::Control;
    bool fliesFreely = (configuration_.FreeFlightNavigation.GetValue() != 0) != (shift && !control);
    type_ = control && !shift ? NavigationType::LookAround
            : fliesFreely     ? NavigationType::FreeFlight
                              : NavigationType::Orbit;
}

std::optional<Navigator::RubberBand> Navigator::GetRubberBand() const {
    if (mode_ != Mode::Clicking || !HasDragged()) return std::nullopt;
    return RubberBand{press_, previous_};
}

} // namespace UI::Support
