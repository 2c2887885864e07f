#pragma once

#include "Model/Base/Geometry/BodyModel.h"

namespace Model::Base {

/// Decides which edges of a model are drawn: those where faces meet at an angle, and open ones.
class EdgeRefiner {
  public:
    /// In degrees. An edge is drawn by one of its triangles. With `keep`, flags are only cleared.
    static void Refine(BodyModel& model, float angle, bool keep);
};

} // namespace Model::Base
