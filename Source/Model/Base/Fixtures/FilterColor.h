#pragma once

#include "Core/Types/ColourScience.h"
#include "Model/Base/Archive.h"

namespace Model::Base {

/// What a filter lets through of a white light: its chromaticity and the part of the light that is left.
struct FilterColor {
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr float DaylightTemperature = 6504;

    Core::Types::XyyColor color{0.3127266f, 0.3290231f, 1};
    float temperature = DaylightTemperature; ///< kelvins of that light

    /// Encoded levels from 0 to 1.
    static FilterColor FromSrgb(const Vector3f& levels, float temperature = DaylightTemperature);
    static FilterColor FromSrgb(Core::Types::Color color);

    /// What it lets through of a light of another temperature, in ACEScg; never negative.
    Vector3f GetAcesCg(float lightTemperature) const;
    /// How much of each channel it lets through.
    Vector3f GetTransmission() const;
    /// As a display shows it.
    Core::Types::Color GetDisplayColor() const;
    /// The same without a regard for the light.
    Core::Types::Color GetUnadaptedColor() const;

    friend bool operator==(const FilterColor&, const FilterColor&) = default;

    void StreamFields(StreamArchive& archive);
};
static_assert(sizeof(FilterColor) == 16); // block trees store it as it is

} // namespace Model::Base
