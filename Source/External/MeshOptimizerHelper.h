#pragma once

#include "Core/Types/Composite.h"

namespace External {

/// Which parts of a vertex a buffer holds, and where: up to four streams that follow each other.
struct VertexLayout {
    enum Semantic : int32_t { Position, Normal, Tangent, Bitangent, TextureCoordinates };
    struct Element {
        int32_t semantic = 0;
        int32_t offset = 0; // bytes from the vertex's start in its stream
    };
    struct Stream {
        int32_t count = 0; // elements; an empty stream takes no room
        int32_t stride = 0;
        Element elements[8];
    };
    Stream streams[4];
};

class MeshOptimizerHelper {
  public:
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using Vector4f = Core::Types::Composite::Vector4f;
    template<class T>
    using ValBuffer = Core::Types::Collections::ValBuffer<T>;

    struct Vertex {
        Vector3f position;
        Vector3f normal;
        Vector4f tangent; // w is the bitangent's sign
        Vector2f textureCoordinates;
    };
    static_assert(sizeof(Vertex) == 48);

    /// From one entry a corner to one vertex for all corners that are the same bit by bit, numbered as they first
    /// occur. Lists of another length than the positions count as zeros.
    static void BuildIndexedVertices(const ValBuffer<Vector3f>& positions, const ValBuffer<Vector3f>& normals,
                                     const ValBuffer<Vector4f>& tangents, const ValBuffer<Vector2f>& textureCoordinates,
                                     ValBuffer<Vertex>& vertices, ValBuffer<uint32_t>& indices);

    /// Puts triangles and vertices into an order that graphics cards read and draw quickly.
    static void Optimize(ValBuffer<Vertex>& vertices, ValBuffer<uint32_t>& indices);
    /// The same triangles, with all corners in one place being one vertex.
    static void BuildPositionIndices(const ValBuffer<Vertex>& vertices, const ValBuffer<uint32_t>& indices,
                                     ValBuffer<uint32_t>& positionIndices);

    /// What the layout has room for and no vertex supplies is 0.
    static void WriteStreams(const ValBuffer<Vertex>& vertices, const VertexLayout& layout, ValBuffer<float>& floats);
};

} // namespace External
