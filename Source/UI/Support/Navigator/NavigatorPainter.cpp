/*
 * Turns selection handles, snapping guides, hints and the rubber band into shapes in a primitive
 * buffer. The constructor fixes one base state, opaque and in the navigator's color, and the
 * methods change copies of it, so no call affects the next. Within a method, the layer is raised
 * for what belongs on top. Flat shapes are given in pixels; DrawGuides and DrawBox replace the
 * state's transform and projection, because their points lie in the world.
 */
#include "UI/Support/Navigator/NavigatorPainter.h"

#include "UI/Support/Configuration.h"

#include <cmath>

namespace UI::Support {

using Blending = Gx::PrimitiveBuffer::Blending;
using Core::Types::Color;
using Core::Types::Composite::Vector3f;
using Face = SelectionHandles::Face;

// Alpha is forced to opaque whatever the color carries, so a translucent fill has to set its alpha
// after this call, as MakeFill and DrawAnchor do.
static Gx::PrimitiveBuffer::DrawState Colored(Gx::PrimitiveBuffer::DrawState state, Color color) {
    state.color = color;
    state.color.alpha = 255;
    return state;
}

NavigatorPainter::NavigatorPainter(Buffer& buffer, const Buffer::DrawState& state, Gx::PrimitiveFont* font,
                                   const Configuration& configuration, ModelSpace space)
    : buffer_(buffer)
    , state_(Colored(state, configuration.NavigatorColor.GetValue()))
    , font_(font)
    , configuration_(configuration)
    , space_(space) {}

/// Light on dark views, a tint on paper.
NavigatorPainter::Buffer::DrawState NavigatorPainter::MakeFill() const {
    Buffer::DrawState fill = state_;
    const bool isPaper = space_ == ModelSpace::Plot;
    // 23 of 255 is about 9 percent, 92 about 36. Adding light to white paper would not show, so on
    // a plot the color is laid over instead.
    fill.color.alpha = isPaper ? 23 : 92;
    fill.blending = isPaper ? Blending::Over : Blending::AddByAlpha;
    return fill;
}

// --- texts and the rubber band ---

float NavigatorPainter::DrawHint(Vector2f position, std::u16string_view key, const String& text, bool isHeld,
                                 const Core::Imaging::Image* keyPicture) {
    if (!font_) return 0;
    // The measures follow the font. A height of 16 gives a key of 50 by 24, text that starts 56 to
    // the right, and a step of 36 to the next hint.
    const float height = float(font_->GetHeight()), keyWidth = height * 3.125f, keyHeight = height * 1.5f;
    Buffer::DrawState state = state_;
    state.color = isHeld ? Color(255, 0, 0) : space_ == ModelSpace::Plot ? Color::Black() : Color::White();
    if (keyPicture) {
        Buffer::DrawState picture = state;
        picture.blending = Blending::Over;
        picture.picture = keyPicture;
        buffer_.AddRectangle(picture, position.x, position.y, keyWidth, keyHeight);
    }
    ++state.layer;
    const float textTop = position.y + (keyHeight - height) / 2;
    font_->DrawCenteredText(buffer_, state, key, {position.x + keyWidth / 2, textTop}, 1);
    font_->DrawText(buffer_, state, text.View(), {position.x + keyWidth + height * 0.375f, textTop}, 1);
    return keyHeight * 1.5f;
}

void NavigatorPainter::DrawStatus(const String& text, Gx::PrimitiveFont* font, Vector2f position, Vector2i viewSize) {
    if (!font || text.IsEmpty()) return;
    const float width = font->MeasureText(text.View(), 1), height = float(font->GetHeight());
    // The upper limit is applied first, so the start of a text that is too long stays in view.
    // With 100 available, a text of 50 at 90 moves to 50, and one of 120 would go to -20 and ends
    // at 0.
    auto fit = [](float place, float length, int32_t available) {
        return std::max(std::min(place, float(available) - length), 0.0f);
    };
    Buffer::DrawState state = state_;
    state.layer += 2;
    font->DrawText(buffer_, state, text.View(),
                   {std::round(fit(position.x, width, viewSize.x)), std::round(fit(position.y, height, viewSize.y))},
                   1);
}

void NavigatorPainter::DrawRubberBand(Vector2i from, Vector2i to) {
    // The drag may go in any direction: from (50, 80) to (20, 100) gives a rectangle at (20, 80)
    // of 30 by 20.
    const float x = float(std::min(from.x, to.x)), y = float(std::min(from.y, to.y));
    const float width = float(std::abs(to.x - from.x)), height = float(std::abs(to.y - from.y));
    Buffer::DrawState fill = MakeFill();
    fill.blending = Blending::Over;
    buffer_.AddRectangle(fill, x, y, width, height);
    Buffer::DrawState outline = state_;
    ++outline.layer;
    // To the left, it takes all that it touches.
    outline.stippled = to.x < from.x;
    // One more than the difference, because both end pixels belong to the band: from 20 to 50
    // there are 31.
    buffer_.AddRectangleOutline(outline, x, y, width + 1, height + 1);
}

// --- snapping ---

void NavigatorPainter::DrawGuides(std::span<const Vector3f> lines, const Matrix4f& viewProjection) {
    Buffer::DrawState state = Colored(state_, configuration_.HighlightColor.GetValue());
    state.transform = {};
    state.projection = viewProjection;
    buffer_.AddLines(state, lines);
}

void NavigatorPainter::DrawMagnet(Vector2f position, const Core::Imaging::Image* bend,
                                  const Core::Imaging::Image* edges, const Core::Imaging::Image* flash) {
    // Without a font the size is that for a height of 16. The point lies about two thirds across
    // and down the picture, not in its middle: 18.76 of 28.
    const float size = font_ ? float(font_->GetHeight()) * 1.75f : 28, corner = size * 0.67f;
    Buffer::DrawState state = Colored(state_, configuration_.HighlightColor.GetValue());
    state.layer += 2;
    state.blending = Blending::Over;
    // The edges come last, because the white set for them stays in the shared state and would
    // replace the highlight color of the other two.
    for (const Core::Imaging::Image* picture : {bend, flash, edges}) {
        if (!picture) continue;
        state.picture = picture;
        if (picture == edges) state.color = Color::White();
        buffer_.AddRectangle(state, position.x - corner, position.y - corner, size, size);
    }
}

// --- flat views ---

void NavigatorPainter::DrawFrame(const SelectionHandles& handles, bool canMove, bool canScale) {
    const auto& frame = handles.GetFrame();
    if (!frame.valid) return;
    constexpr float Margin = SelectionHandles::FrameMargin, Length = Margin, Thickness = 3, Gap = 1;
    const float left = float(frame.left), top = float(frame.top), right = float(frame.right),
                bottom = float(frame.bottom);
    const float width = right - left, height = bottom - top;
    if (canMove) {
        // Two arms at each corner, outside the frame. An arm on the left starts at the bracket's
        // outer edge; one on the right is shifted back by its length so that it ends at right +
        // Thickness. Top and bottom work the same way.
        for (float x : {left - Thickness, right}) {
            for (float y : {top - Thickness, bottom}) {
                bool isLeft = x < left, isTop = y < top;
                buffer_.AddRectangle(state_, isLeft ? x : right + Thickness - Length, y, Length, Thickness);
                buffer_.AddRectangle(state_, x, isTop ? y : bottom + Thickness - Length, Thickness, Length);
            }
        }
    }
    const Buffer::DrawState fill = MakeFill();
    if (!canScale || !handles.HasScaleCorners()) return buffer_.AddRectangle(fill, left, top, width, height);
    // The fill falls into four corner squares and three bars that together form a cross. The
    // squares end 3 pixels before the bars begin, which sets the corners apart. No two pieces
    // overlap, since a translucent overlap would show stronger than the rest.
    constexpr float Square = Margin - 4, Side = Margin - Gap;
    for (float x : {left, right - Square}) {
        for (float y : {top, bottom - Square}) buffer_.AddRectangle(fill, x, y, Square, Square);
    }
    buffer_.AddRectangle(fill, left + Side, top, width - 2 * Side, Side);
    buffer_.AddRectangle(fill, left, top + Side, width, height - 2 * Side);
    buffer_.AddRectangle(fill, left + Side, bottom - Side, width - 2 * Side, Side);
}

void NavigatorPainter::DrawAnchor(const RotationAnchor& anchor, bool isSnapped) {
    constexpr int StepCount = 15;
    auto getPoint = [&](int step, float radius) {
        // A full circle is cut into steps of 24 degrees. Below, y is subtracted because pixels
        // count downward, so a growing angle turns counter-clockwise on the screen.
        float angle = anchor.start + anchor.width * float(step) / StepCount;
        return Vector3f{anchor.centre.x + std::cos(angle) * radius * anchor.radius,
                        anchor.centre.y - std::sin(angle) * radius * anchor.radius, 0};
    };
    const Vector3f centre{anchor.centre.x, anchor.centre.y, 0};
    Buffer::DrawState state = state_;
    if (isSnapped) state = Colored(state, configuration_.HighlightColor.GetValue());
    ++state.layer;
    const float reach = anchor.hasOuterRing ? 1 : RotationAnchor::OuterRing;
    std::vector<Vector3f> slice{centre}, ring, outline{centre};
    for (int step = 0; step <= StepCount; ++step) {
        slice.push_back(getPoint(step, reach));
        outline.push_back(getPoint(step, reach));
        // 16 points bound 15 sections, so the last one has no section after it.
        if (step == StepCount) break;
        Vector3f a = getPoint(step, RotationAnchor::InnerRing), b = getPoint(step, RotationAnchor::OuterRing);
        Vector3f c = getPoint(step + 1, RotationAnchor::InnerRing), d = getPoint(step + 1, RotationAnchor::OuterRing);
        ring.insert(ring.end(), {a, b, c, b, d, c});
    }
    outline.push_back(centre);
    Buffer::DrawState fill = state;
    fill.blending = Blending::Over;
    fill.color.alpha = 92;
    buffer_.AddTriangleFan(fill, slice);
    ++state.layer;
    buffer_.AddTriangles(state, ring);
    buffer_.AddLineStrip(state, outline);
}

// --- the box of other views ---

/// Short lines along the edges at every corner.
static std::vector<Vector3f> GetCornerMarks(const SelectionHandles::BoundingBox& box, float length) {
    std::vector<Vector3f> marks;
    for (int corner = 0; corner < 8; ++corner) {
        // The bits of the number pick the corner: 5 is high in x and z and low in y. The steps
        // point inward from there, so the marks stay on the edges.
        bool x = corner & 1, y = corner & 2, z = corner & 4;
        Vector3f from{x ? box.maximum.x : box.minimum.x, y ? box.maximum.y : box.minimum.y,
                      z ? box.maximum.z : box.minimum.z};
        for (const Vector3f& step : {Vector3f{x ? -length : length, 0, 0}, Vector3f{0, y ? -length : length, 0},
                                     Vector3f{0, 0, z ? -length : length}}) {
            marks.insert(marks.end(), {from, from + step});
        }
    }
    return marks;
}

/// With a border, only that much along its edges.
void NavigatorPainter::AddFace(std::vector<Vector3f>& triangles, const BoundingBox& box, Face face,
                               float border) const {
    const Vector3f size = box.GetSize();
    // The other two axes in cyclic order, so axis 1 gives 2 across and 0 along.
    const int across = (face.axis + 1) % 3, along = (face.axis + 2) % 3;
    auto get = [](const Vector3f& v, int axis) { return axis == 0 ? v.x : axis == 1 ? v.y : v.z; };
    const float width = get(size, across), height = get(size, along);
    auto getPoint = [&](float u, float v) {
        float place[3];
        place[face.axis] = get(face.isHigh ? box.maximum : box.minimum, face.axis);
        place[across] = get(box.minimum, across) + u;
        place[along] = get(box.minimum, along) + v;
        return Vector3f{place[0], place[1], place[2]};
    };
    auto add = [&](float u, float v, float toU, float toV) {
        Vector3f a = getPoint(u, v), b = getPoint(toU, v), c = getPoint(toU, toV), d = getPoint(u, toV);
        triangles.insert(triangles.end(), {a, b, c, c, d, a});
    };
    if (border <= 0) return add(0, 0, width, height);
    add(0, 0, width, border);
    add(0, height - border, width, height);
    // The side strips leave out the border at both ends, which the first two already cover. With
    // 10 by 6 and a border of 1, they run from 1 to 5.
    add(0, border, border, height - border);
    add(width - border, border, width, height - border);
}

void NavigatorPainter::DrawBox(const SelectionHandles& handles, const Matrix4f& viewProjection, bool canMove,
                               std::optional<Face> grabbed) {
    const BoundingBox& box = handles.GetBox();
    auto toWorld = [&](Buffer::DrawState state) {
        state.transform = {};
        state.projection = viewProjection;
        // The handles leave the depth of the scene as it is, so they can't hide what is drawn
        // after them.
        state.depthWrite = false;
        return state;
    };
    // Dotted where something stands before them.
    Buffer::DrawState marks = toWorld(state_);
    const std::vector<Vector3f> lines = GetCornerMarks(box, canMove ? handles.GetMargin() : 0);
    marks.stippled = true;
    buffer_.AddLines(marks, lines);

    std::vector<Vector3f> triangles;
    for (int axis = 0; axis < 3; ++axis) {
        for (bool isHigh : {false, true}) {
            const Face face{axis, isHigh};
            // The picture itself must be seen in live views.
            const float border = space_ == ModelSpace::Live ? handles.GetMargin() : 0;
            // A grabbed face is shown alone, without asking whether it is visible.
            if (grabbed ? face == *grabbed : handles.IsVisible(face)) AddFace(triangles, box, face, border);
        }
    }
    Buffer::DrawState fill = toWorld(MakeFill());
    fill.depthCompare = Gx::Compare::LessOrEqual;
    ++fill.layer;
    buffer_.AddTriangles(fill, triangles);
    // The second pass draws solid lines over the dotted ones, but only where the depth test
    // passes, so what lies behind something stays dotted.
    marks.stippled = false;
    marks.depthCompare = Gx::Compare::LessOrEqual;
    ++marks.layer;
    buffer_.AddLines(marks, lines);
}

} // namespace UI::Support
