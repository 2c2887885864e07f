/*
 * Converts between colour models in floating point and scales or multiplies 8-bit colours. The
 * conversions don't clamp their input; the 8-bit functions send each result through ToChannel,
 * which rounds and limits it.
 */
#include "Core/Types/Color.h"

#include <algorithm>
#include <cmath>

namespace Core::Types::Colour {

namespace {

uint8_t ToChannel(float value) {
    // Negative values and NaN fail the comparison and give 0. Adding 0.5 rounds: 99.6 becomes 100,
    // and 255.5 is still cut to 255.
    return value > 0 ? uint8_t(std::min(value, 255.0f) + 0.5f) : 0;
}

} // namespace

Hsl RgbToHsl(float red, float green, float blue) {
    float highest = std::max({red, green, blue}), lowest = std::min({red, green, blue});
    float range = highest - lowest, lightness = (highest + lowest) / 2;
    // Greys have no hue, and the divisions below would be by zero.
    if (range == 0) return {0, 0, lightness};
    // Adding 360 keeps hues just below red positive: red 1, green 0, blue 0.5 gives -30 + 360 =
    // 330.
    float hue = highest == red     ? std::fmod((green - blue) * 60 / range + 360, 360.0f)
                : highest == green ? (blue - red) * 60 / range + 120
                                   : (red - green) * 60 / range + 240;
    return {hue, range / (lightness <= 0.5f ? 2 * lightness : 2 - 2 * lightness), lightness};
}

Rgb HslToRgb(float hue, float saturation, float lightness) {
    float q = lightness < 0.5f ? lightness * (1 + saturation) : lightness + saturation - lightness * saturation;
    float p = 2 * lightness - q;
    // Each channel reads the same curve a third of a turn apart. Hue 30 at full saturation and
    // lightness 0.5 has p = 0 and q = 1, and gives 1, 0.5, 0.
    auto channel = [&](float t) {
        if (t < 0) t += 1;
        if (t > 1) t -= 1;
        if (t < 1 / 6.0f) return p + (q - p) * 6 * t;
        if (t < 1 / 2.0f) return q;
        if (t < 2 / 3.0f) return p + (q - p) * 6 * (2 / 3.0f - t);
        return p;
    };
    float turn = hue / 360;
    return {channel(turn + 1 / 3.0f), channel(turn), channel(turn - 1 / 3.0f)};
}

Rgb HsvToRgb(float hue, float saturation, float value) {
    float chroma = saturation * value;
    float low = value - chroma;
    // Hue 90, saturation 0.5 and value 0.8 give chroma 0.4, low 0.4 and middle 0.6, so the result
    // is 0.6, 0.8, 0.4.
    float middle = chroma * (1 - std::abs(std::fmod(hue / 60, 2.0f) - 1)) + low;
    if (hue < 60) return {value, middle, low};
    if (hue < 120) return {middle, value, low};
    if (hue < 180) return {low, value, middle};
    if (hue < 240) return {low, middle, value};
    if (hue < 300) return {middle, low, value};
    return {value, low, middle};
}

Color Scale(Color color, float factor) {
    return Color(ToChannel(color.red * factor), ToChannel(color.green * factor), ToChannel(color.blue * factor),
                 color.alpha);
}

Color Multiply(Color a, Color b) {
    // Dividing by 255 makes white neutral; 128 times 128 gives 64.
    auto product = [](int x, int y) { return ToChannel(float(x * y) / 255); };
    return Color(product(a.red, b.red), product(a.green, b.green), product(a.blue, b.blue), a.alpha);
}

} // namespace Core::Types::Colour
