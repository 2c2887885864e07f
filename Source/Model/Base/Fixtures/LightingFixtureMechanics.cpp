#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"

#include <algorithm>
#include <cmath>

// From what the mechanics make of the levels to the beams that the renderer draws.

namespace Model::Base {

using Core::Types::AcesCgColor;
using Core::Types::Degree;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Parameters = LightBeamRealTimeParameters;
using State = RealTime::MechanicalState;

namespace {

FrameDescription GetFrame(const LightingFixtureWheel& wheel, uint32_t position) {
    const FrameList* frames = wheel.FrameList.Get();
    if (!frames || frames->Frames.IsEmpty()) return {};
    return frames->Frames[position % frames->Frames.GetCount()]->GetDescription();
}

/// Turns about a point, about X first and then about another axis.
Matrix4f TurnAbout(const Vector3f& centre, float tilt, const Matrix4f& pan) {
    return Matrix4f::Translation(-centre) * Matrix4f::RotationX(tilt * Degree) * pan * Matrix4f::Translation(centre);
}

/// Two beams that look alike zoom together.
bool AreAlike(const LightBeam& a, const LightBeam& b) {
    return a.ApertureType == b.ApertureType && a.Configurations.size() == b.Configurations.size() &&
           a.TotalArea == b.TotalArea && a.EmissionKind == b.EmissionKind;
}

} // namespace

void LightingFixture::MechanicalChanged(RealTime::Mechanical& mechanical) {
    if (IsAccessory()) {
        LightingFixture* host = HostFixture.Get();
        if (host && !host->IsAccessory()) host->MechanicalChanged(mechanical);
        return;
    }
    State& state = MechanicalState;
    GetMechanical().GetState(InvertColorMix, state);
    MergedMechanicsCount = 1;
    for (LightingFixture* accessory : {FrontMount.Get(), Yoke.Get()}) {
        if (!accessory) continue;
        const bool inverted = accessory == FrontMount.Get() && accessory->InvertColorMix;
        accessory->GetMechanical().GetState(inverted, accessory->MechanicalState);
        state.Merge(accessory->MechanicalState);
        ++MergedMechanicsCount;
    }

    if (!MechanicsValid || state.axes != AppliedMechanicalState.axes) PlaceAll(state);
    FilterCells(state);
    const Matrix4f placement = Transformation.Get() * MotionTransformation.Get();
    for (size_t i = 0; i < std::min<size_t>(Beams.size(), LightSources.GetCount()); ++i) {
        Beams[i]->ChangeState([&](LightBeam::State& beam) {
            UpdateBeam(*Beams[i], *LightSources[i], state, beam.Parameters);
            if (i == 0) UpdateOptics(state, beam);
            TurnBeam(*LightSources[i], state, placement, beam);
        });
    }
    PhotometryDirty = false;

    // The next update writes over what it swaps back.
    std::swap(AppliedMechanicalState, MechanicalState);
    MechanicsValid = true;
    for (LightingFixture* accessory : {FrontMount.Get(), Yoke.Get()}) {
        if (!accessory) continue;
        std::swap(accessory->AppliedMechanicalState, accessory->MechanicalState);
        accessory->MechanicsValid = true;
    }
}

bool LightingFixture::IsLitWithoutAddress() const {
    if (Controllers.IsEmpty() || Controllers.AnyOf([](auto* controller) { return controller->IsLive(); })) return false;
    const std::vector<State::Cell>& cells = AppliedMechanicalState.cells;
    for (size_t i = 0; i < cells.size(); ++i) {
        const AcesCgColor& color = cells[i].color;
        // Pictures shine by themselves.
        if (std::ranges::find(alwaysLitCells_, i + 1) == alwaysLitCells_.end() &&
            color.red + color.green + color.blue > 0)
            return true;
    }
    return false;
}

void LightingFixture::FilterCells(const State& state) {
    // Only the first light source shines through the flags.
    const size_t count = std::min({state.cells.size(), size_t(std::max(CellCount, 0)), size_t(Parameters::CellCount)});
    cellColors_.resize(count);
    const AcesCgColor filtered = state.FilterColor(true, flagColors_, InvertColorMix);
    for (size_t i = 0; i < count; ++i) {
        const AcesCgColor& color = state.cells[i].color;
        const bool isPrimary = i < primaryCells_.size() && primaryCells_[i];
        cellColors_[i] =
            isPrimary ? Vector3f{color.red * filtered.red, color.green * filtered.green, color.blue * filtered.blue}
                      : Vector3f{color.red, color.green, color.blue};
        // Damaged definitions can name colours that don't exist.
        if (!cellColors_[i].IsFinite()) cellColors_[i] = {};
    }
}

void LightingFixture::UpdateBeam(const LightBeam& beam, const LightingFixtureLightSource& source, const State& state,
                                 Parameters& parameters) {
    for (const LightBeam::ApertureConfiguration& aperture : beam.Configurations) {
        const size_t cell = std::max<uint16_t>(aperture.Cell, 1) - 1u;
        if (cell >= cellColors_.size()) continue;
        parameters.CellColors[cell] = cellColors_[cell];
        parameters.UsedCellCount = std::max(parameters.UsedCellCount, uint32_t(cell + 1));
    }
    parameters.IntensityScale = IntensityScale;

    const float zoom = InvertZoom ? 1 - state.zoom : state.zoom;
    if (AreAlike(beam, *Beams[0])) parameters.Zoom = zoom;

    const bool turnsAlone = beam.HostAxisIndex > 0 && uint32_t(beam.HostAxisIndex) <= state.axes.size();
    if (!PhotometryDirty && !turnsAlone) return;
    const LightingFixtureOptics* optics = source.GetActiveOptics();
    if (!optics) return;
    if (PhotometryDirty)
        optics->ComputePhotometry(source.ApertureType, parameters.MinZoomPhotometry, parameters.MaxZoomPhotometry);
    if (!turnsAlone) return;

    // Zoomed in all the way, the turning front splits the beam.
    const State::Axis& axis = state.axes[beam.HostAxisIndex - 1];
    const float turn = std::fmod((axis.pan + 1) * 0.5f * beam.HostAxisRange / 360, 1.0f);
    parameters.EffectScale = 1;
    parameters.EffectPhaseCount = 0;
    if (zoom != 1 || !((turn > 0 && turn < 1) || axis.continuous)) return;
    parameters.EffectScale = optics->EffectScale;
    parameters.EffectPhaseCount = uint32_t(std::min<size_t>(beam.Configurations.size(), Parameters::EffectPhaseLimit));
    for (uint32_t i = 0; i < parameters.EffectPhaseCount; ++i) {
        const float phase = std::fmod(beam.Configurations[i].Center.x * 1000 * turn, 1.0f);
        parameters.EffectPhases[i] = phase <= 0.5f ? 2 * phase : 2 * phase - 2;
    }
}

void LightingFixture::UpdateWheels(const LightingFixture* carrier, uint32_t first, Parameters& parameters) const {
    const bool isValid = MechanicsValid && (!carrier || carrier->MechanicsValid);
    const size_t count =
        carrier ? std::min<size_t>(carrier->MechanicalState.wheels.size(), carrier->Wheels.GetCount()) : 0;
    for (uint32_t i = 0; i < Parameters::FrontMountWheel; ++i) {
        const uint32_t to = first + i;
        if (i >= count) {
            if (isValid) return;
            parameters.WheelFrames[to] = parameters.NextWheelFrames[to] = {};
            parameters.WheelFractions[to] = 0;
            continue;
        }
        const State::Wheel& wheel = carrier->MechanicalState.wheels[i];
        const std::vector<State::Wheel>& before = carrier->AppliedMechanicalState.wheels;
        const auto position = uint32_t(std::max(wheel.position, 0.0f));
        if (!isValid || i >= before.size() || position != uint32_t(std::max(before[i].position, 0.0f))) {
            parameters.WheelFrames[to] = GetFrame(*carrier->Wheels[i], position);
            parameters.NextWheelFrames[to] = GetFrame(*carrier->Wheels[i], position + 1);
        }
        parameters.WheelFractions[to] = std::max(wheel.position, 0.0f) - float(position);
        parameters.WheelRotations[to] = wheel.rotation;
        parameters.WheelScrolls[to] = wheel.spin;
        parameters.WheelAngles[to] = wheel.slotAngle;
    }
}

void LightingFixture::UpdateOptics(const State& state, LightBeam::State& beam) {
    Parameters& parameters = beam.Parameters;
    parameters.Iris = InvertIris ? 1 - state.iris : state.iris;
    parameters.FilamentAngle = state.filament;
    parameters.Focus = SimulateFocus ? state.focus : 1;
    parameters.Frost = state.frost;
    parameters.Segment = {state.segmentX, state.segmentY};
    parameters.Scale = {state.scaleX, state.scaleY};
    parameters.Keystone = {state.keystoneX, state.keystoneY};
    parameters.LensShift = {state.shiftX, state.shiftY};
    parameters.AccessoryValue = state.bladesRotation;

    UpdateWheels(this, 0, parameters);
    UpdateWheels(FrontMount.Get(), Parameters::FrontMountWheel, parameters);

    if (ExternalAccessory == BarnDoors && Beams.size() == 1) {
        // A leaf cuts the light only once it reaches the beam's edge.
        auto getAngle = [&](const BeamPhotometry& end) { return beam.UsePhotometry ? end.OuterAngle : end.EdgeAngle; };
        const float narrow = getAngle(parameters.MinZoomPhotometry), wide = getAngle(parameters.MaxZoomPhotometry);
        const float half = (wide - (wide - narrow) * state.zoom) * 0.5f / 90;
        for (int k = 0; k < 4; ++k) {
            const float open = half > 0 ? std::clamp((1 - state.blades[k].insertion) / half, 0.0f, 1.0f) : 1;
            parameters.BladeInsertions[k] = 1 - open;
            parameters.BladeAngles[k] = state.blades[k].angle;
        }
    } else {
        for (int k = 0; k < 4; ++k) {
            parameters.BladeInsertions[k] = state.blades[k].insertion;
            parameters.BladeAngles[k] = state.blades[k].angle;
        }
    }
}

void LightingFixture::TurnBeam(const LightingFixtureLightSource& source, const State& state, const Matrix4f& placement,
                               LightBeam::State& beam) {
    if (source.HostPartIndex < 0 || uint32_t(source.HostPartIndex) >= Parts.GetCount()) return;
    Matrix4f matrix = Parts[source.HostPartIndex]->PoseTransformation.Get() * placement;
    const LightingFixture* mount = FrontMount.Get();
    const LightingFixture* turning = nullptr; // whose mirror or head turns the beam itself
    if (Type == Types::Mirror) turning = this;
    if (Type == Types::Conventional && mount && (mount->PanRange != 0 || mount->TiltRange != 0)) turning = mount;
    if (turning && !state.axes.empty()) {
        const float pan = turning->PanAngle(state.axes[0].pan, turning->PanRange) * Degree;
        const float tilt = turning->TiltAngle(state.axes[0].tilt, turning->TiltRange);
        matrix = TurnAbout(beam.Position, tilt,
                           Type == Types::Mirror ? Matrix4f::RotationZ(pan) : Matrix4f::RotationY(pan)) *
                 matrix;
    }
    beam.Parameters.Transformation = matrix;
}

void LightingFixture::PlaceAll(const RealTime::MechanicalState& state) {
    LightingFixture* yoke = Yoke.Get();
    if (yoke) {
        yoke->PlaceParts(&state);
        const bool hasArm =
            yoke->Type == Types::Yoke && yoke->Parts.GetCount() == 2 && yoke->Parts[1]->HostPartIndex == 0;
        if (hasArm && !state.axes.empty()) {
            const float tilt = yoke->TiltAngle(state.axes[0].tilt, yoke->TiltRange);
            const Matrix4f placed = Matrix4f::RotationX(tilt * Degree) * yoke->Parts[1]->PoseTransformation.Get();
            for (LightingFixturePart* part : Parts)
                if (part->HostPartIndex < 0) part->HostTransformation.Load(placed);
        }
    }
    PlaceParts(&state);
    if (Type == Types::Conventional && Parts.GetCount() == 1) PoseTransformation.Load(Parts[0]->PoseTransformation);

    if (LightingFixture* mount = FrontMount.Get()) {
        if (const LightingFixturePart* carrier = FindFrontMountCarrier()) {
            for (LightingFixturePart* part : mount->Parts) part->HostTransformation.Load(carrier->PoseTransformation);
            mount->PlaceParts();
        }
    }
    if (IsAttached() && AffectsLight && !IsHidden()) NotifyPropertyChanged(LightingChanged, {});
}

const LightingFixturePart* LightingFixture::FindFrontMountCarrier() const {
    const LightingFixtureLightSource* lit = nullptr;
    for (const LightingFixtureLightSource* source : LightSources) {
        if (source->Kind == LightingFixtureLightSource::Kinds::None) continue;
        if (lit) return nullptr;
        lit = source;
    }
    const bool carries =
        AcceptsFrontMount && lit && lit->HostPartIndex >= 0 && uint32_t(lit->HostPartIndex) < Parts.GetCount();
    return carries ? Parts[lit->HostPartIndex] : nullptr;
}

} // namespace Model::Base
