#pragma once

#include "Model/Base/Labels/Annotation.h"

namespace Model::Base {

class Measure;

/// A text that a measure shows: what it measured, or what is written at a cable's ends.
class MeasureAnnotation final : public Annotation {
  public:
    enum class Roles : uint32_t { Unit, Start, End };

    explicit MeasureAnnotation(Measure* measure, Roles role = Roles::Unit);

    Measure* GetMeasure() const;
    Roles GetRole() const { return role_; }

    String GetText() const override;
    /// Takes the label from the measure's own place to the part that it labels.
    Matrix4f GetRotation(PlotView view) const override;
    std::vector<Line> GetLines(PlotView view, const Plots::PlotStyle* style, const TextMetrics* metrics) const override;

  private:
    /// The segment that a unit label belongs to begins at the handle of this index.
    uint32_t GetSegment() const;
    Vector3f GetAnchor() const;

    const Roles role_;
};

} // namespace Model::Base
