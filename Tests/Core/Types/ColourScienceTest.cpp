/*
 * Checks colour conversions among sRGB, XYZ, Lab, ACES spaces, chromaticities and temperatures,
 * mostly against known reference values. Many checks rest on white: the white point of a space
 * must become equal components, and back. Others make a round trip, or feed input without a
 * meaningful answer and expect black, a zero matrix or a refusal.
 */
#include "Core/Types/ColourScience.h"

#include <gtest/gtest.h>

using namespace Core::Types;
using namespace Core::Types::ColourScience;

namespace {

// The white of sRGB in XYZ, scaled so that Y is 1.
constexpr Vector3f D65{0.95047f, 1, 1.08883f};

// Compare returns 0 when all three axes agree within the tolerance; otherwise the message shows
// both vectors.
void ExpectNear(const Vector3f& actual, const Vector3f& expected, float tolerance) {
    EXPECT_EQ(Vector3f::Compare(actual, expected, tolerance), 0)
        << "(" << actual.x << ", " << actual.y << ", " << actual.z << ") instead of (" << expected.x << ", "
        << expected.y << ", " << expected.z << ")";
}

} // namespace

TEST(ColourScienceTest, TransferCurve) {
    // Half-way grey and a value of the straight part, as published tables of sRGB have them.
    ExpectNear(SrgbDecode({128 / 255.0f, 5 / 255.0f, 1}), {0.2158605f, 0.0015176f, 1}, 1e-6f);
    // Below about 0.04 the encoded curve is a straight line with slope 12.92: 5 / 255 / 12.92 =
    // 0.0015176.
    ExpectNear(SrgbEncode({0.2158605f, 0.0015176f, 1}), {128 / 255.0f, 5 / 255.0f, 1}, 1e-5f);
}

TEST(ColourScienceTest, DisplayColours) {
    ExpectNear(XyzToSrgb(D65), {1, 1, 1}, 1e-3f);
    // Normalising removes the brightness, so half the light still gives full white.
    ExpectNear(XyzToSrgbNormalized(D65 * 0.5f), {1, 1, 1}, 1e-3f);
    // A saturated cyan, which no display can show: its red would be negative.
    EXPECT_EQ(XyzToSrgb({0.1f, 0.3f, 0.4f}).x, 0);
    ExpectNear(XyzToSrgb(SrgbToXyz({0.2f, 0.5f, 0.8f})), {0.2f, 0.5f, 0.8f}, 1e-3f);
}

TEST(ColourScienceTest, Chromaticities) {
    ExpectNear(ChromaticityToLinearSrgb({0.3127f, 0.3290f}), {1, 1, 1}, 2e-3f);
    // The red primary of sRGB. The result is scaled to a largest component of 1.
    ExpectNear(ChromaticityToLinearSrgb({0.64f, 0.33f}), {1, 0, 0}, 2e-3f);
    // The white of ACES.
    ExpectNear(ChromaticityToAp0({0.32168f, 0.33767f}), {1, 1, 1}, 1e-3f);
    // The third number is the luminance, which a neutral colour keeps in all three components.
    ExpectNear(XyzToAcesCg(XyyToXyz({0.32168f, 0.33767f, 0.5f})), {0.5f, 0.5f, 0.5f}, 1e-3f);
    // With y = 0 the conversion would divide by zero; exact black is expected instead.
    for (Vector3f black : {ChromaticityToLinearSrgb({0.3f, 0}), ChromaticityToAp0({0.3f, 0}), XyyToXyz({0.3f, 0, 1})}) {
        EXPECT_EQ(black, Vector3f());
    }
}

TEST(ColourScienceTest, LabValues) {
    ExpectNear(LabToXyz(100, 0, 0), D65, 1e-5f);
    // Of pure sRGB red and of a dark grey on the curve's straight part.
    ExpectNear(LabToXyz(53.24f, 80.09f, 67.20f), {0.4124f, 0.2126f, 0.0193f}, 1e-3f);
    // Lightness 5 lies on the linear part of the Lab curve, where Y is L / 903.2963, here about
    // 0.0055.
    ExpectNear(LabToXyz(5, 0, 0), D65 * (5 / 903.2963f), 1e-6f);
}

