/*
 * Numbers the features that a user can set by hand and ties those that a single mechanical command
 * can set to that command. A caller hands a control to FindControlCommand, which searches the
 * constant table and returns the command's type, its code and what an index counts. Because
 * setting and reading share the one table, a changed entry alters both directions together.
 * Controls without an entry give null and have to be handled by the caller itself.
 */
#pragma once

#include "Model/RealTime/MechanicalCommand.h"

#include <cstdint>
#include <iterator>

namespace Model::Base {

/// What a user can set by hand on a fixture. Panes and consoles know them by these numbers.
enum class FixtureControl : int32_t {
    // The values are written out because they are known outside this enumeration: inserting or
    // reordering names must not shift them.
    Blinder = 0,
    // Negative values are states and not rates, so test for them before taking the value as a
    // frequency. It has no entry in the table below.
    Strobe = 1, // hertz; -1 open, -2 closed
    CellLevel = 2,
    Intensity = 3,
    White = 4,
    Red = 5,
    Green = 6,
    Blue = 7,
    // Values 9 to 12 are valid without names because the underlying type is fixed. Code that goes
    // through the names alone, such as a switch, misses them.
    Auxiliary1 = 8, // up to 12
    ColorTemperature = 13,
    ControlRed = 14,
    ControlGreen = 15,
    ControlBlue = 16,
    Hue = 17,
    Saturation = 18,
    Lightness = 19,
    ChromaticityX = 20,
    ChromaticityY = 21,
    Luminance = 22,
    Pan = 23,
    Tilt = 24,
    Pitch = 25,
    // Has no entry in the table, unlike Zoom, so a lookup gives null.
    BeamAngle = 26, // degrees
    Zoom = 27,
    SegmentX = 28,
    SegmentY = 29,
    ScaleX = 30,
    ScaleY = 31,
    KeystoneX = 32,
    KeystoneY = 33,
    ShiftX = 34,
    ShiftY = 35,
    Iris = 36,
    Filament = 37,
    BladeInsertion = 38,
    BladeAngle = 39,
    BladeEndA = 40,
    BladeEndB = 41,
    BladesRotation = 42,
    SlotFramesRotation = 43,
    Focus = 44,
    Frost = 45,
    Cyan = 46,
    Magenta = 47,
    Yellow = 48,
    Warm = 49,
    Cold = 50,
    WheelSpin = 51,
    WheelSlot = 52,
    MotionX = 53,
    MotionY = 54,
    MotionZ = 55,
    MotionRotation = 56,
    Effect = 57,
};

/// The mechanical command behind a control. Setting and reading both go by it.
struct ControlCommand {
    using Type = RealTime::MechanicalCommand::Type;

    // Tells how to read the index that comes with a control: the same index 2 means a cell for
    // Red, an axis for Pan and a blade for BladeAngle.
    enum class Items : uint8_t { Device, Cells, Axes, Blades, Wheels };

