#pragma once

#include "UI/Support/Navigator/SelectionHandles.h"
#include "UI/Support/Widgets/HiddenCursorDrag.h"

#include <optional>

namespace UI::Support {

class Configuration;

/// What the mouse does to the selection from a press on one of its handles to the release. Shift keeps to one direction
/// or to round angles, Control doesn't snap; both may change on the way.
class SelectionDrag final {
  public:
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector2i = Core::Types::Composite::Vector2i;
    using Vector3f = Core::Types::Composite::Vector3f;

    enum class Kind : uint8_t { Move, MoveAnchor, Rotate, RotateEach, Scale };
    struct Grip {
        Kind kind = Kind::Move;
        std::optional<SelectionHandles::Face> face = {}; ///< of a move in perspective
        Core::Types::Composite::Plane plane = {};        ///< in which that moves
        ScaleCorner corner = ScaleCorner::TopRight;
        Vector2f centre = {}; ///< of a rotation, in pixels
        Vector2f extent = {}; ///< of what is scaled, in pixels
        bool maySnap = false;
    };

    /// All of it outlives the drag.
    SelectionDrag(Core::Windows::Window& host, NavigatorHandler& handler, const Configuration& configuration,
                  SelectionBox& box, const Grip& grip, Vector2i press, uint32_t modifiers)
        : host_(host)
        , handler_(handler)
        , configuration_(configuration)
        , box_(box)
        , start_(box)
        , grip_(grip)
        , press_(press)
        , modifiers_(modifiers) {
        handler_.BeginChange();
    }

    /// The mouse, within a view of this size.
    void Move(Vector2i from, Vector2i to, Vector2i viewSize, uint32_t modifiers);
    void SetModifiers(uint32_t modifiers);
    void End();
    /// Ends it with everything where it was.
    void Cancel();

    const Grip& GetGrip() const { return grip_; }
    /// A trembling hand moves nothing.
    bool HasMoved() const { return hasMoved_; }
    bool IsSnapped() const { return isSnapped_ || snappedAnchor_; }
    /// Where the anchor will be after the release.
    std::optional<Vector3f> GetSnappedAnchor() const { return snappedAnchor_; }

  private:
    void EndSlide();
    void Apply();
    void Scale(Vector2i offset);
    void UpdateSnap();
    void Slide(Vector2i position, Vector2i delta, Vector2i viewSize);

    Core::Windows::Window& host_;
    NavigatorHandler& handler_;
    const Configuration& configuration_;
    SelectionBox& box_;
    const SelectionBox start_;
    const Grip grip_;
    const Vector2i press_;
    uint32_t modifiers_;
    bool hasMoved_ = false;
    // How far the mouse went, and how far the selection has followed.
    Vector2i offset_, applied_;
    float angle_ = 0, appliedAngle_ = 0;
    Vector2f scaledExtent_ = grip_.extent;
    bool isSnapped_ = false;
    std::optional<Vector3f> snappedAnchor_;
    std::optional<HiddenCursorDrag> slide_; ///< while the view goes along because the mouse is at its edge
    Vector2i slideOffset_;                  ///< by which the cursor jumps back afterwards
};

} // namespace UI::Support
