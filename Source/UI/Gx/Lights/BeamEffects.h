#pragma once

#include "Model/Base/Fixtures/LightBeamRealTimeParameters.h"

namespace UI::Gx {

// What the filters and prisms in a beam make of it as a whole.

/// The share of each ACEScg component that passes the colour filters.
Core::Types::Composite::Vector3f ComputeFilterTransmission(const Model::Base::LightBeamRealTimeParameters& parameters);
/// How blurred the picture is, 0 to 1.
float ComputeFrostAmount(const Model::Base::LightBeamRealTimeParameters& parameters);
/// How many times wider the beam is without its prisms.
float ComputeBeamSpreadFactor(const Model::Base::LightBeamRealTimeParameters& parameters);

struct Prism {
    const Model::Base::FrameDescription* frame = nullptr;
    float rotation = 0; // degrees

    /// How many times larger it makes the beam's picture.
    float GetExtent() const { return frame ? frame->GetFacetExtent() : 1; }
};
/// The prism that stands in the beam, if any.
Prism FindPrism(const Model::Base::LightBeamRealTimeParameters& parameters);

} // namespace UI::Gx
