#pragma once

#include "Model/Base/Object.h"

namespace Model::Operations {

/// An axis of the scene.
enum class Axis : uint8_t { X, Y, Z };

class AlignOperation {
  public:
    enum class Edge { Minimum, Centre, Maximum };
    /// Brings that edge of every selected block to that of the whole selection, as the view sees them.
    static void Run(Base::Project& project, const Base::ExtentView& view, bool includeHidden, Axis axis, Edge edge,
                    Base::Placement placement);
};

class SpreadEvenOperation {
  public:
    /// Leaves the outermost two blocks where they are, and brings the others' centres to equal distances between them.
    static void Run(Base::Project& project, const Base::ExtentView& view, bool includeHidden, Axis axis,
                    Base::Placement placement);
};

} // namespace Model::Operations
