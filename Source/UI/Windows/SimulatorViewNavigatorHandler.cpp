/*
 * Turns the gestures of a 3-D view's navigator into camera movement and project edits. Camera
 * drags build on placement_, which BeginNavigation copies from the camera and Navigate writes
 * back. Edits run between BeginChange and EndChange or RevertChange: their steps go through
 * Change, which keeps them in one open undo group until it is committed or rolled back. A snap is
 * at first a mere preview, a matrix that the window puts into its drawing options, and reaches the
 * project through CommitMoveSnap. Drag and drop uses the same preview, set by PreviewDrop and
 * committed by Drop.
 */
#include "UI/Windows/SimulatorViewNavigatorHandler.h"

#include "Core/Translation.h"
#include "Core/Types/Expression.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Operations/AssignOperations.h"
#include "Model/Operations/FocusOperation.h"
#include "Model/Operations/GetExtentOperation.h"
#include "Model/Operations/GetSelectionObjectsOperation.h"
#include "Model/Operations/GetSelectionOperationMaskOperation.h"
#include "Model/Operations/TransformOperation.h"
#include "Model/Operations/TrussLocator.h"
#include "UI/Dialogs/RecordCueDialog.h"
#include "UI/Gx/Overlays/PrimitiveFontTextMetrics.h"
#include "UI/Support/Configuration.h"
#include "UI/Support/Navigator/SnapCollector.h"
#include "UI/Support/SelectablesDragAndDrop.h"
#include "UI/Windows/SimulatorViewWindow.h"

#include <algorithm>
#include <cmath>

