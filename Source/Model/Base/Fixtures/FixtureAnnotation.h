#pragma once

#include "Model/Base/Labels/Annotation.h"

namespace Model::Base {

class Fixture;

/// What plots show beside a fixture's symbol: its unit, or a stack of its circuit, patch and channel.
class FixtureAnnotation final : public Annotation {
  public:
    enum class Modes { Unit, PlotBlock };

    FixtureAnnotation(Fixture* owner, Modes mode);

    /// The stack stays upright.
    Matrix4f GetRotation(PlotView view) const override;
    Matrix4f GetAnchorRotation(PlotView view) const override;
    std::vector<Line> GetLines(PlotView view, const Plots::PlotStyle* style, const TextMetrics* metrics) const override;

  private:
    const Fixture& fixture_;
    const Modes mode_;
};

} // namespace Model::Base
