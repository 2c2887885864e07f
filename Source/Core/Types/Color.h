#pragma once

#include <cstdint>

namespace Core::Types {

/// An 8-bit colour as images and the registry hold it: blue, green, red, alpha in memory. Block trees and streams
/// store red, green, blue, alpha.
struct Color {
    uint8_t blue = 0, green = 0, red = 0, alpha = 255;

    constexpr Color() = default;
    constexpr Color(uint8_t r, uint8_t g, uint8_t b, uint8_t a = 255)
        : blue(b)
        , green(g)
        , red(r)
        , alpha(a) {}
    static constexpr Color FromRgb(uint32_t rgb) { return Color(uint8_t(rgb >> 16), uint8_t(rgb >> 8), uint8_t(rgb)); }

    static constexpr Color Black() { return Color(0, 0, 0); }
    static constexpr Color White() { return Color(255, 255, 255); }

    friend constexpr bool operator==(const Color&, const Color&) = default;
};
static_assert(sizeof(Color) == 4);

/// A chromaticity.
struct XyColor {
    float x = 0, y = 0;
    friend bool operator==(const XyColor&, const XyColor&) = default;
};

/// A chromaticity with its luminance.
struct XyyColor {
    float x = 0, y = 0, Y = 0;
    friend bool operator==(const XyyColor&, const XyyColor&) = default;
};
static_assert(sizeof(XyyColor) == 12);

/// Linear ACEScg (AP1), in which the renderer works.
struct AcesCgColor {
    float red = 0, green = 0, blue = 0;
    friend bool operator==(const AcesCgColor&, const AcesCgColor&) = default;
};

// Hue in degrees from 0 up to 360, everything else from 0 to 1.
namespace Colour {

struct Hsl {
    float hue, saturation, lightness;
};
struct Rgb {
    float red, green, blue;
};

Hsl RgbToHsl(float red, float green, float blue);
Rgb HslToRgb(float hue, float saturation, float lightness);
Rgb HsvToRgb(float hue, float saturation, float value);
/// Red, green and blue times the factor; alpha stays.
Color Scale(Color color, float factor);
/// Channel by channel; alpha is a's.
Color Multiply(Color a, Color b);

} // namespace Colour

} // namespace Core::Types
