#pragma once

#include "Model/Base/SimulatorView.h"

namespace UI::Support {

/// A box a little larger than the selection, by which the mouse takes hold of it.
class SelectionHandles {
  public:
    using BoundingBox = Core::Types::Composite::BoundingBox;
    using Plane = Core::Types::Composite::Plane;
    using SimulatorView = Model::Base::SimulatorView;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector2i = Core::Types::Composite::Vector2i;
    using Vector3f = Core::Types::Composite::Vector3f;

    /// For a view of this size in pixels.
    SelectionHandles(const SimulatorView& view, Vector2i size, const BoundingBox& selection);

    /// The plane in which a drag from the pixel moves the selection: that of the face under it, and in flat views the
    /// one that faces the viewer. None beside the box.
    std::optional<Plane> HitTest(Vector2i pixel) const;
    /// Short lines along the edges at every corner, in pixels.
    std::vector<std::pair<Vector2f, Vector2f>> GetMarks() const;

    /// Where a ray through the pixel meets the plane.
    static std::optional<Vector3f> Intersect(const SimulatorView& view, Vector2i size, Vector2i pixel,
                                             const Plane& plane);

  private:
    const SimulatorView& view_;
    Vector2i size_;
    BoundingBox selection_;
    float margin_;
};

} // namespace UI::Support
