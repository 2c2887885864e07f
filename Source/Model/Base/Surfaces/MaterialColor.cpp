/*
 * Converts a swatch colour to sRGB bytes or to linear ACEScg, and stores it. Both conversions
 * first scale the whole thousandths down, and L*a*b* goes through XYZ in both.
 */
#include "Model/Base/Surfaces/MaterialColor.h"

#include "Core/Types/ColourScience.h"
#include "Model/Base/Archive.h"

namespace Model::Base {

using Core::Types::AcesCgColor;
using Core::Types::Color;
using Core::Types::Composite::Vector3f;
namespace ColourScience = Core::Types::ColourScience;

namespace {

uint8_t ToByte(float level) {
    // The half rounds, as the cast cuts off, and the clamp keeps colours outside sRGB within a
    // byte: 0.5 becomes 128 and 1.2 becomes 255.
    return uint8_t(std::clamp(level * 255 + 0.5f, 0.0f, 255.0f));
}

} // namespace

Color MaterialColor::ToRgba() const {
    auto [x, y, z] = components;
    Vector3f encoded;
    if (mode == Modes::Rgb) {
        encoded = Vector3f{float(x), float(y), float(z)} / 255000;
    } else if (mode == Modes::Lab || mode == Modes::OtherLab) {
        encoded = ColourScience::XyzToSrgb(ColourScience::LabToXyz(x / 1000.0f, y / 1000.0f, z / 1000.0f));
    }
    return Color(ToByte(encoded.x), ToByte(encoded.y), ToByte(encoded.z));
}

AcesCgColor MaterialColor::ToAcesCg() const {
    auto [x, y, z] = components;
    Vector3f xyz;
    if (mode == Modes::Rgb) {
        xyz = ColourScience::SrgbToXyz(Vector3f{float(x), float(y), float(z)} / 255000);
    } else if (mode == Modes::Lab || mode == Modes::OtherLab) {
        xyz = ColourScience::LabToXyz(x / 1000.0f, y / 1000.0f, z / 1000.0f);
    }
    Vector3f linear = ColourScience::XyzToAcesCg(xyz);
    return {linear.x, linear.y, linear.z};
}

void MaterialColor::StreamFields(StreamArchive& archive) {
    // Older streams hold a plain colour. Reading one also sets the mode back to Rgb and clears the
    // name.
    if (!archive.Since(2019000004)) {
        Color color = ToRgba();
        archive(color);
        if (archive.IsReading()) *this = color;
        return;
    }
    archive(mode);
    archive.Since(2019000011, name);
    for (int32_t& component : components) archive(component);
}

} // namespace Model::Base
