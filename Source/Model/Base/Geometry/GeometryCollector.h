#pragma once

#include "Core/Types/Composite.h"

namespace Model::Base {

/// Receives the lines and triangles of bodies, placed in the scene.
class GeometryCollector {
  public:
    virtual void AddLine(const Core::Types::Composite::Vector3f& start,
                         const Core::Types::Composite::Vector3f& end) = 0;
    /// Bit k of the edges shows the one from corner k to the next. The normals are those of the flat face.
    virtual void AddTriangle(const Core::Types::Composite::Polygon3f& polygon, uint8_t edges) = 0;

  protected:
    ~GeometryCollector() = default;
};

} // namespace Model::Base
