/*
 * Builds a curved wall as a row of straight sections between cuts at equal steps of the angle.
 * Each section gets a top, an underside and two smoothly shaded sides, and the first and last cuts
 * are closed by caps. The end of one section is carried over as the start of the next, so corners
 * and texture meet without a seam.
 */
#include "Model/Wizards/CylinderHull.h"

namespace Model::Wizards {

using Core::Types::Degree;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

void CylinderHull::Build(BodyModelBuilder& builder, const WizardPart&) const {
    // A count of 0 or less passes through and yields no wall.
    const int32_t count = std::min(Sections.Get(), int32_t(BodyModelBuilder::MaximumSections));

    /// A cut through the wall.
    struct Station {
        Vector3f inner, outer, direction;
        Vector3f up;
        float thickness;
    };
    // Needs a count above 0. With the defaults, index 5 of 10 gives an angle of 45 degrees and
    // radii of 1.75 and 2.25.
    auto getStation = [&](int32_t index) {
        const float part = float(index) / float(count);
        const float angle = Rotation * part * Degree;
        const float thickness = std::lerp(StartThickness.Get(), EndThickness.Get(), part);
        const Vector3f direction{std::cos(angle), 0, std::sin(angle)};
        return Station{direction * (CenterRadius - thickness / 2),
                       direction * (CenterRadius + thickness / 2),
                       direction,
                       {0, std::lerp(StartHeight.Get(), EndHeight.Get(), part), 0},
                       thickness};
    };
    // Top and underside take x with opposite signs, so that the texture is not mirrored on either
    // when seen from outside.
    auto addLevel = [&](const Vector3f(&corners)[4], float direction) {
        Vector2f coordinates[4];
        for (int i = 0; i < 4; ++i) coordinates[i] = {-direction * corners[i].x, corners[i].z};
        builder.AddQuad(corners, coordinates);
    };
    auto addCap = [&](const Vector3f& left, const Vector3f& right, const Station& station) {
        const float height = station.up.y;
        builder.AddQuad({left, left + station.up, right + station.up, right},
                        {{0, 0}, {0, height}, {station.thickness, height}, {station.thickness, 0}});
    };

    // With falling angles the corners come in the order of a mirror image.
    builder.SetFlip(Rotation < 0);
    float inner = 0, outer = 0; // texture runs along the sides
    // With a count of 0, station 0 would divide 0 by 0.
    Station from = count > 0 ? getStation(0) : Station();
    for (int32_t index = 1; index <= count; ++index) {
        const Station to = getStation(index);
        // These are the lengths of the chords, not of the arcs, as the sections are straight.
        const float innerEnd = inner + (to.inner - from.inner).GetLength();
        const float outerEnd = outer + (to.outer - from.outer).GetLength();
        addLevel({from.outer + from.up, to.outer + to.up, to.inner + to.up, from.inner + from.up}, 1);
        addLevel({from.inner, to.inner, to.outer, from.outer}, -1);
        builder.AddSmoothQuad({from.inner, from.inner + from.up, to.inner + to.up, to.inner},
                              {-from.direction, -from.direction, -to.direction, -to.direction},
                              {{inner, 0}, {inner, from.up.y}, {innerEnd, to.up.y}, {innerEnd, 0}});
        // The outer side is seen from the opposite direction to the inner one, so its texture runs
        // with a negative sign.
        builder.AddSmoothQuad({to.outer, to.outer + to.up, from.outer + from.up, from.outer},
                              {to.direction, to.direction, from.direction, from.direction},
                              {{-outerEnd, 0}, {-outerEnd, to.up.y}, {-outer, from.up.y}, {-outer, 0}});
        // The ends face opposite ways, hence the swapped sides. A wall of one section gets both
        // caps in the same pass.
        if (index == 1) addCap(from.outer, from.inner, from);
        if (index == count) addCap(to.inner, to.outer, to);
        inner = innerEnd;
        outer = outerEnd;
        from = to;
    }
    builder.RefineEdges(0.1f, false);
}

} // namespace Model::Wizards
