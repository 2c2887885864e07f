#pragma once

#include "Model/Base/Fixtures/LightBeam.h"

namespace UI::Gx {

/// A lens of 20 cm in the middle of its object that shines down with an even, white light. Tests change what they need.
struct LampDescription {
    float angle = 20, lumen = 10000;
    Model::Base::LightBeam::Description source = {.apertureType = 0, .configurations = {{.DimA = 0.2f, .Cell = 1}}};
    /// Called with the parameters before the lamp gets them.
    std::function<void(Model::Base::LightBeamRealTimeParameters&)> change = {};
    Core::Types::Composite::Matrix4f transformation = {};
};

inline Core::Types::Ref<Model::Base::LightBeam> MakeLamp(const LampDescription& description = {}) {
    Core::Types::Ref<Model::Base::LightBeam> beam = new Model::Base::LightBeam(description.source);
    Core::Types::Ref<Model::Base::PhotometricDataImage> even = new Model::Base::PhotometricDataImage;
    even->identifier = Core::Types::Uuid::Create();
    even->pixels.assign(even->Size * even->Size, 255);
    even->mean = 3.14159265f / 4; // of a disc in its square
    const Model::Base::BeamPhotometry photometry = {.EdgeAngle = description.angle,
                                                    .Lumen = description.lumen,
                                                    .EdgeFraction = 0.1f,
                                                    .EdgeImage = even,
                                                    .OuterAngle = description.angle,
                                                    .OuterFraction = 0.1f,
                                                    .OuterImage = even};
    Model::Base::LightBeamRealTimeParameters parameters;
    parameters.Transformation = description.transformation;
    parameters.MinZoomPhotometry = parameters.MaxZoomPhotometry = photometry;
    if (description.change) description.change(parameters);
    beam->SetRealTimeParameters(parameters);
    return beam;
}

} // namespace UI::Gx