TEST(ColourScienceTest, BlackBodyTemperatures) {
    for (auto [kelvins, x, y] : {std::tuple(3200.0f, 0.42318f, 0.39908f), {6504.0f, 0.31343f, 0.32360f}}) {
        XyyColor colour = TemperatureToChromaticity(kelvins);
        EXPECT_NEAR(colour.x, x, 1e-5f);
        EXPECT_NEAR(colour.y, y, 1e-5f);
        float back = 0;
        ASSERT_TRUE(GetColourTemperature(XyyToXyz(colour), back));
        // The way back is approximate: 0.2 percent allows 6.4 kelvins at 3200.
        EXPECT_NEAR(back, kelvins, kelvins * 0.002f);
    }
    // Temperatures are limited to 1667 to 25000 kelvins, so anything beyond gives the colour of
    // the nearer end.
    EXPECT_EQ(TemperatureToChromaticity(1000), TemperatureToChromaticity(1667));
    EXPECT_EQ(TemperatureToChromaticity(40000), TemperatureToChromaticity(25000));

    float kelvins = 6500;
    ASSERT_TRUE(GetColourTemperature({1.0985f, 1, 0.35585f}, kelvins)); // illuminant A
    EXPECT_NEAR(kelvins, 2856, 1);
    // Set again so that the last check can show that refused colours leave the variable untouched.
    kelvins = 6500;
    EXPECT_FALSE(GetColourTemperature({0, 0, 0}, kelvins));
    EXPECT_FALSE(GetColourTemperature(XyyToXyz({0.7f, 0.29f, 1}), kelvins)); // deep red
    EXPECT_EQ(kelvins, 6500);
}

TEST(ColourScienceTest, SpaceOfPrimaries) {
    RgbMatrices srgb = RgbToXyzMatrix({0.64f, 0.33f}, {0.30f, 0.60f}, {0.15f, 0.06f}, D65);
    ExpectNear(TransformByMatrix({1, 1, 1}, srgb.toXyz), D65, 1e-5f);
    // Pure green picks out its own XYZ contribution; 0.7152 is the share of green in sRGB
    // luminance.
    ExpectNear(TransformByMatrix({0, 1, 0}, srgb.toXyz), {0.3576f, 0.7152f, 0.1192f}, 1e-4f);
    ExpectNear(TransformByMatrix(TransformByMatrix({0.1f, 0.2f, 0.3f}, srgb.toXyz), srgb.fromXyz), {0.1f, 0.2f, 0.3f},
               1e-5f);
    // Red and green coincide, so these primaries span no colour space and the matrix cannot be
    // inverted. The result is a zero matrix.
    RgbMatrices none = RgbToXyzMatrix({0.3f, 0.3f}, {0.3f, 0.3f}, {0.15f, 0.06f}, D65);
    EXPECT_EQ(TransformByMatrix({1, 1, 1}, none.toXyz), Vector3f());
}

TEST(ColourScienceTest, AdaptationMovesTheWhite) {
    const Vector3f a{1.0985f, 1, 0.35585f};
    Matrix3f matrix = ChromaticAdaptationMatrix(a, D65);
    ExpectNear(TransformByMatrix(a, matrix), D65, 1e-4f);
    // Published for A to D65.
    ExpectNear(TransformByMatrix({1, 0, 0}, matrix), {0.8446965f, -0.1366303f, 0.0798489f}, 1e-4f);
    // Adapting a white to itself must change nothing.
    ExpectNear(TransformByMatrix({0.3f, 0.4f, 0.5f}, ChromaticAdaptationMatrix(a, a)), {0.3f, 0.4f, 0.5f}, 1e-5f);
}

TEST(ColourScienceTest, RenderingSaturation) {
    ExpectNear(ApplyRrtSaturation({1, 1, 1}), {0.99267f, 1.04089f, 0.96644f}, 1e-5f);
}
