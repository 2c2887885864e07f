/*
 * Turns loose triangle corners into an indexed mesh, orders it for drawing and packs it into
 * floats. BuildIndexedVertices comes first. Optimize renumbers the vertices, so position indices
 * made before it would no longer fit and have to be built afterwards. WriteStreams keeps the
 * vertices' order, so both index lists apply to its output.
 */
#include "External/MeshOptimizerHelper.h"

#include <meshoptimizer.h>

namespace External {

namespace {

// Writes nothing for an unknown semantic, which leaves the floats at that place as they were.
void WriteElement(const MeshOptimizerHelper::Vertex& vertex, int32_t semantic, float* out) {
    auto write = [&](const auto& value) { std::memcpy(out, &value, sizeof value); };
    const auto& [position, normal, tangent, textureCoordinates] = vertex;
    MeshOptimizerHelper::Vector3f direction{tangent.x, tangent.y, tangent.z};
    switch (semantic) {
    case VertexLayout::Position:
        return write(position);
    case VertexLayout::Normal:
        return write(normal);
    case VertexLayout::Tangent:
        return write(direction);
    case VertexLayout::Bitangent:
        // The sign tells mirrored textures apart: normal (0, 0, 1) and tangent (1, 0, 0) give (0,
        // 1, 0), and with w = -1 (0, -1, 0).
        return write(Cross(normal, direction) * tangent.w);
    case VertexLayout::TextureCoordinates:
        return write(textureCoordinates);
    }
}

} // namespace

void MeshOptimizerHelper::BuildIndexedVertices(const ValBuffer<Vector3f>& positions, const ValBuffer<Vector3f>& normals,
                                               const ValBuffer<Vector4f>& tangents,
                                               const ValBuffer<Vector2f>& textureCoordinates,
                                               ValBuffer<Vertex>& vertices, ValBuffer<uint32_t>& indices) {
    uint32_t count = positions.GetCount();
    auto get = [&]<class T>(const ValBuffer<T>& list, uint32_t i) { return list.GetCount() == count ? list[i] : T(); };
    vertices.Clear();
    vertices.Reserve(count);
    for (uint32_t i = 0; i < count; ++i) {
        vertices.Append({positions[i], get(normals, i), get(tangents, i), get(textureCoordinates, i)});
    }
    indices.Resize(count);
    if (count == 0) return;
    // Null stands for input without indices, so the table's entry for a corner is already its
    // index. Two triangles that share an edge go from six corners to four vertices.
    size_t distinct =
        meshopt_generateVertexRemap(indices.GetData(), nullptr, count, vertices.GetData(), count, sizeof(Vertex));
    meshopt_remapVertexBuffer(vertices.GetData(), vertices.GetData(), count, sizeof(Vertex), indices.GetData());
    vertices.Resize(uint32_t(distinct));
}

void MeshOptimizerHelper::Optimize(ValBuffer<Vertex>& vertices, ValBuffer<uint32_t>& indices) {
    if (indices.IsEmpty()) return;
    uint32_t* index = indices.GetData();
    size_t indexCount = indices.GetCount(), vertexCount = vertices.GetCount();
    constexpr unsigned CacheSize = 16;
    constexpr float AllowedCacheLoss = 3;
    // The order counts: reducing overdraw starts from triangles already sorted for the cache, and
    // the vertices are put in order of first use once the triangles are final.
    meshopt_optimizeVertexCacheFifo(index, index, indexCount, vertexCount, CacheSize);
    meshopt_optimizeOverdraw(index, index, indexCount, &vertices[0].position.x, vertexCount, sizeof(Vertex),
                             AllowedCacheLoss);
    meshopt_optimizeVertexFetch(vertices.GetData(), index, indexCount, vertices.GetData(), vertexCount, sizeof(Vertex));
}

void MeshOptimizerHelper::BuildPositionIndices(const ValBuffer<Vertex>& vertices, const ValBuffer<uint32_t>& indices,
                                               ValBuffer<uint32_t>& positionIndices) {
    positionIndices.Resize(indices.GetCount());
    if (indices.IsEmpty()) return;
    // Compares only the first 12 bytes of each vertex, so position must remain the first member of
    // Vertex.
    meshopt_generateShadowIndexBuffer(positionIndices.GetData(), indices.GetData(), indices.GetCount(),
                                      vertices.GetData(), vertices.GetCount(), sizeof(Vector3f), sizeof(Vertex));
    // Moves triangles, so one at a given place here need not be the one at that place in indices.
    meshopt_optimizeVertexCache(positionIndices.GetData(), positionIndices.GetData(), indices.GetCount(),
                                vertices.GetCount());
}

void MeshOptimizerHelper::WriteStreams(const ValBuffer<Vertex>& vertices, const VertexLayout& layout,
                                       ValBuffer<float>& floats) {
    floats.Clear();
    for (const VertexLayout::Stream& stream : layout.streams) {
        if (stream.count <= 0) continue;
        // Strides and offsets are in bytes: a stride of 32 makes 8 floats, and offset 12 is the
        // fourth of them.
        uint32_t base = floats.GetCount(), floatsPerVertex = uint32_t(stream.stride) / 4;
        if (!floats.Resize(base + floatsPerVertex * vertices.GetCount())) return;
        float* out = floats.GetData() + base;
        for (const Vertex& vertex : vertices) {
            for (int32_t i = 0; i < stream.count; ++i) {
                WriteElement(vertex, stream.elements[i].semantic, out + stream.elements[i].offset / 4);
            }
            out += floatsPerVertex;
        }
    }
}

} // namespace External
