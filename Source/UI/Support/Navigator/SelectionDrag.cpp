/*
 * Turns the mouse's way during one drag into steps for the handler. Move sums up pixels and angle
 * since the press, Apply works out how much of that counts under the current modifiers and passes
 * on the difference to what was applied before, and UpdateSnap then looks for a snap at the new
 * place. At an edge, Slide also navigates until the mouse turns back. The constructor begins the
 * change, and either End or Cancel has to close it.
 */
#include "UI/Support/Navigator/SelectionDrag.h"

#include "UI/Support/Configuration.h"

#include <cmath>

namespace UI::Support {

using Core::Types::Degree;
using Core::Types::Pi;
using Core::Windows::Window;

void SelectionDrag::EndSlide() {
    if (!slide_) return;
    slide_.reset();
    handler_.EndNavigation(false);
}

void SelectionDrag::Cancel() {
    EndSlide();
    if (isSnapped_) handler_.CancelMoveSnap();
    handler_.RevertChange();
    box_ = start_;
}

void SelectionDrag::End() {
    EndSlide();
    if (isSnapped_) handler_.CommitMoveSnap();
    // Until now the box kept the anchor where the mouse had brought it, so that later steps didn't
    // start from a snapped place.
    if (snappedAnchor_) box_.anchor = *snappedAnchor_;
    handler_.EndChange();
}

void SelectionDrag::Move(Vector2i from, Vector2i to, Vector2i viewSize, uint32_t modifiers) {
    modifiers_ = modifiers;
    Vector2i delta = to - from;
    // The cursor's jump back after a slide isn't a movement. After a slide by -30 it reads as +30,
    // and the two cancel out, once.
    if (!slide_) delta = delta + std::exchange(slideOffset_, {});
    offset_ = offset_ + delta;
    if (grip_.kind == Kind::Rotate || grip_.kind == Kind::RotateEach) {
        auto getAngle = [&](Vector2i at) {
            return std::atan2(grip_.centre.y - float(at.y), float(at.x) - grip_.centre.x);
        };
        // The shorter way, also past the left.
        angle_ += std::remainder(getAngle(to) - getAngle(from), 2 * Pi);
    }
    // Offset and angle are collected before this too, so the first step catches up: 3 pixels and
    // then 2 give one step of 5.
    hasMoved_ |= std::abs(offset_.x) >= 4 || std::abs(offset_.y) >= 4;
    if (!hasMoved_) return;
    Apply();
    UpdateSnap();
    if (grip_.kind == Kind::Move && !grip_.face && configuration_.SlidingEdges.GetValue()) Slide(to, delta, viewSize);
}

void SelectionDrag::SetModifiers(uint32_t modifiers) {
    if (std::exchange(modifiers_, modifiers) == modifiers || !hasMoved_) return;
    Apply();
    UpdateSnap();
}

void SelectionDrag::Apply() {
    Vector2i offset = offset_;
    // Only the copy loses its smaller part, so releasing Shift brings it back. With (10, 3)
    // applied, pressing Shift gives (10, 0) and a step of (0, -3).
    if (modifiers_ & Window::Shift) (std::abs(offset.x) >= std::abs(offset.y) ? offset.y : offset.x) = 0;
    const Vector2i step = offset - applied_;
    switch (grip_.kind) {
    case Kind::Move:
        if (grip_.face) {
            handler_.MoveOnPlane(press_ + applied_, press_ + offset, grip_.plane, box_);
        } else {
            handler_.MoveOnScreen(step, box_);
        }
        break;
    case Kind::MoveAnchor:
        handler_.MoveAnchor(step, box_.anchor);
        break;
    case Kind::Rotate:
    case Kind::RotateEach: {
        float angle = angle_;
        if (modifiers_ & Window::Shift) {
            // Cuts towards zero: in steps of 15 degrees, 37 becomes 30 and -37 becomes -30.
            angle -= std::fmod(angle, configuration_.RotationSnapAngle.GetValue() * Degree);
        }
        float turn = angle - std::exchange(appliedAngle_, angle);
        if (turn == 0) break;
        handler_.Rotate(turn, box_.anchor, grip_.kind == Kind::RotateEach);
        box_.anchorAngle += turn;
        break;
    }
    case Kind::Scale:
        Scale(offset);
        break;
    }
    applied_ = offset;
}

/// From what it was at the press, so that nothing adds up. What is flat stays so.
void SelectionDrag::Scale(Vector2i offset) {
    static constexpr float Smallest = 16; // pixels
    const bool isLeft = grip_.corner == ScaleCorner::TopLeft || grip_.corner == ScaleCorner::BottomLeft;
    const bool isTop = grip_.corner == ScaleCorner::TopLeft || grip_.corner == ScaleCorner::TopRight;
    auto grow = [](float extent, int32_t by) {
        // Shrinking stops at 16 pixels, or at once for what was smaller: 100 dragged by -95 gives
        // 16, 10 dragged by -5 stays 10.
        return extent < 1 ? extent : std::max(extent + float(by), std::min(extent, Smallest));
    };
    const Vector2f extent{grow(grip_.extent.x, isLeft ? -offset.x : offset.x),
                          grow(grip_.extent.y, isTop ? -offset.y : offset.y)};
    const Vector2f before = std::exchange(scaledExtent_, extent);
    auto divide = [](float now, float then) { return then >= 1 ? now / then : 1; };
    // The handler gets factors on the current size: from 100 to 150 and back to 120 they are 1.5
    // and 0.8.
    handler_.Scale(grip_.corner, {divide(extent.x, before.x), divide(extent.y, before.y)}, box_);
}

void SelectionDrag::UpdateSnap() {
    const bool maySnap = grip_.maySnap && !(modifiers_ & (Window::Shift | Window::Control));
    if (grip_.kind == Kind::Move) {
        if (maySnap) {
            isSnapped_ = handler_.SnapMove();
        } else if (std::exchange(isSnapped_, false)) {
            handler_.CancelMoveSnap();
        }
    } else if (grip_.kind == Kind::MoveAnchor) {
        snappedAnchor_ = maySnap ? handler_.SnapAnchor(box_.anchor) : std::nullopt;
    }
}

/// At an edge, the view goes on while the cursor stays. The way back to the middle ends it.
void SelectionDrag::Slide(Vector2i position, Vector2i delta, Vector2i viewSize) {
    constexpr int32_t Outer = 25, Inner = 50; // pixels from the edge
    if (!slide_) {
        // Starts only on the way outwards, so a press near the edge can still be dragged inwards.
        if ((position.x < Outer && delta.x < 0) || (position.y < Outer && delta.y < 0) ||
            (position.x >= viewSize.x - Outer && delta.x > 0) || (position.y >= viewSize.y - Outer && delta.y > 0)) {
            handler_.BeginNavigation(false);
            slide_.emplace(host_);
        }
        return;
    }
    slideOffset_ = slideOffset_ + delta;
    handler_.Navigate(NavigationType::FreeFlight, -delta.x, -delta.y, false);
    if ((position.x < Inner && delta.x > 0) || (position.y < Inner && delta.y > 0) ||
        (position.x >= viewSize.x - Inner && delta.x < 0) || (position.y >= viewSize.y - Inner && delta.y < 0)) {
        EndSlide();
    }
}

} // namespace UI::Support
