/*
 * Boils the frames in a light beam down to a few numbers: colour, blur, width and prism. One
 * helper visits the slots and wheels with the share of the beam that each frame covers, and the
 * filter computations multiply up what it reports. Frost feeds both the blur and the width through
 * the same factor. The search for a prism goes its own way, as it needs a single frame rather than
 * a mixture.
 */
#include "UI/Gx/Lights/BeamEffects.h"

#include "Core/Types/ColourScience.h"

namespace UI::Gx {

using Core::Types::ColourScience::Multiply;
using Core::Types::Composite::Vector3f;
using Model::Base::FrameDescription;
using Parameters = Model::Base::LightBeamRealTimeParameters;

namespace {

/// Calls the function for every frame that is in the beam, with the share of the beam that it covers.
template<class Function>
void ForEachFrame(const Parameters& parameters, Function function) {
    for (const FrameDescription& frame : parameters.SlotFrames) function(frame, 1.0f);
    for (uint32_t wheel = 0; wheel < Parameters::WheelCount; ++wheel) {
        // A wheel between two frames shows both: at a fraction of 0.25 the current one covers 0.75
        // of the beam and the next one 0.25.
        function(parameters.WheelFrames[wheel], 1 - parameters.WheelFractions[wheel]);
        function(parameters.NextWheelFrames[wheel], parameters.WheelFractions[wheel]);
    }
}

/// 1 for clear glass.
float GetFrostFactor(const Parameters& parameters) {
    float factor = 1;
    ForEachFrame(parameters, [&](const FrameDescription& frame, float share) {
        // Frosts of 0.4 and 0.2 over half the beam give 0.3 * 0.5 + 1 = 1.15; two such filters
        // multiply to 1.3225.
        if (frame.IsFilter()) factor *= (frame.horizontalFrost + frame.verticalFrost) / 2 * share + 1;
    });
    return factor;
}

} // namespace

Vector3f ComputeFilterTransmission(const Parameters& parameters) {
    Vector3f transmission = {1, 1, 1};
    ForEachFrame(parameters, [&](const FrameDescription& frame, float share) {
        if (frame.IsFilter()) {
            // The uncovered share passes unchanged: a component of 0.2 over half the beam lets
            // through 0.2 * 0.5 + 0.5 = 0.6.
            transmission = Multiply(transmission, frame.color * share + Vector3f{1, 1, 1} * (1 - share));
        }
    });
    return transmission;
}

float ComputeFrostAmount(const Parameters& parameters) {
    // A Frost of 0.2 with a factor of 1.15 gives 1.2 * 1.15 - 1 = 0.38. A Focus of 0.8 then adds
    // 0.15, for 0.53 in all; a Focus of 0 alone blurs by 0.75.
    float frost = std::min(1.0f, (parameters.Frost + 1) * GetFrostFactor(parameters) - 1);
    return std::clamp((1 - parameters.Focus) * 0.75f + std::max(frost, 0.0f), 0.0f, 1.0f);
}

float ComputeBeamSpreadFactor(const Parameters& parameters) {
    // The same frost as above, but without a limit and without the focus: 0.38 widens the beam
    // 1.171 times.
    return ((parameters.Frost + 1) * GetFrostFactor(parameters) - 1) * 0.45f + 1;
}

// The first prism found wins, slots before wheels and lower wheels before higher ones. The result
// points to the frame instead of copying it, so it is valid only as long as that frame is.
Prism FindPrism(const Parameters& parameters) {
    for (const FrameDescription& frame : parameters.SlotFrames) {
        if (frame.IsPrism()) return {&frame, parameters.SlotFramesAngle};
    }
    for (uint32_t wheel = 0; wheel < Parameters::WheelCount; ++wheel) {
        const FrameDescription& frame = parameters.GetActiveFrame(wheel);
        if (frame.IsPrism()) return {&frame, parameters.WheelRotations[wheel]};
    }
    return {};
}

} // namespace UI::Gx
