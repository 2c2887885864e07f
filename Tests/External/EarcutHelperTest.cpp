/*
 * Checks triangulation by what any correct result must have in common: the number of triangles,
 * the outline edges among their sides and the total area. The order of triangles and corners is
 * left open.
 */
#include "External/EarcutHelper.h"

#include <gtest/gtest.h>

#include <bit>

using External::EarcutHelper;
using Vector2f = EarcutHelper::Vector2f;

namespace {

struct Result {
    int triangles = 0;
    int outlineEdges = 0;
    float area = 0;
};

Result Triangulate(const std::vector<Vector2f>& polygon) {
    Result result;
    EarcutHelper::Triangulate(polygon, [&](const Vector2f(&p)[3], uint8_t edges) {
        ++result.triangles;
        // Bit i stands for the side from corner i to the next one and is set if that side lies on
        // the outline.
        result.outlineEdges += std::popcount(edges);
        Vector2f b = p[1] - p[0], c = p[2] - p[0];
        // Half the cross product, made positive so that the winding doesn't matter.
        result.area += std::abs(b.x * c.y - b.y * c.x) / 2;
        // The only diagonals of these polygons run through (0, 0).
        for (int i = 0; i < 3; ++i) {
            EXPECT_TRUE((edges >> i & 1) || p[i] == Vector2f() || p[(i + 1) % 3] == Vector2f());
        }
    });
    return result;
}

} // namespace

TEST(EarcutHelperTest, CoversThePolygonAndKnowsItsOutline) {
    struct Case {
        std::vector<Vector2f> polygon;
        Result expected;
    };
    const float nan = std::nanf("");
    for (auto& [polygon, expected] : {
             Case{{{0, 0}, {1, 0}, {0, 1}}, {1, 3, 0.5f}},
             // An arrowhead: only the diagonal from its notch lies inside.
             Case{{{0, 0}, {-2, -2}, {3, 0}, {-2, 2}}, {2, 4, 6}},
             Case{{}, {}},
             Case{{{0, 0}, {1, 1}}, {}},
             Case{{{0, 0}, {1, 0}, {1, nan}, {0, 1}}, {}},
         }) {
        Result result = Triangulate(polygon);
        EXPECT_EQ(result.triangles, expected.triangles);
        EXPECT_EQ(result.outlineEdges, expected.outlineEdges);
        EXPECT_FLOAT_EQ(result.area, expected.area);
    }
}
