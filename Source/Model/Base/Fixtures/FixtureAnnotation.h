#pragma once

#include "Model/Base/Annotation.h"

namespace Model::Base {

class Fixture;

/// What plots show beside a fixture's symbol: its unit, or a stack of its circuit, patch and channel.
class FixtureAnnotation final : public Annotation {
  public:
    enum class Modes { Unit, PlotBlock };

    FixtureAnnotation(Fixture* owner, Modes mode);

    Modes GetMode() const { return mode_; }

    /// The stack stays upright.
    Matrix4f GetRotation(PlotView view) const override;
    Matrix4f GetAnchorRotation(PlotView view) const override;
    BoundingBox GetLabelExtent(const ExtentView& view, const Matrix4f& labelMatrix) const override;

    /// One text of the label with its frame, in the label's plane.
    struct Line {
        enum class Shapes { Rectangle, Tag, Circle };
        String text;
        Shapes shape;
        Vector3f center;
        Vector2f size;
    };
    /// From the bottom up. Without a style everything is shown.
    std::vector<Line> GetLines(PlotView view, const Plots::PlotStyle* style, const TextMetrics* metrics) const;

  private:
    const Fixture& fixture_;
    const Modes mode_;
};

} // namespace Model::Base
