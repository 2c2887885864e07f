#pragma once

#include "Model/Base/Archive.h"

namespace Model::Base {

/// How bright a lamp was measured in each direction. Angles in degrees, ascending.
struct IesMeasurement {
    uint32_t photometricType = 0;
    Core::Types::Collections::ValBuffer<float> verticalAngles = {};   ///< from the beam's axis outwards
    Core::Types::Collections::ValBuffer<float> horizontalAngles = {}; ///< around it
    Core::Types::Collections::ValBuffer<float> samples = {}; ///< for each horizontal angle those of all vertical ones

    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);
};

/// A measurement that fixtures share. Never changes.
class IesData final : public Core::ReferenceCounted {
  public:
    explicit IesData(IesMeasurement measurement);

    const IesMeasurement& GetMeasurement() const { return measurement_; }
    /// Equal measurements have equal hashes.
    uint32_t GetHash() const { return hash_; }
    /// At least 0.
    float GetMaxSample() const { return maxSample_; }
    /// Between the measured directions; 0 outside of them.
    float Sample(double horizontal, double vertical) const;
    /// The full angle, averaged over all planes, at which the intensity falls below a fraction of its peak.
    float GetSpreadAngle(float fraction) const;

  private:
    /// 0 where the data ends early.
    double GetSample(size_t horizontal, size_t vertical) const;

    const IesMeasurement measurement_;
    uint32_t hash_;
    float maxSample_ = 0;
};

} // namespace Model::Base
