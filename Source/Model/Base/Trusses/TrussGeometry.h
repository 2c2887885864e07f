#pragma once

#include "Model/Base/Geometry/BodyModelBuilder.h"
#include "Model/Base/Trusses/TrussShape.h"

/// Makes the bodies of trusses. Each function knows its own types and adds nothing for others.
namespace Model::Base::TrussGeometry {

/// Straight and curved ones.
void AddSection(const TrussShape& shape, BodyModelBuilder& builder);
/// Arms that meet at right angles.
void AddCorner(const TrussShape& shape, BodyModelBuilder& builder);
/// Two legs that meet at any angle.
void AddAngle(const TrussShape& shape, BodyModelBuilder& builder);

} // namespace Model::Base::TrussGeometry
