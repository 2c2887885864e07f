/*
 * Turns the levels of a mode's channels into commands on a fixture, and a wanted value or the
 * state of the mechanics back into levels. Finish has to run once the stored fields are in place,
 * as it builds the names, the program and the starting colour modes from them. ApplyLevels then
 * compares new levels with the last ones, first as a whole and then by channel, and passes what
 * changed to ApplyValue. Between calls, the last levels and the held ranges stay in the mode.
 */
#include "Model/Base/Fixtures/FixtureControllerMode.h"

#include "Model/Base/Fixtures/DmxUniverseFeedbackBuffer.h"
#include "Model/Base/Fixtures/Fixture.h"

namespace Model::Base {

using namespace Core;

// --- what follows from the channels ---

namespace {

/// Commands that tell which way of mixing colours the cells start with.
bool SetsCellMode(const FixtureControllerCommand& command) {
    using Type = FixtureControllerCommand::Type;
    const Type type = command.type;
    // The layer is an index into cellModes, which has two entries, so the limit here also protects
    // that access. The comparisons rely on the order of the types.
    return !command.hold && command.layer < 2 &&
           (type == Type::White || (type >= Type::Red && type <= Type::Auxiliary5) ||
            (type >= Type::SelectColorMode && type <= Type::ControlBlue) ||
            (type >= Type::Hue && type <= Type::Luminance));
}

} // namespace

// Can run again after a change, as it builds everything anew. Options named Version wait for the
// second loop, so that they stand last: Version 2.1, Fan with Low and a switch Silent that is on
// give "Standard [Fan=Low] [Silent] 2.1". A switch that is off is left out.
void FixtureControllerMode::Finish() {
    displayName = name;
    for (const Option& option : options) {
        if (option.name == u"Version") continue;
        if (option.kind != Option::Switch) {
            displayName = displayName + u" [" + option.name + u"=" + option.value + u"]";
        } else if (option.value == u"true") {
            displayName = displayName + u" [" + option.name + u"]";
        }
    }
    for (const Option& option : options) {
        if (option.name == u"Version") displayName = displayName + u" " + option.value;
    }
    // FixtureController::FindModeLike compares this text to recognise a mode.
    displayNameWithChannels = displayName + u" (" + String::FromInteger(int32_t(parameters.size())) +
                              (parameters.size() > 1 ? u" chs)" : u" ch)");

    program_ = FixtureControllerProgram::Get(parameters);
    // Needs the new program, whose channels decide how many states there are.
    Reset();

    for (std::vector<uint32_t>& modes : cellModes) modes.clear();
    coarseFirstAxis = false;
    for (const FixtureControllerParameter& parameter : parameters) {
        for (const Command& command : parameter.commands) {
            if (SetsCellMode(command)) {
                std::vector<uint32_t>& modes = cellModes[command.layer];
                // New entries are 0, which means that no mode is known yet.
                if (modes.size() < command.last) modes.resize(command.last);
                // Cells count from 1 and entries from 0: a command for 1 to 3 fills entries 0 to
                // 2. A first of 0 is taken as 1, and 0 to 0 fills nothing.
                for (size_t cell = std::max<size_t>(command.first, 1); cell <= command.last; ++cell) {
                    // The first command with a code wins; later ones only fill gaps.
                    if (!modes[cell - 1]) modes[cell - 1] = command.code;
                }
            }
            const bool turns = command.type == Command::Type::Pan || command.type == Command::Type::Tilt;
            coarseFirstAxis |=
                parameter.type == FixtureControllerParameter::Types::Single && turns && command.first == 1;
        }
    }
}

// --- levels ---

void FixtureControllerMode::Reset() {
    // Held ranges are forgotten without being released, which is the difference from Repeat.
    lastLevels_.clear();
    states_.assign(program_ ? program_->GetChannels().size() : 0, {});
}

void FixtureControllerMode::Repeat() {
    lastLevels_.clear();
    // None is larger than any level of 16 bits, so the next comparison in ApplyLevels finds each
    // channel changed.
    for (ChannelState& state : states_) state.value = ChannelState::None;
}

void FixtureControllerMode::ApplyLevels(Fixture& fixture, std::span<const uint8_t> levels) {
    // Fewer levels than parameters arrive when the patch runs over the end of the universe.
    const size_t count = std::min(parameters.size(), levels.size());
    levels = levels.first(count);
    if (std::ranges::equal(levels, lastLevels_)) return;
    lastLevels_.assign(levels.begin(), levels.end());
    if (!program_) return;

    RealTime::MechanicalCommandScope scope;
    const std::vector<FixtureControllerProgram::Channel>& channels = program_->GetChannels();
    auto apply = [&](bool force) {
        bool changed = false;
        for (size_t i = 0; i < channels.size(); ++i) {
            const FixtureControllerProgram::Channel& channel = channels[i];
            const bool hasLow = channel.low != FixtureControllerProgram::Channel::None;
            // A pair is skipped when either half is missing: with 12 levels, number 11 with its
            // low half at 12 does not run on half a value.
            if (channel.number >= count || (hasLow && channel.low >= count)) continue;
            uint16_t value = levels[channel.number];
            // High 128 and low 64 give 128 * 256 + 64 = 32832.
            if (hasLow) value = uint16_t(value << 8 | levels[channel.low]);
            if (!force && states_[i].value == value) continue;
            changed |= ApplyValue(fixture, scope, program_->GetCommands(channel), value, states_[i]);
        }
        return changed;
    };
    // A changed mode decides what the other channels' commands mean.
    if (apply(false)) apply(true);
}

bool FixtureControllerMode::ApplyValue(Fixture& fixture, RealTime::MechanicalCommandScope& scope,
                                       std::span<const Command> commands, uint16_t value, ChannelState& state) const {
    bool changed = false;
    // Release comes before the new commands. If 10 to 19 is held and the value goes from 15 to 25,
    // the commands with exactly that range are released and the range becomes 1 to 0, which is
    // empty.
    if (state.heldFrom <= state.heldTo && (value < state.heldFrom || value > state.heldTo)) {
        for (const Command& command : commands) {
            if (command.dmxFrom != state.heldFrom || command.dmxTo != state.heldTo) continue;
            scope.Release(fixture.GetMechanical(), command);
        }
        state.heldFrom = 1;
        state.heldTo = 0;
        // Makes ApplyLevels repeat the other channels, so that they can set what was held until
        // now.
        changed = true;
    }
    for (const Command& command : commands) {
        // Both ends belong to the range. Ranges may overlap, and then each matching command runs,
        // in stored order.
        if (value < command.dmxFrom || value > command.dmxTo) continue;
        if (command.type == Command::Type::Hold) {
            state.heldFrom = command.dmxFrom;
            state.heldTo = command.dmxTo;
        } else if (fixture.ExecuteCommand(scope, command, value) == RealTime::CommandResult::ModeChanged) {
            changed = true;
        }
    }
    state.value = value;
    return changed;
}

bool FixtureControllerMode::SupportsCommand(const Command& wanted) const {
    return std::ranges::any_of(parameters, [&](const FixtureControllerParameter& parameter) {
        return std::ranges::any_of(parameter.commands, [&](const Command& command) {
            const bool anywhere = wanted.first == 0 && wanted.last == 0;
            // A code of 0 accepts any code, and components 0 to 0 accept any. Otherwise the
            // command has to cover all that is wanted: 1 to 4 serves 2 to 3, but 3 to 4 does not.
            return command.type == wanted.type && (wanted.code == 0 || command.code == wanted.code) &&
                   command.layer == wanted.layer && !command.hold &&
                   (anywhere || (command.first <= wanted.first && wanted.last <= command.last));
        });
    });
}

// Works in two rounds. The first finds the value closest to the wanted one over all channels, the
// second writes it to the first channel that has a level for it. So 1.2 on a range from 0 to 1 is
// sent as 1 instead of being refused.
bool FixtureControllerMode::WriteCommandValue(DmxUniverse& universe, uint16_t start, const Command& wanted, float value,
                                              DmxUniverseFeedbackBuffer* feedback) const {
    std::optional<float> nearest;
    for (const FixtureControllerParameter& parameter : parameters) {
        const std::optional<float> found = parameter.FindNearestValue(wanted, value);
        // On equal distance the earlier channel's value stays.
        if (found && (!nearest || std::abs(value - *nearest) > std::abs(value - *found))) nearest = found;
    }
    if (!nearest) return false;

    auto write = [&](size_t offset, uint8_t level) {
        const size_t channel = start + offset;
        // Channels beyond the end are left out, just as ApplyUniverseLevels leaves them out.
        if (channel >= Communication::Base::ChannelCount) return;
        if (feedback) {
            // The buffer takes levels for an outside universe as well.
            feedback->SetLevel(&universe, uint16_t(channel), level);
        } else if (!universe.GetExternalUniverse().IsValid()) {
            universe.SetLevel(uint16_t(channel), level);
        }
    };
    for (size_t i = 0; i < parameters.size(); ++i) {
        const FixtureControllerParameter& parameter = parameters[i];
        const std::optional<uint16_t> level = parameter.ValueToDmx(wanted, *nearest);
        if (!level) continue;
        if (parameter.type == FixtureControllerParameter::Types::Single) {
            write(i, uint8_t(*level));
            return true;
        }
        // The partner is the index of the low half within parameters, so it is checked before use.
        const size_t low = size_t(parameter.partner);
        if (parameter.type != FixtureControllerParameter::Types::High || low >= parameters.size()) return false;
        // 32832 is split into 128 here and 64 in the partner.
        write(i, uint8_t(*level >> 8));
        write(low, uint8_t(*level));
        return true;
    }
    return false;
}

// The reverse of ApplyLevels. A low half writes nothing on its own turn and is filled by its high
// half, so it doesn't matter which of them comes first. What no parameter sets stays 0.
std::vector<uint8_t> FixtureControllerMode::FindLevels(const RealTime::Mechanical& mechanical) const {
    std::vector<uint8_t> levels(parameters.size());
    for (size_t i = 0; i < parameters.size(); ++i) {
        const FixtureControllerParameter& parameter = parameters[i];
        const uint16_t level = parameter.FindLevel(mechanical);
        if (parameter.type == FixtureControllerParameter::Types::Single) {
            levels[i] = uint8_t(level);
        } else if (const auto low = size_t(parameter.partner);
                   parameter.type == FixtureControllerParameter::Types::High && low < levels.size()) {
            levels[i] = uint8_t(level >> 8);
            levels[low] = uint8_t(level);
        }
    }
    return levels;
}

// --- storage ---

void FixtureControllerMode::StreamFields(StreamArchive& archive) {
    constexpr uint32_t Options = 2021000027;
    archive(libraryIdentifier);
    archive(name);
    if (archive.Since(Options)) {
        archive.Records(options, [&](Option& option) {
            archive(option.name);
            archive(option.kind);
            archive(option.value);
        });
    }
    archive.Records(parameters, [&](FixtureControllerParameter& parameter) { archive(parameter); });
    // Last, because the names need the options and the program needs the parameters.
    if (archive.IsReading()) Finish();
}

void FixtureControllerMode::TreeFields(TreeArchive& archive) {
    archive(u"LibraryIdentifier"_s, libraryIdentifier);
    archive(u"Name"_s, name);
    archive.Records(u"Parameter"_s, parameters);
    if (archive.IsReading()) Finish();
}

} // namespace Model::Base
