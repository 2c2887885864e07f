#include "UI/Windows/SimulatorViewNavigatorHandler.h"

#include "Model/Operations/TransformOperation.h"
#include "UI/Support/Configuration.h"
#include "UI/Windows/SimulatorViewCommands.h"
#include "UI/Windows/SimulatorViewWindow.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace UI::Windows {

using namespace Model::Base;
using Core::Types::Composite::Matrix4f;
using Model::Operations::TransformOperation;
using std::numbers::pi_v;
using Support::SelectionHandles;

static float GetTangent(const Camera& camera) {
    return std::tan(camera.VerticalFieldOfView * pi_v<float> / 360);
}

Camera& SimulatorViewNavigatorHandler::GetCamera() const {
    return *window_.GetView()->Camera.Get();
}

/// In metres, at the distance of the camera's target; 0 while the view has no height.
float SimulatorViewNavigatorHandler::GetPixelSize() const {
    int32_t height = window_.GetHeight();
    return height ? GetTangent(GetCamera()) * 2 * GetCamera().focalDistance / float(height) : 0;
}

void SimulatorViewNavigatorHandler::BeginNavigation(bool) {
    placement_ = GetCamera().GetViewPlacement();
}

void SimulatorViewNavigatorHandler::Navigate(NavigationType type, int32_t dx, int32_t dy, bool) {
    constexpr float Radians = pi_v<float> / 360; // a pixel turns by half a degree
    constexpr float SnapAngle = 0.061086528f;    // 3.5 degrees
    float x = float(dx), y = float(dy);
    switch (type) {
    case NavigationType::FreeFlight:
        placement_.Pan(-x * GetPixelSize(), y * GetPixelSize());
        break;
    case NavigationType::Orbit:
        placement_.OrbitAroundFocus(-x * Radians, y * Radians);
        break;
    case NavigationType::LookAround:
        placement_.TurnAroundEye(x * Radians / 2, -y * Radians / 2);
        break;
    }
    GetCamera().SetViewPlacement(placement_);
    if (type == NavigationType::Orbit && !window_.GetView()->IsPerspective()) {
        GetCamera().SwingTo(GetCamera().GetAlignment(SnapAngle));
    }
    Refresh();
}

void SimulatorViewNavigatorHandler::ZoomAt(NavigationType type, int32_t x, int32_t y, int32_t amount,
                                           bool atSelection) {
    const SimulatorView& view = *window_.GetView();
    Camera& camera = GetCamera();
    auto point = view.IntersectViewPlane({x, y}, window_.GetWidth(), window_.GetHeight(), camera.GetTargetPoint());
    if (type == NavigationType::LookAround || !configuration_.ZoomToCursor.GetValue() || !point) {
        return Zoom(type, amount, atSelection);
    }
    camera.ZoomTowards(GetPixelSize() * float(amount), *point - camera.GetTargetPoint());
    Refresh();
}

void SimulatorViewNavigatorHandler::Zoom(NavigationType type, int32_t amount, bool) {
    Camera& camera = GetCamera();
    float step = -GetPixelSize() * float(amount);
    switch (type) {
    case NavigationType::FreeFlight:
        camera.MoveForward(step);
        break;
    case NavigationType::Orbit:
        camera.Dolly(step);
        break;
    case NavigationType::LookAround:
        camera.VerticalFieldOfView.Set(
            std::clamp(camera.VerticalFieldOfView - GetTangent(camera) * 0.1f * float(amount), 0.1f, 120.0f), false);
        break;
    }
    Refresh();
}

void SimulatorViewNavigatorHandler::SelectInRectangle(int32_t x0, int32_t y0, int32_t x1, int32_t y1, PickMode mode,
                                                      Support::DominantAxis axis) {
    window_.Select({x0, y0}, {x1, y1}, mode, axis);
}

bool SimulatorViewNavigatorHandler::CanMoveSelection() const {
    return SimulatorViewCommands::GetMask(window_.GetProject(), *window_.GetView())
        .IsEnabled(Model::Operations::SelectionCommand::Transform);
}

bool SimulatorViewNavigatorHandler::BeginMove(int32_t x, int32_t y) {
    auto plane = window_.GetSelectionHandles().HitTest({x, y});
    if (!plane || !CanMoveSelection()) return false;
    movePlane_ = *plane;
    hasMoved_ = false;
    return true;
}

/// The whole drag is one step for undo.
void SimulatorViewNavigatorHandler::MoveOnPlane(Vector2i from, Vector2i to) {
    const SimulatorView& view = *window_.GetView();
    auto start = SelectionHandles::Intersect(view, window_.GetClientSize(), from, movePlane_);
    auto end = SelectionHandles::Intersect(view, window_.GetClientSize(), to, movePlane_);
    if (!start || !end) return;
    Project& project = window_.GetProject();
    project.BeginWrite(hasMoved_ ? Document::BeginMode::ContinueGroup : Document::BeginMode::NewGroup);
    TransformOperation::Run(project, Placement::Scene, Matrix4f::Translation(*end - *start));
    project.EndWrite(Document::EndMode::KeepGroupOpen);
    hasMoved_ = true;
    Refresh();
}

void SimulatorViewNavigatorHandler::EndMove() {
    if (!hasMoved_) return;
    Project& project = window_.GetProject();
    project.BeginWrite(Document::BeginMode::ContinueGroup);
    project.EndWrite(Document::EndMode::Commit);
}

void SimulatorViewNavigatorHandler::Refresh() {
    window_.RequestFrame();
}

} // namespace UI::Windows
