#pragma once

#include "Model/Base/Geometry/BodyModel.h"
#include "UI/Gx/Drawing/RenderCommandEncoder.h"

namespace UI::Gx {

/// A body model on the graphics card, shared by all bodies that show it. The draws use the encoder's programs and
/// state; they do nothing when the model has no such thing.
class BodyMesh final : public Core::ReferenceCounted {
  public:
    /// Tangents are made up when the model has none but texture coordinates.
    BodyMesh(Renderer& renderer, Core::Types::Ref<const Model::Base::BodyModel> model, bool needsTangents);

    const Model::Base::BodyModel& GetModel() const { return *model_; }
    bool HasTangents() const { return hasTangents_; }
    bool HasTextureCoordinates() const { return model_->TextureCoordinates.GetCount() != 0; }

    void DrawSurfaces(RenderCommandEncoder& encoder) const;
    /// For programs that read nothing but the position.
    void DrawShadow(RenderCommandEncoder& encoder) const;

    /// Thin lines are one pixel wide. Wide ones need the program ViewportColorLineVS and its line width.
    enum class LineStyle : uint8_t { Thin, Wide };
    /// Of the surfaces.
    void DrawEdges(RenderCommandEncoder& encoder, LineStyle style);
    /// Those that belong to no surface.
    void DrawLines(RenderCommandEncoder& encoder, LineStyle style);

  private:
    using LineBuffers = Core::Types::Ref<VertexBuffer>[2]; // by LineStyle, made when first drawn
    void Draw(RenderCommandEncoder& encoder, LineBuffers& buffers, LineStyle style, uint32_t count, auto&& getLine);
    void DrawIndexed(RenderCommandEncoder& encoder, const Core::Types::Ref<IndexBuffer>& indices) const;

    Renderer& renderer_;
    Core::Types::Ref<const Model::Base::BodyModel> model_;
    bool hasTangents_ = false;
    // Positions, normals and the rest follow each other, so that shadows read positions alone.
    Core::Types::Ref<VertexBuffer> vertices_;
    uint32_t vertexCount_ = 0, indexCount_ = 0;
    Core::Types::Ref<IndexBuffer> indices_;
    Core::Types::Ref<IndexBuffer> shadowIndices_; // corners in one place are one vertex
    LineBuffers edges_, lines_;
};

} // namespace UI::Gx
