#pragma once

#include "Core/Types/Composite.h"

namespace External {

class MikkTSpaceHelper {
  public:
    template<class T>
    using ValBuffer = Core::Types::Collections::ValBuffer<T>;

    /// One tangent for each corner of a triangle list, with the bitangent's sign in w. False when the lists differ in
    /// length or are too long.
    static bool GenerateTangents(const ValBuffer<Core::Types::Composite::Vector3f>& positions,
                                 const ValBuffer<Core::Types::Composite::Vector3f>& normals,
                                 const ValBuffer<Core::Types::Composite::Vector2f>& textureCoordinates,
                                 ValBuffer<Core::Types::Composite::Vector4f>& tangents);
};

} // namespace External
