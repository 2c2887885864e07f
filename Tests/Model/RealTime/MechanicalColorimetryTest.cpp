/*
 * Checks the colours that mechanical fixtures show for given control levels, and the gamut
 * calculations behind them. Show() sends levels through a new set of components and returns the
 * colour of the single cell, so most tests compare two ways of asking for the same light, or one
 * way with numbers worked out elsewhere. One test keeps its components alive instead and changes
 * them step by step. The last two call MechanicalColorimetry directly.
 */
#include "Model/RealTime/MechanicalColorimetry.h"

#include <gtest/gtest.h>

namespace Model::RealTime {
namespace {

using Type = MechanicalCommand::Type;
using Emitter = MechanicalParameters::Emitter;
using Core::Types::AcesCgColor;
using Core::Types::XyyColor;

constexpr uint16_t ThreeColors = Emitter::Red | Emitter::Green | Emitter::Blue;
// A black body of 3200 kelvins.
constexpr XyyColor Tungsten{0.4231818f, 0.3990777f, 1};

// One control and the level it is set to, for the lists that Show() applies in order.
struct Level {
    Type type;
    float value;
};

// Gives the colour of one cell after the levels are applied to fresh components. The order
// matters: Configure() and Reset() prepare the components for the parameters, Apply() sets the
// levels, and BuildState() reads the result after Advance(). Controls that are not in the list
// keep the value that Reset() gave them.
AcesCgColor Show(const Emitter& emitter, uint32_t mode, std::initializer_list<Level> levels, bool inverted = false) {
    MechanicalParameters parameters{.cells = {{.colorMode = {mode, mode}}}, .emitters = {emitter}};
    MechanicalComponents components;
    components.Configure(parameters);
    components.Reset(parameters);
    for (const auto& [type, value] : levels)
        components.Apply({.type = type, .code = mode, .first = 1, .last = 1}, value, parameters, 0);
    components.Advance(0, -1);
    MechanicalState state;
    components.BuildState(parameters, {MechanicalColorimetry(emitter)}, inverted, state);
    return state.cells[0].color;
}

void ExpectNear(const AcesCgColor& color, const AcesCgColor& expected, float tolerance = 1e-4f) {
    EXPECT_NEAR(color.red, expected.red, tolerance);
    EXPECT_NEAR(color.green, expected.green, tolerance);
    EXPECT_NEAR(color.blue, expected.blue, tolerance);
}

TEST(MechanicalColorimetryTest, MixesEmitters) {
    // Computed apart, in double precision.
    Emitter three{.present = ThreeColors};
    ExpectNear(Show(three, ColorMode::Emitters, {{Type::Red, 1}, {Type::Green, 1}, {Type::Blue, 1}}),
               {0.98037f, 0.97222f, 1.08972f});
    ExpectNear(Show(three, ColorMode::Emitters, {{Type::Red, 1}}), {0.57808f, 0.08085f, 0.02360f});
    // Inversion turns each level x into 1 - x. Green and blue at 1 go dark, and red, which was not
    // set, goes to full, so this is the light of red alone.
    ExpectNear(Show(three, ColorMode::Emitters, {{Type::Green, 1}, {Type::Blue, 1}}, true),
               {0.57808f, 0.08085f, 0.02360f});
    // These emitters dim in proportion: half of each level gives half of the light in all three
    // components.
    ExpectNear(Show(three, ColorMode::Emitters, {{Type::Red, 0.5f}, {Type::Green, 0.5f}, {Type::Blue, 0.5f}}),
               {0.98037f / 2, 0.97222f / 2, 1.08972f / 2});
    ExpectNear(Show(three, ColorMode::Emitters, {}), {});

    Emitter lamp{.lampLike = true, .present = Emitter::White, .colors = {Tungsten}};
    ExpectNear(Show(lamp, ColorMode::Emitters, {{Type::White, 1}}), {1, 0.70154f, 0.33919f});
    // A lamp does not dim in proportion. Half the level gives 0.417 of the red but just about a
    // third of the blue (0.114 of 0.339), so the light gets warmer as it falls.
    ExpectNear(Show(lamp, ColorMode::Emitters, {{Type::White, 0.5f}}), {0.41671f, 0.26004f, 0.11379f});
}

TEST(MechanicalColorimetryTest, EveryWayOfSayingAColorShowsIt) {
    Emitter three{.present = ThreeColors};
    AcesCgColor red = Show(three, ColorMode::Rgb, {{Type::ControlRed, 1}});
    EXPECT_GT(red.red, 4 * red.green);
    // The hue is not given and stays at its starting value, which is red.
    ExpectNear(Show(three, ColorMode::Hsl, {{Type::Saturation, 1}, {Type::Lightness, 1}}), red);
    ExpectNear(Show(three, ColorMode::Chromaticity,
                    {{Type::ChromaticityX, 0.6400746f / 0.85f},
                     {Type::ChromaticityY, 0.3299705f / 0.85f},
                     {Type::Luminance, 1}}),
               red, 2e-3f);
    AcesCgColor white =
        Show(three, ColorMode::Rgb, {{Type::ControlRed, 1}, {Type::ControlGreen, 1}, {Type::ControlBlue, 1}});
    // 6500 kelvins is also the white that the RGB mode has when no white point is set.
    ExpectNear(Show(three, ColorMode::Temperature, {{Type::ColorTemperature, 6500}}), white);
    // With no levels set, inversion brings all three controls from 0 to full, which is white.
    ExpectNear(Show(three, ColorMode::Rgb, {}, true), white);
    AcesCgColor warm =
        Show(three, ColorMode::Rgb,
             {{Type::ControlRed, 1}, {Type::ControlGreen, 1}, {Type::ControlBlue, 1}, {Type::WhitePoint, 3200}});
    // The two modes reach warm white by different calculations, so the tolerance is wider than the
    // usual 1e-4.
    ExpectNear(Show(three, ColorMode::Temperature, {{Type::ColorTemperature, 3200}}), warm, 2e-3f);
}

TEST(MechanicalColorimetryTest, EveryChangeShows) {
    const Emitter three{.present = ThreeColors};
    Emitter four{.present = ThreeColors | Emitter::White, .colors = {Tungsten}};
    // Kept outside the helpers, because the emitters are exchanged below while the components and
    // their levels live on.
    MechanicalParameters parameters{.cells = {{.colorMode = {ColorMode::Rgb, ColorMode::Rgb}}}, .emitters = {three}};
    MechanicalComponents components;
    components.Configure(parameters);
    components.Reset(parameters);
    auto set = [&](Type type, float value, uint32_t mode = ColorMode::Rgb) {
        components.Apply({.type = type, .code = mode, .first = 1, .last = 1}, value, parameters, 0);
    };
    // Builds the colorimetry anew from the current emitters, so it can't lag behind an exchange.
    // Whatever might be out of date is then in the components.
    auto show = [&](bool inverted = false) {
        components.Advance(0, -1);
        MechanicalState state;
        components.BuildState(parameters, {MechanicalColorimetry(parameters.emitters[0])}, inverted, state);
        return state.cells[0].color;
    };
    set(Type::ControlRed, 1);
    // The colour is read after each change and not just at the end, so a result kept from an
    // earlier call would be noticed.
    ExpectNear(show(), Show(three, ColorMode::Rgb, {{Type::ControlRed, 1}}));
    set(Type::ControlBlue, 0.5f);
    // The list's array lives as long as this variable, so it can be handed to Show() several
    // times.
    const std::initializer_list<Level> purple = {{Type::ControlRed, 1}, {Type::ControlBlue, 0.5f}};
    const AcesCgColor full = Show(three, ColorMode::Rgb, purple);
    ExpectNear(show(), full);
    ExpectNear(show(true), Show(three, ColorMode::Rgb, purple, true));
    set(Type::Intensity, 0.5f);
    ExpectNear(show(), {full.red / 2, full.green / 2, full.blue / 2});
    set(Type::Intensity, 1);
    parameters.emitters = {four};
    // Configure() without Reset() adopts the new emitters and keeps the levels, so the cell still
    // shows purple, now mixed from four.
    components.Configure(parameters);
    ExpectNear(show(), Show(four, ColorMode::Rgb, purple));
    set(Type::SelectColorMode, 0, ColorMode::Temperature);
    // The red and blue levels belong to the RGB mode and no longer count. The cell looks like a
    // new one in temperature mode with nothing set.
    ExpectNear(show(), Show(four, ColorMode::Temperature, {}));
}

TEST(MechanicalColorimetryTest, FindsTheBrightestMix) {
    MechanicalColorimetry three({.present = ThreeColors});
    struct {
        XyyColor color;
        float luminance;
    } cases[] = {{{0.3127f, 0.3290f, 1}, 1}, {{0.6400746f, 0.3299705f, 1}, 0.221f}, {Tungsten, 0.603f}};
    for (const auto& [color, luminance] : cases)
        EXPECT_NEAR(three.GetMaxLuminance(color, ThreeColors), luminance, 1e-3f) << color.x;
    // With red as the sole emitter allowed, the same colour is all there is, so the share is 1.
    EXPECT_EQ(three.GetMaxLuminance({0.6400746f, 0.3299705f, 1}, Emitter::Red), 1);
}

TEST(MechanicalColorimetryTest, PullsColorsIntoTheGamut) {
    Emitter emitter{.present = ThreeColors | Emitter::Auxiliary | Emitter::White};
    // Two corners of the gamut now coincide, which the outline has to cope with.
    emitter.colors[4] = emitter.colors[1]; // a second red chip
    MechanicalColorimetry colorimetry(emitter);
    EXPECT_TRUE(colorimetry.Contains(0.31f, 0.33f));
    EXPECT_FALSE(colorimetry.Contains(0.1f, 0.8f));
    XyyColor inside{0.3f, 0.4f, 1};
    // A colour that can be mixed comes back exactly as it was, without rounding.
    EXPECT_EQ(colorimetry.ClampToGamut(inside, 6500), inside);
    // One colour each beyond the green, the red and the blue corner.
    for (XyyColor far : {XyyColor{0.1f, 0.8f, 1}, XyyColor{0.73f, 0.26f, 1}, XyyColor{0.17f, 0.01f, 1}}) {
        XyyColor near = colorimetry.ClampToGamut(far, 6500);
        // On the line to white, and on the edge.
        XyyColor white{0.3135f, 0.3237f, 1};
        // The cross product of the two directions from white is zero when the three points lie on
        // one line, so the hue is kept and just the saturation gives way.
        float cross = (far.x - white.x) * (near.y - white.y) - (far.y - white.y) * (near.x - white.x);
        EXPECT_NEAR(cross, 0, 1e-3f);
        // Part 0 is white and part 1 the clamped colour. Being inside at 0.99 and outside at 1.01
        // puts the colour on the edge to within one percent.
        auto towards = [&](float part) {
            return colorimetry.Contains(white.x + (near.x - white.x) * part, white.y + (near.y - white.y) * part);
        };
        EXPECT_TRUE(towards(0.99f));
        EXPECT_FALSE(towards(1.01f));
    }
}

} // namespace
} // namespace Model::RealTime
