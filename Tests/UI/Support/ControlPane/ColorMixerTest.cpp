/*
 * Turns colours into levels for the controls of a lamp and back, for different ways of mixing
 * colour. Create builds a light source and a mixer for it, Set stores the mixer's levels in a map,
 * and Read lets the mixer work out a colour from that map. Source, mixer and map are shared, so
 * Create has to come first and starts each case without levels from the one before.
 */
#include "UI/Support/ControlPane/ColorMixer.h"

#include <gtest/gtest.h>
#include <map>
#include <random>

using namespace UI::Support;
using namespace UI::Support::ControlPane;
using Control = ColorMixer::Control;
using System = ColorMixer::System;
using Emitter = FixtureFeatures::Emitter;

namespace {

class ColorMixerTest : public testing::Test {
  protected:
    /// Of a lamp with amber besides red, green and blue, or with white.
    void Create(System system, bool hasLevel, bool hasIntensity) {
        source.emitter = {};
        source.emitter.present = Emitter::Red | Emitter::Green | Emitter::Blue;
        if (system == System::Rgbw) source.emitter.present |= Emitter::White;
        if (system == System::Emitters) {
            source.emitter.present |= Emitter::Auxiliary;
            source.emitter.colors[4] = {0.56f, 0.43f, 0.4f};
        }
        // Built from the emitters, so their mask and colours have to be complete by now.
        source.colorimetry = std::make_unique<Model::RealTime::MechanicalColorimetry>(source.emitter);
        source.layers[0].emitterHasLevel = source.layers[0].cmyHasLevel = hasLevel;
        source.layers[0].emitterHasIntensity = source.layers[0].cmyHasIntensity = hasIntensity;
        mixer.emplace(source, uint8_t(0), system);
        levels.clear();
    }
    void Set(const Hsi& color) {
        // Settings are merged into the map: a control that this colour doesn't mention keeps its
        // earlier level.
        for (auto [control, value] : mixer->GetSettings(color)) {
            EXPECT_TRUE(value >= 0 && value <= 1) << int(control) << ": " << value;
            levels[control] = value;
        }
    }
    Hsi Read(const Hsi& before = {}) const {
        // A control that was never set reads as 0, so Read also works on an empty map.
        return mixer->Read([&](Control control) { return levels.contains(control) ? levels.at(control) : 0; }, before);
    }

    FixtureFeatures::LightSource source;
    std::optional<ColorMixer> mixer;
    std::map<Control, float> levels;
};

} // namespace

TEST_F(ColorMixerTest, WhatWasSetComesBack) {
    std::mt19937 random(3);
    std::uniform_real_distribution<float> pick(0, 1);
    for (System system : {System::Emitters, System::Rgb, System::Rgbw, System::Subtractive, System::Hsi, System::Xyy}) {
        // The two bits give the four combinations: 0 has neither level nor intensity, 1 a level, 2
        // an intensity, 3 both.
        for (int dimming = 0; dimming < 4; ++dimming) {
            Create(system, dimming & 1, dimming & 2);
            for (int i = 0; i < 100; ++i) {
                Hsi color{pick(random), pick(random), pick(random)};
                Set(color);
                auto first = levels;
                // The mixer that made the levels gives back the very same colour, without
                // tolerance. The reader below is a new one and has the levels alone to go by.
                EXPECT_EQ(Read(), color);
                // Somebody who doesn't know what was set reads a colour that looks the same. Of four emitters several
                // mixes do.
                ColorMixer reader(source, 0, system);
                Hsi read = reader.Read([&](Control control) { return levels.at(control); }, {});
                // A colour that can't be made is as bright as the one in its place.
                float tolerance = system == System::Xyy ? 0.1f : 1 / 255.0f;
                EXPECT_NEAR(read.intensity, color.intensity, tolerance) << int(system) << " " << dimming;
                if (system == System::Emitters) continue;
                // Setting the colour that was read must lead back to the first levels, within one
                // step of an 8-bit channel.
                Set(read);
                for (auto [control, value] : first) {
                    EXPECT_NEAR(levels[control], value, 1 / 255.0f)
                        << int(system) << " " << dimming << " " << int(control);
                }
            }
        }
    }
}

TEST_F(ColorMixerTest, KeepsTheColourThroughBlack) {
    for (System system : {System::Emitters, System::Rgb, System::Rgbw, System::Subtractive, System::Xyy}) {
        Create(system, false, false);
        Set({0.6f, 0.8f, 0});
        // The colour passed as the earlier one is half bright. Its hue and saturation agree with
        // what was set, but its intensity must not come through: the levels say black.
        Hsi read = Read({0.6f, 0.8f, 0.5f});
        EXPECT_EQ(read.intensity, 0) << int(system);
        EXPECT_NEAR(read.hue, 0.6f, 0.05f) << int(system);
        EXPECT_NEAR(read.saturation, 0.8f, 0.2f) << int(system);
    }
}

TEST_F(ColorMixerTest, GivesWhiteToItsEmitter) {
    Create(System::Rgbw, false, false);
    // No saturation at full intensity lights all four emitters. The second colour is pure red at
    // half intensity: nothing of it is white, so red alone gets 0.5.
    Set({0, 0, 1});
    EXPECT_EQ(levels, (std::map<Control, float>{
                          {Control::White, 1}, {Control::Red, 1}, {Control::Green, 1}, {Control::Blue, 1}}));
    Set({0, 1, 0.5f});
    EXPECT_EQ(levels, (std::map<Control, float>{
                          {Control::White, 0}, {Control::Red, 0.5f}, {Control::Green, 0}, {Control::Blue, 0}}));
}
