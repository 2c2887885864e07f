/*
 * Checks that the brightness programs turn NaN and infinity into finite values, and that
 * adaptation approaches the new average exponentially.
 */
#include "UI/Gx/Shaders/ShaderRunner.h"

#include <cmath>
#include <limits>

namespace UI::Gx {

using Core::Types::Ref;
using Luminance = ShaderRunner;

TEST_F(Luminance, SurvivesBrokenPixels) {
    constexpr float Infinity = std::numeric_limits<float>::infinity(), NaN = std::numeric_limits<float>::quiet_NaN();
    // The expected exposure is 0.001 times the value plus 0.01, with NaN counted as 0 and infinity
    // as 65000: 50 gives 0.06.
    const std::pair<float, double> cases[] = {{50, 0.06}, {NaN, 0.01}, {Infinity, 65.01}};
    for (auto [value, exposure] : cases) {
        Ref<Texture> picture = MakeTexture(1, 1, {{value, value, value, 1}});
        EXPECT_NEAR(Run("LuminanceInitialFS", {picture}, Vector2f{1, 1}, 1, 1)[0].x, std::log(exposure), 0.0001);
    }

    // One bad pixel of sixteen: the rest still glows, and an infinitely bright one all the more.
    for (auto [value, glow] : {std::pair(NaN, 100 * 15.0 / 16), std::pair(Infinity, (100 * 15 + 65000) / 16.0)}) {
        Pixels block(25, {100, 100, 100, 1});
        block[12] = {value, value, value, 1};
        EXPECT_NEAR(Run("PostBloomDownscaleFS", {MakeTexture(5, 5, block)}, 1.0f, 1, 1)[0].x, glow, 0.1);
    }
}

TEST_F(Luminance, AdaptsByItsTimeConstant) {
    Ref<Texture> average = MakeTexture(1, 1, {{0.05f}}), previous = MakeTexture(1, 1, {{0.1f}});
    float adapted = Run("LuminanceAdaptationFS", {average, previous}, 0.825f, 1, 1)[0].x;
    // A step as long as the time constant, 0.825, leaves 1/e of the difference: 0.05 + 0.05 *
    // 0.368 = 0.068.
    EXPECT_NEAR(adapted, 0.05 + 0.05 * std::exp(-1), 0.0001);
}

} // namespace UI::Gx
