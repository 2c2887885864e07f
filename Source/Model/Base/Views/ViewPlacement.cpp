/*
 * Sets and turns a view whose matrix rows are right, up, back and eye. LookAt derives the axes
 * from a direction, Turn rotates axes and eye together about a pivot, and ViewFrom goes through
 * LookAt. They write the axes through SetAxes, which leaves the eye row alone.
 */
#include "Model/Base/Views/ViewPlacement.h"

#include <algorithm>

namespace Model::Base {

using namespace Core::Types::Composite;

float ViewPlacement::LookAt(const Vector3f& eye, const Vector3f& focus) {
    Vector3f direction = (focus - eye).Normalized();
    focusDistance = (focus - eye).GetLength();
    // Right is kept horizontal, which makes the view level. Looking along (0, 0, -1) gives right
    // (1, 0, 0) and up (0, 1, 0).
    if (direction.x != 0 || direction.z != 0) {
        Vector3f right = Vector3f{-direction.z, 0, direction.x}.Normalized();
        SetAxes(right, Cross(right, direction).Normalized(), -direction);
    } else if (direction.y != 0) {
        // A vertical direction has no horizontal part to derive right from, so it is fixed to X.
        // Looking down puts -Z at the top.
        SetAxes({1, 0, 0}, {0, 0, direction.y < 0 ? -1.f : 1.f}, -direction);
    }
    placement.SetTranslation(eye);
    return focusDistance;
}

void ViewPlacement::Turn(const Vector3f& pivot, float yaw, float pitch) {
    Vector3f right = placement.GetAxis(0).Normalized();
    // Straight down and straight up are the ends, or the stage would stand on its head. Who does so already may go
    // back.
    const float height = std::atan2(placement.GetAxis(2).y, placement.GetAxis(1).y);
    const float end = std::max(Core::Types::Pi / 2, std::abs(height));
    // Only what is left up to the end is turned: at height 1.4, a pitch of 0.5 shrinks to about
    // 0.17.
    pitch = std::clamp(height + pitch, -end, end) - height;
    placement = placement * Matrix4f::Translation(-pivot) * Matrix4f::RotationAxis(right, pitch) *
                Matrix4f::RotationY(yaw) * Matrix4f::Translation(pivot);
    // Rounding would add up over a long drag.
    Vector3f back = placement.GetAxis(2).Normalized();
    right = Cross(placement.GetAxis(1), back).Normalized();
    SetAxes(right, Cross(back, right), back);
}

void ViewPlacement::ViewFrom(const Vector3f& side) {
    // Taken first, since LookAt overwrites the eye and the distance it is computed from.
    Vector3f focus = GetFocusPoint();
    LookAt(focus + side * focusDistance, focus);
}

void ViewPlacement::SetAxes(const Vector3f& right, const Vector3f& up, const Vector3f& back) {
    const Vector3f* axes[] = {&right, &up, &back};
    for (int i = 0; i < 3; ++i) {
        placement[4 * i] = axes[i]->x, placement[4 * i + 1] = axes[i]->y, placement[4 * i + 2] = axes[i]->z;
    }
}

} // namespace Model::Base
