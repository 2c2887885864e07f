#pragma once

#include "Model/Base/Object.h"

namespace Model::Operations {

class TransformOperation {
  public:
    /// Applies the matrix to the placement of everything that is selected, in the scene or on a plot.
    static void Run(Base::Project& project, Base::Placement placement, const Core::Types::Composite::Matrix4f& matrix);
};

} // namespace Model::Operations
