/*
 * Turns values set by hand into mechanical commands and reads them back in the user's terms.
 * SetControl is the general entry: it deals with strobe, wheels, beam angle and slot frames
 * itself, rescales pan, tilt and pitch, and hands the rest to ExecuteControl. That applies the
 * inversion settings, builds the command and gives SetCommandValue a function that stores the
 * value in Controls. GetControlValue goes the other way, taking values from the applied state,
 * from the mechanics or from Controls, depending on the control.
 */
#include "Core/Types/ColourScience.h"
#include "Model/Base/Fixtures/DmxUniverseFeedbackBuffer.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"

#include <algorithm>
#include <cmath>

// What the user sets by hand, where no console does it.

namespace Model::Base {

using RealTime::MechanicalCommand;
using RealTime::MechanicalState;
using CommandType = MechanicalCommand::Type;
namespace Shutter = RealTime::Shutter;

namespace {

using StoredControls = LightingFixture::StoredControls;

/// Where the fixture keeps the value itself; null for controls that it forgets.
float* FindStored(StoredControls& controls, FixtureControl control, uint32_t index) {
    // One row for each control with a single value. Blades have four values each and are found by
    // index further down.
    static constexpr struct {
        FixtureControl control;
        float StoredControls::*value;
    } Fields[] = {{FixtureControl::Zoom, &StoredControls::Zoom},
                  {FixtureControl::SegmentX, &StoredControls::XSegment},
                  {FixtureControl::SegmentY, &StoredControls::YSegment},
                  {FixtureControl::ScaleX, &StoredControls::XScale},
                  {FixtureControl::ScaleY, &StoredControls::YScale},
                  {FixtureControl::KeystoneX, &StoredControls::XKeystone},
                  {FixtureControl::KeystoneY, &StoredControls::YKeystone},
                  {FixtureControl::ShiftX, &StoredControls::XShift},
                  {FixtureControl::ShiftY, &StoredControls::YShift},
                  {FixtureControl::Iris, &StoredControls::Iris},
                  {FixtureControl::Filament, &StoredControls::FilamentAngle},
                  {FixtureControl::BladesRotation, &StoredControls::FramingShuttersAngle},
                  {FixtureControl::SlotFramesRotation, &StoredControls::SlotFramesAngle},
                  {FixtureControl::Focus, &StoredControls::Focus}};
    for (const auto& field : Fields)
        if (field.control == control) return &(controls.*field.value);
    // Guards both blade arrays, which are used with indices 0 to 3. Controls from the table never
    // get here, so their index is ignored.
    if (index >= 4) return nullptr;
    if (control == FixtureControl::BladeInsertion) return &controls.FramingShutterDepths[index];
    if (control == FixtureControl::BladeAngle) return &controls.FramingShutterAngles[index];
    return nullptr;
}

// The first light source speaks for the whole fixture. Callers must expect null, for instance from
// a fixture without light sources.
const LightingFixtureOptics* GetOptics(const LightingFixture& fixture) {
    return fixture.LightSources.IsEmpty() ? nullptr : fixture.LightSources[0]->GetActiveOptics();
}

// Relies on the order of the enumeration: a control added between these two would get a layer in
// its command.
bool HasLayers(FixtureControl control) {
    return control >= FixtureControl::Intensity && control <= FixtureControl::ControlBlue;
}

} // namespace

// Zoom has its own switch, the iris counts only if the fixture has one, and the three colour
// ranges share InvertColorMix. Anything else is never inverted.
bool LightingFixture::IsInverted(Control control) const {
    if (control == Control::Zoom) return InvertZoom;
    if (control == Control::Iris) return InvertIris && HasIris();
    return InvertColorMix && ((control >= Control::Red && control <= Control(12)) ||
                              (control >= Control::ControlRed && control <= Control::ControlBlue) ||
                              (control >= Control::Cyan && control <= Control::Cold));
}

// One less than the number of cells, and never negative: 5 cells give 4, while 1 or 0 cells give
// 0. Controls outside the range also give 0.
int32_t LightingFixture::GetControlCount(Control control) const {
    return control >= Control::CellLevel && control <= Control(12) ? std::max(CellCount - 1, 0) : 0;
}

std::optional<Core::Types::Color> LightingFixture::GetControlColour(Control control) const {
    if (control < Control::Auxiliary1 || control > Control(12) || LightSources.IsEmpty()) return std::nullopt;
    // The auxiliary controls follow each other, so the distance from the first is the place in the
    // list of colours. A fixture may have fewer colours than there are controls, hence the check
    // below.
    const auto index = uint32_t(control) - uint32_t(Control::Auxiliary1);
    const auto& colors = LightSources[0]->AuxiliaryColors;
    if (index >= colors.GetCount()) return std::nullopt;
    namespace Science = Core::Types::ColourScience;
    // The list holds chromaticities without brightness, so a luminance of 1 is put in before the
    // conversion to RGB.
    const Vector3f rgb = Science::XyzToSrgbNormalized(Science::XyyToXyz({colors[index].x, colors[index].y, 1}));
    // Expects channels from 0 to 1 and rounds to the nearest step, so 0.5 becomes 128.
    auto toByte = [](float channel) { return uint8_t(std::lround(channel * 255)); };
    return Core::Types::Color(toByte(rgb.x), toByte(rgb.y), toByte(rgb.z));
}

// An empty result means that there is nothing to read, such as no cells yet or no optics. Strobe
// and beam angle come from the applied state, the kept controls from the mechanics or Controls,
// and the others from Fixture.
std::optional<float> LightingFixture::GetControlValue(Control control, uint32_t index) const {
    if (control == Control::Strobe) {
        if (AppliedMechanicalState.cells.empty()) return std::nullopt;
        return AppliedMechanicalState.cells[0].strobe;
    }
    if (control == Control::BeamAngle) {
        const LightingFixtureOptics* optics = GetOptics(*this);
        if (!optics) return std::nullopt;
        const float narrow = optics->MinField.GetMeanAngle(), wide = optics->MaxField.GetMeanAngle();
        const float zoom = AppliedMechanicalState.zoom;
        // A zoom of 1 is the narrow end unless zoom is inverted. From 15 to 35 degrees a zoom of
        // 0.25 gives 15 + 20 * 0.75 = 30, the angle that SetControl turns into 0.25.
        return narrow + (wide - narrow) * (InvertZoom ? zoom : 1 - zoom);
    }
    const bool isKept = (control >= Control::SegmentX && control <= Control::ShiftY) || control == Control::Filament ||
                        control == Control::SlotFramesRotation;
    if (isKept) {
        const ControlCommand* command = FindControlCommand(control);
        float value;
        // What a console drives, or has driven, stands where it wanted it.
        const bool isDriven = command && HasCommand(command->type);
        if (isDriven && GetMechanical().GetValue(command->type, 0, 0, value)) return value;
        // The cast only lets FindStored take the constant Controls; nothing is written. The
        // pointer is used unchecked, so each control counted in isKept needs its row in
        // FindStored.
        return *FindStored(const_cast<StoredControls&>(Controls), control, index);
    }
    return Fixture::GetControlValue(control, index);
}

// Addresses the cells from 1 to the last in one command, with at least one cell even if the count
// is 0.
bool LightingFixture::SetStrobe(float rate, DmxUniverseFeedbackBuffer* feedback) {
    const auto cells = uint16_t(std::clamp(CellCount, 1, MaximumCells));
    auto set = [&](CommandType type, uint32_t code, float value) {
        SetCommandValue({.type = type, .code = code, .first = 1, .last = cells}, value, feedback);
    };
    // These two rates are markers, not frequencies, and are compared exactly. They set the shutter
    // and leave the strobe rate alone.
    if (rate == MechanicalState::StrobeOpen || rate == MechanicalState::StrobeClosed) {
        set(CommandType::Shutter, rate == MechanicalState::StrobeOpen ? Shutter::Open : Shutter::Closed, 0);
        return true;
    }
    // The rate is sent as its share of the fixture's range: 6 in a range from 1 to 21 gives 0.25.
    // Rates outside are clamped, and an empty range gives 0 instead of a division by zero.
    const float range = MaxStrobeFrequency - MinStrobeFrequency;
    set(CommandType::Shutter, Shutter::Strobe, 0);
    set(CommandType::StrobeRate, 0, range > 0 ? std::clamp((rate - MinStrobeFrequency) / range, 0.0f, 1.0f) : 0);
    return true;
}

// Wheels and slots are counted from 0 here and from 1 in commands, so index 0 with frame 2 means
// wheel 1, slot 3. The wheel is first switched to positioned mode, then the slot is given in that
// mode.
bool LightingFixture::SetWheelSlot(uint32_t index, float frame, DmxUniverseFeedbackBuffer* feedback) {
    if (index >= Wheels.GetCount()) return false;
    const auto number = uint16_t(index + 1);
    SetCommandValue(
        {.type = CommandType::SlotMode, .code = RealTime::Motion::Positioned, .first = number, .last = number}, 0,
        feedback);
    SetCommandValue({.type = CommandType::Slot, .code = RealTime::Motion::Positioned, .first = number, .last = number},
                    frame + 1, feedback);
    return true;
}

bool LightingFixture::SetControl(Control control, uint32_t index, float value, bool direct,
                                 DmxUniverseFeedbackBuffer* feedback) {
    // Infinities and NaN are turned away before any branch can store them or send them on.
    if (!std::isfinite(value)) return false;
    if (direct) feedback = nullptr;
    switch (control) {
    case Control::Strobe:
        return SetStrobe(value, feedback);
    case Control::WheelSlot:
        return SetWheelSlot(index, value, feedback);
    case Control::BeamAngle: {
        const LightingFixtureOptics* optics = GetOptics(*this);
        if (!optics) return false;
        const float narrow = optics->MinField.GetMeanAngle(), wide = optics->MaxField.GetMeanAngle();
        // Written so that NaN fails as well as an empty range, which would divide by zero below.
        if (!(narrow < wide)) return false;
        const float zoom = 1 - (std::clamp(value, narrow, wide) - narrow) / (wide - narrow);
        return SetControl(Control::Zoom, 0, zoom, direct, feedback);
    }
    case Control::SlotFramesRotation:
        // Goes straight into Controls and the slot frames, without any mechanical command.
        Controls.SlotFramesAngle = value;
        UpdateSlotFrames();
        return true;
    case Control::Pan:
    case Control::Tilt:
    case Control::Pitch:
        // These arrive as -1 to 1 with 0 in the middle, while commands run from 0 to 1: 0 becomes
        // 0.5 and -1 becomes 0.
        value = value * 0.5f + 0.5f;
        break;
    default:
        break;
    }
    return ExecuteControl(control, 0, index, value, direct, feedback);
}

// Returns false for controls without a known command, values that are not finite and indices too
// large to number. The index is checked because one is added to it in 16 bits: 65534 still fits as
// 65535.
bool LightingFixture::ExecuteControl(Control control, uint8_t layer, uint32_t index, float value, bool direct,
                                     DmxUniverseFeedbackBuffer* feedback) {
    const ControlCommand* known = FindControlCommand(control);
    if (!known || !std::isfinite(value) || index >= 0xFFFF) return false;
    if (direct) feedback = nullptr;
    // Components are counted from 1; what a fixture has once has no number.
    const auto number = uint16_t(known->items == ControlCommand::Items::Device ? 0 : index + 1);
    // Done before the command is sent and the value stored, so Controls holds the inverted value.
    // GetControlValue allows for this when it reads the zoom.
    if (IsInverted(control)) value = 1 - value;
    MechanicalCommand command{.type = known->type, .code = known->code, .first = number, .last = number};
    if (HasLayers(control)) command.layer = layer;
    // The function keeps the value for controls that have a place in Controls. Blades also reshape
    // the accessory body, because barn doors are drawn from the same depths and angle.
    SetCommandValue(command, value, feedback, [&] {
        float* stored = FindStored(Controls, control, index);
        if (!stored) return;
        *stored = value;
        if (control >= Control::BladeInsertion && control <= Control::BladesRotation) UpdateAccessoryBody();
    });
    return true;
}

} // namespace Model::Base
