/*
 * Runs a table of stored colours through both conversions, to 8-bit RGBA and to linear ACEScg.
 * Components are integers in thousandths, so 127500 stands for 127.5 and becomes 128, and 53240 is
 * an L* of 53.24. Modes 1 and 2 give the same result for the same numbers, while mode 5 gives
 * black whatever the components are.
 */
#include "Model/Base/Surfaces/MaterialColor.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Model::Base {
namespace {

using Core::Types::Color;

MaterialColor Make(int mode, std::array<int32_t, 3> components) {
    MaterialColor color;
    color.mode = MaterialColor::Modes(mode);
    color.components = components;
    return color;
}

TEST(MaterialColorTest, ConvertsBothModels) {
    struct Case {
        MaterialColor color;
        Color rgba;
        std::array<float, 3> acesCg;
    };
    // sRGB's red has the L*a*b* coordinates 53.24, 80.09, 67.20.
    const Case cases[] = {
        {Make(0, {255000, 0, 0}), {255, 0, 0}, {0.6031f, 0.0700f, 0.0221f}},
        {Make(0, {127500, 127500, 127500}), {128, 128, 128}, {0.2092f, 0.2146f, 0.2310f}},
        {Make(1, {100000, 0, 0}), {255, 255, 255}, {0.9775f, 1.0028f, 1.0790f}},
        {Make(1, {53240, 80090, 67200}), {255, 0, 0}, {0.6031f, 0.0700f, 0.0221f}},
        {Make(2, {53240, 80090, 67200}), {255, 0, 0}, {0.6031f, 0.0700f, 0.0221f}},
        {Make(5, {255000, 255000, 255000}), {0, 0, 0}, {0, 0, 0}},
        {Make(0, {-1000, 2000000000, 0}), {0, 255, 0}, {NAN, NAN, NAN}},
    };
    for (const Case& sample : cases) {
        EXPECT_EQ(sample.color.ToRgba(), sample.rgba) << sample.color.components[0];
        // NAN marks a row without a linear expectation. Its components lie out of range, and only
        // their limiting to 0 and 255 is checked.
        if (std::isnan(sample.acesCg[0])) continue;
        auto linear = sample.color.ToAcesCg();
        EXPECT_NEAR(linear.red, sample.acesCg[0], 1e-3f) << sample.color.components[0];
        EXPECT_NEAR(linear.green, sample.acesCg[1], 1e-3f) << sample.color.components[0];
        EXPECT_NEAR(linear.blue, sample.acesCg[2], 1e-3f) << sample.color.components[0];
    }
}

} // namespace
} // namespace Model::Base
