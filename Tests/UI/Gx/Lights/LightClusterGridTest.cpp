/*
 * Checks that the cluster grid lists a light wherever it shines and, for tiny lights, nowhere
 * else. The grid splits the view into 16 columns, 8 rows and 24 depth slices, followed by 128
 * tiles that ignore depth. Table builds a grid from lights and flattens it, and the tests compute
 * for themselves which entry a point belongs to.
 */
#include "UI/Gx/Lights/LightClusterGrid.h"

#include <gtest/gtest.h>

#include <random>

namespace UI::Gx {
namespace {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

// For row vectors, looking down -z: depth is 0 at near and 1 at far.
Matrix4f MakePerspective(float scale, float near, float far) {
    return {{scale, 0, 0, 0, 0, scale, 0, 0, 0, 0, far / (near - far), -1, 0, 0, near * far / (near - far), 0}};
}

const Matrix4f View = Matrix4f::LookAt({5, 6, 7}, {0, 1, 0}, {0, 1, 0});
const Matrix4f Projection = MakePerspective(1.5f, 0.1f, 2000);

struct Table {
    std::vector<LightClusterGrid::Range> ranges;
    std::vector<uint32_t> lights;

    explicit Table(const std::vector<LightClusterGrid::Light>& from) {
        LightClusterGrid(from, View, Projection).Flatten(ranges, lights);
    }
    // Asking for exactly one also fails when a light is listed twice in an entry.
    bool Contains(uint32_t entry, uint32_t light) const {
        auto [first, count] = ranges[entry];
        return std::ranges::count(std::span(lights).subspan(first, count), light) == 1;
    }
};

TEST(LightClusterGridTest, EveryPointFindsItsLights) {
    // A fixed seed, so a failure comes back with the same lamps and points.
    std::mt19937 random(1);
    auto pick = [&](float from, float to) { return std::uniform_real_distribution(from, to)(random); };
    struct Lamp {
        Vector3f position;
        float range = 0;     // of a sphere
        Matrix4f clipMatrix; // of a beam
    };
    std::vector<Lamp> lamps;
    std::vector<LightClusterGrid::Light> lights;
    for (int i = 0; i < 60; ++i) {
        Lamp lamp{.position = {pick(-20, 20), pick(0, 15), pick(-40, 10)}, .clipMatrix = {}};
        if (i % 2) {
            lamp.range = pick(0.5f, 8);
            lights.push_back(LightClusterGrid::Sphere{lamp.position, lamp.range});
        } else {
            Vector3f target = {pick(-10, 10), 0, pick(-30, 5)};
            // The slanted up vector keeps LookAt defined even when a lamp hangs straight above its
            // target.
            lamp.clipMatrix =
                Matrix4f::LookAt(lamp.position, target, {0.1f, 1, 0}) * MakePerspective(pick(2, 8), 0.01f, 60);
            lights.push_back(LightClusterGrid::Beam(lamp.clipMatrix, lamp.position));
        }
        lamps.push_back(lamp);
    }
    Table table(lights);

    int lit = 0;
    for (int i = 0; i < 20000; ++i) {
        Vector3f point = {pick(-25, 25), pick(-1, 15), pick(-50, 8)};
        Vector3f seen = (View * Projection).TransformProjective(point);
        float distance = -Vector3f::TransformBy(point, View).z;
        // Points nearer than the first slice or off the screen belong to no entry, and their
        // indices below would be out of range.
        if (distance < 0.1f || std::abs(seen.x) >= 1 || std::abs(seen.y) >= 1) continue;
        uint32_t column = uint32_t((seen.x + 1) * 8), row = uint32_t((seen.y + 1) * 4);
        // Slices grow by a constant factor from 0.1 to 2000, and 24 / log2(20000) = 1.67977. A
        // distance of 10 gives 6.644 * 1.67977 = 11.16, so slice 11.
        uint32_t slice = uint32_t(std::log2(10 * distance) * 1.67977f);
        for (uint32_t light = 0; light < lamps.size(); ++light) {
            const Lamp& lamp = lamps[light];
            Vector3f place = lamp.clipMatrix.TransformProjective(point);
            // The bound at 1 also drops points behind a beam's lamp, whose projected depth comes
            // out above 1.
            bool isLit = lamp.range > 0
                             ? (point - lamp.position).GetLength() < lamp.range
                             : std::max(std::abs(place.x), std::abs(place.y)) < 1 && place.z > 0 && place.z < 1;
            if (!isLit) continue;
            ++lit;
            EXPECT_TRUE(table.Contains(slice * 128 + row * 16 + column, light));
            // The tiles without depth start after 24 * 128 = 3072 clusters.
            EXPECT_TRUE(table.Contains(3072 + row * 16 + column, light));
        }
    }
    // Without enough lit points the checks in the loop would pass without having tested much.
    EXPECT_GT(lit, 1000);
}

TEST(LightClusterGridTest, ThereIsNoGapBetweenTiles) {
    Matrix4f back = View * Projection;
    back.Invert();
    std::vector<LightClusterGrid::Light> lights;
    std::vector<uint32_t> columns;
    for (uint32_t column = 0; column < 16; ++column) {
        // Just inside both edges of a tile: column 9 gets x = 0.12525 and 0.24975, where rounding
        // of the tile's planes would lose a light first.
        for (float place : {0.002f, 0.998f}) {
            float x = (float(column) + place) / 8 - 1;
            lights.push_back(LightClusterGrid::Sphere{back.TransformProjective({x, 0.1f, 0.99f}), 1e-5f});
            columns.push_back(column);
        }
    }
    Table table(lights);
    // Height 0.1 falls in row (0.1 + 1) * 4 = 4.4, so 4.
    for (uint32_t i = 0; i < lights.size(); ++i) EXPECT_TRUE(table.Contains(3072 + 4 * 16 + columns[i], i)) << i;
}

TEST(LightClusterGridTest, LightsAreFoundNowhereElse) {
    // In the middle of the tile of column 9 and row 5, 10 units away, and one behind the camera.
    Matrix4f back = View;
    back.Invert();
    // Undoes the projection: x = 10 * 0.1875 / 1.5 = 1.25 and y = 2.5.
    Vector3f place = {10 * (9.5f / 8 - 1) / 1.5f, 10 * (5.5f / 4 - 1) / 1.5f, -10};
    Vector3f behind = {0, 0, 3};
    Table table({LightClusterGrid::Sphere{Vector3f::TransformBy(place, back), 0.01f},
                 LightClusterGrid::Sphere{Vector3f::TransformBy(behind, back), 1},
                 {}});
    EXPECT_EQ(table.ranges.size(), 3200u);
    // Light 0 appears once in a cluster and once in a tile; the one behind and the empty one
    // appear nowhere.
    EXPECT_EQ(table.lights, (std::vector<uint32_t>{0, 0}));
    EXPECT_TRUE(table.Contains(11 * 128 + 5 * 16 + 9, 0)); // 0.1 * 20000^(11 / 24) = 9.3
    EXPECT_TRUE(table.Contains(3072 + 5 * 16 + 9, 0));
}

} // namespace
} // namespace UI::Gx
