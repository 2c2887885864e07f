#pragma once

#include "Core/Types/Composite.h"

#include <optional>
#include <vector>

namespace Model::Base {
class Object;
class Project;
class Truss;
} // namespace Model::Base

namespace Model::Operations {

/// Tells on which truss an object hangs, and where one can. Looks at the trusses as they stand when it is made.
class TrussLocator {
  public:
    /// In metres, from the middle of a tube down to the lamp that hangs on it.
    static constexpr float ClampHeight = 0.05f;

    explicit TrussLocator(Base::Project& project);

    /// The nearest one within reach, or null.
    Base::Truss* FindTruss(const Base::Object& object) const;
    /// The middle of its lowest tube.
    std::optional<Core::Types::Composite::Vector3f> FindHook(const Base::Truss& truss) const;

  private:
    /// Something to hang on.
    struct Line {
        Core::Types::Composite::Vector3f start, end;
        Base::Truss* truss;
    };
    std::vector<Line> lines_;
};

} // namespace Model::Operations