    // The key of the lookup. It should occur once in the table, as a second entry with the same
    // control would never be found.
    FixtureControl control;
    Type type;
    // Narrows the type down to a colour mode or a kind of motion, and stays 0 for commands that
    // need neither. Red, for example, carries Emitters, whereas ControlRed carries Rgb, so the two
    // remain distinct commands.
    uint32_t code = 0;
    // Entries that leave this out address the fixture as a whole: BladesRotation does so, while
    // BladeInsertion is set for each blade.
    Items items = Items::Device; // what its index counts
};

// Colour controls come in groups that share a code: 4 to 12 Emitters, 13 Temperature, 14 to 16
// Rgb, 17 to 19 Hsl and 20 to 22 Chromaticity. A new control in a group needs the code of its
// neighbours. Entries are found by their control and not by position, so gaps in the numbers do no
// harm.
inline constexpr ControlCommand ControlCommands[] = {
    {FixtureControl::Blinder, ControlCommand::Type::Blinder},
    {FixtureControl::CellLevel, ControlCommand::Type::CellLevel, 0, ControlCommand::Items::Cells},
    {FixtureControl::Intensity, ControlCommand::Type::Intensity, 0, ControlCommand::Items::Cells},
    {FixtureControl::White, ControlCommand::Type::White, RealTime::ColorMode::Emitters, ControlCommand::Items::Cells},
    {FixtureControl::Red, ControlCommand::Type::Red, RealTime::ColorMode::Emitters, ControlCommand::Items::Cells},
    {FixtureControl::Green, ControlCommand::Type::Green, RealTime::ColorMode::Emitters, ControlCommand::Items::Cells},
    {FixtureControl::Blue, ControlCommand::Type::Blue, RealTime::ColorMode::Emitters, ControlCommand::Items::Cells},
    {FixtureControl(8), ControlCommand::Type::Auxiliary1, RealTime::ColorMode::Emitters, ControlCommand::Items::Cells},
    {FixtureControl(9), ControlCommand::Type::Auxiliary2, RealTime::ColorMode::Emitters, ControlCommand::Items::Cells},
    {FixtureControl(10), ControlCommand::Type::Auxiliary3, RealTime::ColorMode::Emitters, ControlCommand::Items::Cells},
    {FixtureControl(11), ControlCommand::Type::Auxiliary4, RealTime::ColorMode::Emitters, ControlCommand::Items::Cells},
    {FixtureControl(12), ControlCommand::Type::Auxiliary5, RealTime::ColorMode::Emitters, ControlCommand::Items::Cells},
    {FixtureControl::ColorTemperature, ControlCommand::Type::ColorTemperature, RealTime::ColorMode::Temperature,
     ControlCommand::Items::Cells},
    {FixtureControl::ControlRed, ControlCommand::Type::ControlRed, RealTime::ColorMode::Rgb,
     ControlCommand::Items::Cells},
    {FixtureControl::ControlGreen, ControlCommand::Type::ControlGreen, RealTime::ColorMode::Rgb,
     ControlCommand::Items::Cells},
    {FixtureControl::ControlBlue, ControlCommand::Type::ControlBlue, RealTime::ColorMode::Rgb,
     ControlCommand::Items::Cells},
    {FixtureControl::Hue, ControlCommand::Type::Hue, RealTime::ColorMode::Hsl, ControlCommand::Items::Cells},
    {FixtureControl::Saturation, ControlCommand::Type::Saturation, RealTime::ColorMode::Hsl,
     ControlCommand::Items::Cells},
    {FixtureControl::Lightness, ControlCommand::Type::Lightness, RealTime::ColorMode::Hsl,
     ControlCommand::Items::Cells},
    {FixtureControl::ChromaticityX, ControlCommand::Type::ChromaticityX, RealTime::ColorMode::Chromaticity,
     ControlCommand::Items::Cells},
    {FixtureControl::ChromaticityY, ControlCommand::Type::ChromaticityY, RealTime::ColorMode::Chromaticity,
     ControlCommand::Items::Cells},
    {FixtureControl::Luminance, ControlCommand::Type::Luminance, RealTime::ColorMode::Chromaticity,
     ControlCommand::Items::Cells},
    {FixtureControl::Pan, ControlCommand::Type::Pan, RealTime::Motion::Positioned, ControlCommand::Items::Axes},
    {FixtureControl::Tilt, ControlCommand::Type::Tilt, RealTime::Motion::Positioned, ControlCommand::Items::Axes},
    {FixtureControl::Pitch, ControlCommand::Type::Pitch, RealTime::Motion::Positioned, ControlCommand::Items::Axes},
    {FixtureControl::Zoom, ControlCommand::Type::Zoom},
    {FixtureControl::SegmentX, ControlCommand::Type::SegmentX},
    {FixtureControl::SegmentY, ControlCommand::Type::SegmentY},
    {FixtureControl::ScaleX, ControlCommand::Type::ScaleX},
    {FixtureControl::ScaleY, ControlCommand::Type::ScaleY},
    {FixtureControl::KeystoneX, ControlCommand::Type::KeystoneX},
    {FixtureControl::KeystoneY, ControlCommand::Type::KeystoneY},
    {FixtureControl::ShiftX, ControlCommand::Type::ShiftX},
    {FixtureControl::ShiftY, ControlCommand::Type::ShiftY},
    {FixtureControl::Iris, ControlCommand::Type::Iris},
    {FixtureControl::Filament, ControlCommand::Type::Filament},
    {FixtureControl::BladeInsertion, ControlCommand::Type::BladeInsertion, 0, ControlCommand::Items::Blades},
    {FixtureControl::BladeAngle, ControlCommand::Type::BladeAngle, 0, ControlCommand::Items::Blades},
    {FixtureControl::BladeEndA, ControlCommand::Type::BladeEndA, 0, ControlCommand::Items::Blades},
    {FixtureControl::BladeEndB, ControlCommand::Type::BladeEndB, 0, ControlCommand::Items::Blades},
    {FixtureControl::BladesRotation, ControlCommand::Type::BladesRotation},
    {FixtureControl::Focus, ControlCommand::Type::Focus},
    {FixtureControl::Frost, ControlCommand::Type::Frost},
    {FixtureControl::Cyan, ControlCommand::Type::Cyan},
    {FixtureControl::Magenta, ControlCommand::Type::Magenta},
    {FixtureControl::Yellow, ControlCommand::Type::Yellow},
    {FixtureControl::Warm, ControlCommand::Type::Warm},
    {FixtureControl::Cold, ControlCommand::Type::Cold},
    {FixtureControl::WheelSpin, ControlCommand::Type::WheelSpin, 0, ControlCommand::Items::Wheels},
    {FixtureControl::WheelSlot, ControlCommand::Type::Slot, 0, ControlCommand::Items::Wheels},
};

/// Null for controls that no single command sets.
constexpr const ControlCommand* FindControlCommand(FixtureControl control) {
    // Goes through the entries in order and stops at the first match. The pointer refers to the
    // constant table, so it stays valid for the whole run and nobody has to free it. WheelSlot,
    // for instance, yields the type Slot with Wheels as its items.
    for (const ControlCommand& entry : ControlCommands)
        if (entry.control == control) return &entry;
    // Reached for Strobe, BeamAngle, SlotFramesRotation, the four motion controls and Effect, and
    // also for numbers outside the enumeration, so check the result before using it.
    return nullptr;
}

} // namespace Model::Base
