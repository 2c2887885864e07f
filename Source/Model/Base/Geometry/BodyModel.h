#pragma once

#include "Core/Types/Composite.h"
#include "Model/Base/Geometry/ImageStore.h"

namespace Model::Base {

/// A free line, drawn with the triangles of its model. Stored as it stands in memory.
struct Line {
    Core::Types::Composite::Vector3f Start, End;
    Core::Types::Color Color;
};
static_assert(sizeof(Line) == 28);

/// The triangles of everything solid. Three corners a triangle, in parallel lists; triangles in a row with the same
/// surface form a block. A builder, a reader or a copy fills it and calls Finish; from then on it is shared as
/// Ref<const BodyModel> and never changes.
class BodyModel final : public Core::ReferenceCounted {
  public:
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using Vector4f = Core::Types::Composite::Vector4f;
    template<class T>
    using Ref = Core::Types::Ref<T>;
    template<class T>
    using ValBuffer = Core::Types::Collections::ValBuffer<T>;

    /// Streams have tangents since then.
    static constexpr uint32_t TangentsVersion = 2021000010;
    static constexpr Core::Types::Color DefaultColor{200, 200, 200, 255};

    struct PolygonBlock {
        Core::Types::Color Color = DefaultColor;
        Ref<ImageStoredImage> Texture = nullptr;
        float Roughness = 0.8f;
        float Metallic = 0;
        uint32_t PolygonCount = 0;

        bool HasSameSurface(const PolygonBlock& other) const;
    };

    /// A triangle without tangents. Bit k of the edges shows the one from corner k to the next. The layout is that of
    /// block trees.
    struct VNTEPolygon {
        VNTEPolygon() = default;
        VNTEPolygon(const Core::Types::Composite::Polygon3f& polygon, uint8_t edges)
            : Polygon(polygon)
            , Edges(edges) {}

        Core::Types::Composite::Polygon3f Polygon;
        Vector2f TextureCoordinates[3];
        uint8_t Edges = 0;
        uint8_t Padding[3] = {};
    };
    static_assert(sizeof(VNTEPolygon) == 100);

    /// Where another truss joins, and the direction out of this one.
    struct AssemblyPoint {
        Vector3f Position, Direction;
    };
    /// Where other objects attach.
    struct AssemblyLine {
        Vector3f Start, End;
    };

    /// Of the model as it was built or read.
    uint32_t Hash = 0;
    /// Of the model as it is; differs when blocks were merged or a reader filled something in.
    uint32_t ContentHash = 0;
    ValBuffer<PolygonBlock> PolygonBlocks;
    ValBuffer<Vector3f> Positions;
    ValBuffer<Vector3f> Normals;
    /// One a corner, w being the bitangent's sign, or none: then the renderer makes them.
    ValBuffer<Vector4f> Tangents;
    /// In metres, one a corner; old files may have none.
    ValBuffer<Vector2f> TextureCoordinates;
    /// Whether the edge from this corner to the next of its triangle is drawn; old files may have none.
    ValBuffer<bool> EdgeFlags;
    /// Two corners for each drawn edge.
    ValBuffer<uint32_t> EdgeList;
    ValBuffer<Line> Lines;
    Vector3f BoundsCenter;
    float BoundsRadius = 0;
    Vector3f CenterPoint;
    ValBuffer<AssemblyPoint> AssemblyPoints;
    ValBuffer<AssemblyLine> AssemblyLines;

    uint32_t GetPolygonCount() const { return Positions.GetCount() / 3; }
    /// In memory, in bytes.
    uint64_t GetSize() const;
    /// With texture coordinates 0 and no edges where the model has none.
    VNTEPolygon GetPolygon(uint32_t index) const;

    /// Joins the last block when that has the same texture.
    void AddPolygon(const VNTEPolygon& polygon, const Ref<ImageStoredImage>& texture = nullptr);
    void AddPolygon(const VNTEPolygon& polygon, const Vector4f (&tangents)[3]);

    /// Roughness, metallic and what no file holds take no part.
    uint32_t ComputeHash() const;
    /// Everything that can be seen, compared bit by bit.
    bool HasSameContent(const BodyModel& other) const;
    /// Completes a model that was filled.
    void Finish();
    /// Gives blocks of the same surface one block, behind each other.
    void MergePolygonBlocks();
    void ComputeBounds();
    void BuildEdgeList();

    // Copies; the textures go to the given store.
    Ref<BodyModel> Clone(const Ref<ImageStore>& store) const;
    /// The triangles alone.
    Ref<BodyModel> CopyPolygons(const Ref<ImageStore>& store) const;
    /// One block's triangles, with the default surface.
    Ref<BodyModel> ExtractPolygonBlock(uint32_t index) const;

    // Stored forms; null for anything damaged, with the context's flag set.
    static Ref<BodyModel> ReadTree(ProjectDeserializationContext& context, const Core::IO::BlockTree& node,
                                   const Ref<ImageStore>& images);
    static Ref<BodyModel> ReadStream(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                                     const Ref<ImageStore>& images);
    bool WriteTree(ProjectSerializationContext& context, Core::IO::BlockTree* parent,
                   const Core::Types::String& name) const;
    void WriteStream(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;

  private:
    uint32_t ComputeHash(std::span<const Core::Types::Uuid> textures) const;
    static bool FinishReading(Core::IO::StreamingContext& context, BodyModel& model,
                              std::span<const Core::Types::Uuid> textures, bool complete);
    void AppendCorners(const VNTEPolygon& polygon);
    void AppendPolygons(const BodyModel& source, uint32_t first, uint32_t count);
};

} // namespace Model::Base
