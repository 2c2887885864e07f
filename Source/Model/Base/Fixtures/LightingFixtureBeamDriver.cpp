/*
 * Turns a fixture's mechanical state into the real-time parameters of its beams: cell colours,
 * zoom, photometry, wheels, blades and transformation. Update first filters the cell colours for
 * the whole fixture, then visits each beam that has a light source and fills its parameters within
 * one ChangeState. The first beam alone also gets the optics and wheels. The order within a beam
 * matters, because the optics read the zoom and photometry that UpdateBeam has just brought up to
 * date. Between updates the class keeps the flag colours, the primary cells and a mark that
 * photometry must be computed again.
 */
#include "Model/Base/Fixtures/LightingFixtureBeamDriver.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"

#include <algorithm>
#include <cmath>

namespace Model::Base {

using Core::Types::AcesCgColor;
using Core::Types::Degree;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Parameters = LightBeamRealTimeParameters;

namespace {

FrameDescription GetFrame(const LightingFixtureWheel& wheel, uint32_t position) {
    const FrameList* frames = wheel.FrameList.Get();
    if (!frames || frames->Frames.IsEmpty()) return {};
    // Positions wrap round the wheel: with 3 frames, position 3 shows frame 0 again, so asking for
    // position + 1 needs no check.
    return frames->Frames[position % frames->Frames.GetCount()]->GetDescription();
}

/// Turns about a point, about X first and then about another axis.
Matrix4f TurnAbout(const Vector3f& centre, float tilt, const Matrix4f& pan) {
    // Matrices apply from left to right here. The tilt comes in degrees and is converted on this
    // line, while the pan matrix must already be built from radians.
    return Matrix4f::Translation(-centre) * Matrix4f::RotationX(tilt * Degree) * pan * Matrix4f::Translation(centre);
}

/// Two beams that look alike zoom together.
bool AreAlike(const LightBeam& a, const LightBeam& b) {
    return a.ApertureType == b.ApertureType && a.Configurations.size() == b.Configurations.size() &&
           a.TotalArea == b.TotalArea && a.EmissionKind == b.EmissionKind;
}

} // namespace

void LightingFixtureBeamDriver::Configure(std::vector<bool> primaryCells) {
    primaryCells_ = std::move(primaryCells);
    // The colours are copied, so a changed flag colour takes effect only after the next Configure.
    // Their order is the one in which FilterColor receives them.
    const FilterColor* flags[] = {&fixture_.CyanFlagColor, &fixture_.MagentaFlagColor, &fixture_.YellowFlagColor,
                                  &fixture_.WarmFlagColor, &fixture_.ColdFlagColor};
    for (int k = 0; k < 5; ++k) {
        const Vector3f color = flags[k]->GetTransmission();
        flagColors_[k] = {color.x, color.y, color.z};
    }
}

void LightingFixtureBeamDriver::Update(const State& state) {
    FilterCells(state);
    const Matrix4f placement = fixture_.Transformation.Get() * fixture_.MotionTransformation.Get();
    const auto& beams = fixture_.Beams;
    // Beams and light sources are paired by index, as RebuildBeams creates them. The smaller count
    // guards the time when the two lists differ in length.
    for (size_t i = 0; i < std::min<size_t>(beams.size(), fixture_.LightSources.GetCount()); ++i) {
        const LightingFixtureLightSource& source = *fixture_.LightSources[i];
        beams[i]->ChangeState([&](LightBeam::State& beam) {
            UpdateBeam(*beams[i], source, state, beam.Parameters);
            if (i == 0) UpdateOptics(state, beam);
            TurnBeam(source, state, placement, beam);
        });
    }
    // Cleared only after the loop, so that every beam of this update still sees the mark.
    photometryChanged_ = false;
}

void LightingFixtureBeamDriver::FilterCells(const State& state) {
    // Only the first light source shines through the flags.
    const size_t count =
        std::min({state.cells.size(), size_t(std::max(fixture_.CellCount, 0)), size_t(Parameters::CellCount)});
    cellColors_.resize(count);
    // The flags filter all primary cells alike, so their common colour is computed once and
    // multiplied into each of them below.
    const AcesCgColor filtered = state.FilterColor(true, flagColors_);
    for (size_t i = 0; i < count; ++i) {
        const AcesCgColor& color = state.cells[i].color;
        // A cell beyond the configured list counts as not primary and keeps its own colour.
        const bool isPrimary = i < primaryCells_.size() && primaryCells_[i];
        cellColors_[i] =
            isPrimary ? Vector3f{color.red * filtered.red, color.green * filtered.green, color.blue * filtered.blue}
                      : Vector3f{color.red, color.green, color.blue};
        // Damaged definitions can name colours that don't exist.
        if (!cellColors_[i].IsFinite()) cellColors_[i] = {};
    }
}

void LightingFixtureBeamDriver::UpdateBeam(const LightBeam& beam, const LightingFixtureLightSource& source,
                                           const State& state, Parameters& parameters) const {
    for (const LightBeam::ApertureConfiguration& aperture : beam.Configurations) {
        // Cells are numbered from 1 in the definition, and 0 is taken as 1 too, so both 0 and 1
        // lead to index 0.
        const size_t cell = std::max<uint16_t>(aperture.Cell, 1) - 1u;
        if (cell >= cellColors_.size()) continue;
        parameters.CellColors[cell] = cellColors_[cell];
        parameters.UsedCellCount = std::max(parameters.UsedCellCount, uint32_t(cell + 1));
    }
    parameters.IntensityScale = fixture_.IntensityScale;

    const float zoom = fixture_.InvertZoom ? 1 - state.zoom : state.zoom;
    // A beam unlike the first keeps the zoom it had. The local value still decides about the
    // effect below.
    if (AreAlike(beam, *fixture_.Beams[0])) parameters.Zoom = zoom;

    // The axis index also counts from 1; 0 means that the beam hangs on no turning part.
    const bool turnsAlone = beam.HostAxisIndex > 0 && uint32_t(beam.HostAxisIndex) <= state.axes.size();
    if (!photometryChanged_ && !turnsAlone) return;
    const LightingFixtureOptics* optics = source.GetActiveOptics();
    if (!optics) return;
    if (photometryChanged_)
        optics->ComputePhotometry(source.ApertureType, parameters.MinZoomPhotometry, parameters.MaxZoomPhotometry);
    if (!turnsAlone) return;

    // Zoomed in all the way, the turning front splits the beam.
    const State::Axis& axis = state.axes[beam.HostAxisIndex - 1];
    // Pan runs from -1 to 1 over the whole range, and only the fraction of a revolution counts.
    // Pan 0.5 on a range of 540 gives 0.75 * 540 / 360 = 1.125 revolutions, so turn is 0.125.
    const float turn = std::fmod((axis.pan + 1) * 0.5f * beam.HostAxisRange / 360, 1.0f);
    // Reset before the check below, or a beam that zooms out or comes to rest at a whole
    // revolution would stay split.
    parameters.EffectScale = 1;
    parameters.EffectPhaseCount = 0;
    if (zoom != 1 || !((turn > 0 && turn < 1) || axis.continuous)) return;
    parameters.EffectScale = optics->EffectScale;
    parameters.EffectPhaseCount = uint32_t(std::min<size_t>(beam.Configurations.size(), Parameters::EffectPhaseLimit));
    for (uint32_t i = 0; i < parameters.EffectPhaseCount; ++i) {
        // Spreads the phases by each aperture's x. With turn 0.125, x = 0.05 gives 6.25, phase
        // 0.25 and a result of 0.5; x = 0.03 gives 3.75, phase 0.75 and a result of -0.5.
        const float phase = std::fmod(beam.Configurations[i].Center.x * 1000 * turn, 1.0f);
        parameters.EffectPhases[i] = phase <= 0.5f ? 2 * phase : 2 * phase - 2;
    }
}

void LightingFixtureBeamDriver::UpdateWheels(const LightingFixture* carrier, uint32_t first,
                                             Parameters& parameters) const {
    // Without valid mechanics the applied state can't tell what the parameters hold, so every slot
    // is then written anew.
    const bool isValid = fixture_.MechanicsValid && (!carrier || carrier->MechanicsValid);
    const size_t count =
        carrier ? std::min<size_t>(carrier->MechanicalState.wheels.size(), carrier->Wheels.GetCount()) : 0;
    // The fixture's own wheels fill the slots from 0 and those of the front mount the slots from
    // FrontMountWheel, with the same number of slots for each.
    for (uint32_t i = 0; i < Parameters::FrontMountWheel; ++i) {
        const uint32_t to = first + i;
        if (i >= count) {
            // While the mechanics stay valid, slots past the last wheel were emptied before and
            // need no work.
            if (isValid) return;
            parameters.WheelFrames[to] = parameters.NextWheelFrames[to] = {};
            parameters.WheelFractions[to] = 0;
            continue;
        }
        const State::Wheel& wheel = carrier->MechanicalState.wheels[i];
        const std::vector<State::Wheel>& before = carrier->AppliedMechanicalState.wheels;
        const auto position = uint32_t(std::max(wheel.position, 0.0f));
        // Descriptions are fetched again only when the whole part of the position changes. Turning
        // from 2.25 to 2.75 keeps frames 2 and 3 and moves only the fraction.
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

void LightingFixtureBeamDriver::UpdateOptics(const State& state, LightBeam::State& beam) const {
    Parameters& parameters = beam.Parameters;
    parameters.Iris = state.iris;
    parameters.FilamentAngle = state.filament;
    parameters.Focus = fixture_.SimulateFocus ? state.focus : 1;
    parameters.Frost = state.frost;
    parameters.Segment = {state.segmentX, state.segmentY};
    parameters.Scale = {state.scaleX, state.scaleY};
    parameters.Keystone = {state.keystoneX, state.keystoneY};
    parameters.LensShift = {state.shiftX, state.shiftY};
    parameters.AccessoryValue = state.bladesRotation;

    // Wheels are read from the carrier's own MechanicalState, not from the state passed to Update,
    // because the front mount is a fixture with a state of its own.
    UpdateWheels(&fixture_, 0, parameters);
    UpdateWheels(fixture_.FrontMount.Get(), Parameters::FrontMountWheel, parameters);

    if (fixture_.ExternalAccessory == LightingFixture::BarnDoors && fixture_.Beams.size() == 1) {
        // A leaf cuts the light only once it reaches the beam's edge.
        auto getAngle = [&](const BeamPhotometry& end) { return beam.UsePhotometry ? end.OuterAngle : end.EdgeAngle; };
        const float narrow = getAngle(parameters.MinZoomPhotometry), wide = getAngle(parameters.MaxZoomPhotometry);
        // Half the beam angle at this zoom, as a share of 90 degrees; zoom 0 gives the wide end
        // and zoom 1 the narrow one.
        const float half = (wide - (wide - narrow) * parameters.Zoom) * 0.5f / 90;
        for (int k = 0; k < 4; ++k) {
            // With a beam of 60 degrees half is 1/3: insertions up to 2/3 cut nothing, and 0.8
            // leaves 0.2 * 3 = 0.6 open, an insertion of 0.4. A beam without an angle counts as
            // open, which avoids dividing by zero.
            const float open = half > 0 ? std::clamp((1 - state.blades[k].insertion) / half, 0.0f, 1.0f) : 1;
            parameters.BladeInsertions[k] = 1 - open;
            parameters.BladeAngles[k] = state.blades[k].angle;
        }
    } else {
        for (int k = 0; k < 4; ++k) {
            parameters.BladeInsertions[k] = fixture_.FramingShutters != 0 ? state.blades[k].insertion : 0;
            parameters.BladeAngles[k] = state.blades[k].angle;
        }
    }
}

void LightingFixtureBeamDriver::TurnBeam(const LightingFixtureLightSource& source, const State& state,
                                         const Matrix4f& placement, LightBeam::State& beam) const {
    if (source.HostPartIndex < 0 || uint32_t(source.HostPartIndex) >= fixture_.Parts.GetCount()) return;
    // From the part's space through its pose to the placement of the fixture, so the poses must be
    // up to date.
    Matrix4f matrix = fixture_.Parts[source.HostPartIndex]->PoseTransformation.Get() * placement;
    using Types = LightingFixture::Types;
    const LightingFixture* mount = fixture_.FrontMount.Get();
    const LightingFixture* turning = nullptr; // whose mirror or head turns the beam itself
    if (fixture_.Type == Types::Mirror) turning = &fixture_;
    if (fixture_.Type == Types::Conventional && mount && (mount->PanRange != 0 || mount->TiltRange != 0))
        turning = mount;
    if (turning && !state.axes.empty()) {
        // The angles use the limits, trims and inversions of whichever fixture does the turning,
        // but the axis position of this one.
        const float pan = turning->PanAngle(state.axes[0].pan, turning->PanRange) * Degree;
        const float tilt = turning->TiltAngle(state.axes[0].tilt, turning->TiltRange);
        // The turn comes before the part's pose, so it happens in the part's space, where the
        // beam's position is given.
        matrix = TurnAbout(beam.Position, tilt,
                           fixture_.Type == Types::Mirror ? Matrix4f::RotationZ(pan) : Matrix4f::RotationY(pan)) *
                 matrix;
    }
    beam.Parameters.Transformation = matrix;
}

} // namespace Model::Base
