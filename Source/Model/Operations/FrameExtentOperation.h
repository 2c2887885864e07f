#pragma once

#include "Model/Base/Views/SimulatorView.h"
#include "Model/Operations/GetExtentOperation.h"

namespace Model::Operations {

class FrameExtentOperation {
  public:
    /// Moves the view's camera, turned as it is, to where it sees all that the options let count; their matrix is set
    /// here. Does nothing when that is nothing, or immense.
    static void Run(const Base::SimulatorView& view, Base::StateFilter filter, GetExtentOperation::Options options);
};

} // namespace Model::Operations
