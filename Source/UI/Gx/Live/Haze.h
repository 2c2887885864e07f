#pragma once

#include "Core/Types/Composite.h"

#include <vector>

namespace Model::Base {
class Smoke;
}

namespace UI::Gx {

/// The uniform block of Common/Haze.glsl.
struct VolumetricParameters {
    static constexpr int32_t MaximumSmokeCount = 4;

    float fogTime = 0;  // seconds
    float maxRange = 0; // metres
    int32_t smokeCount = 0;
    int32_t omniSampleCount = 0, beamSampleCount = 0, beamBoostSampleCount = 0;
    int32_t beamMaskTextureInvLod = 0; // -1 for the finest there is
    int32_t padding = 0;
    Core::Types::Composite::Matrix4f smokeTransforms[MaximumSmokeCount];
    Core::Types::Composite::Vector4f smokeParameters[MaximumSmokeCount];
};

/// The first boxes of haze that aren't empty, and how far they reach from the camera; false when there are none. What
/// `hasTooMany` gets says that some were left out.
bool FindHaze(const std::vector<Model::Base::Smoke*>& smokes, const Core::Types::Composite::Vector3f& camera,
              const Core::Types::Composite::Vector3f& direction, VolumetricParameters& parameters,
              bool* hasTooMany = nullptr);

/// How carefully light is looked for along each ray.
struct HazeSampling {
    int32_t beams, boostedBeams;
};
/// The resolution factor runs from 0 to 1; see GetRenderSize. Coarse pictures get few samples.
void SetSampling(VolumetricParameters& parameters, HazeSampling sampling, float resolutionFactor);

} // namespace UI::Gx
