/*
 * Checks which triangle sides are drawn as edges after refining: sharp folds and open sides are,
 * flat or gently bent ones aren't. Flags lie one per corner, and a side shared by several
 * triangles is to be flagged in just one of them, so counting flags counts drawn lines. The last
 * argument of Refine decides whether edges may be added or only hidden. The models range from a
 * box and a fan to a sphere with displaced corners and coordinates that aren't finite.
 */
#include "Model/Base/Geometry/EdgeRefiner.h"

#include "Core/Types/Random.h"
#include "Model/Base/Geometry/BodyModelBuilder.h"

#include <gtest/gtest.h>

using namespace Model::Base;
using namespace Core::Types::Composite;
using Core::Types::Ref;

namespace {

uint32_t CountEdges(const BodyModel& model) {
    return uint32_t(std::ranges::count(model.EdgeFlags, true));
}

Ref<BodyModel> BuildSphere(uint32_t parts) {
    BodyModel sphere;
    auto getPoint = [&](uint32_t i, uint32_t j) {
        // The remainder gives the last column the angle of the first, so the corners along the
        // seam are equal to the last bit. Otherwise the seam could count as open.
        float around = float(i % parts) * 6.2831853f / float(parts), down = float(j) * 3.1415927f / float(parts);
        // At the poles sine and cosine would leave small remainders that differ by column. One
        // fixed point lets all triangles there meet.
        if (j == 0 || j == parts) return Vector3f{0, j ? -1.f : 1.f, 0};
        return Vector3f{std::sin(down) * std::cos(around), std::cos(down), std::sin(down) * std::sin(around)};
    };
    auto add = [&](const Vector3f& a, const Vector3f& b, const Vector3f& c) {
        BodyModel::VNTEPolygon polygon({{a, b, c}, {}}, 7);
        // In the first and last row one triangle of each cell has two corners at the pole and is
        // left out. With 60 parts, 7200 - 120 = 7080 triangles remain.
        if (!(a == b) && !(b == c) && !(c == a)) sphere.AddPolygon(polygon);
    };
    for (uint32_t i = 0; i < parts; ++i) {
        for (uint32_t j = 0; j < parts; ++j) {
            add(getPoint(i, j), getPoint(i + 1, j), getPoint(i + 1, j + 1));
            add(getPoint(i + 1, j + 1), getPoint(i, j + 1), getPoint(i, j));
        }
    }
    return new BodyModel(sphere);
}

} // namespace

TEST(EdgeRefinerTest, DrawsTheEdgesOfABoxOnce) {
    BodyModelBuilder builder;
    builder.AddBox({1, 1, 1});
    builder.RefineEdges(0.1f, false);
    // A box has 12 edges, each stored as two corner numbers. Drawn from both adjoining faces they
    // would be 48 numbers, and the diagonals would add more.
    EXPECT_EQ(builder.Finish()->EdgeList.GetCount(), 2 * 12u);
}

TEST(EdgeRefinerTest, KeepsOnlyHides) {
    BodyModelBuilder builder;
    builder.AddBox({1, 1, 1});
    Ref<const BodyModel> box = builder.Finish();
    // The builder hands out a const model, so the flags are changed on a clone.
    Ref<BodyModel> model = box->Clone(nullptr);
    // All edges of one face only, its diagonal included, and on triangles that come last.
    for (uint32_t i = 0; i < 36; ++i) model->EdgeFlags[i] = i >= 30;
    EdgeRefiner::Refine(*model, 0.1f, true);
    // The two triangles of the face bring six flags. Both on the diagonal go, as it lies in a
    // plane, and the four sides remain.
    EXPECT_EQ(CountEdges(*model), 4u);
    for (uint32_t i = 0; i < 30; ++i) EXPECT_FALSE(model->EdgeFlags[i]);
}

TEST(EdgeRefinerTest, OpenEdgesAndSharedOnesOfManyFacesAreDrawn) {
    BodyModel fan;
    // Three triangles around the side from (0, 0, 0) to (1, 0, 0). They start without flags, so
    // all that are found were set by the refiner.
    for (const Vector3f& tip : {Vector3f{0, 1, 0}, Vector3f{0, -1, 0}, Vector3f{0, 0, 1}}) {
        fan.AddPolygon({{{{0, 0, 0}, {1, 0, 0}, tip}, {}}, 0});
    }
    fan.AddPolygon({{{{5, 0, 0}, {5, 0, 0}, {6, 0, 0}}, {}}, 7}); // has no edges
    EdgeRefiner::Refine(fan, 20, false);
    // The common side once and two open sides for each of the three triangles make 7. The triangle
    // without extent adds nothing, although it came with 7.
    EXPECT_EQ(CountEdges(fan), 1u + 3 * 2);
    EXPECT_EQ(fan.GetPolygon(0).Edges, 7);
    // 6 lacks bit 0, the common side, because the first triangle already draws it.
    EXPECT_EQ(fan.GetPolygon(1).Edges, 6);
}

TEST(EdgeRefinerTest, FindsSharedEdgesDespiteRoundedCoordinates) {
    Core::Types::Random random(3);
    for (float noise : {0.f, 0.00001f, 0.0003f}) {
        Ref<BodyModel> sphere = BuildSphere(60);
        // Positions hold a separate entry for each triangle's corner, so corners that were equal
        // drift apart by up to twice the noise on each axis.
        for (Vector3f& position : sphere->Positions) {
            for (float* value : {&position.x, &position.y, &position.z}) {
                *value += noise * (float(random.Next() % 2001) / 1000 - 1);
            }
        }
        EdgeRefiner::Refine(*sphere, 45, false);
        // Only where the surface turns into another octant: at most along three great circles.
        EXPECT_GT(CountEdges(*sphere), 0u) << noise;
        // The limit is 720. If no shared side were found, all would count as open, and 7080
        // triangles would give 21240.
        EXPECT_LE(CountEdges(*sphere), 4 * 3 * 60u) << noise;
    }
}

TEST(EdgeRefinerTest, SurvivesNumbersThatAreNone) {
    BodyModel model;
    const float infinity = std::numeric_limits<float>::infinity();
    // 3e38 is finite, but its square overflows a float. Minus zero equals zero yet has other bits,
    // which matters wherever coordinates are compared or hashed by their bytes.
    for (float value : {std::nanf(""), infinity, 3e38f, -0.f}) {
        for (int i = 0; i < 100; ++i) {
            model.AddPolygon({{{{value, float(i), 0}, {1, value, 0}, {0, 1, float(i)}}, {}}, 7});
        }
    }
    EdgeRefiner::Refine(model, 20, false);
    // The first triangle contains NaN and must lose the edges it came with. Beyond that, the test
    // asks only that the call returns.
    EXPECT_FALSE(model.EdgeFlags[0]);
}
