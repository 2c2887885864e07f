#pragma once

#include "Model/Base/Views/SimulatorView.h"
#include "UI/Support/Navigator/NavigatorHandler.h"

namespace UI::Support {

/// By what the mouse takes hold of the selection: in flat views, which look along an axis, a frame around it with
/// corners for scaling, otherwise a box a little larger than it. Pixels count from the upper left of the view.
class SelectionHandles {
  public:
    using BoundingBox = Core::Types::Composite::BoundingBox;
    using Plane = Core::Types::Composite::Plane;
    using Rect = Core::Types::Composite::Rect;
    using SimulatorView = Model::Base::SimulatorView;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector2i = Core::Types::Composite::Vector2i;
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr int32_t FrameMargin = 14; ///< pixels

    /// For a view of this size in pixels.
    SelectionHandles(const SimulatorView& view, Vector2i size, const BoundingBox& selection);

    /// A side of the box. Low and high are along the axis, 0 to 2.
    struct Face {
        int axis;
        bool isHigh;
        friend bool operator==(const Face&, const Face&) = default;
    };

    bool IsFlat() const { return view_.IsAxisAligned(); }
    /// Of flat views, the margin included.
    const Rect& GetFrame() const { return frame_; }
    /// With its margin.
    const BoundingBox& GetBox() const { return box_; }
    float GetMargin() const { return margin_; }
    /// The highest and the lowest pixel of the selection; none when all of it lies behind the camera.
    std::optional<Vector2f> GetTop() const { return top_; }
    std::optional<Vector2f> GetBottom() const { return bottom_; }

    /// What a press may take hold of: the frame of flat views, or one of the faces turned to the eye.
    bool Contains(Vector2i pixel) const { return IsFlat() ? frame_.Contains(pixel) : FindFace(pixel).has_value(); }
    std::optional<Face> FindFace(Vector2i pixel) const;
    bool IsVisible(Face face) const;
    /// Through the selection itself, not through its margin.
    Plane GetPlane(Face face) const;

    /// Squares in the corners of the frame, while it has room for them.
    bool HasScaleCorners() const;
    std::optional<ScaleCorner> FindCorner(Vector2i pixel) const;

    /// Where a ray through the pixel meets the plane.
    static std::optional<Vector3f> Intersect(const SimulatorView& view, Vector2i size, Vector2i pixel,
                                             const Plane& plane);

  private:
    const SimulatorView& view_;
    Vector2i size_;
    BoundingBox selection_, box_;
    float margin_;
    Rect frame_;
    std::optional<Vector2f> top_, bottom_;
};

/// A slice of a circle around the point that the selection is turned about. Its middle moves the point, its rim turns
/// the selection.
struct RotationAnchor {
    using Vector2f = Core::Types::Composite::Vector2f;

    Vector2f centre;
    float radius;
    float start; ///< radians, counter-clockwise from the right
    float width;
    bool hasOuterRing; ///< which turns each object about itself

    // In parts of the radius.
    static constexpr float InnerRing = 0.8f, OuterRing = 0.9f;

    enum class Part : uint8_t { Middle, InnerRing, OuterRing };
    std::optional<Part> Find(Vector2f pixel) const;
    /// Counter-clockwise, as the view shows it.
    float GetAngle(Vector2f pixel) const;
};

} // namespace UI::Support
