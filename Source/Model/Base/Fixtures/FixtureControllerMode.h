#pragma once

#include "Model/Base/Fixtures/FixtureControllerProgram.h"

namespace Model::Base {

class DmxUniverse;
class DmxUniverseFeedbackBuffer;
class Fixture;

/// One way in which a fixture takes DMX: what each of its channels does. Comes whole from a definition and is only ever
/// replaced as a whole.
class FixtureControllerMode {
  public:
    using String = Core::Types::String;
    using Uuid = Core::Types::Uuid;
    using Command = FixtureControllerCommand;

    struct Option {
        static constexpr uint32_t Switch = 1; ///< with the value "true" when it is on

        String name = String::Empty();
        uint32_t kind = 0;
        String value = String::Empty();
    };

    Uuid libraryIdentifier;
    String name = String::Empty();
    std::vector<Option> options;
    std::vector<FixtureControllerParameter> parameters;

    // What follows from these once Finish has run.
    String displayName = String::Empty();             ///< "Standard [Silent] 2.1"
    String displayNameWithChannels = String::Empty(); ///< "Standard [Silent] 2.1 (12 chs)"
    /// The colour mode that each layer of the cells starts in; 0 for none.
    std::vector<uint32_t> cellModes[2];
    /// A channel of 8 bits drives the first axis.
    bool coarseFirstAxis = false;

    void Finish();
    /// So that the next levels count, whatever came last.
    void Reset();
    /// The same, but what a channel holds stays held until its level changes.
    void Repeat();

    /// Runs the commands of what the universe sends to the first channels. Costs next to nothing while that stays the
    /// same.
    void ApplyLevels(Fixture& fixture, std::span<const uint8_t> levels);
    /// Whether any channel drives what the command names.
    bool SupportsCommand(const Command& wanted) const;
    /// Asks for the levels with which the mode comes nearest to the value. Without a buffer they go to the universe,
    /// unless that belongs to an outside one. False when no channel can do it.
    bool WriteCommandValue(DmxUniverse& universe, uint16_t start, const Command& wanted, float value,
                           DmxUniverseFeedbackBuffer* feedback) const;

    /// Of all channels, for a fixture to stay, or to become, as these mechanics are.
    std::vector<uint8_t> FindLevels(const RealTime::Mechanical& mechanical) const;

    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);

  private:
    /// What a channel did last.
    struct ChannelState {
        static constexpr uint32_t None = ~0u;

        uint32_t value = None;
        /// While the value stays in this range, its commands keep hold of what they set. Empty for none.
        uint16_t heldFrom = 1, heldTo = 0;
    };
    /// Runs the commands that the value belongs to. True when that changed what other channels' commands do, so that
    /// these have to be repeated.
    bool ApplyValue(Fixture& fixture, RealTime::MechanicalCommandScope& scope, std::span<const Command> commands,
                    uint16_t value, ChannelState& state) const;

    std::shared_ptr<const FixtureControllerProgram> program_;
    std::vector<ChannelState> states_; ///< for each channel of the program
    std::vector<uint8_t> lastLevels_;
};

} // namespace Model::Base
