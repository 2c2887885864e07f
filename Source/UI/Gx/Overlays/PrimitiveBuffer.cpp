/*
 * Collects lines and triangles in two vertex lists, each with a list of draw calls that refer to
 * ranges in it. Points are transformed as they are added, so primitives with different transforms
 * can still share a call. Each method that adds something first announces its exact vertex count
 * to Begin and then pushes that many vertices; if the two disagree, all later ranges in that list
 * are off.
 */
#include "UI/Gx/Overlays/PrimitiveBuffer.h"

#include <cmath>

namespace UI::Gx {

using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

void PrimitiveBuffer::Begin(std::vector<DrawCall>& calls, const DrawState& state, size_t firstVertex,
                            size_t vertexCount) {
    // The hidden layer is the largest number there is. If it counted, the layer after the maximum
    // would wrap round to 0.
    if (state.layer != HiddenLayer) maximumLayer_ = std::max(maximumLayer_, state.layer);
    // Compares the style only, as the transform is already in the vertices. Two equal lines in a
    // row in a wide buffer give one call with 12 vertices.
    if (calls.empty() || calls.back().style != state) {
        calls.push_back({state, uint32_t(firstVertex), 0});
        // One that is no number equals nothing and has no place in an order.
        if (!std::isfinite(state.lineWidth)) calls.back().style.lineWidth = 1;
    }
    calls.back().vertexCount += uint32_t(vertexCount);
}

// Calls hold indices into the vertex lists, so all of them have to be emptied together. The
// vectors keep their memory for the next filling.
void PrimitiveBuffer::Clear() {
    lineCalls_.clear();
    triangleCalls_.clear();
    lines_.clear();
    triangles_.clear();
    maximumLayer_ = 0;
}

// --- lines ---

void PrimitiveBuffer::PushLine(const Vector3f& a, const Vector3f& b) {
    // Each vertex carries its own position and the opposite end. A wide line has three vertices at
    // each end, in the order a b b, b a a. The 6 and 2 here must match the counts given to Begin.
    if (hasWideLines_) { // as ViewportColorLineVS wants it
        lines_.insert(lines_.end(), {{a, b}, {b, a}, {b, a}, {b, a}, {a, b}, {a, b}});
    } else {
        lines_.insert(lines_.end(), {{a, b}, {b, a}});
    }
}

void PrimitiveBuffer::AddLine(const DrawState& state, const Vector3f& a, const Vector3f& b) {
    AddLines(state, std::array{a, b});
}

void PrimitiveBuffer::AddLines(const DrawState& state, std::span<const Vector3f> points) {
    // An odd last point is dropped: 5 points make 2 lines. Returning before Begin avoids a call
    // without vertices, which would make the buffer look filled.
    size_t count = points.size() / 2;
    if (count == 0) return;
    Begin(lineCalls_, state, lines_.size(), count * (hasWideLines_ ? 6 : 2));
    for (size_t i = 0; i < count; ++i) {
        PushLine(Vector3f::TransformBy(points[2 * i], state.transform),
                 Vector3f::TransformBy(points[2 * i + 1], state.transform));
    }
}

void PrimitiveBuffer::AddLineStrip(const DrawState& state, std::span<const Vector3f> points) {
    if (points.size() < 2) return;
    Begin(lineCalls_, state, lines_.size(), (points.size() - 1) * (hasWideLines_ ? 6 : 2));
    // Each point is transformed once and kept as the start of the next line.
    Vector3f from = Vector3f::TransformBy(points[0], state.transform);
    for (const Vector3f& point : points.subspan(1)) {
        Vector3f to = Vector3f::TransformBy(point, state.transform);
        PushLine(from, to);
        from = to;
    }
}

void PrimitiveBuffer::AddRectangleOutline(const DrawState& state, float x, float y, float width, float height) {
    float right = x + width, bottom = y + height;
    // The first corner comes again at the end to close the outline.
    AddLineStrip(state, std::array<Vector3f, 5>{{{x, y}, {right, y}, {right, bottom}, {x, bottom}, {x, y}}});
}

// --- areas ---

void PrimitiveBuffer::AddTriangles(const DrawState& state, std::span<const Vector3f> points,
                                   std::span<const Vector2f> textureCoordinates) {
    // Rounds down to whole triangles, so 8 points use 6.
    size_t count = points.size() / 3 * 3;
    if (count == 0) return;
    Begin(triangleCalls_, state, triangles_.size(), count);
    for (size_t i = 0; i < count; ++i) {
        PushTriangleVertex(state, points[i], textureCoordinates.empty() ? Vector2f() : textureCoordinates[i]);
    }
}

void PrimitiveBuffer::AddTriangleFan(const DrawState& state, std::span<const Vector3f> points) {
    if (points.size() < 3) return;
    // All triangles share the first point: 5 points give 3 triangles and 9 vertices. Only outlines
    // that are fully visible from that point are filled properly.
    Begin(triangleCalls_, state, triangles_.size(), (points.size() - 2) * 3);
    for (size_t i = 2; i < points.size(); ++i) {
        for (size_t corner : {size_t(0), i - 1, i}) PushTriangleVertex(state, points[corner], {});
    }
}

void PrimitiveBuffer::AddTriangleStrip(const DrawState& state, std::span<const Vector3f> points,
                                       std::span<const Vector2f> textureCoordinates) {
    if (points.size() < 3) return;
    Begin(triangleCalls_, state, triangles_.size(), (points.size() - 2) * 3);
    for (size_t i = 2; i < points.size(); ++i) {
        // Each point after the second forms a triangle with the two before it, so the winding
        // alternates. Unlike in AddTriangles, texture coordinates are required for every point.
        for (size_t corner : {i - 2, i - 1, i}) PushTriangleVertex(state, points[corner], textureCoordinates[corner]);
    }
}

void PrimitiveBuffer::AddRectangle(const DrawState& state, float x, float y, float width, float height) {
    // Two triangles over the unit square; the corners serve as texture coordinates as well.
    static constexpr Vector2f Corners[] = {{0, 0}, {1, 0}, {0, 1}, {1, 0}, {1, 1}, {0, 1}};
    Begin(triangleCalls_, state, triangles_.size(), 6);
    for (Vector2f corner : Corners) {
        PushTriangleVertex(state, {x + corner.x * width, y + corner.y * height}, corner);
    }
}

void PrimitiveBuffer::AddRectangle(const DrawState& state, const Rect& rectangle) {
    if (!rectangle.valid) return;
    AddRectangle(state, float(rectangle.left), float(rectangle.top), float(rectangle.GetWidth()),
                 float(rectangle.GetHeight()));
}

void PrimitiveBuffer::AddImageSection(const DrawState& state, const Section& place, const Section& source) {
    if (!state.picture) return;
    static constexpr Vector2f Corners[] = {{0, 0}, {1, 0}, {0, 1}, {1, 0}, {1, 1}, {0, 1}};
    float pictureWidth = float(state.picture->GetWidth()), pictureHeight = float(state.picture->GetHeight());
    Begin(triangleCalls_, state, triangles_.size(), 6);
    for (Vector2f corner : Corners) {
        // Pixels become fractions of the picture: a section from 32 with a width of 16 in a
        // picture 64 wide runs from 0.5 to 0.75.
        PushTriangleVertex(state, {place.x + corner.x * place.width, place.y + corner.y * place.height},
                           {(source.x + corner.x * source.width) / pictureWidth,
                            (source.y + corner.y * source.height) / pictureHeight});
    }
}

void PrimitiveBuffer::AddCenteredSquare(const DrawState& state, const Vector3f& center, float size) {
    DrawState moved = state;
    // AddRectangle takes no depth, so the centre's z goes into the transform, ahead of the state's
    // own.
    moved.transform = Matrix4f::Translation(0, 0, center.z) * state.transform;
    AddRectangle(moved, center.x - size / 2, center.y - size / 2, size, size);
}

} // namespace UI::Gx
