/*
 * Fills the parameter block for drawing haze. FindHaze chooses the boxes and sets their
 * transforms, their look and the range, while SetSampling derives the sample counts from the
 * resolution. Neither writes fields of the other, so they can run in either order; fogTime is left
 * to the caller.
 */
#include "UI/Gx/Live/Haze.h"

#include "Model/Base/Scenery/Smoke.h"

namespace UI::Gx {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

bool FindHaze(const std::vector<Model::Base::Smoke*>& smokes, const Vector3f& camera, const Vector3f& direction,
              VolumetricParameters& parameters, bool* hasTooMany) {
    parameters.smokeCount = 0;
    parameters.maxRange = 0;
    if (hasTooMany) *hasTooMany = false;
    for (const Model::Base::Smoke* smoke : smokes) {
        const Model::Base::Smoke::Haze haze = smoke->GetShownHaze();
        // Written as a negation, this also skips a density that is NaN.
        if (!(haze.density > 0.000001f)) continue;
        Matrix4f toWorld = Matrix4f::Scaling(smoke->Width / 2, smoke->Height / 2, smoke->Depth / 2) *
                           smoke->Transformation * smoke->MotionTransformation;
        Matrix4f toBox = toWorld;
        // A box without extent in some direction has no inverse. As this comes before the check of
        // the count, such a box neither takes a place nor counts as one too many.
        if (!toBox.Invert()) continue;
        if (parameters.smokeCount == VolumetricParameters::MaximumSmokeCount) {
            if (hasTooMany) *hasTooMany = true;
            break;
        }
        for (int corner = 0; corner < 8; ++corner) {
            Vector3f point = {corner & 1 ? 1.f : -1.f, corner & 2 ? 1.f : -1.f, corner & 4 ? 1.f : -1.f};
            point = Vector3f::TransformBy(point, toWorld) - camera;
            // Corners behind the camera don't extend the range. It is the straight distance to a
            // corner, not the depth along the view.
            if (Dot(point, direction) > 0) parameters.maxRange = std::max(parameters.maxRange, point.GetLength());
        }
        parameters.smokeTransforms[parameters.smokeCount] = toBox;
        parameters.smokeParameters[parameters.smokeCount] = {haze.density, 1 - haze.variation,
                                                             0.2f + 0.6f * smoke->EdgeSoftness, 0};
        ++parameters.smokeCount;
    }
    return parameters.smokeCount != 0;
}

void SetSampling(VolumetricParameters& parameters, HazeSampling sampling, float resolutionFactor) {
    // The cast cuts off fractions. At a factor of 1 the share for omniSampleCount is 0.8, so 0.2 *
    // 7 + 0.8 * 128 = 103.8 becomes 103; up to 0.2 it stays at 7.
    auto interpolate = [](float from, float to, float share) { return int32_t((1 - share) * from + share * to); };
    parameters.omniSampleCount = interpolate(7, 128, std::clamp(resolutionFactor - 0.2f, 0.0f, 1.0f));
    if (resolutionFactor < 0.01f) {
        parameters.beamMaskTextureInvLod = 3;
        parameters.beamSampleCount = parameters.beamBoostSampleCount = 1;
        return;
    }
    // The counts for beams are complete from a factor of 0.1 on. At 0.05 the share is 0.5, so 25
    // beams would give 0.5 * 5 + 0.5 * 25 = 15.
    const float share = std::min(resolutionFactor / 0.1f, 1.0f);
    parameters.beamMaskTextureInvLod = interpolate(3, 5, share);
    parameters.beamSampleCount = interpolate(5, float(sampling.beams), share);
    parameters.beamBoostSampleCount = interpolate(5, float(sampling.boostedBeams), share);
}

} // namespace UI::Gx
