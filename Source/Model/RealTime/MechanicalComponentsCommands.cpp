/*
 * Carries out commands on the parts of a device by giving them targets, speeds, modes and locks;
 * the values themselves move later, in Advance. Apply sorts a command by its type and hands it to
 * the function for a layer, an axis or a wheel for each item addressed, or sets the target itself
 * where nothing more is needed. Many commands carry the mode they are meant for in their code and
 * do nothing while another mode is selected, so the mode has to be applied first. Release takes
 * back the locks of held commands, and GetSetting reads back what was set.
 */
#include "Model/RealTime/MechanicalComponents.h"

#include <algorithm>
#include <cmath>

namespace Model::RealTime {

namespace {

using Type = MechanicalCommand::Type;
using enum CommandResult;

/// Calls it for each item of the command's range that there is, and returns what the last one did.
template<class T, class F>
CommandResult ForEachAddressed(const MechanicalCommand& command, T&& items, F&& apply) {
    // A first item of 0 counts as 1, and the end is cut to what exists: items 2 to 9 of 4 reach
    // the indexes 1 to 3. An empty range gives Nothing.
    CommandResult result = Nothing;
    size_t last = std::min<size_t>(command.last, std::size(items));
    for (size_t i = std::max<size_t>(command.first, 1); i <= last; ++i) result = apply(i - 1);
    return result;
}

/// Where a value comes to lie on a circle, with its sign. Most lie there already.
float Wrap(float value, float circle) {
    // The sign stays because fmod takes that of the value: on a circle of 360, 370 gives 10 and
    // -30 stays -30. The circle must not be 0, for which fmod gives no number.
    return value >= 0 && value < circle ? value : std::fmod(value, circle);
}

/// The speed at which `way` takes a period between the two, or -1 to stand still.
float GetSpeed(float way, float slowest, float fastest, float value) {
    // The value runs between the periods and not between the speeds. With 20 seconds for the
    // slowest and 4 for the fastest, 0.5 gives 12 seconds, so a way of 360 goes at 30 a second. A
    // period of 0 would divide by zero and stands still instead.
    float period = slowest - (slowest - fastest) * value;
    return period == 0 || value == -1 ? -1 : way / period;
}

// A speed replaces a fade time set earlier, so the later of the two commands counts.
void SetSpeed(MechanicalComponent& component, float speed) {
    component.maximumSpeed = speed;
    component.fadeTime = 0;
}

CommandResult SetMode(IndexedComponent& component, uint32_t mode) {
    // Setting the same mode again must leave the speed alone, as a channel may send its mode over
    // and over.
    if (component.mode == mode) return Applied;
    component.mode = mode;
    // How fast it went round says nothing of its way to a position. A channel for that speed is applied again.
    if (mode == Motion::Positioned) SetSpeed(component, 0);
    return ModeChanged;
}

void SelectColorMode(MechanicalComponents::Layer& layer, uint32_t mode) {
    // Adds to the flag, so that a change and a change back before the next frame still make
    // AdvanceLayer drop the mix.
    layer.modeChanged |= layer.colorMode != mode;
    layer.colorMode = mode;
}

/// The one in which a colour that is held against the console shows.
uint32_t GetForcedMode(Type type) {
    // The result of 0 also serves as "none" in conditions, which works because no colour mode has
    // that code. Hue, saturation and the white point are among those that force nothing.
    if (type == Type::White || (type >= Type::Red && type <= Type::Auxiliary5)) return ColorMode::Emitters;
    if (type == Type::ColorTemperature) return ColorMode::Temperature;
    if (type >= Type::ControlRed && type <= Type::ControlBlue) return ColorMode::Rgb;
    return 0;
}

/// By their codes, from Shutter::Strobe on.
constexpr ShutterComponent::Strobe Strobes[] = {
    ShutterComponent::Strobe::Regular, ShutterComponent::Strobe::SingleFlash, ShutterComponent::Strobe::Random,
    ShutterComponent::Strobe::Random5, ShutterComponent::Strobe::Random3,     ShutterComponent::Strobe::Kept4,
    ShutterComponent::Strobe::Kept6};

bool IsShutterCommand(Type type) {
    return type == Type::Shutter || type == Type::FlashLength || (type >= Type::StrobeRate && type <= Type::StrobeDuty);
}

// Seconds of light in each period: a duty of 0.5 at 5 hertz gives 0.1. The negative rates of a
// held shutter have no period and give 0.
float GetFlashLength(const ShutterComponent& shutter) {
    return shutter.rate > 0 ? shutter.duty / shutter.rate : 0;
}

void SetRate(ShutterComponent& shutter, float rate) {
    if (rate == shutter.rate) return;
    // Holding open or closed has no period, so the phase is carried over only from one real rate
    // to another.
    if (rate > 0 && shutter.rate > 0) {
        // The flash in progress keeps its place.
        auto getPeriod = [](float hertz) { return uint32_t(1000 / std::clamp(hertz, 0.01f, 1000.0f)); };
        // The clamp keeps periods between 1 and 100000 milliseconds, so neither the division nor
        // the remainders below can meet a 0.
        uint64_t before = getPeriod(shutter.rate), after = getPeriod(rate);
        uint64_t position = (uint64_t(shutter.phase) + shutter.lastFrameTime) % before;
        // Scales the place in the old period to the new one. From 2 to 4 hertz, with phase 0 and a
        // last frame at 1200, the place is 200 of 500 and becomes 100 of 250. The phase is then
        // 100 + 250 - 200 = 150, and (150 + 1200) % 250 is 100 again. Adding a whole period keeps
        // the unsigned difference from going below 0.
        shutter.phase = uint32_t(position * after / before + after - shutter.lastFrameTime % after);
    }
    shutter.rate = rate;
    // With a duty set, the flash length follows the rate; otherwise it stays as it was given.
    if (shutter.duty != -1) shutter.flashLength = GetFlashLength(shutter);
    shutter.changed = true;
}

} // namespace

CommandResult MechanicalComponents::ApplyToShutter(const MechanicalCommand& command, float value, Layer& layer,
                                                   uint32_t now) {
    using Strobe = ShutterComponent::Strobe;
    ShutterComponent& shutter = layer.shutter;
    // A command that the lock turns away still counts as applied. Past this line either nothing
    // was locked or the command holds, so the next line can't undo a lock by accident.
    if (shutter.lock && !command.hold) return Applied;
    shutter.lock = command.hold;

    switch (command.type) {
    case Type::FlashLength:
        shutter.flashLength = shutter.minFlashLength + (shutter.maxFlashLength - shutter.minFlashLength) * value;
        // Gives up the duty, or the next change of the rate would overwrite this length.
        shutter.duty = -1;
        return Applied;
    case Type::StrobeRate:
        // With limits of 1 and 10 hertz, 0.5 gives 5.5.
        SetRate(shutter, shutter.minRate + (shutter.maxRate - shutter.minRate) * value);
        return Applied;
    case Type::StrobeHeldOpen:
    case Type::StrobeHeldClosed:
        SetRate(shutter, command.type == Type::StrobeHeldOpen ? -1 : -2);
        return Applied;
    case Type::StrobeDuty:
        shutter.duty = value;
        shutter.flashLength = GetFlashLength(shutter);
        return Applied;
    default:
        break;
    }

    if (command.code == Shutter::Open || command.code == Shutter::Closed) {
        // The end of a strobe has to be noted by itself, since the closure may already stand at
        // its new target.
        shutter.changed |= shutter.strobe != Strobe::None;
        shutter.strobe = Strobe::None;
        // The comparison becomes the closure: 1 for Closed, 0 for Open.
        shutter.SetTarget(command.code == Shutter::Closed, command.hold);
        return Applied;
    }
    // The subtraction is unsigned, so a code below Shutter::Strobe wraps to a huge index and fails
    // the same check as one that is too high.
    uint32_t index = command.code - Shutter::Strobe;
    if (index >= std::size(Strobes)) return Nothing;
    Strobe strobe = Strobes[index];
    uint8_t variant = std::min<uint8_t>(command.variant, 3);
    shutter.startTime = now;
    // A single flash starts anew with each command, even when it was already selected.
    if (strobe != shutter.strobe || strobe == Strobe::SingleFlash) shutter.lastFrameTime = now;
    // The same strobe sent again keeps its phase, or a repeated command would make it jump.
    if (strobe != shutter.strobe) {
        // Random strobes of several devices must not flash together, regular ones that start together must.
        shutter.phase = strobe == Strobe::Random    ? seed_ % 10000
                        : strobe == Strobe::Random3 ? layer.random.Next() % 1000
                                                    : now % 1000;
    }
    shutter.changed |= strobe != shutter.strobe || variant != shutter.variant;
    shutter.strobe = strobe;
    shutter.variant = variant;
    return Applied;
}

CommandResult MechanicalComponents::ApplyToLayer(const MechanicalCommand& command, float value, Cell& cell,
                                                 uint32_t now) {
    const Type type = command.type;
    const bool hold = command.hold;
    // The layer isn't checked here; Apply has already refused any above 1.
    Layer& layer = cell.layers[command.layer];
    layer.awake = true;
    if (IsShutterCommand(type)) return ApplyToShutter(command, value, layer, now);
    if (type == Type::Intensity || type == Type::MasterIntensity) {
        (type == Type::Intensity ? layer.intensity : layer.masterIntensity).SetTarget(value, hold);
        return Applied;
    }
    // Shutter and intensity commands have returned before this, so they alone don't make a second
    // layer add light.
    layer.colored = true;
    if (type == Type::SelectColorMode) {
        if (layer.modeHeld && !hold) return Applied;
        layer.modeHeld = hold;
        if (layer.colorMode == command.code) return Applied;
        SelectColorMode(layer, command.code);
        MechanicalValue& temperature = layer.colors[GetColorIndex(Type::ColorTemperature)];
        // A temperature from the mode before must not carry over into the new one, unless a
        // command holds it.
        if (!temperature.lock) temperature.SetTarget(0, false);
        layer.movingColors |= 1u << GetColorIndex(Type::ColorTemperature);
        return ModeChanged;
    }

    uint32_t forced = GetForcedMode(type);
    if (hold && forced) {
        // A held colour takes the mode with it, or it would be locked without being seen. Release
        // gives the mode back.
        layer.modeHeld = true;
        SelectColorMode(layer, forced);
    }
    bool matches = layer.colorMode == command.code;
    // A held red meant for Rgb still applies while Hsl is selected: the mode was just forced to
    // Emitters, so its code doesn't match, but this lets it pass. A temperature has to match even
    // when held.
    bool always = hold && forced && type != Type::ColorTemperature;
    if (const int32_t color = GetColorIndex(type); color >= 0 && (matches || always)) {
        layer.colors[color].SetTarget(value, hold);
        layer.movingColors |= 1u << color;
    }
    if (type == Type::White) {
        // A new level fires a flash.
        ShutterComponent& shutter = cell.layers[0].shutter;
        if ((hold || (!shutter.lock && cell.layers[0].colorMode == command.code)) &&
            shutter.strobe == ShutterComponent::Strobe::SingleFlash)
            shutter.startTime = now;
    }
    return matches || always ? Applied : Nothing;
}

CommandResult MechanicalComponents::ApplyToAxis(const MechanicalCommand& command, float value, Axis& axis,
                                                const MechanicalParameters::Axis& parameters) {
    auto& [pan, tilt, pitch] = axis.turns[command.layer];
    axis.awake = true;
    auto set = [&](IndexedComponent& turn) {
        // The code names the mode that the command is for, so a position doesn't disturb an axis
        // in continuous rotation, nor a rotation speed one that is positioned.
        if (turn.mode != command.code) return Nothing;
        turn.SetTarget(value, command.hold);
        return Applied;
    };
    auto setSpeed = [&](IndexedComponent& turn, const MechanicalParameters::Axis::Turn& limits) {
        if (turn.mode != command.code) return Nothing;
        SetSpeed(turn, GetSpeed(1, limits.slowestPeriod, limits.travelTime, value));
        return Applied;
    };
    switch (command.type) {
    case Type::Pan:
        return set(pan);
    case Type::Tilt:
        return set(tilt);
    case Type::Pitch:
        // No command changes the mode of the pitch, so there is no code to compare.
        pitch.SetTarget(value, command.hold);
        return Applied;
    case Type::PanSpeed:
        return setSpeed(pan, parameters.pan);
    case Type::TiltSpeed:
        return setSpeed(tilt, parameters.tilt);
    case Type::PanTiltSpeed:
        // Both calls are made before the results are compared, so each turn gets its speed if its
        // own mode fits, and one that fits is enough for Applied.
        return std::max(setSpeed(pan, parameters.pan), setSpeed(tilt, parameters.tilt));
    case Type::PanDirection:
        pan.direction = command.code;
        return Applied;
    case Type::TiltDirection:
        tilt.direction = command.code;
        return Applied;
    case Type::TiltMode:
        return SetMode(tilt, command.code);
    case Type::PanMode:
        return SetMode(pan, command.code);
    case Type::AxisFade: {
        CommandResult result = Nothing;
        for (IndexedComponent* turn : {&pan, &tilt, &pitch}) {
            // Turns may be in different modes, and the fade reaches just those that the code is
            // for.
            if (turn->mode != command.code) continue;
            turn->SetFade(value);
            result = Applied;
        }
        return result;
    }
    default:
        return Nothing;
    }
}

CommandResult MechanicalComponents::ApplyToWheel(const MechanicalCommand& command, float value, Wheel& wheel,
                                                 const MechanicalParameters::Wheel& parameters) {
    float slots = wheel.slot.range;
    wheel.awake = true;
    switch (command.type) {
    case Type::SlotMode:
        return SetMode(wheel.slot, command.code);
    case Type::SlotDirection:
        wheel.slot.direction = command.code;
        return Applied;
    case Type::WheelRotationMode:
        return SetMode(wheel.rotation, command.code);
    case Type::WheelRotationDirection:
        wheel.rotation.direction = command.code;
        return Applied;
    case Type::Slot: {
        // Checked before Wrap, which can't divide by a circle of 0.
        if (wheel.slot.mode != command.code || slots == 0) return Nothing;
        // Frames count from 1 and positions from 0. With 8 slots, frame 10 goes to 9 % 8 = 1, and
        // frame 0 goes to -1 and then to 7.
        float position = Wrap(value - 1, slots);
        if (position < 0) position += slots;
        // A tiny negative position plus the slots can round up to the slots themselves, which is
        // outside the circle; the target then stays as it was.
        if (position < slots) wheel.slot.SetTarget(position, false);
        return Applied;
    }
    case Type::SlotSpeed:
        if (wheel.slot.mode != command.code) return Nothing;
        // In slots a second: 8 slots in a period of 4 seconds give 2.
        SetSpeed(wheel.slot, GetSpeed(slots, parameters.slowestRevolution, parameters.fastestRevolution, value));
        return Applied;
    case Type::WheelRotation:
        if (wheel.rotation.mode != command.code) return Nothing;
        // Keeps the sign, so -90 stays -90 while 450 becomes 90.
        wheel.rotation.SetTarget(Wrap(value, 360), false);
        return Applied;
    case Type::WheelRotationSpeed:
        if (wheel.rotation.mode != command.code) return Nothing;
        SetSpeed(wheel.rotation, GetSpeed(360, parameters.slowestRotation, parameters.fastestRotation, value));
        return Applied;
    case Type::WheelSpin:
    case Type::WheelSlotAngle:
        if (slots == 0) return Nothing;
        (command.type == Type::WheelSpin ? wheel.spin : wheel.slotAngle).SetTarget(value, false);
        return Applied;
    default:
        return Nothing;
    }
}

// The parameters must be those last given to Configure: axes and wheels are looked up in them by
// the index of the component, without a check.
CommandResult MechanicalComponents::Apply(const MechanicalCommand& command, float value,
                                          const MechanicalParameters& parameters, uint32_t now) {
    const Type type = command.type;
    // A target that is no number never equals the current value, so the component would never come
    // to rest.
    if (!std::isfinite(value)) return Nothing;

    if (int32_t single = GetSingleIndex(type); single >= 0) {
        if (type == Type::BladesRotation && command.hold) return Nothing;
        singles_[single].SetTarget(value, command.hold);
        // Without its bit AdvanceMoving would pass over the new target.
        movingSingles_ |= 1u << single;
        return Applied;
    }
    if (type >= Type::TiltDirection && type <= Type::PanDirection) {
        if (command.layer > 1) return Nothing;
        return ForEachAddressed(command, axes_,
                                [&](size_t i) { return ApplyToAxis(command, value, axes_[i], parameters.axes[i]); });
    }
    if (type == Type::CellLevel) {
        return ForEachAddressed(command, cells_, [&](size_t i) {
            cells_[i].level.SetTarget(value, command.hold);
            return Applied;
        });
    }
    if (IsShutterCommand(type) || type == Type::Intensity || type == Type::MasterIntensity ||
        type == Type::SelectColorMode || GetColorIndex(type) >= 0) {
        if (command.layer > 1) return Nothing;
        return ForEachAddressed(command, cells_,
                                [&](size_t i) { return ApplyToLayer(command, value, cells_[i], now); });
    }
    // Nothing else can be held.
    if (command.hold) return Nothing;
    if (type >= Type::SlotMode && type <= Type::WheelRotationDirection) {
        // The last wheel's result isn't enough here: if one wheel changes its mode and the next
        // already had it, ModeChanged still has to reach the caller. The maximum works because the
        // results are numbered by weight.
        CommandResult result = Nothing;
        ForEachAddressed(command, wheels_, [&](size_t i) {
            return result = std::max(result, ApplyToWheel(command, value, wheels_[i], parameters.wheels[i]));
        });
        return result;
    }
    auto set = [&](auto& component) {
        component.SetTarget(value, false);
        return Applied;
    };
    if (type >= Type::BladeInsertion && type <= Type::BladeEndB) {
        bladesAwake_ = true;
        // Zeros sent to blades that were never used leave BuildState on its short way.
        bladesUsed_ |= value != 0;
        auto& blades = blades_[int32_t(type) - int32_t(Type::BladeInsertion)];
        return ForEachAddressed(command, blades, [&](size_t i) { return set(blades[i]); });
    }
    auxiliariesAwake_ = true;
    if (type == Type::Auxiliary)
        return ForEachAddressed(command, auxiliaries_, [&](size_t i) { return set(auxiliaries_[i]); });
    return Nothing;
}

std::optional<float> MechanicalComponents::GetSetting(const MechanicalCommand& command) const {
    const Type type = command.type;
    // Reads the first item as ForEachAddressed does, with 0 counting as 1.
    const size_t index = std::max<size_t>(command.first, 1) - 1;
    if (command.layer > 1) return std::nullopt;
    if (type == Type::SlotMode || type == Type::WheelRotationMode) {
        if (index >= wheels_.size()) return std::nullopt;
        return float((type == Type::SlotMode ? wheels_[index].slot : wheels_[index].rotation).mode);
    }
    if (type == Type::PanMode || type == Type::TiltMode) {
        if (index >= axes_.size()) return std::nullopt;
        // The comparison serves as the index: 0 is pan, 1 is tilt.
        return float(axes_[index].turns[command.layer][type == Type::TiltMode].mode);
    }
    if (type == Type::Shutter || type == Type::StrobeRate || type == Type::SelectColorMode) {
        if (index >= cells_.size()) return std::nullopt;
        const Layer& layer = cells_[index].layers[command.layer];
        const ShutterComponent& shutter = layer.shutter;
        if (type == Type::SelectColorMode) return float(layer.colorMode);
        if (type == Type::StrobeRate) {
            const float range = shutter.maxRate - shutter.minRate;
            // Turns the rate back into the value of its command: 5.5 hertz between 1 and 10 gives
            // 0.5. The negative rates of a held shutter come out as 0, as does everything when
            // both limits are the same.
            return range > 0 ? std::clamp((shutter.rate - shutter.minRate) / range, 0.0f, 1.0f) : 0;
        }
        // The place in the table gives the code back, so Random at index 2 returns 34. None isn't
        // in the table and is told by the closure below.
        const auto strobe = std::ranges::find(Strobes, shutter.strobe);
        if (strobe != std::end(Strobes)) return float(Shutter::Strobe + uint32_t(strobe - Strobes));
        return float(shutter.target >= 1 ? Shutter::Closed : Shutter::Open);
    }
    const MechanicalValue* component = Find(type, command.layer, uint32_t(index));
    if (!component) return std::nullopt;
    // Gives the target and not the current value, so the answer doesn't depend on how far the
    // movement has come.
    return type == Type::Slot ? component->target + 1 : component->target; // frames are counted from 1
}

void MechanicalComponents::Release(const MechanicalCommand& command, const MechanicalParameters& parameters) {
    const Type type = command.type;
    if (int32_t single = GetSingleIndex(type); single >= 0) {
        // Just the lock goes; the value stays until another command sets it.
        singles_[single].lock = false;
        return;
    }
    if (command.layer > 1) return;
    if (type >= Type::Pan && type <= Type::Pitch) {
        ForEachAddressed(command, axes_, [&](size_t i) {
            axes_[i].turns[command.layer][int32_t(type) - int32_t(Type::Pan)].lock = false;
            return Applied;
        });
        return;
    }
    ForEachAddressed(command, cells_, [&](size_t i) {
        Layer& layer = cells_[i].layers[command.layer];
        if (type == Type::CellLevel) cells_[i].level.lock = false;
        if (type == Type::Intensity) layer.intensity.lock = false;
        if (type == Type::MasterIntensity) layer.masterIntensity.lock = false;
        if (IsShutterCommand(type)) layer.shutter.lock = false;
        if (int32_t color = GetColorIndex(type); color >= 0) layer.colors[color].lock = false;
        // A held colour may have forced its mode, so releasing it frees the mode as well. The
        // layer returns to the mode of the parameters, not to the one selected before the hold.
        if (type == Type::SelectColorMode || (command.hold && GetForcedMode(type))) {
            layer.modeHeld = false;
            SelectColorMode(layer, parameters.cells[i].colorMode[command.layer]);
            // A sleeping layer would not notice the changed mode and would go on showing the old
            // mix.
            layer.awake = true;
        }
        return Applied;
    });
}

} // namespace Model::RealTime
