#pragma once

#include "Core/Types/Composite.h"
#include "Model/RealTime/MechanicalComponents.h"

namespace Model::RealTime {

/// What colours a set of emitters can make, and how. Never changes, so any thread may ask.
class MechanicalColorimetry {
  public:
    using AcesCgColor = Core::Types::AcesCgColor;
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
    struct Source {
        uint16_t bit;
        XyyColor color;
        Vector3f ap0; // clamped
    };
    Emitter emitter_;
    Source sources_[Emitter::MaxColors];
    int32_t sourceCount_ = 0;
    XyyColor gamut_[Emitter::MaxColors];
    int32_t gamutCount_ = 0;
};

} // namespace Model::RealTime
