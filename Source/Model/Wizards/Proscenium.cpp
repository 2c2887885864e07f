/*
 * Builds a theatre's stage in two parts. The floor is a single polygon, after which Build returns;
 * the rest makes the wall's sheet at the back of the opening and the three faces that line the
 * opening from there to z = 0. Widths are halved first, so that all of it is symmetric about x =
 * 0.
 */
#include "Model/Wizards/Proscenium.h"

namespace Model::Wizards {

using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

void Proscenium::Build(BodyModelBuilder& builder, const WizardPart& part) const {
    const float stage = StageWidth / 2, opening = ThrustWidth / 2, apron = ApronWidth / 2;
    const float back = -ThrustDepth, height = StageHeight, openingHeight = ThrustHeight;
    if (&part == Floor.Get()) {
        // Runs round the stage, through the opening and out to the apron. With the defaults the
        // stage reaches from z = -2 to -22 and 10 to either side, the passage 8 to either side,
        // and the apron narrows to 6 at z = 4.
        const Vector2f outline[] = {
            {-stage, back}, {-stage, back - StageDepth}, {stage, back - StageDepth}, {stage, back}, {opening, back},
            {opening, 0},   {apron, ApronDepth},         {-apron, ApronDepth},       {-opening, 0}, {-opening, back}};
        return builder.AddPolygon(outline, uint32_t(std::size(outline)), true);
    }
    // The wall is one sheet that faces the stage: two sides and a header, which meet on lines between the corners of
    // the opening and those of the wall.
    auto addSheet = [&](const Vector2f(&corners)[4]) {
        Vector3f points[4];
        Vector2f coordinates[4];
        for (int i = 0; i < 4; ++i) {
            points[i] = {corners[i].x, corners[i].y, back};
            // x is negated because the sheet is seen from the stage, looking towards +z, where -x
            // lies to the right.
            coordinates[i] = {-corners[i].x, corners[i].y};
        }
        builder.AddQuad(points, coordinates);
    };
    addSheet({{-opening, 0}, {-opening, openingHeight}, {-stage, height}, {-stage, 0}});
    addSheet({{stage, 0}, {stage, height}, {opening, openingHeight}, {opening, 0}});
    addSheet({{stage, height}, {-stage, height}, {-opening, openingHeight}, {opening, openingHeight}});
    builder.AddWall({-opening, 0, 0}, {-opening, 0, back}, 0, openingHeight, 0, -back);
    builder.AddWall({opening, 0, back}, {opening, 0, 0}, 0, openingHeight, back, 0);
    builder.AddQuad({{-opening, openingHeight, back},
                     {-opening, openingHeight, 0},
                     {opening, openingHeight, 0},
                     {opening, openingHeight, back}},
                    {{-opening, back}, {-opening, 0}, {opening, 0}, {opening, back}});
    builder.RefineEdges(0.1f, false);
}

} // namespace Model::Wizards
