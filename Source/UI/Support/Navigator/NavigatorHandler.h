#pragma once

#include "Core/Windows/DragAndDrop.h"
#include "Model/Operations/Selection.h"

namespace UI::Support {

enum class NavigationType : int32_t { FreeFlight, Orbit, LookAround };

/// The side along which a rubber band is longer. What it selects is numbered in this direction.
enum class DominantAxis : int32_t { None, Horizontal, Vertical };

/// The corner of the selection's frame by which the mouse scales it.
enum class ScaleCorner : uint8_t { TopRight, TopLeft, BottomLeft, BottomRight };

/// What the selection takes up in the scene, and the point that it is turned about.
struct SelectionBox {
    Core::Types::Composite::BoundingBox bounds;
    Core::Types::Composite::Vector3f anchor;
    float anchorAngle = 0; ///< radians, by which it was turned so far
};

/// The view's part of what the navigator makes of mouse and keys. Positions and steps are pixels of the view. The last
/// argument of most says whether the buttons at the selection ask. A drag that changes the selection calls
/// BeginChange, then steps of one kind, which move the box along, and EndChange.
class NavigatorHandler {
  public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Plane = Core::Types::Composite::Plane;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector2i = Core::Types::Composite::Vector2i;
    using Vector3f = Core::Types::Composite::Vector3f;

    // --- the camera ---
    virtual void BeginNavigation(bool atSelection) = 0;
    virtual void Navigate(NavigationType type, int32_t dx, int32_t dy, bool atSelection) = 0;
    virtual void EndNavigation(bool atSelection) = 0;

    virtual void BeginZoom(bool atSelection) = 0;
    virtual void ZoomAt(NavigationType type, int32_t x, int32_t y, int32_t amount, bool atSelection) = 0;
    virtual void Zoom(NavigationType type, int32_t amount, bool atSelection) = 0;
    virtual void EndZoom(bool atSelection) = 0;

    // --- the selection ---
    /// A single point when both corners are equal.
    virtual void SelectInRectangle(int32_t x0, int32_t y0, int32_t x1, int32_t y1,
                                   Model::Base::Selection::PickMode mode, DominantAxis axis) = 0;

    virtual void BeginChange() = 0;
    /// From one point to another, both within the plane.
    virtual void MoveOnPlane(Vector2i from, Vector2i to, const Plane& plane, SelectionBox& box) = 0;
    virtual void MoveOnScreen(Vector2i step, SelectionBox& box) = 0;
    /// True when there is something near that the selection snaps to; the view shows it there until Commit or Cancel.
    virtual bool SnapMove() = 0;
    virtual void CancelMoveSnap() = 0;
    virtual void CommitMoveSnap() = 0;
    virtual void MoveAnchor(Vector2i step, Vector3f& anchor) = 0;
    /// Where the anchor would snap to.
    virtual std::optional<Vector3f> SnapAnchor(const Vector3f& anchor) = 0;
    /// Counter-clockwise as the view shows it, in radians: all about the anchor, or each object about itself.
    virtual void Rotate(float angle, const Vector3f& anchor, bool eachByItself) = 0;
    /// The opposite corner stays.
    virtual void Scale(ScaleCorner corner, Vector2f factors, SelectionBox& box) = 0;
    virtual void EndChange() = 0;
    /// Instead of EndChange: the drag has changed nothing.
    virtual void RevertChange() = 0;

    // --- aiming fixtures at a place ---
    virtual bool BeginAim() = 0;
    /// Refuses where a click selects something.
    virtual bool BeginAimAt(int32_t x, int32_t y) = 0;
    virtual void AimAt(int32_t x, int32_t y) = 0;
    virtual void EndAim() = 0;

    /// Draws the view anew.
    virtual void Refresh() = 0;

    // --- buttons ---
    /// From now on transforms change where the selection stands on the plot, or where it stands.
    virtual void PlotAdjustmentChanged(bool plotOnly) = 0;
    virtual void ShowSelectMenu() = 0;
    virtual void ShowSelectionActionsMenu() = 0;
    virtual void BeginSelectionDrag(Core::Windows::DragAndDrop::DropHandler& handler) = 0;
    virtual void ShowSelectionInformation() = 0;
    virtual void ExitSelection() = 0;
    virtual void EditInsertionPoint() = 0;
    virtual void ToggleControlPane() = 0;
    virtual void ShowViewMenu() = 0;
    virtual void ShowRecordMenu() = 0;

  protected:
    ~NavigatorHandler() = default;
};

} // namespace UI::Support
