#pragma once

#include "Core/Types/Composite.h"

namespace Model::Base {
class Project;
}

namespace Model::Operations {

class MirrorOperation {
  public:
    using Vector3f = Core::Types::Composite::Vector3f;

    /// Mirrors what is selected in the plane through the origin that is perpendicular to the normal. The up vector is a
    /// direction within the plane; both have length 1. Objects are turned, never made into their mirror images, so a
    /// lamp stays a lamp that can be bought.
    static void Run(Base::Project& project, const Vector3f& origin, const Vector3f& normal, const Vector3f& up);
};

} // namespace Model::Operations
