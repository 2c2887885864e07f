#pragma once

#include "Model/Base/Geometry/BodyModel.h"

/// What every generated body must be. Generators' tests call these with many sizes.
namespace Model::Base::GeometryCheck {

/// Finite, lists that belong together, unit normals on the side that faces the viewer, tangents along the face, bounds
/// around everything, and drawn edges that exist.
void ExpectSound(const BodyModel& model);

/// Sound, without a hole, and with its faces outward.
void ExpectClosed(const BodyModel& model);

/// Edges, by direction, that no other triangle runs in the opposite one. Corners closer than 0.0001 are one.
uint32_t CountOpenEdges(const BodyModel& model);

/// Positive for a closed body whose faces look outward.
double GetVolume(const BodyModel& model);

} // namespace Model::Base::GeometryCheck
