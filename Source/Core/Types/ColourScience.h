#pragma once

#include "Core/Types/Color.h"
#include "Core/Types/Composite.h"

/// Colours as physics sees them. Triples are XYZ, linear or encoded RGB as each name says, and row vectors on the left
/// of a matrix. A chromaticity whose y is 0 is black.
namespace Core::Types::ColourScience {

using Composite::Matrix3f;
using Composite::Vector3f;

// The transfer curve of IEC 61966-2-1: from linear light, and back to it.
Vector3f SrgbEncode(const Vector3f& linear);
Vector3f SrgbDecode(const Vector3f& encoded);

/// Encoded, with what the display can't show cut off.
Vector3f XyzToSrgb(const Vector3f& xyz);
/// Encoded, with the brightest channel at 1.
Vector3f XyzToSrgbNormalized(const Vector3f& xyz);
Vector3f SrgbToXyz(const Vector3f& encoded);
Vector3f XyzToAcesCg(const Vector3f& xyz);
Vector3f AcesCgToXyz(const Vector3f& acesCg);
/// ACES2065-1, which holds every colour there is.
Vector3f XyzToAces(const Vector3f& xyz);
Vector3f XyyToXyz(const XyyColor& colour);
/// For the white of D65.
Vector3f LabToXyz(float lightness, float a, float b);

// The brightest channel is 1.
Vector3f ChromaticityToLinearSrgb(XyColor chromaticity);
Vector3f ChromaticityToAp0(XyColor chromaticity);

/// Of a black body between 1667 and 25000 kelvins, with a luminance of 1.
XyyColor TemperatureToChromaticity(float kelvins);
/// False, with nothing changed, for black and for colours too far from a black body's.
bool GetColourTemperature(const Vector3f& xyz, float& kelvins);

struct RgbMatrices {
    Matrix3f toXyz;
    Matrix3f fromXyz;
};
/// Of a space whose (1, 1, 1) is the white. Primaries that span no space make everything black.
RgbMatrices RgbToXyzMatrix(XyColor red, XyColor green, XyColor blue, const Vector3f& white);
/// Bradford's: makes an XYZ seen under one white look the same under the other.
Matrix3f ChromaticAdaptationMatrix(const Vector3f& sourceWhite, const Vector3f& destinationWhite);

Vector3f TransformByMatrix(const Vector3f& colour, const Matrix3f& matrix);
/// The desaturation of the ACES reference rendering transform.
Vector3f ApplyRrtSaturation(const Vector3f& colour);
Vector3f Multiply(const Vector3f& a, const Vector3f& b);
Vector3f ClampNegative(const Vector3f& colour);

} // namespace Core::Types::ColourScience
