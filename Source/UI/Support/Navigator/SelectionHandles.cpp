/*
 * Works out what of a selection the mouse can take hold of in one view, and where. The constructor
 * projects the corners of the box to pixels and, in flat views, builds the frame from them;
 * FindCorner compares pixels with that frame, while FindFace sends a ray through the box. Frame,
 * top and bottom are fixed at construction but rays use the view as it is, so after a change of
 * the camera a new object is needed for them to agree.
 */
#include "UI/Support/Navigator/SelectionHandles.h"

#include <cmath>

namespace UI::Support {

using Core::Types::Pi;
using Model::Base::Ray;

static float Get(const SelectionHandles::Vector3f& vector, int axis) {
    return axis == 0 ? vector.x : axis == 1 ? vector.y : vector.z;
}

SelectionHandles::SelectionHandles(const SimulatorView& view, Vector2i size, const BoundingBox& selection)
    : view_(view)
    , size_(size)
    , selection_(selection)
    , box_(selection) {
    Vector3f extent = selection.GetSize();
    float smallest = std::min({extent.x, extent.y, extent.z});
    float margin = std::max(0.03f * smallest, 0.2f);
    // Keeps the margin within 30 percent of the box's thickness, margins included. A selection of
    // thickness 0 starts with 0.2, and 0.3 * 0.4 brings that to 0.12.
    margin_ = std::min(margin, 0.3f * (2 * margin + smallest));
    if (!selection.valid) return;
    box_.Inflate(margin_);

    const BoundingBox& shown = IsFlat() ? selection_ : box_;
    float left = INFINITY, right = -INFINITY;
    for (int corner = 0; corner < 8; ++corner) {
        // Each bit of the number picks the high side of one axis: corner 5, binary 101, has the
        // highest x and z and the lowest y.
        auto pixel = view_.GetPixel({corner & 1 ? shown.maximum.x : shown.minimum.x,
                                     corner & 2 ? shown.maximum.y : shown.minimum.y,
                                     corner & 4 ? shown.maximum.z : shown.minimum.z},
                                    uint32_t(size_.x), uint32_t(size_.y));
        if (!pixel) continue;
        left = std::min(left, pixel->x);
        right = std::max(right, pixel->x);
        if (!top_ || pixel->y < top_->y) top_ = pixel;
        if (!bottom_ || pixel->y > bottom_->y) bottom_ = pixel;
    }
    // Beyond any screen, and still whole numbers.
    auto toPixel = [](float value) { return int32_t(std::clamp(value, -1e6f, 1e6f)); };
    if (IsFlat() && top_) {
        frame_ = {toPixel(left) - FrameMargin, toPixel(top_->y) - FrameMargin, toPixel(right) + FrameMargin,
                  toPixel(bottom_->y) + FrameMargin};
    }
}

// --- the box ---

bool SelectionHandles::IsVisible(Face face) const {
    const auto& camera = view_.Camera->Transformation.Get();
    if (!view_.IsPerspective()) {
        constexpr float EdgeOn = 0.001f;
        return Get(camera.GetAxis(2), face.axis) * (face.isHigh ? 1 : -1) > EdgeOn;
    }
    // With perspective, an eye between the two sides sees neither, so from inside the box none is
    // visible.
    float eye = Get(camera.GetTranslation(), face.axis);
    return face.isHigh ? eye > Get(box_.maximum, face.axis) : eye < Get(box_.minimum, face.axis);
}

std::optional<SelectionHandles::Face> SelectionHandles::FindFace(Vector2i pixel) const {
    if (!selection_.valid) return std::nullopt;
    Ray ray = view_.GetPickRay(pixel, uint32_t(size_.x), uint32_t(size_.y));
    // The ray is inside the box where it is inside all three pairs of faces. Without perspective, what lies behind the
    // camera is seen too.
    float enter = view_.IsPerspective() ? 0 : -INFINITY, leave = INFINITY;
    std::optional<Face> face;
    for (int axis = 0; axis < 3; ++axis) {
        float origin = Get(ray.origin, axis), direction = Get(ray.direction, axis);
        float low = Get(box_.minimum, axis), high = Get(box_.maximum, axis);
        // A ray parallel to this pair would divide by zero. It either misses the box or isn't
        // limited by the pair.
        if (direction == 0) {
            if (origin < low || origin > high) return std::nullopt;
            continue;
        }
        float nearSide = ((direction > 0 ? low : high) - origin) / direction;
        leave = std::min(leave, ((direction > 0 ? high : low) - origin) / direction);
        // The face is the one whose plane is crossed last on the way in. From an eye inside the
        // box none is crossed ahead, and the result is empty.
        if (nearSide <= enter) continue;
        enter = nearSide;
        face = Face{axis, direction < 0};
    }
    return enter <= leave ? face : std::nullopt;
}

SelectionHandles::Plane SelectionHandles::GetPlane(Face face) const {
    // For the high side at x = 3 this gives (1, 0, 0, -3). The normal points up the axis for low
    // sides too.
    float place = Get(face.isHigh ? selection_.maximum : selection_.minimum, face.axis);
    return {float(face.axis == 0), float(face.axis == 1), float(face.axis == 2), -place};
}

std::optional<SelectionHandles::Vector3f> SelectionHandles::Intersect(const SimulatorView& view, Vector2i size,
                                                                      Vector2i pixel, const Plane& plane) {
    Ray ray = view.GetPickRay(pixel, uint32_t(size.x), uint32_t(size.y));
    float slope = Dot({plane.a, plane.b, plane.c}, ray.direction.Normalized());
    // Nearly along the plane the point would run off to the horizon.
    if (std::abs(slope) < 0.01f) return std::nullopt;
    float distance = -plane.GetDistance(ray.origin) / slope;
    if (view.IsPerspective() && distance < 0) return std::nullopt;
    return ray.origin + ray.direction.Normalized() * distance;
}

// --- the frame ---

bool SelectionHandles::HasScaleCorners() const {
    // Enough from 44 pixels on: 44 * 0.3 is 13.2, above 13. One side of that length will do.
    auto hasRoom = [](int32_t length) { return float(length) * 0.3f > FrameMargin - 1; };
    return frame_.valid && (hasRoom(frame_.right - frame_.left) || hasRoom(frame_.bottom - frame_.top));
}

std::optional<ScaleCorner> SelectionHandles::FindCorner(Vector2i pixel) const {
    if (!HasScaleCorners() || !frame_.Contains(pixel)) return std::nullopt;
    bool isLeft = pixel.x < frame_.left + FrameMargin, isTop = pixel.y < frame_.top + FrameMargin;
    // In a frame from 86 to 214, the corners take x up to 99 and from 201 on; between them there
    // is none.
    if (!isLeft && pixel.x <= frame_.right - FrameMargin) return std::nullopt;
    if (!isTop && pixel.y <= frame_.bottom - FrameMargin) return std::nullopt;
    if (isTop) return isLeft ? ScaleCorner::TopLeft : ScaleCorner::TopRight;
    return isLeft ? ScaleCorner::BottomLeft : ScaleCorner::BottomRight;
}

// --- the anchor ---

float RotationAnchor::GetAngle(Vector2f pixel) const {
    return std::atan2(centre.y - pixel.y, pixel.x - centre.x);
}

std::optional<RotationAnchor::Part> RotationAnchor::Find(Vector2f pixel) const {
    constexpr float Turn = 2 * Pi;
    // The angle into the slice, from 0 to a full turn. With a start at 350 degrees, a pixel at 10
    // gives -340, which becomes 20.
    float angle = std::fmod(GetAngle(pixel) - start, Turn);
    if (angle < 0) angle += Turn;
    float distance = std::hypot(pixel.x - centre.x, pixel.y - centre.y) / radius;
    if (angle > width || distance > (hasOuterRing ? 1 : OuterRing)) return std::nullopt;
    return distance <= InnerRing ? Part::Middle : distance <= OuterRing ? Part::InnerRing : Part::OuterRing;
}

} // namespace UI::Support
