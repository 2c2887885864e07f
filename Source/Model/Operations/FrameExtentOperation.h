#pragma once

#include "Model/Base/Views/Camera.h"
#include "Model/Operations/GetExtentOperation.h"

namespace Model::Operations {

class FrameExtentOperation {
  public:
    /// Moves the camera, turned as it is, to where it sees all that the options let count; their matrix is set here.
    /// Does nothing when that is nothing, or immense.
    static void Run(Base::Camera& camera, Base::StateFilter filter, GetExtentOperation::Options options);
};

} // namespace Model::Operations
