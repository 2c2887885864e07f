#pragma once

#include "Core/Types/Color.h"
#include "Core/Types/String.h"

#include <array>

namespace Model::Base {

class StreamArchive;

/// A colour in thousandths, as a swatch names it: sRGB levels from 0 to 255, or CIE L*a*b*.
struct MaterialColor {
    /// Both kinds of L*a*b* mean the same.
    enum class Modes : int32_t { Rgb, Lab, OtherLab };

    Modes mode = Modes::Rgb;
    Core::Types::String name;
    std::array<int32_t, 3> components = {};

    MaterialColor() = default;
    MaterialColor(Core::Types::Color color)
        : components{color.red * 1000, color.green * 1000, color.blue * 1000} {}

    // Black in a mode that doesn't exist.
    Core::Types::Color ToRgba() const;
    Core::Types::AcesCgColor ToAcesCg() const;

    void StreamFields(StreamArchive& archive);
};

} // namespace Model::Base
