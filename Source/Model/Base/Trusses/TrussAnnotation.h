#pragma once

#include "Model/Base/Labels/Annotation.h"

namespace Model::Base {

class Truss;

/// Shows a truss's unit and whatever else its switches ask for, in one line. Curved trusses have it on their arc.
class TrussAnnotation final : public Annotation {
  public:
    explicit TrussAnnotation(Truss* owner);

    String GetText() const override;
    Vector3f GetLabelOffset(PlotView view, const Plots::PlotStyle* style) const override;

  private:
    const Truss& truss_;
};

} // namespace Model::Base
