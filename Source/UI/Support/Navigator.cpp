/*
 * Runs a small state machine over mouse events: a press picks a mode, moves feed that mode, and a
 * release carries out a pending selection and returns to Idle. The handler does the actual work on
 * camera and scene; here only positions, mode and navigation type are kept. Each press records its
 * position, and Update then shifts the last two positions along, from which drags take their
 * steps. Begin and end calls to the handler are paired through the mode, so the mode must change
 * through BeginMode and EndMode.
 */
#include "UI/Support/Navigator.h"

#include "UI/Support/Configuration.h"

#include <cstdlib>

namespace UI::Support {

using Core::Windows::Window;
using PickMode = Model::Base::Selection::PickMode;

// Shift wins when both keys are held, as it is tested first.
static PickMode GetPickMode(uint32_t modifiers) {
    return modifiers & Window::Shift     ? PickMode::Add
           : modifiers & Window::Control ? PickMode::Toggle
                                         : PickMode::Replace;
}

void Navigator::OnMouse(MouseEvent kind, Vector2i position, float wheel, uint32_t modifiers) {
    // Alt with the left button stands in for the middle one. LeftUp and MiddleUp share a path, so
    // the release needs no such translation.
    if (kind == MouseEvent::LeftDown && modifiers & Window::Alt) kind = MouseEvent::MiddleDown;
    switch (kind) {
    case MouseEvent::LeftDown:
    case MouseEvent::LeftDoubleClick:
        if (mode_ != Mode::Idle) break;
        RecordPress(position);
        if (kind == MouseEvent::LeftDoubleClick) {
            // With Shift or Control the handler isn't even asked for a move, because those presses
            // are meant to add to or toggle the selection.
            BeginMode(Mode::DoubleClicking);
        } else if (!(modifiers & (Window::Shift | Window::Control)) && handler_.BeginMove(position.x, position.y)) {
            // Being equal to press_ is the mark for "nothing has moved yet", which Release and
            // MoveSelection test.
            movedTo_ = position;
            BeginMode(Mode::Moving);
        } else {
            BeginMode(Mode::Clicking);
        }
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
        Move(position, modifiers);
        break;
    case MouseEvent::Wheel:
        TurnWheel(position, wheel, modifiers);
        break;
    default:
        break;
    }
}

bool Navigator::OnKey(uint32_t key, uint32_t modifiers) {
    // Reacts without waiting for the mouse to move, so that pressing Shift in the middle of a drag
    // shows at once.
    if ((mode_ != Mode::Navigating && mode_ != Mode::Moving) || key != Core::Windows::Key::ShiftOrControl) return false;
    if (mode_ == Mode::Moving) {
        MoveSelection(modifiers);
    } else {
        UpdateNavigationType(modifiers);
    }
    handler_.Refresh();
    return true;
}

void Navigator::BeginMode(Mode mode) {
    // So that a drag has no edge of the screen.
    if (mode == Mode::Navigating) hiddenCursor_.emplace(host_);
    mode_ = mode;
    handler_.Refresh();
}

void Navigator::EndMode() {
    if (mode_ == Mode::Navigating) {
        // Has to come before mode_ is set to Idle, since the mode tells which begin call is still
        // open.
        handler_.EndNavigation(false);
        hiddenCursor_.reset();
    }
    if (mode_ == Mode::Moving) handler_.EndMove();
    mode_ = Mode::Idle;
    handler_.Refresh();
}

void Navigator::Release(Vector2i position, uint32_t modifiers) {
    if (mode_ == Mode::Idle) return;
    // Afterwards previous_ is where the mouse was at the last event before the release, and the
    // selection below uses that point, not the one of the release.
    Update(position);
    // A click on the selection may mean something that stands within its box.
    bool hasMoved = mode_ == Mode::Moving && !(movedTo_ == press_);
    if (mode_ != Mode::Navigating && !hasMoved) {
        // Under the drag threshold both corners are the same point. A press at (100, 100) with
        // previous_ at (103, 102) picks at (103, 102), while previous_ at (104, 100) gives a
        // rectangle that starts at the press.
        Vector2i from = HasDragged(previous_) ? press_ : previous_;
        int32_t width = std::abs(previous_.x - press_.x), height = std::abs(previous_.y - press_.y);
        DominantAxis axis = width == 0 && height == 0 ? DominantAxis::None
                            : width > height          ? DominantAxis::Horizontal
                                                      : DominantAxis::Vertical;
        PickMode mode = mode_ == Mode::DoubleClicking ? PickMode::Deeper : GetPickMode(modifiers);
        handler_.SelectInRectangle(from.x, from.y, previous_.x, previous_.y, mode, axis);
    }
    EndMode();
}

void Navigator::Move(Vector2i position, uint32_t modifiers) {
    if (mode_ == Mode::Idle) return;
    Update(position);
    Vector2i delta = current_ - previous_;
    if (mode_ == Mode::Navigating) {
        handler_.Navigate(type_, delta.x, delta.y, false);
    } else if (mode_ == Mode::Moving) {
        MoveSelection(modifiers);
    } else {
        handler_.Refresh();
    }
}

/// With Shift only along the longer way.
void Navigator::MoveSelection(uint32_t modifiers) {
    // The threshold counts just for the first step; once the selection has left the press, each
    // pixel is followed.
    if (movedTo_ == press_ && !HasDragged(current_)) return;
    Vector2i offset = current_ - press_;
    // Clears the shorter component, and y on a tie: (30, -12) becomes (30, 0).
    if (modifiers & Window::Shift) (std::abs(offset.x) >= std::abs(offset.y) ? offset.y : offset.x) = 0;
    // The step leads from where the selection stands, not from the last mouse position. If it has
    // followed to (130, 112) from a press at (100, 100) and Shift goes down, it steps to (130,
    // 100), back onto the axis.
    handler_.MoveOnPlane(movedTo_, press_ + offset);
    movedTo_ = press_ + offset;
}

void Navigator::TurnWheel(Vector2i position, float wheel, uint32_t modifiers) {
    if (mode_ != Mode::Idle) return;
    // The cast cuts towards zero: a wheel of 0.5 gives 20, or -20 when inverted, and 0.02 gives 0.
    int32_t amount = int32_t(wheel * (configuration_.InvertZoom.GetValue() ? -40 : 40));
    UpdateNavigationType(modifiers);
    handler_.BeginZoom(false);
    handler_.ZoomAt(type_, position.x, position.y, amount, false);
    handler_.EndZoom(false);
}

bool Navigator::HasDragged(Vector2i to) const {
    return std::abs(press_.x - to.x) >= 4 || std::abs(press_.y - to.y) >= 4;
}

void Navigator::UpdateNavigationType(uint32_t modifiers) {
    bool shift = modifiers & Window::Shift, control = modifiers & Window::Control;
    // The inequality works as an exclusive or: Shift alone turns the configured default around,
    // and with Control held as well the default stands.
    bool fliesFreely = (configuration_.FreeFlightNavigation.GetValue() != 0) != (shift && !control);
    type_ = control && !shift ? NavigationType::LookAround
            : fliesFreely     ? NavigationType::FreeFlight
                              : NavigationType::Orbit;
}

std::optional<Navigator::RubberBand> Navigator::GetRubberBand() const {
    if (mode_ != Mode::Clicking || !HasDragged(current_)) return std::nullopt;
    return RubberBand{press_, current_};
}

} // namespace UI::Support
