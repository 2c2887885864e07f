#pragma once

#include "Core/Imaging/Image.h"
#include "UI/Gx/Gpu/DrawState.h"

#include <span>

namespace UI::Gx {

using namespace Gpu;

/// The lines, areas, pictures and texts of one overlay. Filled anew for each frame; PrimitiveRenderer draws and empties
/// it. Equal states that follow each other share a draw.
class PrimitiveBuffer final {
  public:
    using Color = Core::Types::Color;
    using Image = Core::Imaging::Image;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Rect = Core::Types::Composite::Rect;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    using Blending = Gpu::Blending;
    /// A glyph only lends the picture's shape.
    enum class Coloring : uint8_t { Picture, Glyph };

    /// What primitives that are drawn together have in common.
    struct Style {
        Scissor clip; // pixels of the target
        Matrix4f projection;
        Compare depthCompare = Compare::Off;
        bool depthWrite = true;
        bool stippled = false;
        float lineWidth = 1; // pixels, in a buffer with wide lines
        Color color = Color::White();
        uint32_t pick = 0;              // drawn instead of the colour when picking
        const Image* picture = nullptr; // for areas; stays with its owner until the buffer is drawn
        Coloring coloring = Coloring::Picture;
        uint32_t layer = 0; // lower ones are drawn first
        Blending blending = Blending::Off;

        /// The colouring isn't looked at: what follows in the same picture is drawn like the first.
        bool operator==(const Style& other) const {
            return color == other.color && picture == other.picture && layer == other.layer &&
                   blending == other.blending && pick == other.pick && lineWidth == other.lineWidth &&
                   depthCompare == other.depthCompare && depthWrite == other.depthWrite && stippled == other.stippled &&
                   clip == other.clip && projection == other.projection;
        }
    };
    struct DrawState : Style {
        Matrix4f transform, textureTransform; // applied when something is added
    };
    /// What is on this layer isn't drawn.
    static constexpr uint32_t HiddenLayer = UINT32_MAX;

    explicit PrimitiveBuffer(bool hasWideLines = false)
        : hasWideLines_(hasWideLines) {}

    void AddLine(const DrawState& state, const Vector3f& a, const Vector3f& b);
    /// Each two points are a line.
    void AddLines(const DrawState& state, std::span<const Vector3f> points);
    void AddLineStrip(const DrawState& state, std::span<const Vector3f> points);
    void AddRectangleOutline(const DrawState& state, float x, float y, float width, float height);

    /// Each three points are a triangle. No texture coordinates, or one for each point.
    void AddTriangles(const DrawState& state, std::span<const Vector3f> points,
                      std::span<const Vector2f> textureCoordinates = {});
    void AddTriangleFan(const DrawState& state, std::span<const Vector3f> points);
    void AddTriangleStrip(const DrawState& state, std::span<const Vector3f> points,
                          std::span<const Vector2f> textureCoordinates);
    /// With the whole picture, if there is one.
    void AddRectangle(const DrawState& state, float x, float y, float width, float height);
    /// Nothing when it isn't valid.
    void AddRectangle(const DrawState& state, const Rect& rectangle);
    struct Section {
        float x, y, width, height;
    };
    /// With a part of the picture, in its pixels.
    void AddImageSection(const DrawState& state, const Section& place, const Section& source);
    void AddCenteredSquare(const DrawState& state, const Vector3f& center, float size);

    /// The highest layer in use. What is to lie above everything takes the next one.
    uint32_t GetMaximumLayer() const { return maximumLayer_; }
    bool IsEmpty() const { return lineCalls_.empty() && triangleCalls_.empty(); }
    void Clear();

  private:
    friend class PrimitiveRenderer;
    struct LineVertex {
        Vector3f position, otherEnd;
    };
    struct TriangleVertex {
        Vector3f position;
        Vector2f textureCoordinate;
    };
    struct DrawCall {
        Style style;
        uint32_t firstVertex, vertexCount;
    };

    void Begin(std::vector<DrawCall>& calls, const DrawState& state, size_t firstVertex, size_t vertexCount);
    void PushLine(const Vector3f& a, const Vector3f& b);
    void PushTriangleVertex(const DrawState& state, const Vector3f& point, Vector2f textureCoordinate) {
        triangles_.push_back({Vector3f::TransformBy(point, state.transform),
                              TransformTextureCoordinate(textureCoordinate, state.textureTransform)});
    }
    static Vector2f TransformTextureCoordinate(Vector2f place, const Matrix4f& matrix) {
        return {place.x * matrix[0] + place.y * matrix[4] + matrix[12],
                place.x * matrix[1] + place.y * matrix[5] + matrix[13]};
    }

    bool hasWideLines_;
    std::vector<DrawCall> lineCalls_, triangleCalls_;
    std::vector<LineVertex> lines_;
    std::vector<TriangleVertex> triangles_;
    uint32_t maximumLayer_ = 0;
};

} // namespace UI::Gx
