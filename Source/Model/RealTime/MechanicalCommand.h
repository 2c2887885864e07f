#pragma once

#include <cstdint>

namespace Model::RealTime {

// What a command's code says. Fixture definitions store these numbers.
namespace Shutter {
inline constexpr uint32_t Open = 30, Closed = 31, Strobe = 32, SingleFlash = 33, RandomStrobe = 34;
}
namespace ColorMode {
inline constexpr uint32_t Emitters = 80, Temperature = 81, Rgb = 82, Hsl = 83, Chromaticity = 87;
// Older definitions say the same with these.
inline constexpr uint32_t Rgb2 = 84, Hsl2 = 85, Temperature2 = 86;
} // namespace ColorMode
namespace Motion {
inline constexpr uint32_t Positioned = 40, Continuous = 47; // how a wheel or an axis moves
inline constexpr uint32_t Forward = 60;                     // any other direction is backward
} // namespace Motion

/// One thing that a range of DMX levels does to a device: drives what `type` names, in the items `first` to `last`
/// (counted from 1), to a value between `valueFrom` and `valueTo`.
struct MechanicalCommand {
    enum class Type : uint32_t {
        White = 1, // emitter level; of a lamp without colours its intensity
        Blinder = 2,
        Shutter = 3,
        Iris = 4,
        Zoom = 5,
        Frost = 6,
        FlashLength = 7,
        Focus = 8,
        TiltDirection = 9,
        Pan = 10,
        Tilt = 11,
        Pitch = 12,
        AxisFade = 13, // seconds
        PanMode = 14,
        PanSpeed = 15,
        TiltMode = 16,
        TiltSpeed = 17,
        PanTiltSpeed = 18,
        PanDirection = 19,
        Cyan = 20,
        Magenta = 21,
        Yellow = 22,
        Warm = 23,
        Cold = 24,
        Filament = 25, // angle
        StrobeRate = 26,
        StrobeHeldOpen = 27,
        StrobeHeldClosed = 28,
        StrobeDuty = 29,
        SlotMode = 30,
        Slot = 31, // number of a wheel's frame, counted from 1
        SlotSpeed = 32,
        SlotDirection = 33,
        WheelSpin = 34,
        WheelSlotAngle = 35,
        WheelRotationMode = 40,
        WheelRotation = 41, // degrees
        WheelRotationSpeed = 42,
        WheelRotationDirection = 43,
        BladeInsertion = 50,
        BladeAngle = 51,
        BladeEndA = 52,
        BladeEndB = 53,
        BladesRotation = 54,
        ScaleX = 70,
        ScaleY = 71,
        KeystoneX = 72,
        KeystoneY = 73,
        SegmentX = 74,
        SegmentY = 75,
        ShiftX = 76,
        ShiftY = 77,
        Red = 100,
        Green = 101,
        Blue = 102,
        Auxiliary1 = 103, // the further emitters up to 107
        Auxiliary2 = 104,
        Auxiliary3 = 105,
        Auxiliary4 = 106,
        Auxiliary5 = 107,
        Intensity = 110,
        CellLevel = 111,
        SelectColorMode = 112,
        ColorTemperature = 113, // kelvins
        ControlRed = 114,
        ControlGreen = 115,
        ControlBlue = 116,
        WhitePoint = 117, // kelvins that white is shown with
        MasterIntensity = 119,
        Hue = 120,
        Lightness = 121,
        Saturation = 122,
        ChromaticityX = 123,
        ChromaticityY = 124,
        Luminance = 125,
        Hold = 190, // marks a range that releases what it held when the level leaves it; never applied itself
        Auxiliary = 200,
    };

    Type type{};
    uint32_t code = 0;
    uint8_t variant = 0; // of a strobe
    uint8_t layer = 0;   // 0 or 1
    uint16_t first = 0;
    uint16_t last = 0;
    /// Locks what it sets against commands without it.
    bool hold = false;
    uint16_t dmxFrom = 0;
    uint16_t dmxTo = 0;
    float valueFrom = 0;
    float valueTo = 0;

    /// Whether the code says what it sets, not the value.
    bool IsChoice() const {
        return type == Type::Shutter || type == Type::SelectColorMode || type == Type::PanMode ||
               type == Type::TiltMode || type == Type::SlotMode || type == Type::WheelRotationMode;
    }

    friend bool operator==(const MechanicalCommand&, const MechanicalCommand&) = default;
};

/// What a command did.
enum class CommandResult : uint8_t { Nothing = 0, Applied = 1, ModeChanged = 2 };

} // namespace Model::RealTime
