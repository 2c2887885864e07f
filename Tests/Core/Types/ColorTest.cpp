/*
 * Checks conversions between RGB and HSL or HSV, and arithmetic on 8-bit colours with alpha.
 */
#include "Core/Types/Color.h"

#include <gtest/gtest.h>

using namespace Core::Types;

TEST(ColorTest, HueSaturationAndLightnessBothWays) {
    struct Case {
        Colour::Rgb rgb;
        Colour::Hsl hsl;
    };
    // Hue is in degrees, the rest from 0 to 1, and greys have hue 0. For the last case, lightness
    // is (0.75 + 0.5) / 2 = 0.625 and saturation 0.25 / (2 - 1.25) = 1/3.
    for (auto [rgb, hsl] : {Case{{1, 1, 1}, {0, 0, 1}}, Case{{1, 0, 0}, {0, 1, 0.5f}}, Case{{0, 1, 0}, {120, 1, 0.5f}},
                            Case{{0, 0, 1}, {240, 1, 0.5f}}, Case{{0.5f, 0.5f, 0.5f}, {0, 0, 0.5f}},
                            Case{{1, 0, 0.5f}, {330, 1, 0.5f}}, Case{{0.75f, 0.5f, 0.5f}, {0, 1 / 3.0f, 0.625f}}}) {
        auto [hue, saturation, lightness] = Colour::RgbToHsl(rgb.red, rgb.green, rgb.blue);
        EXPECT_NEAR(hue, hsl.hue, 1e-3f);
        EXPECT_NEAR(saturation, hsl.saturation, 1e-6f);
        EXPECT_NEAR(lightness, hsl.lightness, 1e-6f);
        auto [red, green, blue] = Colour::HslToRgb(hsl.hue, hsl.saturation, hsl.lightness);
        EXPECT_NEAR(red, rgb.red, 1e-5f);
        EXPECT_NEAR(green, rgb.green, 1e-5f);
        EXPECT_NEAR(blue, rgb.blue, 1e-5f);
    }
}

TEST(ColorTest, HueSaturationAndValue) {
    // Sector by sector: the primaries and what lies between them.
    const Colour::Rgb expected[] = {{1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0, 1, 1}, {0, 0, 1}, {1, 0, 1}};
    for (int i = 0; i < 6; ++i) {
        // Steps of 60 degrees hit the sector borders, where the components are exactly 0 or 1 and
        // can be compared without tolerance.
        auto [red, green, blue] = Colour::HsvToRgb(60.0f * float(i), 1, 1);
        EXPECT_TRUE(red == expected[i].red && green == expected[i].green && blue == expected[i].blue) << i;
    }
}

TEST(ColorTest, ScalingAndMultiplyingKeepAlpha) {
    // 200 * 1.5 = 300 is cut to 255, and a negative factor gives 0. Alpha stays 128.
    EXPECT_EQ(Colour::Scale(Color(200, 100, 0, 128), 1.5f), Color(255, 150, 0, 128));
    EXPECT_EQ(Colour::Scale(Color(200, 100, 0, 128), -1), Color(0, 0, 0, 128));
    // 255 acts as one: 128 * 128 / 255 is about 64, and 10 * 255 / 255 stays 10. Alpha comes from
    // the first colour.
    EXPECT_EQ(Colour::Multiply(Color(255, 128, 10, 7), Color(128, 128, 255, 200)), Color(128, 64, 10, 7));
}