namespace UI::Windows {

using namespace Model::Base;
using Core::Types::Degree;
using Core::Types::Expression;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Core::operator""_s;
using Model::Operations::TransformOperation;
using Support::SelectionHandles;

// Of half the angle of view, so twice this times a distance is the height seen there. At 90
// degrees it is 1, and 10 m away the view is 20 m high.
static float GetTangent(const Camera& camera) {
    return std::tan(camera.VerticalFieldOfView * Degree / 2);
}

Camera& SimulatorViewNavigatorHandler::GetCamera() const {
    return *window_.GetView()->Camera.Get();
}

/// In metres, at the distance of the camera's target; 0 while the view has no height.
float SimulatorViewNavigatorHandler::GetPixelSize() const {
    // A view 1000 pixels high, with 90 degrees and its target 10 m away, gives 1 * 2 * 10 / 1000 =
    // 0.02 m for a pixel.
    int32_t height = window_.GetHeight();
    return height ? GetTangent(GetCamera()) * 2 * GetCamera().focalDistance / float(height) : 0;
}

// Has to run before Navigate, which adds its steps to this copy and overwrites the camera with it.
// An old copy would throw the camera back to where an earlier drag left it.
void SimulatorViewNavigatorHandler::BeginNavigation(bool) {
    placement_ = GetCamera().GetViewPlacement();
}

/// As it would orbit its focus.
static void OrbitAround(ViewPlacement& placement, const Vector3f& pivot, float yaw, float pitch) {
    // The inverted start times the new placement is the turn in world space. Shifting by -offset
    // before that turn and by offset after it makes the same turn happen about the pivot. If the
    // pivot is the focus, offset is zero and the plain orbit remains.
    const Vector3f offset = pivot - placement.GetFocusPoint();
    const Matrix4f start = placement.placement;
    Matrix4f turn = start;
    placement.OrbitAroundFocus(yaw, pitch);
    // A placement that can't be inverted keeps the orbit around its focus.
    if (!turn.Invert()) return;
    turn = turn * placement.placement;
    placement.placement = start * Matrix4f::Translation(-offset) * turn * Matrix4f::Translation(offset);
}

void SimulatorViewNavigatorHandler::Navigate(NavigationType type, int32_t dx, int32_t dy, bool atSelection) {
    // Half a degree in radians, so 100 pixels orbit by 50 degrees. LookAround halves that again,
    // to 25.
    constexpr float PerPixel = Degree / 2;
    constexpr float SnapAngle = 0.061086528f; // 3.5 degrees
    float x = float(dx), y = float(dy);
    switch (type) {
    case NavigationType::FreeFlight:
        placement_.Pan(-x * GetPixelSize(), y * GetPixelSize());
        break;
    case NavigationType::Orbit:
        OrbitAround(placement_, atSelection ? window_.GetNavigator().GetSelection().anchor : placement_.GetFocusPoint(),
                    -x * PerPixel, y * PerPixel);
        break;
    case NavigationType::LookAround:
        placement_.TurnAroundEye(x * PerPixel / 2, -y * PerPixel / 2);
        break;
    }
    // The swing to an axis below changes the camera but not placement_. Otherwise a slow drag
    // could not leave an axis: a pixel turns by half a degree, and whatever stays within 3.5
    // degrees would be swung back at the next step.
    GetCamera().SetViewPlacement(placement_);
    if (type == NavigationType::Orbit && !window_.GetView()->IsPerspective()) {
        GetCamera().SwingTo(GetCamera().GetAlignment(SnapAngle));
    }
    Refresh();
}

void SimulatorViewNavigatorHandler::ZoomAt(NavigationType type, int32_t x, int32_t y, int32_t amount,
                                           bool atSelection) {
    if (type == NavigationType::LookAround || !configuration_.ZoomToCursor.GetValue()) {
        return Zoom(type, amount, atSelection);
    }
    const SimulatorView& view = *window_.GetView();
    std::optional<Vector3f> point;
    // Without perspective depth doesn't show, so the plane through the camera's target is enough.
    // It also serves where the mouse is over nothing. If that plane isn't met either, the camera
    // stays.
    if (view.IsPerspective()) point = window_.PickPoint({x, y});
    if (!point) {
        const Vector3f target = GetCamera().GetTargetPoint();
        point = view.IntersectViewPlane({x, y}, window_.GetWidth(), window_.GetHeight(), target);
    }
    if (point) ZoomTowards(*point, amount);
}

/// The point stays where the picture shows it, and can be reached though it lies behind the camera's target. What
/// stands before the target lets the camera through: it may be a gauze, or the wall of a house.
void SimulatorViewNavigatorHandler::ZoomTowards(Vector3f point, int32_t amount) {
    // With the target 10 m away and the point 30 m beyond it, the focal distance becomes 40 m on
    // the way in, but 10 + min(30, 10) = 20 m on the way out. A point before the target leaves it
    // at 10 m.
    Camera& camera = GetCamera();
    // This axis points from the scene to the viewer, so behind is positive for a point beyond the
    // target.
    const Vector3f back = camera.GetOrientation().GetAxis(2);
    const float behind = Dot(camera.GetTargetPoint() - point, back), distance = camera.focalDistance;
    if (window_.GetView()->IsPerspective()) {
        // On the way out of a detail, a wall far behind it would make each step a leap.
        camera.focalDistance += std::max(amount > 0 ? behind : std::min(behind, distance), 0.0f);
    } else {
        // Slides the point along the view direction into the plane of the target, which changes
        // nothing in a picture without perspective.
        point += back * behind;
    }
    // In the example above 10 / 40 = 0.25 on the way in. If the zoom then leaves 36 m, the target
    // ends up 9 m away.
    const float share = distance / camera.focalDistance;
    // The pixel size is taken after the focal distance has grown, so steps towards a far point are
    // longer.
    camera.ZoomTowards(GetPixelSize() * float(amount), point - camera.GetTargetPoint());
    // Or the view would turn around what lies far behind the stage.
    camera.focalDistance = std::max(camera.focalDistance * share, Camera::MinimumFocalDistance);
    Refresh();
}

void SimulatorViewNavigatorHandler::Zoom(NavigationType type, int32_t amount, bool atSelection) {
    if (atSelection) return ZoomTowards(window_.GetNavigator().GetSelection().anchor, amount);
    Camera& camera = GetCamera();
    float step = -GetPixelSize() * float(amount);
    switch (type) {
    case NavigationType::FreeFlight:
        // Without perspective, only the distance to the target counts.
        window_.GetView()->IsPerspective() ? camera.MoveForward(step) : camera.Dolly(step);
        break;
    case NavigationType::Orbit:
        camera.Dolly(step);
        break;
    case NavigationType::LookAround:
        // The step follows the tangent, so a narrow view changes more finely: an amount of 10
        // takes 1 degree off 90, but about 0.09 off 10. The limits keep the tangent finite and
        // above zero.
        camera.VerticalFieldOfView.Set(
            std::clamp(camera.VerticalFieldOfView - GetTangent(camera) * 0.1f * float(amount), 0.1f, 120.0f), false);
        break;
    }
    Refresh();
}

// The corners are passed on in the order of the drag, as Select tells from them whether it was a
// click and whether a rectangle was drawn to the right.
void SimulatorViewNavigatorHandler::SelectInRectangle(int32_t x0, int32_t y0, int32_t x1, int32_t y1, PickMode mode,
                                                      Support::DominantAxis axis) {
    window_.Select({x0, y0}, {x1, y1}, mode, axis);
}

// --- the selection ---

void SimulatorViewNavigatorHandler::BeginChange() {
    // Opens no transaction yet. A drag that ends without a step writes nothing, because EndChange
    // returns while this is false.
    hasChanged_ = false;
    movedBy_ = {};
    turnedBy_ = 0;
    hanging_.reset();
    joint_.reset();
    window_.GetNavigator().SetStatusText({});
}

// The first step opens an undo group and later ones join it. The group stays open between steps,
// so EndChange or RevertChange has to follow.
template<class F>
void SimulatorViewNavigatorHandler::Change(F&& change) {
    Project& project = window_.GetProject();
    project.BeginWrite(hasChanged_ ? Document::BeginMode::ContinueGroup : Document::BeginMode::NewGroup);
    change(project);
    project.EndWrite(Document::EndMode::KeepGroupOpen);
    hasChanged_ = true;
    Refresh();
}

void SimulatorViewNavigatorHandler::Transform(const Matrix4f& matrix, TransformMode mode) {
    // While material is mapped, the matrix moves the textures of the selected objects and mode is
    // not used. Otherwise it moves the objects, in the placement that is edited.
    const ExtentView view = window_.GetView()->GetExtentView(Gx::PrimitiveFontTextMetrics::Get());
    Change([&](Project& project) {
        if (window_.IsMappingMaterial()) {
            Model::Operations::TransformMaterialMappingOperation::Run(project, StateFilter::Selected, matrix, true,
                                                                      view);
        } else {
            TransformOperation::Run(project, window_.GetEditedPlacement(), matrix, mode, StateFilter::Selected, true,
                                    view);
        }
    });
}

void SimulatorViewNavigatorHandler::EndChange() {
    if (!hasChanged_) return;
    // The gesture ends inside one more step of the same group, so what it does is undone together
    // with the move. joint_ is empty unless a snap to a joint was committed.
    if (hanging_) Change([&](Project&) { hanging_->End(joint_); });
    hanging_.reset();
    Project& project = window_.GetProject();
    // An empty write, needed to close the group that Change left open.
    project.BeginWrite(Document::BeginMode::ContinueGroup);
    project.EndWrite(Document::EndMode::Commit);
}

void SimulatorViewNavigatorHandler::RevertChange() {
    // Dropped without End, since the steps it belongs to are rolled back.
    hanging_.reset();
    if (!hasChanged_) return;
    Project& project = window_.GetProject();
    project.BeginWrite(Document::BeginMode::ContinueGroup);
    project.EndWrite(Document::EndMode::RollBack);
    Refresh();
}

/// Lengths along the axes, as the user measures them.
static String FormatVector(const Vector3f& vector) {
    String text;
    // The first pair fixes the element type, which the braced ones after it take over.
    for (auto [axis, value] : {std::pair(u"X ", vector.x), {u"   Y ", vector.y}, {u"   Z ", vector.z}}) {
        text = text + axis + Expression::FormatValue(value, Expression::SignedLength);
    }
    return text;
}

void SimulatorViewNavigatorHandler::Shift(const Matrix4f& matrix) {
    // The gesture is made before the first step moves anything and lasts until the drag ends or is
    // reverted. Textures, and placements other than the scene's, do without it.
    if (!hanging_ && !window_.IsMappingMaterial() && window_.GetEditedPlacement() == Placement::Scene) {
        // Ends with this block, before Transform begins to write.
        Document::ReadTransactionLock lock(&window_.GetProject());
        hanging_.emplace(window_.GetProject(), window_.GetView()->GetExtentView(Gx::PrimitiveFontTextMetrics::Get()));
    }
    Transform(matrix, TransformMode::AboutOrigin);
}

void SimulatorViewNavigatorHandler::Move(const Vector3f& offset, SelectionBox& box) {
    Shift(Matrix4f::Translation(offset));
    // The caller's box is shifted along with the objects, so it needn't be measured again after a
    // step.
    box.bounds.minimum += offset;
    box.bounds.maximum += offset;
    box.anchor += offset;
    movedBy_ += offset;
    // The sum since BeginChange, not this step: 0.3 m and then 0.2 m along X read as 0.5 m.
    window_.GetNavigator().SetStatusText(FormatVector(movedBy_));
}

void SimulatorViewNavigatorHandler::MoveOnPlane(Vector2i from, Vector2i to, const Plane& plane, SelectionBox& box) {
    const SimulatorView& view = *window_.GetView();
    // Both ends are taken on the plane, so the point that was grabbed keeps up with the mouse
    // under perspective, too. If either ray misses the plane, the step is left out.
    auto start = SelectionHandles::Intersect(view, window_.GetClientSize(), from, plane);
    auto end = SelectionHandles::Intersect(view, window_.GetClientSize(), to, plane);
    if (start && end) Move(*end - *start, box);
}

SimulatorViewNavigatorHandler::Vector3f SimulatorViewNavigatorHandler::GetOffset(Vector2i step) const {
    // Pixels count downwards, hence the minus before the up axis. At 0.02 m for a pixel, a step of
    // {10, -5} gives 0.2 m to the right and 0.1 m up.
    const Matrix4f orientation = GetCamera().GetOrientation();
    return (orientation.GetAxis(0) * float(step.x) - orientation.GetAxis(1) * float(step.y)) * GetPixelSize();
}

void SimulatorViewNavigatorHandler::MoveOnScreen(Vector2i step, SelectionBox& box) {
    Move(GetOffset(step), box);
}

void SimulatorViewNavigatorHandler::MoveAnchor(Vector2i step, Vector3f& anchor) {
    // The project isn't touched, so there is nothing to undo. The status shows the anchor's place,
    // not the way it has gone.
    anchor += GetOffset(step);
    window_.GetNavigator().SetStatusText(FormatVector(anchor));
    Refresh();
}

/// For the part of the scene in sight.
Support::SnapOrchestrator SimulatorViewNavigatorHandler::MakeSnapOrchestrator() const {
    // The extent is in metres at the target's distance: 1600 by 1000 pixels of 0.02 m make 32 by
    // 20 m.
    const float pixel = GetPixelSize();
    return {GetCamera().GetViewMatrix(),
            {pixel * float(window_.GetWidth()), pixel * float(window_.GetHeight())},
            GetCamera().focalDistance,
            window_.GetView()->IsPerspective()};
}

std::optional<Support::Snap> SimulatorViewNavigatorHandler::FindSnap(const Vector3f& offset) const {
    // SnapMove passes a zero offset because the steps of the drag are already in the project;
    // PreviewDrop passes the way still to go. The collector fills snaps during the visit, so Find
    // has to come after it.
    Project& project = window_.GetProject();
    Support::SnapOrchestrator snaps = MakeSnapOrchestrator();
    snaps.SetOffset(offset);
    Support::SnapCollector collector(*window_.GetView(), Support::SnapCollector::Moving::Selected, snaps);
    {
        Document::ReadTransactionLock lock(&project);
        project.VisitObjects(collector);
    }
    return snaps.Find();
}

/// Where connections meet, but not lines of the picture.
static std::optional<Vector3f> GetJoint(const std::optional<Support::Snap>& snap) {
    // Relies on the order of Kind, in which the lines of the picture stand before Vector.
    return snap && snap->kind >= Support::Snap::Kind::Vector ? std::optional(snap->point) : std::nullopt;
}

bool SimulatorViewNavigatorHandler::SnapMove() {
    // Nothing is written here. The snap goes into preview_, which the view adds when it draws,
    // until CommitMoveSnap or CancelMoveSnap.
    std::optional<Support::Snap> snap = FindSnap({});
    // Lines of the picture would take it off the floor.
    if (snap && snap->kind < Support::Snap::Kind::Vector && !window_.GetView()->IsAxisAligned()) snap.reset();
    preview_.reset();
    if (snap) preview_ = snap->transformation;
    previewedJoint_ = GetJoint(snap);
    UI::Support::Navigator& navigator = window_.GetNavigator();
    if (preview_) {
        // Where it will be, not where the mouse is.
        const Vector3f& anchor = navigator.GetSelection().anchor;
        // After 1.96 m of dragging, a snap 0.04 m further on shows as 2 m.
        navigator.SetStatusText(FormatVector(movedBy_ + Vector3f::TransformBy(anchor, *preview_) - anchor));
    }
    navigator.ShowSnap(std::move(snap));
    Refresh();
    return preview_.has_value();
}

void SimulatorViewNavigatorHandler::CancelMoveSnap() {
    // previewedJoint_ may stay: CommitMoveSnap doesn't read it without a preview, and whoever sets
    // a preview sets the joint anew.
    preview_.reset();
    Refresh();
}

void SimulatorViewNavigatorHandler::CommitMoveSnap() {
    if (!preview_) return;
    // The preview is emptied before the step is written, or the view would shift the selection a
    // second time. joint_ then waits for EndChange, which gives it to the gesture.
    Shift(*std::exchange(preview_, std::nullopt));
    joint_ = previewedJoint_;
}

/// The box around a lamp on a truss, with all that hangs on it; else none.
static Core::Types::Composite::BoundingBox MeasureHangingLamp(Project& project, Object* object,
                                                              const ExtentView& view) {
    if (!object || object->GetObjectType() != ObjectType::Fixture) return {};
    // For a fixture mounted on another one, the truss is looked for, and the box measured, from
    // its host.
    if (auto* host = dynamic_cast<Fixture*>(object->GetParent())) object = host;
    Document::ReadTransactionLock lock(&project);
    if (!Model::Operations::TrussLocator(project, view).FindTruss(*object)) return {};
    Model::Operations::GetExtentOperation measure(StateFilter::All, {.view = view});
    Project::VisitObject(measure, object);
    return measure.GetExtent();
}

// A call that returns false leaves no preview, from which the window's Drop knows that nothing is
// to be moved. That is so for a selection without a valid box, one that is itself under the mouse,
// and one that may not be transformed.
bool SimulatorViewNavigatorHandler::PreviewDrop(Vector2i position) {
    CancelMoveSnap(); // else the selection would stand in its own way
    const auto& box = window_.GetNavigator().GetSelection().bounds;
    Object* below = window_.PickObject(position);
    const auto mask = Model::Operations::GetSelectionOperationMaskOperation::Run(window_.GetProject());
    if (!box.valid || (below && below->Selected) || !mask.IsEnabled(Model::Operations::SelectionCommand::Transform)) {
        return false;
    }
    const SimulatorView& view = *window_.GetView();
    // The point of the box that is brought to the target. Its height becomes that of the top where
    // the selection hangs, and of the bottom where it stands.
    Vector3f from = box.GetCentre();
    // Plans and elevations leave the third coordinate alone.
    const bool isFlat = view.IsAxisAligned();
    std::optional<Vector3f> to = isFlat ? std::nullopt : window_.PickPoint(position);
    const auto lamp = MeasureHangingLamp(window_.GetProject(), isFlat ? nullptr : below,
                                         view.GetExtentView(Gx::PrimitiveFontTextMetrics::Get()));
    const bool isOnSurface = to || lamp.valid; // lamps are found a little beside their edges, too
    if (lamp.valid) {
        // On the same truss, as high as that lamp.
        to = view.IntersectViewPlane(position, window_.GetWidth(), window_.GetHeight(), lamp.GetCentre());
        if (to) to->y = lamp.maximum.y;
        from.y = box.maximum.y;
    } else if (isOnSurface) {
        // A box from 1 to 3 m high, dropped on a floor at 0, goes down by 1 m.
        from.y = below && below->GetObjectType() == ObjectType::Truss ? box.maximum.y : box.minimum.y;
    } else {
        // Over nothing, or in a flat view, the centre moves in the plane through itself, so the
        // depth stays.
        to = view.IntersectViewPlane(position, window_.GetWidth(), window_.GetHeight(), from);
    }
    if (!to) return false;
    const Vector3f offset = *to - from;
    preview_ = Matrix4f::Translation(offset);
    // Lines of the picture would take it off the surface.
    auto snap = FindSnap(offset);
    if (snap && (!isOnSurface || snap->kind >= Support::Snap::Kind::Vector)) {
        // First the offset, then the snap, because FindSnap sought it for the shifted selection.
        preview_ = *preview_ * snap->transformation;
    }
    previewedJoint_ = GetJoint(snap);
    return true;
}

void SimulatorViewNavigatorHandler::Drop() {
    // This clears joint_ but leaves preview_ and previewedJoint_, so the commit still finds both.
    // The whole drop becomes one undo step.
    BeginChange();
    CommitMoveSnap();
    EndChange();
}

std::optional<SimulatorViewNavigatorHandler::Vector3f>
SimulatorViewNavigatorHandler::SnapAnchor(const Vector3f& anchor) {
    Document::ReadTransactionLock lock(&window_.GetProject());
    std::optional<Support::Snap> snap = Support::FindPointSnap(*window_.GetView(), MakeSnapOrchestrator(), anchor);
    window_.GetNavigator().ShowSnap(snap);
    if (!snap) return std::nullopt;
    return Vector3f::TransformBy(anchor, snap->transformation);
}

// A positive angle turns counterclockwise in the picture, so 30 degrees, given in radians, show as
// -30 in the status. Turns go to Transform directly and so start no gesture that takes lamps to
// other trusses.
void SimulatorViewNavigatorHandler::Rotate(float angle, const Vector3f& anchor, bool eachByItself) {
    // RotationAxis turns clockwise for who looks against the axis.
    Matrix4f turn = Matrix4f::RotationAxis(GetCamera().GetOrientation().GetAxis(2).Normalized(), -angle);
    if (eachByItself) {
        Transform(turn, TransformMode::AboutObject);
    } else {
        Transform(Matrix4f::Translation(-anchor) * turn * Matrix4f::Translation(anchor), TransformMode::AboutOrigin);
    }
    turnedBy_ -= angle; // clockwise, as dialogs count the angles that are typed there
    window_.GetNavigator().SetStatusText(Expression::FormatValue(turnedBy_ / Degree, Expression::Angle));
}

void SimulatorViewNavigatorHandler::Scale(Support::ScaleCorner corner, Vector2f factors, SelectionBox& box) {
    using Corner = Support::ScaleCorner;
    const Matrix4f orientation = GetCamera().GetOrientation();
    const Vector3f right = orientation.GetAxis(0), up = orientation.GetAxis(1), size = box.bounds.GetSize();
    // Views in which this is offered look along an axis.
    auto getPart = [](const Vector3f& axis) { return Vector3f{std::abs(axis.x), std::abs(axis.y), std::abs(axis.z)}; };
    // Made positive, the axes pick out coordinates from whichever side the camera looks: {-1, 0,
    // 0} still gives the width along X.
    const Vector3f across = getPart(right), along = getPart(up);
    const bool isLeft = corner == Corner::TopLeft || corner == Corner::BottomLeft;
    const bool isTop = corner == Corner::TopLeft || corner == Corner::TopRight;
    // The corner opposite the dragged one stays. Seen from the front, a box from x = -2 to 2 that
    // is dragged at TopRight keeps x = -2, and a factor of 1.5 takes its right edge to -2 + 4 *
    // 1.5 = 4.
    const Vector3f fixed = box.bounds.GetCentre() + right * (Dot(across, size) * (isLeft ? 0.5f : -0.5f)) +
                           up * (Dot(along, size) * (isTop ? -0.5f : 0.5f));
    // The axis along the view keeps the factor 1, so the depth is not scaled.
    const Vector3f scale = Vector3f{1, 1, 1} + across * (factors.x - 1) + along * (factors.y - 1);
    const Matrix4f matrix =
        Matrix4f::Translation(-fixed) * Matrix4f::Scaling(scale.x, scale.y, scale.z) * Matrix4f::Translation(fixed);
    Transform(matrix, TransformMode::AboutOrigin);
    box.bounds = box.bounds.Transformed(matrix);
    box.anchor.Transform(matrix);
    window_.GetNavigator().SetStatusText(FormatVector(box.bounds.GetSize()));
}

bool SimulatorViewNavigatorHandler::BeginAim() {
    // After false nothing has begun, and AimAt, which uses aim_, must not be called.
    if (window_.GetView()->GetModelSpace() != ModelSpace::Live) return false;
    BeginChange();
    aim_.emplace(window_.GetProject(), Core::Translate(u"LightControl"_s, u"Aim"_s));
    return true;
}

/// Where there is nothing at all to aim at, a click keeps its meaning.
bool SimulatorViewNavigatorHandler::BeginAimAt(int32_t x, int32_t y) {
    // BeginAim comes last because it resets the state of a change, which may happen only once both
    // tests have passed.
    return !window_.PickObject({x, y}) && window_.PickPoint({x, y}) && BeginAim();
}

void SimulatorViewNavigatorHandler::AimAt(int32_t x, int32_t y) {
    std::optional<Vector3f> target = window_.PickPoint({x, y});
    // With no point under the mouse the step is left out, and the lamps keep their last aim.
    if (!target) return;
    std::vector<Fixture*> fixtures;
    for (Object* object : Model::Operations::GetSelectionObjectsOperation::Run(window_.GetProject())) {
        if (auto* fixture = dynamic_cast<Fixture*>(object)) fixtures.push_back(fixture);
    }
    Change([&](Project& project) {
        // The buffer lives for one step: FocusOperation gets it between Begin and End, and End
        // takes what it then holds.
        DmxUniverseFeedbackBuffer feedback;
        aim_->Begin(fixtures);
        Model::Operations::FocusOperation::Run(project, StateFilter::Selected, *target, &feedback, false);
        aim_->End(feedback);
    });
}

void SimulatorViewNavigatorHandler::Refresh() {
    window_.RequestFrame();
}

// --- buttons ---

void SimulatorViewNavigatorHandler::PlotAdjustmentChanged(bool) {
    // The argument isn't needed, since the window asks the navigator for IsPlotOnly when it
    // updates the menu.
    window_.RequestUserActionUpdate();
    Refresh();
}

void SimulatorViewNavigatorHandler::ShowSelectMenu() {
    window_.ShowMenu(MainMenu::Part::Select);
}

void SimulatorViewNavigatorHandler::ShowSelectionActionsMenu() {
    window_.ShowMenu(MainMenu::Part::Edit);
}

void SimulatorViewNavigatorHandler::BeginSelectionDrag(Core::Windows::DragAndDrop::DropHandler& handler) {
    // The drag is handed over to the window, while the handler is passed by address and stays the
    // caller's. QueryDrop and Drop of the window look for this class of drag.
    auto drag = std::make_unique<Support::SelectablesDragAndDrop>(window_.GetProject());
    drag->SetHandler(&handler);
    window_.StartDrag(std::move(drag));
}

void SimulatorViewNavigatorHandler::ShowRecordMenu() {
    // Holds the window's handle and not this, so the callback doesn't depend on the handler still
    // being there.
    window_.PostCallback([window = window_.GetWindowHandle()] { Dialogs::RecordCueDialog::ShowMenu(window); });
}

void SimulatorViewNavigatorHandler::ExitSelection() {
    // Ends the mapping of material, after which Transform moves objects again.
    window_.SetMappingMaterial(false);
}

void SimulatorViewNavigatorHandler::ShowViewMenu() {
    window_.ShowMenu(MainMenu::Part::View);
}

void SimulatorViewNavigatorHandler::ShowSelectionInformation() {
    window_.Run(Command::SelectionInformation);
}

void SimulatorViewNavigatorHandler::EditInsertionPoint() {
    window_.Run(Command::InsertionPoint);
}

void SimulatorViewNavigatorHandler::ToggleControlPane() {
    window_.ToggleControlPane();
}

} // namespace UI::Windows
