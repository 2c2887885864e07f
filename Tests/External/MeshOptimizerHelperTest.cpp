/*
 * Checks how loose triangle corners become indexed vertices, and how those are laid out as floats
 * for the streams of a vertex layout.
 */
#include "External/MeshOptimizerHelper.h"

#include <gtest/gtest.h>

using namespace External;
using Core::Types::Collections::ValBuffer;
using Vertex = MeshOptimizerHelper::Vertex;

namespace {

// Lets a buffer be written as a list right inside a call or comparison.
template<class T>
ValBuffer<T> Buffer(std::initializer_list<T> values) {
    ValBuffer<T> buffer;
    buffer.AppendRange(values);
    return buffer;
}

} // namespace

TEST(MeshOptimizerHelperTest, WeldsWhatIsTheSame) {
    using Core::Types::Composite::Vector2f;
    using Core::Types::Composite::Vector3f;
    const Vector3f a{0, 0, 0}, b{1, 0, 0}, c{1, 1, 0}, d{0, 1, 0}, up{0, 0, 1};
    // A quad of two triangles; one of the two corners at c has other texture coordinates.
    ValBuffer<Vertex> vertices;
    ValBuffer<uint32_t> indices;
    MeshOptimizerHelper::BuildIndexedVertices(Buffer({a, b, c, a, c, d}), Buffer({up, up, up, up, up, up}), {},
                                              Buffer<Vector2f>({{0, 0}, {1, 0}, {1, 1}, {0, 0}, {0, 0}, {0, 1}}),
                                              vertices, indices);
    // Vertices are numbered by first appearance. The fourth corner repeats the first and reuses 0;
    // the fifth is c with other coordinates and becomes 3.
    EXPECT_EQ(indices, Buffer<uint32_t>({0, 1, 2, 0, 3, 4}));
    ASSERT_EQ(vertices.GetCount(), 5u);
    EXPECT_EQ(vertices[3].position, c);
    EXPECT_EQ(vertices[4].position, d);
    EXPECT_EQ(vertices[4].normal, up);
    EXPECT_EQ(vertices[4].tangent.w, 0);

    // Empty input must also clear what the last call left in the buffers.
    MeshOptimizerHelper::BuildIndexedVertices({}, {}, {}, {}, vertices, indices);
    EXPECT_TRUE(vertices.IsEmpty() && indices.IsEmpty());
}

TEST(MeshOptimizerHelperTest, StreamsFollowEachOther) {
    auto vertices = Buffer<Vertex>({{{1, 2, 3}, {0, 0, 1}, {1, 0, 0, -1}, {8, 9}}, {{4, 5, 6}, {0, 1, 0}, {}, {7, 7}}});
    VertexLayout layout;
    layout.streams[0] = {2, 20, {{VertexLayout::Position, 0}, {VertexLayout::TextureCoordinates, 12}}};
    // Offsets, not the order of the list, decide the place: the tangent comes first.
    layout.streams[2] = {2, 24, {{VertexLayout::Bitangent, 12}, {VertexLayout::Tangent, 0}}};
    ValBuffer<float> floats;
    MeshOptimizerHelper::WriteStreams(vertices, layout, floats);
    // Stream 0 takes 5 floats per vertex and stream 2 takes 6, so there are 10 + 12. The bitangent
    // is normal × tangent times w: (0, 1, 0) × -1 = (0, -1, 0). A zero tangent gives zeros.
    EXPECT_EQ(floats, Buffer<float>({1, 2, 3, 8, 9, 4, 5, 6, 7, 7, 1, 0, 0, 0, -1, 0, 0, 0, 0, 0, 0, 0}));
}
