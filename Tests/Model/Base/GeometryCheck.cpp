/*
 * Tests generated bodies without knowing their shape: lists that fit together, sensible normals
 * and tangents, bounds, holes and orientation. Corners are stored per triangle, so neighbours
 * share no indices, and holes can be found only after equal corners have been welded into common
 * numbers. A closed body then runs along each edge equally often in both directions, and the sign
 * of its volume tells whether its faces look outward. Positions are taken three at a time
 * throughout, so their number has to be a multiple of three.
 */
#include "Model/Base/GeometryCheck.h"

#include <gtest/gtest.h>
#include <map>

namespace Model::Base::GeometryCheck {

using namespace Core::Types::Composite;

namespace {

/// One number for all corners that are the same.
std::vector<int> WeldCorners(const BodyModel& model) {
    constexpr float tolerance = 0.0001f;
    using Cell = std::array<int64_t, 3>;
    std::map<Cell, std::vector<int>> cells;
    std::vector<Vector3f> distinct;
    std::vector<int> numbers;
    for (const Vector3f& corner : model.Positions) {
        Cell own{std::llround(corner.x / tolerance), std::llround(corner.y / tolerance),
                 std::llround(corner.z / tolerance)};
        int number = -1;
        for (int neighbour = 0; neighbour < 27 && number < 0; ++neighbour) {
            // The counter is read as three digits to base 3, each less 1: 5 gives the steps (1, 0,
            // -1), and 13 is the corner's own cube.
            auto at =
                cells.find({own[0] + neighbour % 3 - 1, own[1] + neighbour / 3 % 3 - 1, own[2] + neighbour / 9 - 1});
            if (at == cells.end()) continue;
            for (int candidate : at->second) {
                if ((distinct[candidate] - corner).GetLength() < tolerance) number = candidate;
            }
        }
        if (number < 0) {
            number = int(distinct.size());
            distinct.push_back(corner);
            // Only the first corner of a number is entered. Those that match it later are found
            // through it.
            cells[own].push_back(number);
        }
        numbers.push_back(number);
    }
    return numbers;
}

} // namespace

uint32_t CountOpenEdges(const BodyModel& model) {
    std::vector<int> corners = WeldCorners(model);
    std::map<std::pair<int, int>, int> balance;
    for (size_t i = 0; i < corners.size(); ++i) {
        // The third corner leads back to the first: from 5 to 3, not to 6.
        int from = corners[i], to = corners[i % 3 == 2 ? i - 2 : i + 1];
        // An edge is kept under its smaller number first, counted up in one direction and down in
        // the other, so two neighbours with the same orientation cancel out. A lone triangle 0, 1,
        // 2 leaves 1, 1 and -1, which is 3 open edges. Sides whose ends were welded together count
        // for neither.
        if (from < to) ++balance[{from, to}];
        if (from > to) --balance[{to, from}];
    }
    uint32_t open = 0;
    for (const auto& [edge, count] : balance) open += uint32_t(std::abs(count));
    return open;
}

double GetVolume(const BodyModel& model) {
    double volume = 0;
    for (uint32_t i = 0; i < model.Positions.GetCount(); i += 3) {
        const Vector3f *a = &model.Positions[i], *b = a + 1, *c = a + 2;
        // Six times the signed volume of the tetrahedron between the origin and the triangle. For
        // (1, 0, 0), (0, 1, 0), (0, 0, 1) it is 1, so the volume is 1/6. Parts outside the body
        // cancel out if it is closed, wherever the origin lies. The sums are in double because
        // large terms of opposite sign meet.
        volume += double(a->x) * (double(b->y) * c->z - double(b->z) * c->y) +
                  double(a->y) * (double(b->z) * c->x - double(b->x) * c->z) +
                  double(a->z) * (double(b->x) * c->y - double(b->y) * c->x);
    }
    return volume / 6;
}

void ExpectSound(const BodyModel& model) {
    const uint32_t corners = model.Positions.GetCount();
    // The sizes come first and end the check on failure, because the loop below uses one index for
    // all lists.
    ASSERT_EQ(corners % 3, 0u);
    ASSERT_EQ(model.Normals.GetCount(), corners);
    ASSERT_EQ(model.TextureCoordinates.GetCount(), corners);
    ASSERT_EQ(model.EdgeFlags.GetCount(), corners);
    ASSERT_TRUE(model.Tangents.IsEmpty() || model.Tangents.GetCount() == corners);
    uint32_t polygons = 0;
    for (const BodyModel::PolygonBlock& block : model.PolygonBlocks) polygons += block.PolygonCount;
    ASSERT_EQ(polygons * 3, corners);

    for (uint32_t i = 0; i < corners; ++i) {
        SCOPED_TRACE("corner " + std::to_string(i));
        ASSERT_TRUE(model.Positions[i].IsFinite() && model.Normals[i].IsFinite());
        // The slack grows with the body to allow for rounding. The fixed part is needed when the
        // radius is 0.
        ASSERT_LE((model.Positions[i] - model.BoundsCenter).GetLength(), model.BoundsRadius * 1.0001f + 0.00001f);

        const Vector3f* polygon = &model.Positions[i / 3 * 3];
        // Points to the side from which the corners run counterclockwise. Its length is twice the
        // area.
        Vector3f face = Cross(polygon[1] - polygon[0], polygon[2] - polygon[0]);
        float longest = 0;
        for (int k = 0; k < 3; ++k) longest = std::max(longest, (polygon[k] - polygon[(k + 1) % 3]).GetLength());
        // Measured against the square of the longest side, so the size of the body doesn't matter:
        // with a longest side of 1, a height up to 0.00001 counts as none. Such slivers have no
        // reliable direction to compare a normal with, but their positions and bounds were checked
        // above.
        if (face.GetLength() <= longest * longest * 0.00001f) continue; // no face to speak of
        ASSERT_NEAR(model.Normals[i].GetLength(), 1, 0.001);
        ASSERT_GT(Dot(model.Normals[i], face), 0);
        if (model.Tangents.IsEmpty()) continue;
        const Vector4f& tangent = model.Tangents[i];
        ASSERT_NEAR(Vector3f(tangent.x, tangent.y, tangent.z).GetLength(), 1, 0.001);
        ASSERT_NEAR(Dot(model.Normals[i], {tangent.x, tangent.y, tangent.z}), 0, 0.001);
        ASSERT_EQ(std::abs(tangent.w), 1);
    }
    for (uint32_t corner : model.EdgeList) ASSERT_LT(corner, corners);
}

void ExpectClosed(const BodyModel& model) {
    ExpectSound(model);
    EXPECT_EQ(CountOpenEdges(model), 0u);
    // A body turned inside out has no open edges either, so only the sign of the volume reveals
    // it.
    EXPECT_GT(GetVolume(model), 0);
}

} // namespace Model::Base::GeometryCheck
