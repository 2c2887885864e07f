/*
 * Turns the stored description of a lamp into the parameters its mechanics run on, puts mechanics
 * into their resting state and applies control levels to them. RebuildMechanicalParameters gathers
 * cells, emitters, wheels and axes, and on the way sets alwaysLitCells_ and hasScrollingWheels_.
 * PlaceAtRest and ExecuteCommand rely on these two, so the rebuild has to run first and again
 * after the light sources, wheels, parts or controllers change. ResetMechanics does so ahead of
 * the base class's reset.
 */
#include "Core/Types/ColourScience.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"

#include <algorithm>
#include <cmath>

// What the mechanics need to know of a lamp, where everything stands without levels, and how levels become commands.

namespace Model::Base {

using Axes = LightingFixturePart::Axes;
using Emitter = RealTime::MechanicalParameters::Emitter;
using LightSource = LightingFixtureLightSource;
using RealTime::CommandResult;
using RealTime::MechanicalCommand;
using RealTime::MechanicalParameters;
using CommandType = MechanicalCommand::Type;

namespace {

/// Of a wheel whose frames are driven as one run.
constexpr uint32_t ScrollingWheel = 2;

/// A turn of the range's length, as part of a full turn.
float GetModulus(float range) {
    // A range of 540 degrees gives 0.667: a full turn takes two thirds of the travel. The sign of
    // the range doesn't matter, and a range of 0 gives 1 instead of a division by zero.
    return range != 0 ? 360 / std::abs(range) : 1;
}

// Describes one light source to the mechanics. The caller still has to fill in which channels are
// present, as that depends on the cells.
Emitter MakeEmitter(const LightingFixture& fixture, const LightSource& source) {
    Emitter emitter;
    const LightingFixtureOptics* optics = source.GetActiveOptics();
    if (source.LampTechnology == 1 && optics) {
        emitter.lampLike = true;
        // The watts are shared out among the apertures: 1000 W over two of them gives 500 each. A
        // source without apertures counts as having one, which avoids a division by zero.
        emitter.responseTime = (fixture.Rating + optics->Rating) / float(std::max<size_t>(source.Apertures.size(), 1));
    }
    const Core::Types::XyyColor colors[] = {source.WhiteColor, source.RedColor, source.GreenColor, source.BlueColor};
    std::ranges::copy(colors, emitter.colors);
    // The first four places belong to white, red, green and blue, so auxiliary colours fill places
    // 4 to 8. More than five are left out.
    for (uint32_t i = 0; i < std::min(source.AuxiliaryColors.GetCount(), 5u); ++i)
        emitter.colors[4 + i] = source.AuxiliaryColors[i];
    // Model 1 mixes by fixed primaries and a fixed white of 3200. Otherwise the source's own red,
    // green and blue are the primaries, and the temperature is worked out from its white.
    if (source.RgbModeModel == 1) {
        emitter.controlRed = {0.7374f, 0.2653f};
        emitter.controlGreen = {0.1596f, 0.8404f};
        emitter.controlBlue = {0.0366f, 0.0001f};
        emitter.controlTemperature = 3200;
    } else {
        emitter.controlRed = {source.RedColor.x, source.RedColor.y};
        emitter.controlGreen = {source.GreenColor.x, source.GreenColor.y};
        emitter.controlBlue = {source.BlueColor.x, source.BlueColor.y};
        Core::Types::ColourScience::GetColourTemperature(Core::Types::ColourScience::XyyToXyz(source.WhiteColor),
                                                         emitter.controlTemperature);
    }
    emitter.minX = source.EmitterValues[0];
    emitter.maxX = source.EmitterValues[1];
    emitter.minY = source.EmitterValues[2];
    emitter.maxY = source.EmitterValues[3];
    return emitter;
}

MechanicalParameters::Wheel MakeWheel(const LightingFixtureWheel& wheel) {
    // One frame alone has nowhere to go.
    const uint32_t frames = wheel.FrameList ? wheel.FrameList->Frames.GetCount() : 0;
    // The count has to fit into a byte. Without the cap 256 frames would wrap to 0 and look like a
    // wheel with no slots.
    MechanicalParameters::Wheel result{.slots = uint8_t(frames < 2 ? 0 : std::min(frames, 255u)),
                                       .plain = wheel.Type == 1u || wheel.Type == ScrollingWheel,
                                       .fastestRevolution = wheel.MinTime,
                                       .slowestRevolution = wheel.MaxTime,
                                       .fastestRotation = wheel.MinFrameTime,
                                       .slowestRotation = wheel.MaxFrameTime};
    if (wheel.Type == ScrollingWheel && frames > 1) {
        // The times are those from the first frame to the last.
        const float factor = float(frames) / float(frames - 1);
        // A revolution also includes the way from the last frame back to the first. With 11 frames
        // and 10 seconds from end to end the factor is 11 / 10, so a revolution takes 11 seconds.
        // The check for more than one frame keeps the divisor above zero.
        result.fastestRevolution *= factor;
        result.slowestRevolution *= factor;
    }
    return result;
}

} // namespace

// Collects everything in a local set and hands it over at the end, so the mechanics are configured
// once with complete data. The beam driver gets the cells of the first light source along with it.
void LightingFixture::RebuildMechanicalParameters() {
    MechanicalParameters parameters;
    // A colour mode of 0 means not settled yet, which the two passes below depend on. A negative
    // cell count gives no cells.
    parameters.cells.resize(size_t(std::max(CellCount, 0)), {.colorMode = {0, 0}});
    bool isFramedByCommands = false;
    for (const FixtureController* controller : Controllers) {
        const FixtureControllerMode* mode = controller->GetActiveMode();
        if (!mode) continue;
        for (int k = 0; k < 2; ++k) {
            const std::vector<uint32_t>& colorModes = mode->cellModes[k];
            for (size_t i = 0; i < std::min(colorModes.size(), parameters.cells.size()); ++i) {
                uint32_t& colorMode = parameters.cells[i].colorMode[k];
                // The first controller with a mode for this cell wins; later ones only fill what
                // is still 0. Each of the two entries is settled on its own.
                if (colorMode == 0) colorMode = colorModes[i];
            }
        }
        // Looks for a command that drives the blades and isn't held. The test is a range over the
        // command types, so the blade types have to stay together in the enumeration.
        for (const FixtureControllerParameter& parameter : mode->parameters)
            for (const MechanicalCommand& command : parameter.commands)
                isFramedByCommands |= !command.hold && command.type >= CommandType::BladeInsertion &&
                                      command.type <= CommandType::BladesRotation;
    }
    // Cells for which no active mode named a colour mode are driven by their emitters directly.
    for (MechanicalParameters::Cell& cell : parameters.cells)
        for (uint32_t& colorMode : cell.colorMode)
            if (colorMode == 0) colorMode = RealTime::ColorMode::Emitters;

    // The list is filled anew below; without clearing it, cells would pile up with each rebuild.
    alwaysLitCells_.clear();
    std::vector<bool> primaryCells(parameters.cells.size());
    for (const LightSource* source : LightSources) {
        Emitter emitter = MakeEmitter(*this, *source);
        uint32_t firstCell = 0;
        for (const LightSource::Aperture& aperture : source->Apertures) {
            // Cells are numbered from 1, and 0 is taken as 1. Numbers beyond the cell count are
            // passed over.
            const uint32_t number = std::max(aperture.Cell, 1u);
            if (number > parameters.cells.size()) continue;
            // No emitter has been added yet while the first light source is being handled, so this
            // marks the cells of that source alone.
            if (parameters.emitters.empty()) primaryCells[number - 1] = true;
            // The emitter is appended after this loop, so the present size is the index it will
            // get. If two sources name the same cell, the later one has it.
            parameters.cells[number - 1].emitter = uint32_t(parameters.emitters.size());
            parameters.cells[number - 1].layersDimSeparately = source->CellMode == 1;
            // Keeps the lowest cell number, with 0 standing for none so far: cells 7, 3 and 5 give
            // 3.
            firstCell = firstCell ? std::min(firstCell, number) : number;
        }
        // The channels of the lowest cell stand for those of the whole source.
        if (firstCell) emitter.present = uint16_t(GetCellChannelMask(uint16_t(firstCell)));
        // The comparison takes in the video projector and each kind after it, so the order of the
        // kinds matters. The cells are remembered because PlaceAtRest has to light them itself.
        if (emitter.present == 0 && source->Kind >= LightSource::Kinds::VideoProjector) {
            // Pictures need no dimmer to be seen.
            emitter.present = Emitter::White;
            for (const LightSource::Aperture& aperture : source->Apertures)
                alwaysLitCells_.push_back(uint16_t(std::max(aperture.Cell, 1u)));
        }
        // Appended even when none of its cells exist, so an emitter has the same index as its
        // light source.
        parameters.emitters.push_back(emitter);
    }

    parameters.minStrobeRate = MinStrobeFrequency;
    parameters.maxStrobeRate = MaxStrobeFrequency;
    parameters.minFlashLength = MinStrobeDuration;
    parameters.maxFlashLength = MaxStrobeDuration;
    for (const LightingFixtureWheel* wheel : Wheels) parameters.wheels.push_back(MakeWheel(*wheel));
    hasScrollingWheels_ = Wheels.AnyOf([](auto* wheel) { return wheel->Type == ScrollingWheel; });
    // Setting 4 is simple framing in any case, setting 1 only while no command of an active mode
    // moves the blades.
    parameters.simpleFraming = FramingShutters == 4 || (FramingShutters == 1 && !isFramedByCommands);

    // What is mounted on a fixture moves by the fixture's axes, so there is always one.
    MechanicalParameters::Axis axis;
    axis.pan = {.travelTime = PanMinTime, .modulus = GetModulus(PanRange)};
    axis.tilt = {.travelTime = TiltMinTime, .modulus = GetModulus(TiltRange)};
    axis.pitchTravelTime = PitchMinTime;
    // The fixture's own axis comes first and also serves as the pattern for those added below.
    parameters.axes = {axis};
    for (const LightingFixturePart* part : Parts) {
        // A part that stands in the fixture or names no axis has no drive of its own. An index of
        // 0 has to be dropped here, as the subtraction below would wrap it round.
        if (part->HostPartIndex < 0 || part->HostAxis == Axes::None || part->HostAxisIndex < 1) continue;
        const auto index = size_t(part->HostAxisIndex - 1);
        // Gaps are filled with copies of the fixture's axis: a part on axis 3 makes the list three
        // long, and axis 2 behaves like the first until a part describes it. The reference is
        // taken after this, since growing the list can move its entries.
        if (index >= parameters.axes.size()) parameters.axes.resize(index + 1, axis);
        MechanicalParameters::Axis& moved = parameters.axes[index];
        if (part->HostAxis == Axes::Pan) {
            // Replaces the pan alone, so one part can describe the pan of an axis and another its
            // tilt. Of two parts with the same movement on the same axis, the later one counts.
            moved.pan = {.travelTime = part->HostAxisMinTime, .modulus = GetModulus(part->HostAxisRange)};
        } else if (part->HostAxis == Axes::Tilt) {
            moved.tilt = {.travelTime = part->HostAxisMinTime, .modulus = GetModulus(part->HostAxisRange)};
        } else {
            moved.pitchTravelTime = part->HostAxisMinTime;
        }
    }
    GetMechanical().Configure(parameters);
    beamDriver_.Configure(std::move(primaryCells));
}

void LightingFixture::ResetMechanics() {
    RebuildMechanicalParameters();
    Fixture::ResetMechanics();
    UpdateSlotFrames();
}

// Works on the mechanics it is given and leaves the fixture unchanged. The reset has to come
// first, as it would undo what is set below.
void LightingFixture::PlaceAtRest(RealTime::Mechanical& mechanical) const {
    mechanical.Reset();
    RealTime::MechanicalCommandScope scope;
    auto set = [&](CommandType type, uint32_t code, uint16_t index, float value) {
        scope.Apply(mechanical, {.type = type, .code = code, .first = index, .last = index}, value);
    };
    // These cells have no channel that could raise them, so they start at full white.
    for (uint16_t cell : alwaysLitCells_) set(CommandType::White, RealTime::ColorMode::Emitters, cell, 1);
    for (uint32_t i = 0; i < Wheels.GetCount(); ++i)
        if (Wheels[i]->AllFramesGoboType1()) set(CommandType::WheelSpin, 0, uint16_t(i + 1), 0);

    // What the user has set by hand.
    const struct {
        CommandType type;
        float value;
    } stored[] = {{CommandType::Zoom, Controls.Zoom},
                  {CommandType::Iris, Controls.Iris},
                  {CommandType::Focus, Controls.Focus},
                  {CommandType::SegmentX, Controls.XSegment},
                  {CommandType::SegmentY, Controls.YSegment},
                  {CommandType::ScaleX, Controls.XScale},
                  {CommandType::ScaleY, Controls.YScale},
                  {CommandType::KeystoneX, Controls.XKeystone},
                  {CommandType::KeystoneY, Controls.YKeystone},
                  {CommandType::ShiftX, Controls.XShift},
                  {CommandType::ShiftY, Controls.YShift},
                  {CommandType::BladesRotation, Controls.FramingShuttersAngle},
                  {CommandType::Filament, Controls.FilamentAngle}};
    // These controls go to number 1 alone, while the four blades below are numbered from 1 to 4.
    for (const auto& [type, value] : stored) set(type, 0, 1, value);
    for (uint16_t k = 0; k < 4; ++k) {
        set(CommandType::BladeInsertion, 0, uint16_t(k + 1), Controls.FramingShutterDepths[k]);
        set(CommandType::BladeAngle, 0, uint16_t(k + 1), Controls.FramingShutterAngles[k]);
    }
}

// Handles slot commands for scrolling wheels, where a level can stand between two frames.
// Everything else goes to the base class.
CommandResult LightingFixture::ExecuteCommand(RealTime::MechanicalCommandScope& scope, const Command& command,
                                              uint16_t level) {
    if (command.type != CommandType::Slot || !hasScrollingWheels_)
        return Fixture::ExecuteCommand(scope, command, level);
    // A first number of 0 is taken as 1. The first scrolling wheel with a fitting step decides the
    // result of the whole command, as the loop returns there.
    for (uint32_t number = std::max<uint32_t>(command.first, 1); number <= command.last; ++number) {
        if (number > Wheels.GetCount()) break;
        const LightingFixtureWheel& wheel = *Wheels[number - 1];
        if (wheel.Type != ScrollingWheel || !wheel.FrameList || wheel.FrameList->Frames.GetCount() < 2) continue;
        // The levels are shared out among the ways from each frame to the next. A level between two belongs to the
        // lower.
        const uint32_t steps = wheel.FrameList->Frames.GetCount() - 1;
        const float low = std::min(command.dmxFrom, command.dmxTo), high = std::max(command.dmxFrom, command.dmxTo);
        // Rising means that the value grows with the level, so a command with both of its ranges
        // given backwards still rises.
        const bool upwards = command.dmxFrom <= command.dmxTo ? command.valueFrom <= command.valueTo
                                                              : command.valueTo <= command.valueFrom;
        const float step = (high - low) / float(steps);
        for (uint32_t i = 0; i < steps; ++i) {
            // Both ends are rounded to whole levels. Levels 0 to 255 over six frames make five
            // steps of 51; rising, level 60 falls into the second, from 51 to 102, and gives 2 + 9
            // / 51 = 2.18. At 51 both neighbouring steps would give 2, so there is no jump.
            const float from = low + std::floor(float(i) * step + 0.5f);
            const float to = low + std::floor(float(i + 1) * step + 0.5f);
            if (float(level) < from || float(level) > to) continue;
            // With more steps than levels a step can begin and end on the same level; the part is
            // then 0 instead of a division by zero.
            const float part = to > from ? (float(level) - from) / (to - from) : 0;
            return scope.Apply(GetMechanical(), command, upwards ? float(i + 1) + part : float(i + 2) - part);
        }
    }
    // Also reached when no scrolling wheel was among the numbers or the level lies outside the
    // command's range.
    return Fixture::ExecuteCommand(scope, command, level);
}

} // namespace Model::Base
