/*
 * Turns a pixel into a plane for dragging a selection, makes the corner marks of the box around
 * it, and finds where a pixel's ray meets a plane. HitTest and GetMarks enlarge the selection by
 * the same margin from the constructor, so the marks outline the box that is hit. An invalid
 * selection yields neither plane nor marks. The view is held by reference and must outlive the
 * object.
 */
#include "UI/Support/SelectionHandles.h"

#include <cmath>

namespace UI::Support {

using Model::Base::Ray;

/// The plane through the point.
static SelectionHandles::Plane MakePlane(const SelectionHandles::Vector3f& normal,
                                         const SelectionHandles::Vector3f& point) {
    // The last term makes the plane equation zero at the point: normal (0, 0, 1) through z = 3
    // gives -3.
    return {normal.x, normal.y, normal.z, -Dot(normal, point)};
}

SelectionHandles::SelectionHandles(const SimulatorView& view, Vector2i size, const BoundingBox& selection)
    : view_(view)
    , size_(size)
    , selection_(selection) {
    Vector3f extent = selection.GetSize();
    float smallest = std::min({extent.x, extent.y, extent.z});
    float margin = std::max(0.03f * smallest, 0.2f);
    // The cap matters only for a shortest side below about 0.27. A side of 0 gives 0.2, capped to
    // 0.3 * 0.4 = 0.12; a side of 10 gives 0.3, far below its cap of 3.18.
    margin_ = std::min(margin, 0.3f * (2 * margin + smallest));
}

std::optional<SelectionHandles::Plane> SelectionHandles::HitTest(Vector2i pixel) const {
    if (!selection_.valid) return std::nullopt;
    Ray ray = view_.GetPickRay(pixel, uint32_t(size_.x), uint32_t(size_.y));
    // The ray is inside the box where it is inside all three pairs of faces.
    float enter = view_.IsPerspective() ? 0 : -INFINITY, leave = INFINITY;
    std::optional<Plane> face;
    // Each axis narrows the stretch of the ray inside the box: enter keeps the farthest near side,
    // leave the nearest far side. With faces at -1 and 1, origin 5 and direction -1, the stretch
    // runs from 4 to 6.
    for (int axis = 0; axis < 3; ++axis) {
        auto get = [axis](const Vector3f& v) { return axis == 0 ? v.x : axis == 1 ? v.y : v.z; };
        float origin = get(ray.origin), direction = get(ray.direction);
        float low = get(selection_.minimum) - margin_, high = get(selection_.maximum) + margin_;
        // Parallel to these faces, the ray lies between them all along or misses the box; dividing
        // would fail here.
        if (direction == 0) {
            if (origin < low || origin > high) return std::nullopt;
            continue;
        }
        float nearSide = ((direction > 0 ? low : high) - origin) / direction;
        leave = std::min(leave, ((direction > 0 ? high : low) - origin) / direction);
        // In perspective enter starts at 0, so from an eye inside the box no near side lies ahead
        // and no face is found.
        if (nearSide <= enter) continue;
        enter = nearSide;
        Vector3f normal{float(axis == 0), float(axis == 1), float(axis == 2)};
        // Through the face of the selection itself, without the margin used for the hit.
        face = MakePlane(normal, direction > 0 ? selection_.minimum : selection_.maximum);
    }
    if (enter > leave || !face) return std::nullopt;
    // In flat views the face only proves the hit.
    return view_.IsPerspective() ? face : MakePlane(ray.direction.Normalized(), selection_.GetCentre());
}

std::vector<std::pair<SelectionHandles::Vector2f, SelectionHandles::Vector2f>> SelectionHandles::GetMarks() const {
    std::vector<std::pair<Vector2f, Vector2f>> marks;
    if (!selection_.valid) return marks;
    BoundingBox box = selection_;
    box.Inflate(margin_);
    for (int corner = 0; corner < 8; ++corner) {
        // One bit per axis: corner 5 has the maximum of x and z and the minimum of y.
        bool x = corner & 1, y = corner & 2, z = corner & 4;
        Vector3f from{x ? box.maximum.x : box.minimum.x, y ? box.maximum.y : box.minimum.y,
                      z ? box.maximum.z : box.minimum.z};
        // Each step leads from the corner back along an edge, hence the minus sign at a maximum.
        for (const Vector3f& step : {Vector3f{x ? -margin_ : margin_, 0, 0}, Vector3f{0, y ? -margin_ : margin_, 0},
                                     Vector3f{0, 0, z ? -margin_ : margin_}}) {
            auto start = view_.GetPixel(from, uint32_t(size_.x), uint32_t(size_.y));
            auto end = view_.GetPixel(from + step, uint32_t(size_.x), uint32_t(size_.y));
            if (start && end) marks.push_back({*start, *end});
        }
    }
    return marks;
}

std::optional<SelectionHandles::Vector3f> SelectionHandles::Intersect(const SimulatorView& view, Vector2i size,
                                                                      Vector2i pixel, const Plane& plane) {
    Ray ray = view.GetPickRay(pixel, uint32_t(size.x), uint32_t(size.y));
    // For a plane with a unit normal, as HitTest makes them, this is the sine of the angle between
    // ray and plane; 0.01 is about 0.6 degrees.
    float slope = Dot({plane.a, plane.b, plane.c}, ray.direction.Normalized());
    // Nearly along the plane the point would run off to the horizon.
    if (std::abs(slope) < 0.01f) return std::nullopt;
    float distance = -plane.GetDistance(ray.origin) / slope;
    // Behind the eye nothing can be met, while flat views accept points on either side of the
    // origin.
    if (view.IsPerspective() && distance < 0) return std::nullopt;
    return ray.origin + ray.direction.Normalized() * distance;
}

} // namespace UI::Support
