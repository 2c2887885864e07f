#pragma once

#include "Core/Types/Composite.h"

#include <vector>

namespace Model::Base {
class Object;
class Project;
class Truss;
} // namespace Model::Base

namespace Model::Operations {

/// Tells on which truss an object hangs. Looks at the trusses as they stand when it is made.
class TrussLocator {
  public:
    explicit TrussLocator(Base::Project& project);

    /// The nearest one within reach, or null.
    Base::Truss* FindTruss(const Base::Object& object) const;

  private:
    /// Something to hang on.
    struct Line {
        Core::Types::Composite::Vector3f start, end;
        Base::Truss* truss;
    };
    std::vector<Line> lines_;
};

} // namespace Model::Operations
