#pragma once

#include "Model/Base/Object.h"
#include "Model/Base/Views/ViewPlacement.h"
#include "Model/Operations/HangingGesture.h"
#include "Model/Operations/LightGesture.h"
#include "UI/Support/Navigator/NavigatorHandler.h"

namespace Model::Base {
class Camera;
}

namespace UI::Support {
class Configuration;
class SnapOrchestrator;
struct Snap;
} // namespace UI::Support

namespace UI::Windows {

class SimulatorViewWindow;

/// Does in a 3-D view what its navigator asks for: moves the camera, selects, and changes what is selected. Every drag
/// is one step for undo.
class SimulatorViewNavigatorHandler final : public Support::NavigatorHandler {
  public:
    using NavigationType = Support::NavigationType;
    using PickMode = Model::Base::Selection::PickMode;
    using SelectionBox = Support::SelectionBox;

    SimulatorViewNavigatorHandler(SimulatorViewWindow& window, const Support::Configuration& configuration)
        : window_(window)
        , configuration_(configuration) {}

    void BeginNavigation(bool atSelection) override;
    void Navigate(NavigationType type, int32_t dx, int32_t dy, bool atSelection) override;
    void EndNavigation(bool atSelection) override {}
    void BeginZoom(bool atSelection) override {}
    void ZoomAt(NavigationType type, int32_t x, int32_t y, int32_t amount, bool atSelection) override;
    void Zoom(NavigationType type, int32_t amount, bool atSelection) override;
    void EndZoom(bool atSelection) override {}

    void SelectInRectangle(int32_t x0, int32_t y0, int32_t x1, int32_t y1, PickMode mode,
                           Support::DominantAxis axis) override;

    void BeginChange() override;
    void MoveOnPlane(Vector2i from, Vector2i to, const Plane& plane, SelectionBox& box) override;
    void MoveOnScreen(Vector2i step, SelectionBox& box) override;
    bool SnapMove() override;
    void CancelMoveSnap() override;
    void CommitMoveSnap() override;
    void MoveAnchor(Vector2i step, Vector3f& anchor) override;
    std::optional<Vector3f> SnapAnchor(const Vector3f& anchor) override;
    void Rotate(float angle, const Vector3f& anchor, bool eachByItself) override;
    void Scale(Support::ScaleCorner corner, Vector2f factors, SelectionBox& box) override;
    void EndChange() override;
    void RevertChange() override;

    bool BeginAim() override;
    bool BeginAimAt(int32_t x, int32_t y) override;
    void AimAt(int32_t x, int32_t y) override;
    void EndAim() override { EndChange(); }

    void Refresh() override;

    /// Shows the selection where a drag would drop it: on what is under the mouse, hanging from a truss, or as far away
    /// as it is. False where it can't go.
    bool PreviewDrop(Vector2i position);
    /// Where it is shown.
    void Drop();

    /// By which the view shifts the selection without changing it.
    const std::optional<Matrix4f>& GetPreview() const { return preview_; }

    void PlotAdjustmentChanged(bool plotOnly) override;
    void ShowSelectMenu() override;
    void ShowSelectionActionsMenu() override;
    void BeginSelectionDrag(Core::Windows::DragAndDrop::DropHandler& handler) override;
    void ShowSelectionInformation() override;
    void ExitSelection() override;
    void EditInsertionPoint() override;
    void ToggleControlPane() override;
    void ShowViewMenu() override;
    void ShowRecordMenu() override;

  private:
    Model::Base::Camera& GetCamera() const;
    float GetPixelSize() const;
    void ZoomTowards(Vector3f point, int32_t amount);
    /// A step of the mouse, at the distance of the camera's target.
    Vector3f GetOffset(Vector2i step) const;

    /// One of the steps of a drag.
    template<class F>
    void Change(F&& change);
    void Transform(const Matrix4f& matrix, Model::Base::TransformMode mode);
    void Move(const Vector3f& offset, SelectionBox& box);
    /// A step that may take lamps to other trusses.
    void Shift(const Matrix4f& matrix);
    Support::SnapOrchestrator MakeSnapOrchestrator() const;
    /// For the selection, which the mouse has taken so far from where it stands.
    std::optional<Support::Snap> FindSnap(const Vector3f& offset) const;

    SimulatorViewWindow& window_;
    const Support::Configuration& configuration_;
    /// Where the drag has taken the camera. The camera itself may have snapped to an axis nearby.
    Model::Base::ViewPlacement placement_;
    bool hasChanged_ = false;
    // Since the drag began.
    Vector3f movedBy_;
    float turnedBy_ = 0;
    std::optional<Model::Operations::HangingGesture> hanging_;
    std::optional<Matrix4f> preview_;
    std::optional<Vector3f> previewedJoint_, joint_; ///< with what is dragged, in the scene
    std::optional<Model::Operations::LightGesture> aim_;
};

} // namespace UI::Windows
