#pragma once

#include "Core/Types/Composite.h"

namespace Model::Base {

/// Where a camera or a 3-D view stands and what it looks at. The rows of the matrix are its right, up and back axes and
/// the eye. Angles are radians.
struct ViewPlacement {
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;

    Matrix4f placement;
    float focusDistance = 0;

    Vector3f GetEyePosition() const { return placement.GetTranslation(); }
    Vector3f GetFocusPoint() const { return GetEyePosition() - placement.GetAxis(2) * focusDistance; }
    Vector3f GetUpVector() const { return placement.GetAxis(1); }

    /// Level, as far as the direction allows. Returns the distance; without one the view keeps its direction.
    float LookAt(const Vector3f& eye, const Vector3f& focus);

    // Yaw turns to the left as seen from above, pitch to look down.
    void OrbitAroundFocus(float yaw, float pitch) { Turn(GetFocusPoint(), yaw, pitch); }
    void TurnAroundEye(float yaw, float pitch) { Turn(GetEyePosition(), yaw, pitch); }
    /// Along its own right and up axes.
    void Pan(float x, float y) { placement = Matrix4f::Translation(x, y, 0) * placement; }

    // The focus point and its distance stay.
    void ViewFromPositiveY() { ViewFrom({0, 1, 0}); }
    void ViewFromPositiveZ() { ViewFrom({0, 0, 1}); }
    void ViewFromNegativeX() { ViewFrom({-1, 0, 0}); }

  private:
    void Turn(const Vector3f& pivot, float yaw, float pitch);
    void ViewFrom(const Vector3f& side);
    void SetAxes(const Vector3f& right, const Vector3f& up, const Vector3f& back);
};

} // namespace Model::Base
