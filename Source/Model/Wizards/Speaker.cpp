/*
 * Builds a cabinet whose plan is a trapezoid when front and back differ in width. The front is a
 * part of its own with a single wall, after which Build returns; the other part gets the top, the
 * bottom, the back and both sides.
 */
#include "Model/Wizards/Speaker.h"

namespace Model::Wizards {

using Core::Types::Composite::Vector3f;

void Speaker::Build(BodyModelBuilder& builder, const WizardPart& part) const {
    const float y = Height / 2, z = Depth / 2, back = BackWidth / 2, front = FrontWidth / 2;
    // Along the floor, as seen from above.
    const Vector3f backLeft{-back, 0, -z}, backRight{back, 0, -z}, frontLeft{-front, 0, z}, frontRight{front, 0, z};
    if (&part == Front.Get()) return builder.AddWall(frontLeft, frontRight, -y, y, -front, front);

    builder.AddQuad({{-back, y, -z}, {back, y, -z}, {front, y, z}, {-front, y, z}},
                    {{-back, z}, {back, z}, {front, -z}, {-front, -z}});
    builder.AddQuad({{-front, -y, z}, {front, -y, z}, {back, -y, -z}, {-back, -y, -z}},
                    {{-front, z}, {front, z}, {back, -z}, {-back, -z}});
    builder.AddWall(backRight, backLeft, -y, y, -back, back);
    // Half the length of a slanted side, which centres its texture. The defaults give sqrt(0.01 +
    // 0.5776) / 2, about 0.38.
    const float side = (frontLeft - backLeft).GetLength() / 2;
    builder.AddWall(backLeft, frontLeft, -y, y, -side, side);
    builder.AddWall(frontRight, backRight, -y, y, -side, side);
    builder.RefineEdges(0.1f, false);
}

} // namespace Model::Wizards
