#pragma once

#include "Model/Base/Labels/Handle.h"

namespace Model::Base {

class Measure;

/// A point between which a measure measures.
class MeasureHandle final : public Handle {
  public:
    explicit MeasureHandle(Measure* measure);

    Measure* GetMeasure() const;

    bool Accept(ProjectVisitor& visitor) override;
    /// With plot adjustments the place alone; otherwise with the end of the dimension line that is drawn there.
    BoundingBox GetExtent(const ExtentView& view) const override;
};

} // namespace Model::Base
