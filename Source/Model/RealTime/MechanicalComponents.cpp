/*
 * Moves the values of a device's cells, wheels, axes, blades and auxiliaries towards their targets
 * frame by frame and turns them into a state to show. Configure sizes the parts and sets their
 * limits, Reset gives them starting values, Advance moves what is awake, and BuildState reads the
 * result. Flags and bit masks mark what may still move, so that a frame can pass over parts at
 * rest; whatever alters a part from outside Advance has to mark it too. Each layer also keeps a
 * finished colour mix, which must be dropped when a colour or the colour mode changes.
 */
#include "Model/RealTime/MechanicalComponents.h"

#include "Model/RealTime/MechanicalColorimetry.h"

#include <atomic>
#include <bit>
#include <cmath>

namespace Model::RealTime {

namespace {

using Core::Types::Degree;
using Type = MechanicalCommand::Type;

/// A shorter window would show the beat between a fast strobe and the frames.
constexpr uint32_t ClosureWindow = 40;

/// Passes over those that stand at their targets, which are nearly all of them.
template<size_t Count>
bool AdvanceMoving(MechanicalValue (&components)[Count], uint32_t& moving, int32_t elapsed) {
    // Masks start as ~0u, so the bits from Count up are cut off first; 20 components leave
    // 0xFFFFF. Count must stay below 32, or the shift is undefined.
    bool changed = false;
    for (uint32_t rest = moving & ((1u << Count) - 1); rest; rest &= rest - 1) {
        MechanicalValue& component = components[std::countr_zero(rest)];
        changed |= component.Advance(elapsed);
        // rest & -rest is the lowest set bit alone: 0b1100 gives 0b0100, for which countr_zero
        // found index 2. Once cleared, a component is passed over until a command or WakeAll sets
        // its bit, so a new target without the bit would leave the value where it stands.
        if (component.current == component.target) moving &= ~(rest & -rest);
    }
    return changed;
}

// The counter is atomic, so devices made on several threads still get different numbers. The
// multiplier is odd, which keeps different counts different after the overflow of 32 bits.
uint32_t MakeSeed() {
    static std::atomic<uint32_t> count = 0;
    return ++count * 0x9E3779B1u;
}

} // namespace

MechanicalComponents::MechanicalComponents()
    : seed_(MakeSeed()) {}

// Gives the place in singles_, or -1 for a type kept elsewhere. Single and GetSingle use the
// result unchecked, so they may be called only with types found here. The places run without a gap
// from 0 to 19: ShiftY gets 12 + 77 - 70 = 19. A further type needs a higher SingleCount.
int32_t MechanicalComponents::GetSingleIndex(Type type) {
    switch (type) {
    case Type::Blinder:
        return 0;
    case Type::Filament:
        return 1;
    case Type::Iris:
        return 2;
    case Type::Zoom:
        return 3;
    case Type::Focus:
        return 4;
    case Type::Frost:
        return 5;
    case Type::BladesRotation:
        return 6;
    default:
        break;
    }
    if (type >= Type::Cyan && type <= Type::Cold) return 7 + int32_t(type) - int32_t(Type::Cyan);
    if (type >= Type::ScaleX && type <= Type::ShiftY) return 12 + int32_t(type) - int32_t(Type::ScaleX);
    return -1;
}

void MechanicalComponents::Configure(const MechanicalParameters& parameters) {
    // Cells beyond this number are new and get a seed below; the others go on in their random
    // sequence.
    size_t knownCells = cells_.size();
    cells_.resize(parameters.cells.size());
    for (size_t i = 0; i < cells_.size(); ++i) {
        Cell& cell = cells_[i];
        // Stays 0, which jumps, for an emitter that isn't lamp-like or an index that names no
        // emitter. A response time of 200 becomes 200 * 0.07 / 1000 = 0.014 seconds for a whole
        // unit.
        float response = 0;
        if (uint32_t emitter = parameters.cells[i].emitter; emitter < parameters.emitters.size())
            if (parameters.emitters[emitter].lampLike)
                response = parameters.emitters[emitter].responseTime * 0.07f / 1000;
        cell.level.travelTime = response;
        for (Layer& layer : cell.layers) {
            // Gives each layer of the device its own seed: the second layer of cell 3 gets seed_ +
            // 7.
            if (i >= knownCells) layer.random.Seed(seed_ + uint32_t(2 * i + (&layer - cell.layers)));
            layer.intensity.travelTime = response;
            for (MechanicalValue& color : layer.colors) color.travelTime = response;
            // Kelvins don't glow up.
            layer.colors[GetColorIndex(Type::ColorTemperature)].travelTime = 0;
            layer.colors[GetColorIndex(Type::WhitePoint)].travelTime = 0;
            layer.shutter.minRate = parameters.minStrobeRate;
            layer.shutter.maxRate = parameters.maxStrobeRate;
            layer.shutter.minFlashLength = parameters.minFlashLength;
            layer.shutter.maxFlashLength = parameters.maxFlashLength;
        }
    }

    Single(Type::Iris).travelTime = parameters.irisTime;
    Single(Type::Frost).travelTime = parameters.frostTime;
    Single(Type::Focus).travelTime = parameters.focusTime;
    Single(Type::Zoom).travelTime = parameters.zoomTime;
    for (Type type : {Type::Cyan, Type::Magenta, Type::Yellow, Type::Warm, Type::Cold})
        Single(type).travelTime = parameters.filterTime;

    wheels_.resize(parameters.wheels.size());
    for (size_t i = 0; i < wheels_.size(); ++i) {
        Wheel& wheel = wheels_[i];
        const auto& from = parameters.wheels[i];
        // Seconds for one slot: 8 slots with a fastest revolution of 2 seconds take 0.25 each.
        // Without slots it divides by 1, and the range of 0 makes ApplyToWheel refuse what needs
        // slots.
        wheel.slot.travelTime = from.fastestRevolution / float(from.slots ? from.slots : 1);
        wheel.slot.range = wheel.slot.modulus = from.slots;
        wheel.slot.plain = from.plain;
        // Seconds for one degree, as rotations are kept in degrees.
        wheel.rotation.travelTime = from.fastestRotation / 360;
        wheel.rotation.range = wheel.rotation.modulus = 360;
    }

    axes_.resize(parameters.axes.size());
    for (size_t i = 0; i < axes_.size(); ++i) {
        const auto& from = parameters.axes[i];
        for (auto& turns : axes_[i].turns) {
            turns[0].travelTime = from.pan.travelTime;
            turns[0].modulus = from.pan.modulus;
            turns[1].travelTime = from.tilt.travelTime;
            turns[1].modulus = from.tilt.modulus;
            turns[2].travelTime = from.pitchTravelTime;
            // An axis has ends: the way back to a position is the way it came.
            for (IndexedComponent& turn : turns) turn.plain = true;
        }
    }
    auxiliaries_.resize(parameters.auxiliaries);
    // New limits and new items have to be looked at once, even where everything stood still.
    WakeAll();
}

void MechanicalComponents::Reset(const MechanicalParameters& parameters) {
    // The colours below are set past Advance, which then may find nothing that moved and would
    // keep the old mix. Waking drops the mix.
    WakeAll();
    for (size_t i = 0; i < cells_.size(); ++i) {
        cells_[i].level.Reset(1);
        for (int32_t k = 0; k < 2; ++k) {
            Layer& layer = cells_[i].layers[k];
            layer.shutter.Reset();
            layer.masterIntensity.Reset(1);
            layer.intensity.Reset(1);
            for (MechanicalValue& color : layer.colors) color.Reset(0);
            layer.modeHeld = layer.modeChanged = layer.colored = false;
            // The mode comes from the parameters by index, so a cell that they don't have keeps
            // the one it had.
            if (i < parameters.cells.size()) layer.colorMode = parameters.cells[i].colorMode[k];
        }
    }
    for (MechanicalValue& single : singles_) single.Reset(0);
    Single(Type::Focus).Reset(1);
    bladesUsed_ = false;
    for (auto& kind : blades_)
        for (MechanicalValue& blade : kind) blade.Reset(0);
    for (Wheel& wheel : wheels_) {
        wheel.slot.Reset(0);
        wheel.rotation.Reset(0);
        wheel.spin.Reset(1);
        wheel.slotAngle.Reset(0);
    }
    // Half is the centre. With both layers there, BuildState gets 2 * (0.5 + 0.5) - 2 = 0.
    for (Axis& axis : axes_)
        for (auto& turns : axis.turns)
            for (IndexedComponent& turn : turns) turn.Reset(0.5f);
    for (MechanicalComponent& auxiliary : auxiliaries_) auxiliary.Reset(0);
}

void MechanicalComponents::WakeAll() {
    for (Cell& cell : cells_)
        for (Layer& layer : cell.layers) {
            layer.awake = true;
            layer.movingColors = ~0u;
            layer.mix.reset();
        }
    for (Wheel& wheel : wheels_) wheel.awake = true;
    for (Axis& axis : axes_) axis.awake = true;
    movingSingles_ = ~0u;
    bladesAwake_ = auxiliariesAwake_ = true;
}

bool MechanicalComponents::AdvanceLayer(Layer& layer, uint32_t now, int32_t elapsed) {
    bool changed = layer.shutter.Advance(now, elapsed);
    changed |= layer.masterIntensity.Advance(elapsed);
    changed |= layer.intensity.Advance(elapsed);
    // SelectColorMode leaves modeChanged for this place, because another mode alters the mix
    // though no colour has moved.
    if (AdvanceMoving(layer.colors, layer.movingColors, elapsed) | layer.modeChanged) {
        layer.mix.reset();
        layer.modeChanged = false;
        changed = true;
    }
    // A strobe opens and closes by the time alone, so its layer must not sleep even after a frame
    // without a change. Any other layer sleeps after the first frame in which nothing changed.
    layer.awake = changed || layer.shutter.strobe != ShutterComponent::Strobe::None;
    return changed;
}

bool MechanicalComponents::Advance(uint32_t now, int32_t elapsed) {
    bool changed = false;
    // What goes round stands still in a frame that jumps to the targets, and goes on.
    auto advance = [&](bool& awake, auto&& move) {
        if (!awake) return;
        const bool moved = move();
        // A jump, with its negative time, may report no movement for a wheel in continuous
        // rotation. Staying awake for one more frame lets it turn on afterwards.
        awake = moved || elapsed < 0;
        changed |= moved;
    };
    auto advanceAll = [&](auto& components) {
        bool moved = false;
        for (auto& component : components) moved |= component.Advance(elapsed);
        return moved;
    };
    for (Cell& cell : cells_) {
        // The level has no flag of its own and is looked at in every frame, so a CellLevel command
        // has nothing to wake.
        changed |= cell.level.Advance(elapsed);
        for (Layer& layer : cell.layers)
            if (layer.awake) changed |= AdvanceLayer(layer, now, elapsed);
    }
    changed |= AdvanceMoving(singles_, movingSingles_, elapsed);
    advance(bladesAwake_, [&] {
        bool moved = false;
        for (auto& kind : blades_) moved |= advanceAll(kind);
        return moved;
    });
    for (Wheel& wheel : wheels_) {
        advance(wheel.awake, [&] {
            // These are joined with | and not ||, which would skip the later components as soon as
            // an earlier one had moved.
            const bool turned = wheel.slot.Advance(elapsed) | wheel.rotation.Advance(elapsed);
            return turned | wheel.spin.Advance(elapsed) | wheel.slotAngle.Advance(elapsed);
        });
    }
    for (Axis& axis : axes_) advance(axis.awake, [&] { return advanceAll(axis.turns[0]) | advanceAll(axis.turns[1]); });
    advance(auxiliariesAwake_, [&] { return advanceAll(auxiliaries_); });
    return changed;
}

bool MechanicalComponents::IsMoving() const {
    auto isAwake = [](const auto& component) { return component.awake; };
    // WakeAll also sets the bits above the last single, and AdvanceMoving doesn't clear those.
    // Without the mask this would stay true for good.
    return bladesAwake_ || auxiliariesAwake_ || (movingSingles_ & ((1u << SingleCount) - 1)) ||
           std::ranges::any_of(wheels_, isAwake) || std::ranges::any_of(axes_, isAwake);
}

bool MechanicalComponents::IsAwake() const {
    return IsMoving() || std::ranges::any_of(cells_, [](const Cell& cell) {
               return cell.level.current != cell.level.target || cell.layers[0].awake || cell.layers[1].awake;
           });
}

void MechanicalComponents::BuildState(const MechanicalParameters& parameters,
                                      const std::vector<MechanicalColorimetry>& colorimetry, bool inverted,
                                      MechanicalState& state) const {
    using Strobe = ShutterComponent::Strobe;

    state.cells.resize(cells_.size());
    for (size_t i = 0; i < cells_.size(); ++i) {
        const Cell& cell = cells_[i];
        const ShutterComponent& shutter = cell.layers[0].shutter;
        float open[2];
        for (int k = 0; k < 2; ++k) open[k] = 1 - cell.layers[k].shutter.GetAverageClosure(ClosureWindow);
        // Light has to pass the shutters of both layers: two that are half open let 0.5 * 0.5 =
        // 0.25 through, a closure of 0.75.
        float together = open[0] * open[1];

        MechanicalState::Cell& to = state.cells[i];
        to.closure = 1 - together;
        // The shutter of the first layer alone decides this. A rate of -1 or -2, held open or held
        // closed, is handed on as it is.
        to.strobe = shutter.strobe != Strobe::None ? shutter.rate
                    : shutter.current >= 1         ? MechanicalState::StrobeClosed
                                                   : MechanicalState::StrobeOpen;
        to.color = {};
        // Closure and strobe are already filled in here, so a cell without a known emitter still
        // reports them and merely stays black.
        if (i >= parameters.cells.size() || parameters.cells[i].emitter >= colorimetry.size()) continue;
        const MechanicalColorimetry& colors = colorimetry[parameters.cells[i].emitter];
        bool separately = parameters.cells[i].layersDimSeparately;
        for (int k = 0; k < 2; ++k) {
            // Layers that dim separately are dimmed by their own shutter, the others by both.
            float level = cell.level.current * (separately ? open[k] : together);
            if (k == 1 && !cell.layers[k].colored) continue;
            auto color = colors.GetColor(cell.layers[k], inverted);
            // The layers don't add up; the brighter one wins in each channel. Reds of 0.6 and 0.4
            // give 0.6.
            to.color.red = std::max(to.color.red, color.red * level);
            to.color.green = std::max(to.color.green, color.green * level);
            to.color.blue = std::max(to.color.blue, color.blue * level);
        }
    }

    state.blinder = GetSingle(Type::Blinder);
    state.frost = GetSingle(Type::Frost);
    state.focus = GetSingle(Type::Focus);
    state.zoom = GetSingle(Type::Zoom);
    state.iris = GetSingle(Type::Iris);
    state.filament = GetSingle(Type::Filament);

    state.wheels.resize(wheels_.size());
    for (size_t i = 0; i < wheels_.size(); ++i) {
        const Wheel& wheel = wheels_[i];
        state.wheels[i] = {wheel.slot.current, wheel.rotation.current, wheel.spin.current, wheel.slotAngle.current};
    }

    for (int k = 0; k < 4; ++k) {
        // Until a command sets a value other than 0, the blades are given in their default state
        // and nothing is computed.
        if (!bladesUsed_) {
            state.blades[k] = {};
            continue;
        }
        float insertion = blades_[0][k].current, angle = blades_[1][k].current;
        // Simple framing shows insertion and angle as they were set and ignores the values of the
        // two ends.
        if (parameters.simpleFraming) {
            state.blades[k] = {insertion, angle};
            continue;
        }
        float slope = angle != 0 ? std::tan(angle * Degree) * 0.5f : 0;
        // Each end of the edge has its own depth, and the mean of both is the insertion. With
        // angle 0, insertion 0.2, end A 0.1 and end B 0.3 the ends lie at 0.5 and 0.3, so the
        // insertion becomes 0.4.
        float end1 = insertion + blades_[3][k].current + slope;
        float end2 = insertion + blades_[2][k].current - slope;
        state.blades[k] = {(end1 + end2) / 2, std::atan((end1 - end2) / 2) / Degree};
    }
    state.bladesRotation = GetSingle(Type::BladesRotation);
    state.segmentX = GetSingle(Type::SegmentX);
    state.segmentY = GetSingle(Type::SegmentY);
    state.scaleX = GetSingle(Type::ScaleX);
    state.scaleY = GetSingle(Type::ScaleY);
    state.keystoneX = GetSingle(Type::KeystoneX);
    state.keystoneY = GetSingle(Type::KeystoneY);
    state.shiftX = GetSingle(Type::ShiftX);
    state.shiftY = GetSingle(Type::ShiftY);
    // Relies on Cyan, Magenta, Yellow, Warm and Cold having consecutive numbers, in the order of
    // the flags.
    for (int k = 0; k < 5; ++k) state.flags[k] = GetSingle(Type(int32_t(Type::Cyan) + k));

    state.axes.resize(axes_.size());
    for (size_t i = 0; i < axes_.size(); ++i) {
        const auto& [first, second] = axes_[i].turns;
        // Both layers centred give 0; the second adds how far it is off the centre.
        auto get = [&](int k) { return std::max(-1.0f, 2 * (first[k].current + second[k].current) - 2); };
        // A first layer at 0.75 and a second at its centre give 2 * 1.25 - 2 = 0.5. Both at 0
        // would give -2, which is cut to -1.
        state.axes[i] = {get(0), get(1), get(2),
                         first[0].mode == Motion::Continuous || second[0].mode == Motion::Continuous};
    }

    state.auxiliaries.resize(auxiliaries_.size());
    for (size_t i = 0; i < auxiliaries_.size(); ++i) state.auxiliaries[i] = auxiliaries_[i].current;
}

// Tries the singles first, for which layer and index don't matter, then the parts that a device
// has several of, and takes the rest as belonging to a cell. The pointer may lead into a vector,
// so it must not be kept across Configure.
const MechanicalValue* MechanicalComponents::Find(Type type, uint8_t layer, uint32_t index) const {
    if (int32_t single = GetSingleIndex(type); single >= 0) return &singles_[single];
    switch (type) {
    case Type::Pan:
    case Type::Tilt:
    case Type::Pitch:
        return index < axes_.size() && layer < 2 ? &axes_[index].turns[layer][int32_t(type) - int32_t(Type::Pan)]
                                                 : nullptr;
    case Type::Slot:
        return index < wheels_.size() ? &wheels_[index].slot : nullptr;
    case Type::WheelRotation:
        return index < wheels_.size() ? &wheels_[index].rotation : nullptr;
    case Type::WheelSpin:
        return index < wheels_.size() ? &wheels_[index].spin : nullptr;
    case Type::WheelSlotAngle:
        return index < wheels_.size() ? &wheels_[index].slotAngle : nullptr;
    case Type::BladeInsertion:
    case Type::BladeAngle:
    case Type::BladeEndA:
    case Type::BladeEndB:
        return index < 4 ? &blades_[int32_t(type) - int32_t(Type::BladeInsertion)][index] : nullptr;
    case Type::Auxiliary:
        return index < auxiliaries_.size() ? &auxiliaries_[index] : nullptr;
    default:
        break;
    }
    if (index >= cells_.size() || layer > 1) return nullptr;
    const Cell& cell = cells_[index];
    if (type == Type::CellLevel) return &cell.level;
    if (type == Type::Shutter) return &cell.layers[layer].shutter;
    if (type == Type::Intensity) return &cell.layers[layer].intensity;
    if (type == Type::MasterIntensity) return &cell.layers[layer].masterIntensity;
    // Types that merely say how to get to a value, such as speeds, are no colours either and end
    // up as null.
    int32_t color = GetColorIndex(type);
    return color >= 0 ? &cell.layers[layer].colors[color] : nullptr;
}

} // namespace Model::RealTime
