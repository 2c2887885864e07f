/*
 * Converts a filter's colour between its stored chromaticity and the spaces that rendering and
 * displays use. Most getters go through Adapt, which shifts the colour from the white of the
 * filter's own temperature to the white asked for, and then convert the result.
 */
#include "Model/Base/Fixtures/FilterColor.h"

namespace Model::Base {

using Core::Types::Color;
using Core::Types::Composite::Vector3f;
namespace ColourScience = Core::Types::ColourScience;

namespace {

constexpr Vector3f DisplayWhite{0.95047f, 1, 1.08883f};

Vector3f GetWhite(float temperature) {
    return ColourScience::XyyToXyz(ColourScience::TemperatureToChromaticity(temperature));
}

/// Black for what a damaged file has: no number may reach the light.
Vector3f Adapt(const FilterColor& filter, const Vector3f& white) {
    // A chromaticity with y = 0 or a NaN can make this infinite or NaN, which the next line turns
    // into black.
    const Vector3f adapted =
        ColourScience::TransformByMatrix(ColourScience::XyyToXyz(filter.color),
                                         ColourScience::ChromaticAdaptationMatrix(GetWhite(filter.temperature), white));
    return adapted.IsFinite() ? adapted : Vector3f();
}

Color ToColor(const Vector3f& xyz) {
    Vector3f levels = ColourScience::XyzToSrgb(xyz) * 255;
    // Adding a half makes the cast round instead of cut: 127.6 gives 128.
    auto round = [](float level) { return uint8_t(level + 0.5f); };
    return Color(round(levels.x), round(levels.y), round(levels.z));
}

} // namespace

FilterColor FilterColor::FromSrgb(const Vector3f& levels, float temperature) {
    FilterColor result{.temperature = temperature};
    Vector3f xyz = ColourScience::SrgbToXyz(levels);
    float sum = xyz.x + xyz.y + xyz.z;
    // Black has no chromaticity. It keeps the default white one, with Y at 0, instead of dividing
    // by zero.
    if (sum > 0) result.color = {xyz.x / sum, xyz.y / sum, 0};
    result.color.Y = xyz.y;
    return result;
}

FilterColor FilterColor::FromSrgb(Color color) {
    return FromSrgb(Vector3f{float(color.red), float(color.green), float(color.blue)} / 255);
}

Vector3f FilterColor::GetAcesCg(float lightTemperature) const {
    // Colours outside the gamut have negative channels, which are cut before the saturation step
    // mixes the channels.
    Vector3f linear = ColourScience::XyzToAcesCg(Adapt(*this, GetWhite(lightTemperature)));
    return ColourScience::ApplyRrtSaturation(ColourScience::ClampNegative(linear));
}

Vector3f FilterColor::GetTransmission() const {
    // A fixed white in place of a light's, so the result depends on the filter alone.
    constexpr Vector3f AcesWhite{0.95267f, 1, 1.00883f};
    const Vector3f linear = ColourScience::XyzToAcesCg(Adapt(*this, AcesWhite));
    return ColourScience::ApplyRrtSaturation(ColourScience::ClampNegative(linear));
}

Color FilterColor::GetDisplayColor() const {
    return ToColor(Adapt(*this, DisplayWhite));
}

Color FilterColor::GetUnadaptedColor() const {
    return ToColor(ColourScience::XyyToXyz(color));
}

void FilterColor::StreamFields(StreamArchive& archive) {
    archive(color);
    archive(temperature);
    // A chromaticity that isn't a number becomes a near-daylight one with Y = 0, so the filter is
    // black, whatever Y was stored.
    if (archive.IsReading() && (std::isnan(color.x) || std::isnan(color.y))) color = {0.3127159f, 0.3290015f, 0};
}

} // namespace Model::Base
