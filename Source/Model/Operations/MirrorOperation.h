#pragma once

#include "Model/Base/Object.h"

namespace Model::Operations {

class MirrorOperation {
  public:
    using Vector3f = Core::Types::Composite::Vector3f;

    /// Mirrors what is selected in the plane through the origin that is perpendicular to the normal. The up vector is a
    /// direction within the plane; both have length 1. Objects are turned, never made into their mirror images, so a
    /// lamp stays a lamp that can be bought. The plane stands where the view shows it.
    static void Run(Base::Project& project, const Vector3f& origin, const Vector3f& normal, const Vector3f& up,
                    const Base::ExtentView& view = {});
};

} // namespace Model::Operations
