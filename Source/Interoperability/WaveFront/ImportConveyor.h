#pragma once

#include "Core/Types/Composite.h"
#include "Core/Types/String.h"

#include <array>
#include <span>

namespace Interoperability::WaveFront {

struct Material;

/// Receives a model's geometry while it is read, in the order of the file. The material is null for none.
class ImportConveyor {
  public:
    using String = Core::Types::String;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    struct Corner {
        Vector3f position;
        Vector3f normal = {}; ///< 0 for all corners of a face that doesn't have one for each
        Vector2f textureCoordinate = {};
    };

    virtual void BeginGroup(const String& name) {}
    virtual void AddLine(const Material* material, const Vector3f& start, const Vector3f& end) = 0;
    virtual void AddTriangle(const Material* material, std::span<const Corner, 3> corners) = 0;
    /// Comes as two triangles where that makes no difference.
    virtual void AddQuad(const Material* material, std::span<const Corner, 4> corners) {
        AddTriangle(material, corners.first<3>());
        AddTriangle(material, std::array{corners[0], corners[2], corners[3]});
    }
    virtual void Finish() {}

  protected:
    ~ImportConveyor() = default;
};

} // namespace Interoperability::WaveFront
