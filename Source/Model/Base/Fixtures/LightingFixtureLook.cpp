/*
 * Carries the look of one lamp over to another and lets a lamp restore its own controls later.
 * TakeLook lets the base class go first, then corrects what doesn't mean the same on this lamp:
 * wheel slots, beam angle, the controls in TakeHandControls and finally the aim. KeepLook returns
 * a function that puts the saved controls back and then refreshes what follows from them.
 */
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"

#include <cmath>

// How a lamp keeps what it shows when the rig is edited.

namespace Model::Base {

namespace {

/// The one in the beam, or null.
const FrameList::Frame* GetFrame(const LightingFixture& lamp, uint32_t wheel) {
    // A wheel that this lamp doesn't have gives null, as does a slot past the last frame. A
    // missing or negative slot counts as 0, and values between two slots go to the nearer one: 2.4
    // gives frame 2 and 2.6 gives frame 3.
    const FrameList* frames = wheel < lamp.Wheels.GetCount() ? lamp.Wheels[wheel]->FrameList.Get() : nullptr;
    const float slot = lamp.GetControlValue(FixtureControl::WheelSlot, wheel).value_or(-1);
    const auto index = uint32_t(std::lround(std::max(slot, 0.0f)));
    return frames && index < frames->Frames.GetCount() ? frames->Frames[index] : nullptr;
}

bool IsOpen(const FrameList::Frame* frame) {
    // No frame at all counts as open, so callers may pass null.
    return !frame || (!frame->Filter && !frame->Gobo);
}

bool CanTurn(const LightingFixture& lamp) {
    return lamp.PanRange != 0 || lamp.TiltRange != 0;
}

} // namespace

void LightingFixture::TakeLook(const Fixture& other) {
    Fixture::TakeLook(other);
    const auto* lamp = dynamic_cast<const LightingFixture*>(&other);
    // With the same library identifier the slot numbers mean the same on both lamps, and what the
    // base class took over is enough.
    if (!lamp || library.identifier == lamp->library.identifier) return;

    // The same number stands for another picture there.
    for (uint32_t i = 0; i < Wheels.GetCount(); ++i) {
        const FrameList::Frame *wanted = GetFrame(*lamp, i), *found = GetFrame(*this, i);
        // The first test also guards the second: once found is not open it can't be null and may
        // be dereferenced. If the other lamp shows nothing here, wanted is null and the search for
        // an open slot goes on.
        if (IsOpen(found) || (wanted && wanted->Equals(*found))) continue;
        const auto& frames = Wheels[i]->FrameList->Frames;
        // Takes the first open slot. If slot 3 holds another gobo here and slot 0 is open, the
        // wheel goes to 0; with no open slot it stays where it is.
        for (uint32_t k = 0; k < frames.GetCount(); ++k) {
            if (!IsOpen(frames[k])) continue;
            SetWheelSlot(i, float(k), nullptr);
            break;
        }
    }
    if (const auto angle = lamp->GetControlValue(Control::BeamAngle, 0))
        SetControl(Control::BeamAngle, 0, *angle, true, nullptr);
    TakeHandControls(*lamp);

    if ((!CanTurn(*this) && !CanTurn(*lamp)) || lamp->Beams.empty()) return;
    LightBeam::State beam;
    uint32_t revision = 0;
    if (!lamp->Beams[0]->GetNewState(beam, revision)) return;
    constexpr float Distance = 10; // m, so that it hardly matters where the lens is
    const Matrix4f& placement = beam.Parameters.Transformation;
    // The direction is normalized first, so its length doesn't matter: with direction (0, 0, -2)
    // the target lies 10 m from the lens, not 20. The transformation is applied to the finished
    // point, not to the direction.
    FocusOn(Vector3f::TransformBy(beam.Position + beam.Direction.Normalized() * Distance, placement), nullptr, true);
}

void LightingFixture::TakeHandControls(const LightingFixture& other) {
    auto set = [&](Control control, uint32_t index, float value) { SetControl(control, index, value, true, nullptr); };
    auto take = [&](std::initializer_list<Control> controls) {
        for (Control control : controls)
            if (const auto value = other.GetControlValue(control, 0)) set(control, 0, *value);
    };
    // Nobody could take out of the beam what this lamp lacks.
    if (HasGoboSlot) take({Control::SlotFramesRotation});
    if (IsManuallyFocusable) take({Control::Focus});
    if (InternalAccessory == IrisAccessory) take({Control::Iris});
    if (!LightSources.IsEmpty() && !other.LightSources.IsEmpty()) {
        const LightingFixtureLightSource &ours = *LightSources[0], &its = *other.LightSources[0];
        // Shape and scale values are only comparable between sources of the same kind and
        // aperture. Only the first source of each lamp is compared.
        if (ours.Kind == its.Kind && ours.ApertureType == its.ApertureType) {
            take({Control::Filament, Control::SegmentX, Control::SegmentY, Control::ScaleX, Control::ScaleY,
                  Control::KeystoneX, Control::KeystoneY, Control::ShiftX, Control::ShiftY});
        }
    }

    const bool hasDoors = ExternalAccessory == BarnDoors, hasEnds = HasCommand(Command::Type::BladeEndA);
    // Doors are taken from doors only. Without doors on either lamp, this one needs framing
    // shutters to go on.
    if (hasDoors != (other.ExternalAccessory == BarnDoors) || (!hasDoors && FramingShutters == 0)) return;
    // The levels have said it already.
    if (HasCommand(Command::Type::BladeInsertion) || (hasEnds && other.HasCommand(Command::Type::BladeEndA))) return;
    State state;
    other.GetMechanical().GetState(false, state);
    for (uint32_t k = 0; k < std::size(state.blades); ++k) {
        const auto [insertion, angle] = state.blades[k];
        // Lamps that move both ends of a blade need two depths instead of depth and angle. An
        // insertion of 0.3 at 10 degrees has a slope of about 0.176 and gives 0.124 for end A and
        // 0.476 for end B.
        const float slope = std::tan(angle * Core::Types::Degree);
        set(hasEnds ? Control::BladeEndA : Control::BladeInsertion, k, hasEnds ? insertion - slope : insertion);
        set(hasEnds ? Control::BladeEndB : Control::BladeAngle, k, hasEnds ? insertion + slope : angle);
    }
    take({Control::BladesRotation});
}

std::function<void()> LightingFixture::KeepLook() {
    // Captures this, so the function must not be called after the lamp is gone. Controls go back
    // first, because the two updates at the end should see the restored values.
    return [this, keep = Fixture::KeepLook(), controls = Controls] {
        Controls = controls;
        keep();
        UpdateSlotFrames();
        UpdateAccessoryBody();
    };
}

} // namespace Model::Base
