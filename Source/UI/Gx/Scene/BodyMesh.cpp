/*
 * Turns a body model into buffers on the graphics card and draws its surfaces, edges and loose
 * lines from them. The constructor joins the model's corners into indexed vertices, puts them in a
 * good order and writes them stream after stream into one buffer. Two index buffers share it, one
 * for surfaces with all attributes and one for shadows, which need positions alone. Line buffers
 * are made from the model at their first draw and kept for later ones. The draws leave the
 * encoder's buffers set to their own, so each draw checks or sets what it needs.
 */
#include "UI/Gx/Scene/BodyMesh.h"

#include "External/MeshOptimizerHelper.h"
#include "External/MikkTSpaceHelper.h"
#include "UI/Gx/Drawing/Renderer.h"

namespace UI::Gx {

using Core::Types::Ref;
using Core::Types::Collections::ValBuffer;
using Core::Types::Composite::Vector3f;
using Core::Types::Composite::Vector4f;
using External::MeshOptimizerHelper;
using Model::Base::BodyModel;

namespace {

// The last argument is the stream. Positions and normals have one each, 12 bytes a vertex, and
// DrawIndexed counts on this order and these sizes for its offsets.
VertexElementDescriptor GetLayout(bool hasTangents, bool hasTextureCoordinates) {
    VertexElementDescriptor layout;
    layout.Add(VertexSemantic::Position, 3, 0).Add(VertexSemantic::Normal, 3, 1);
    if (hasTangents) layout.Add(VertexSemantic::Tangent, 3, 2).Add(VertexSemantic::Bitangent, 3, 2);
    if (hasTextureCoordinates) layout.Add(VertexSemantic::TexCoord, 2, 2);
    return layout;
}

// Semantics go over as plain numbers, and those without components are left out, so a stream lists
// just the elements that the layout has.
External::VertexLayout ToExternal(const VertexElementDescriptor& layout) {
    External::VertexLayout result;
    for (uint32_t i = 0; i < VertexElementDescriptor::StreamCount; ++i) {
        result.streams[i].stride = int32_t(layout.strides[i]);
    }
    for (int32_t semantic = 0; semantic < int32_t(VertexSemanticCount); ++semantic) {
        const VertexElementDescriptor::Element& element = layout.elements[semantic];
        if (element.componentCount == 0) continue;
        External::VertexLayout::Stream& stream = result.streams[element.stream];
        stream.elements[stream.count++] = {semantic, element.offset};
    }
    return result;
}
// ToExternal passes semantic numbers on unchanged, so both sides must give texture coordinates the
// same one.
static_assert(int32_t(VertexSemantic::TexCoord) == External::VertexLayout::TextureCoordinates);

/// Null for nothing, and for more than a buffer can hold.
template<class T>
Ref<VertexBuffer> CreateVertices(Renderer& renderer, const VertexElementDescriptor& layout, std::span<const T> data) {
    if (data.size_bytes() > UINT32_MAX) return nullptr;
    return renderer.CreateVertexBuffer(layout, uint32_t(data.size_bytes()), data.data());
}

// An index takes 4 bytes, so 1073741823 of them still fit. One more makes 4294967296 bytes, which
// would wrap to 0 in the 32-bit product below.
Ref<IndexBuffer> CreateIndices(Renderer& renderer, const ValBuffer<uint32_t>& indices) {
    if (indices.AsSpan().size_bytes() > UINT32_MAX) return nullptr;
    return renderer.CreateIndexBuffer(IndexFormat::Bits32, indices.GetCount() * 4, indices.GetData());
}

} // namespace

BodyMesh::BodyMesh(Renderer& renderer, Ref<const BodyModel> model, bool needsTangents)
    : renderer_(renderer)
    , model_(std::move(model)) {
    // Without positions the buffers stay null and the surface draws do nothing. Lines come
    // straight from the model and can still be drawn.
    if (model_->Positions.IsEmpty()) return;
    ValBuffer<Vector4f> tangents = model_->Tangents;
    if (tangents.IsEmpty() && needsTangents) {
        External::MikkTSpaceHelper::GenerateTangents(model_->Positions, model_->Normals, model_->TextureCoordinates,
                                                     tangents);
    }
    // Tangents count when there is one for each position. Otherwise the layout leaves them out,
    // and HasTangents tells the choice of programs the same.
    hasTangents_ = tangents.GetCount() == model_->Positions.GetCount();

    ValBuffer<MeshOptimizerHelper::Vertex> vertices;
    ValBuffer<uint32_t> indices, shadowIndices;
    MeshOptimizerHelper::BuildIndexedVertices(model_->Positions, model_->Normals, tangents, model_->TextureCoordinates,
                                              vertices, indices);
    MeshOptimizerHelper::Optimize(vertices, indices);
    // This has to follow Optimize, since the shadow indices point into the vertices as they are
    // finally stored.
    MeshOptimizerHelper::BuildPositionIndices(vertices, indices, shadowIndices);

    VertexElementDescriptor layout = GetLayout(hasTangents_, HasTextureCoordinates());
    ValBuffer<float> streams;
    MeshOptimizerHelper::WriteStreams(vertices, ToExternal(layout), streams);
    vertexCount_ = vertices.GetCount();
    indexCount_ = indices.GetCount();
    indices_ = CreateIndices(renderer_, indices);
    shadowIndices_ = CreateIndices(renderer_, shadowIndices);
    // Made last, and just when both index buffers exist, so that a vertex buffer vouches for all
    // three. DrawIndexed tests nothing else.
    if (indices_ && shadowIndices_) vertices_ = CreateVertices<float>(renderer_, layout, streams.AsSpan());
}

void BodyMesh::DrawIndexed(RenderCommandEncoder& encoder, const Ref<IndexBuffer>& indices) const {
    if (!vertices_) return;
    // Shadows draw equal bodies by the thousand, and counting references is the dearest part of that.
    if (encoder.state.vertexBuffer != vertices_) {
        encoder.state.vertexBuffer = vertices_;
        // Where each stream starts: with 100 vertices, positions at 0, normals at 1200 and the
        // rest at 2400.
        encoder.state.vertexOffsets = {0, vertexCount_ * 12, vertexCount_ * 24};
    }
    if (encoder.state.indexBuffer != indices) encoder.state.indexBuffer = indices;
    encoder.DrawIndexed(PrimitiveKind::TriangleList, indexCount_);
}

void BodyMesh::DrawSurfaces(RenderCommandEncoder& encoder) const {
    DrawIndexed(encoder, indices_);
}

void BodyMesh::DrawShadow(RenderCommandEncoder& encoder) const {
    DrawIndexed(encoder, shadowIndices_);
}

void BodyMesh::Draw(RenderCommandEncoder& encoder, LineBuffers& buffers, LineStyle style, uint32_t count,
                    auto&& getLine) {
    // The buffer is filled once, so a given set of buffers must get the same lines at each call.
    if (count == 0) return;
    Ref<VertexBuffer>& buffer = buffers[size_t(style)];
    uint32_t verticesPerLine = style == LineStyle::Wide ? 6 : 2;
    if (!buffer) {
        std::vector<Vector3f> points;
        VertexElementDescriptor layout;
        layout.Add(VertexSemantic::Position, 3);
        if (style == LineStyle::Wide) layout.Add(VertexSemantic::Normal, 3); // the line's other end
        for (uint32_t i = 0; i < count; ++i) {
            auto [a, b] = getLine(i);
            if (style == LineStyle::Wide) {
                // Six vertices, each an end of the line followed by the opposite end: a, b, b and
                // b, a, a make the two triangles of a rectangle. The program widens it, so the
                // width can change without a new buffer.
                points.insert(points.end(), {a, b, b, a, b, a, b, a, a, b, a, b});
            } else {
                points.insert(points.end(), {a, b});
            }
        }
        buffer = CreateVertices<Vector3f>(renderer_, layout, points);
        // The buffer stays null after a failure, and the next draw tries again.
        if (!buffer) return;
    }
    encoder.state.vertexBuffer = buffer;
    encoder.state.vertexOffsets = {};
    encoder.state.indexBuffer = nullptr;
    // The rectangles of wide lines may turn either side to the view.
    const CullMode cull = std::exchange(encoder.state.cull, CullMode::None);
    encoder.Draw(style == LineStyle::Wide ? PrimitiveKind::TriangleList : PrimitiveKind::LineList,
                 count * verticesPerLine);
    encoder.state.cull = cull;
}

void BodyMesh::DrawEdges(RenderCommandEncoder& encoder, LineStyle style) {
    // Two entries of the edge list make an edge, both numbers of positions. Edge 3 takes entries 6
    // and 7.
    Draw(encoder, edges_, style, model_->EdgeList.GetCount() / 2, [&](uint32_t i) {
        return std::pair(model_->Positions[model_->EdgeList[2 * i]], model_->Positions[model_->EdgeList[2 * i + 1]]);
    });
}

void BodyMesh::DrawLines(RenderCommandEncoder& encoder, LineStyle style) {
    Draw(encoder, lines_, style, model_->Lines.GetCount(),
         [&](uint32_t i) { return std::pair(model_->Lines[i].Start, model_->Lines[i].End); });
}

} // namespace UI::Gx
