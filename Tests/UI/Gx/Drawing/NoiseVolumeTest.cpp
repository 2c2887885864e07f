#include "UI/Gx/Drawing/NoiseVolume.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace UI::Gx {
namespace {

TEST(NoiseVolumeTest, IsClassicSimplexNoise) {
    // From python3-noise; its octaves are divided by the sum of their weights, 1.875.
    const struct {
        float x, y, z, simplex, fractal;
    } cases[] = {
        {0.3f, 0.7f, 0.1f, 0.00937889f, -0.1801087f * 1.875f},
        {1.9f, 0.2f, 1.4f, 0.06350451f, -0.0310608f * 1.875f},
        {7.5f, 3.25f, 12.125f, -0.18911389f, -0.1026273f * 1.875f},
        {0.5f, 0.6f, 0.9f, -0.16021527f, -0.2346862f * 1.875f},
    };
    for (const auto& [x, y, z, simplex, fractal] : cases) {
        EXPECT_NEAR(SimplexNoise(x, y, z), simplex, 1e-4);
        EXPECT_NEAR(FractalSimplexNoise(x, y, z), fractal, 1e-3);
    }
}

TEST(NoiseVolumeTest, ContinuesOnAllSides) {
    std::vector<uint8_t> bytes = GenerateNoiseVolume();
    ASSERT_EQ(bytes.size(), 64u * 64 * 64);
    auto [lowest, highest] = std::ranges::minmax(bytes);
    EXPECT_TRUE(lowest == 0 || highest == 255);
    // The step from the last texel to the first is one like any other.
    for (uint32_t stride : {1, 64, 4096}) {
        int inside = 0, across = 0;
        for (uint32_t i = 0; i < bytes.size(); ++i) {
            uint32_t place = i / stride % 64;
            if (place == 31) inside = std::max(inside, std::abs(bytes[i] - bytes[i + stride]));
            if (place == 63) across = std::max(across, std::abs(bytes[i] - bytes[i - 63 * stride]));
        }
        EXPECT_LT(across, 2 * inside);
    }
}

} // namespace
} // namespace UI::Gx
