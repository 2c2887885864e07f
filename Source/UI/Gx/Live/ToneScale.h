#pragma once

#include "Core/Types/Composite.h"

namespace UI::Gx {

/// How bright a display shows light: the single-stage tone scale of the Academy Color Encoding System. Scene values are
/// relative, luminances in cd/m2.
class ToneScale final {
  public:
    /// Shows a scene value of 0.18 with the middle luminance.
    ToneScale(float middleLuminance, float peakLuminance);

    /// The scene value that is shown with the luminance.
    float GetSceneValue(float luminance) const;

    /// As PostExposureFS reads it.
    struct Parameters {
        float log10_minX, log10_minY, minY, minSlope, log10_midX, log10_maxX, log10_maxY, maxY, maxSlope;
        alignas(16) Core::Types::Composite::Vector4f coefs[6];
    };
    Parameters GetParameters() const;

  private:
    static constexpr float MinimumLuminance = 0.0001f;

    // Decimal logarithms. Below and above the middle each a quadratic B-spline of three pieces.
    float darkest_, middle_, brightest_; // scene values
    float peak_;
    float low_[6], high_[6]; // luminances
};

} // namespace UI::Gx
