/*
 * Moves a patched camera by the levels of its DMX channels. ReadLevels decodes them by patch mode
 * into values from 0 to 1 and hands those that changed to the mechanical simulation, which reports
 * back through MechanicalChanged; only there are the camera's properties written. In the direct
 * modes the first six values are position and angles, while in the recall modes the first one is
 * the progress of a timed move between two poses. Layer set and scene are only noted when levels
 * arrive and are switched in ApplyLiveData.
 */
#include "Model/Base/Views/CameraControl.h"

#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Scene.h"
#include "Model/Base/Project/Snapshot.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Base/Views/CameraPosition.h"
#include "Model/Base/Views/SimulatorView.h"

#include <cmath>
#include <limits>

namespace Model::Base {

using Core::Types::Degree;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Modes = Camera::PatchModes;

CameraControl::CameraControl(Camera& camera)
    : camera_(camera)
    , mechanical_(this, camera.GetProject()) {
    // One auxiliary for each of the Values; MechanicalChanged ignores a state of another size.
    RealTime::MechanicalParameters parameters;
    parameters.auxiliaries = ValueCount;
    mechanical_.Configure(parameters);
    // NaN equals nothing, so SetValue passes on the first value of each channel, even 0.
    sent_.fill(std::numeric_limits<float>::quiet_NaN());
    camera_.GetProject()->AddLiveDataReceiver(this);
    mechanical_.Activate();
}

CameraControl::~CameraControl() {
    mechanical_.Deactivate();
    camera_.GetProject()->RemoveLiveDataReceiver(this);
}

// Relies on Standard and Extended being the last of the PatchModes.
bool CameraControl::IsRecalling() const {
    return camera_.PatchMode >= Modes::Standard;
}

// --- levels ---

void CameraControl::SetValue(Values index, float value) {
    if (sent_[index] == value) return;
    sent_[index] = value;
    // Apply gets the index plus one: X goes out as component 1, Exposure as 9.
    const auto component = uint16_t(index + 1);
    mechanical_.Apply({.type = RealTime::MechanicalCommand::Type::Auxiliary, .first = component, .last = component},
                      value);
}

// High byte first: levels 128 and 0 give 32768 / 65535, just over a half, and 255 twice gives 1.
static float GetWide(const uint8_t* levels) {
    return float(levels[0] * 256 + levels[1]) / 65535;
}

void CameraControl::ReadLevels() {
    uint8_t levels[20];
    if (!camera_.Patch.CopyLevels(levels)) return;
    const Modes mode = camera_.PatchMode;
    if (IsRecalling()) {
        ReadRecall(levels);
        if (mode == Modes::Extended) Select(levels[12], levels[13]);
        return;
    }
    // Position and angles take two channels each in all legacy modes, levels 0 to 11.
    for (uint16_t i = X; i <= Pitch; ++i) SetValue(Values(i), GetWide(levels + 2 * i));
    // Levels of one channel select in steps of four, so that none selects nothing.
    if (mode <= Modes::Legacy8BitExtended) {
        // The 8-bit modes don't drive the field of view; MechanicalChanged passes over this value
        // in them.
        SetValue(FieldOfView, 0);
        SetValue(Ambient, float(levels[13]) / 255);
        SetValue(Exposure, float(levels[14]) / 255);
        // Levels 0 to 3 give 1 and level 255 gives 64, so Select gets no 0 from here.
        if (mode == Modes::Legacy8BitExtended) Select(uint8_t(levels[16] / 4 + 1), uint8_t(levels[17] / 4 + 1));
    } else {
        for (uint16_t i = FieldOfView; i <= Exposure; ++i) SetValue(Values(i), GetWide(levels + 2 * i));
        if (mode == Modes::Legacy16BitExtended) Select(uint8_t(levels[18] / 4 + 1), uint8_t(levels[19] / 4 + 1));
    }
}

void CameraControl::ReadRecall(const uint8_t* levels) {
    const int32_t catalog = levels[0], position = levels[1];
    // A number chooses when it changes to something other than 0. Going from position 5 to 0
    // starts nothing, but going back to 5 recalls it again.
    const bool isChosen = (catalog != catalog_ && catalog) || (position != position_ && position);
    const CameraPosition* target =
        isChosen ? CameraPositionCatalog::FindPosition(*camera_.GetProject(), catalog, position) : nullptr;
    if (target) {
        // 0 keeps what the camera has.
        const float fieldOfView =
            target->VerticalFieldOfView > 0 ? target->VerticalFieldOfView : camera_.VerticalFieldOfView;
        // Hundredths of a second: levels 1 and 244 make 500, which is 5 s.
        const float seconds = float(levels[2] * 256 + levels[3]) / 100;
        StartRecall({{target->Transformation, target->FocalDistance}, fieldOfView}, seconds, GetWide(levels + 4),
                    GetWide(levels + 6));
    }
    // Kept even when no position was found, so the same numbers aren't looked up again with each
    // change of another channel.
    catalog_ = catalog;
    position_ = position;
    SetValue(Ambient, GetWide(levels + 8));
    SetValue(Exposure, GetWide(levels + 10));
    // The console keeps the camera where it sent it.
    isRecallNew_ = true;
    // Has ApplyLiveData put the camera back in place even if the progress stands still and the
    // simulation reports nothing.
    camera_.GetProject()->SetLiveDataPending();
}

void CameraControl::StartRecall(const Pose& target, float seconds, float dampening, float curvature) {
    // Starts from where the camera is now, so a recall during a move goes on from the place
    // reached so far.
    from_ = {camera_.GetViewPlacement(), camera_.VerticalFieldOfView};
    to_ = target;
    curvature_ = curvature;
    hasRecall_ = true;
    RealTime::MechanicalComponent progress;
    progress.target = 1;
    if (seconds > 0) {
        // Half of the dampened part speeds up, the other half slows down.
        const float ramp = seconds * dampening / 2;
        // The speed at which ramp, steady part and ramp cover exactly 1. With 4 s and a dampening
        // of 0.5 the ramp is 1 s and the speed 1/3: 1/6 + 2/3 + 1/6. As dampening is at most 1,
        // the divisor stays at least half of the time.
        progress.maximumSpeed = 1 / (seconds - ramp);
        progress.acceleration = ramp > 0 ? progress.maximumSpeed / ramp : 0;
    }
    mechanical_.SetAuxiliary(Progress, progress);
}

void CameraControl::Select(uint8_t layerSet, uint8_t scene) {
    // The flags add up until a frame takes them, so levels that arrive again unchanged before it
    // don't cancel a choice.
    isLayerSetNew_ |= layerSet != layerSet_ && layerSet;
    isSceneNew_ |= scene != scene_ && scene;
    layerSet_ = layerSet;
    scene_ = scene;
    if (isLayerSetNew_ || isSceneNew_) camera_.GetProject()->SetLiveDataPending();
}

// --- frames ---

void CameraControl::ApplyLiveData() {
    if (isRecallNew_) MechanicalChanged(mechanical_);
    Project& project = *camera_.GetProject();
    // Only a view's camera has a SimulatorView as its parent, which the cast below relies on. The
    // choice is used up either way, and a slot that no filter set has leaves the view as it is.
    if (std::exchange(isLayerSetNew_, false) && camera_.IsViewCamera()) {
        auto at = std::ranges::find_if(project.FilterSets,
                                       [this](auto* set) { return set->DMXControlSlot == int32_t(layerSet_); });
        if (at != project.FilterSets.end()) {
            static_cast<SimulatorView*>(camera_.GetParent())->LayerSet.Set(*at, false);
        }
    }
    if (!isSceneNew_) return;
    // What is dragged goes on in its scene until the user lets go, or undo would take its place from there to this one.
    if (project.GetUndo().IsGuest()) return project.SetLiveDataPending();
    isSceneNew_ = false;
    Scene::SwitchTo(project, scene_);
}

// Called by the simulation and, for a new recall, by ApplyLiveData. Writes only what differs from
// the values applied last, so what a user changes by hand stays until the console moves that
// channel. None of it makes an undo step.
void CameraControl::MechanicalChanged(RealTime::Mechanical& mechanical) {
    if (!camera_.Patch.Universe) return;
    RealTime::MechanicalState state;
    mechanical.GetState(false, state);
    const std::vector<float>& values = state.auxiliaries;
    if (values.size() != ValueCount) return;
    auto isNew = [&](Values index) { return applied_.empty() || values[index] != applied_[index]; };
    Document::WriteTransactionLock lock(camera_.GetDocument());
    if (IsRecalling()) {
        // A show that moves cameras comes first. Its end lets the levels arrive anew.
        const Snapshot* played = camera_.GetProject()->PlayedSnapshot.Get();
        // New levels bring the camera back to its place in the recall even without progress,
        // unless a played snapshot uses camera records. Progress itself moves the camera in either
        // case.
        const bool isKept = isRecallNew_ && !(played && played->UseCameraRecords);
        if (hasRecall_ && (isKept || isNew(Progress))) ApplyRecall(values[Progress]);
    } else if (applied_.empty() || !std::equal(values.begin(), values.begin() + FieldOfView, applied_.begin())) {
        ApplyDirect(values);
    }
    const Modes mode = camera_.PatchMode;
    if ((mode == Modes::Legacy16BitStandard || mode == Modes::Legacy16BitExtended) && isNew(FieldOfView)) {
        camera_.VerticalFieldOfView.Set(
            std::lerp(camera_.PatchMinVerticalFoV.Get(), camera_.PatchMaxVerticalFoV.Get(), values[FieldOfView]),
            false);
    }
    if (isNew(Ambient)) camera_.AmbientLighting.Set(values[Ambient], false);
    // From 0 to 1 becomes -3 to 3, so a channel at half adjusts nothing.
    if (isNew(Exposure)) camera_.ExposureAdjustment.Set(values[Exposure] * 6 - 3, false);
    applied_ = values;
    isRecallNew_ = false;
}

// A half is the centre of each range: with 100 m and 360 degrees, 0.75 stands for 25 m or 90
// degrees. Pitch turns about Z, Tilt about X and Pan about Y.
void CameraControl::ApplyDirect(const std::vector<float>& values) {
    auto getPlace = [&](Values index) { return (values[index] - 0.5f) * camera_.PatchPositionRange; };
    auto getAngle = [&](Values index) { return (values[index] - 0.5f) * camera_.PatchAngleRange * Degree; };
    camera_.Transformation.Set(Matrix4f::RotationZ(-getAngle(Pitch)) * Matrix4f::RotationX(getAngle(Tilt)) *
                                   Matrix4f::RotationY(-getAngle(Pan)) *
                                   Matrix4f::Translation(getPlace(X), getPlace(Y), getPlace(Z)),
                               false);
}

// Blends eye and target separately, then sets the eye's distance from the target. Halfway from (0,
// 0, 20) to (20, 0, 0) around the origin, the straight way passes at 14.1 m; a curvature of 1
// keeps it at 20 m.
void CameraControl::ApplyRecall(float progress) {
    auto mix = [=](const auto& from, const auto& to) { return from * (1 - progress) + to * progress; };
    const Vector3f eyes[] = {from_.placement.GetEyePosition(), to_.placement.GetEyePosition()};
    const Vector3f targets[] = {from_.placement.GetFocusPoint(), to_.placement.GetFocusPoint()};
    const Vector3f eye = mix(eyes[0], eyes[1]), target = mix(targets[0], targets[1]);
    // A curved way keeps its distance to the target.
    const float distance =
        std::lerp((target - eye).GetLength(),
                  mix((targets[0] - eyes[0]).GetLength(), (targets[1] - eyes[1]).GetLength()), curvature_);
    ViewPlacement placement = camera_.GetViewPlacement();
    placement.focusDistance = placement.LookAt(target + (eye - target).Normalized() * distance, target);
    // Without a usable direction, as when eye and target meet on the way, the camera keeps its
    // last placement and field of view.
    if (!placement.placement.IsFinite()) return;
    camera_.SetViewPlacement(placement);
    camera_.VerticalFieldOfView.Set(mix(from_.fieldOfView, to_.fieldOfView), false);
}

} // namespace Model::Base
