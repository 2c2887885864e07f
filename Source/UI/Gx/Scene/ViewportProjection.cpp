/*
 * Turns world points into pixels within a viewport; the viewport's own x and y are not added.
 */
#include "UI/Gx/Scene/ViewportProjection.h"

namespace UI::Gx {

using Core::Types::Composite::Vector3f;

Vector3f ViewportProjection::Project(const Vector3f& point) const {
    Vector3f clip = viewProjection.TransformProjective(point);
    return {(clip.x * 0.5f + 0.5f) * float(width), (0.5f - clip.y * 0.5f) * float(height), -0.5f - clip.z * 0.5f};
}

} // namespace UI::Gx
