#pragma once

#include "Core/Types/Composite.h"
#include "Model/RealTime/MechanicalComponents.h"

namespace Model::RealTime {

/// What colours a set of emitters can make, and how. Never changes, so any thread may ask.
class MechanicalColorimetry {
  public:
    using AcesCgColor = Core::Types::AcesCgColor;
    using Matrix3f = Core::Types::Composite::Matrix3f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using XyyColor = Core::Types::XyyColor;
    using Emitter = MechanicalParameters::Emitter;

    static constexpr uint16_t AllEmitters = 0xFFFF;

    explicit MechanicalColorimetry(const Emitter& emitter);

    bool Contains(float x, float y) const;
    /// Moves a colour that can't be made onto the edge of those that can, away from the white of that temperature.
    XyyColor ClampToGamut(const XyyColor& color, float kelvins) const;
    /// The brightest mix of this chromaticity: a weight from 0 to 1 for each emitter that is present, in their order.
    /// False when the search ended before it found the best.
    bool SolveWeights(const XyyColor& color, uint16_t mask, float (&weights)[Emitter::MaxColors]) const;
    /// Of that mix, as part of what the emitters give together.
    float GetMaxLuminance(const XyyColor& color, uint16_t mask) const;

    /// What one layer of a cell shows, shutter apart.
    AcesCgColor GetColor(const MechanicalComponents::Layer& layer, bool inverted) const;

  private:
    using Layer = MechanicalComponents::Layer;

    struct Source {
        uint16_t bit;
        XyyColor color;
        Vector3f ap0;
    };

    void FindGamut();
    /// What each emitter adds to the picture at full level.
    void MixEmitters();
    /// What the layer's colours show at full intensity.
    Vector3f GetMix(const Layer& layer, bool inverted) const;
    Vector3f GetEmitterMix(const Layer& layer, bool inverted) const;
    Vector3f GetLampColor(float drive) const;
    /// Of levels in the control space, whose white may be shown with another temperature.
    Vector3f GetControlMix(Vector3f levels, float whitePoint) const;
    Vector3f GetControlColor(Vector3f levels, float whitePoint) const;
    Vector3f GetTemperatureColor(float kelvins) const;
    Vector3f GetChromaticityColor(float x, float y, float luminance) const;

    Emitter emitter_;
    Matrix3f controlToXyz_;
    Source sources_[Emitter::MaxColors];
    int32_t sourceCount_ = 0;
    XyyColor gamut_[Emitter::MaxColors];
    int32_t gamutCount_ = 0;

    bool threeColors_ = false; // red, green and blue, with or without white
    bool balanced_ = false;    // together they are nearly the white that the console means
    Vector3f mix_[Emitter::MaxColors];
    float largest_ = 0; // channel of everything together
    float whiteTemperature_ = 6503;
};

} // namespace Model::RealTime
