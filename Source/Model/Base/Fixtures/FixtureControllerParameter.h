#pragma once

#include "Model/Base/Archive.h"
#include "Model/Base/UniversePatchable.h"
#include "Model/RealTime/Mechanical.h"

namespace Model::Base {

class Fixture;

/// What one range of a channel's values does to the fixture's mechanics. Commands that hold stand for no feature
/// of their own: whoever asks what a fixture can do passes over them.
using FixtureControllerCommand = RealTime::MechanicalCommand;

/// One DMX channel of a mode.
class FixtureControllerParameter {
  public:
    using String = Core::Types::String;
    using Command = FixtureControllerCommand;
    using Types = UniversePatchable::ByteRole;

    String name = String::Empty();
    /// High bytes take the low one from the channel at partner; low bytes and unknown types have no value themselves.
    Types type = Types::Single;
    int16_t partner = -1;
    std::vector<Command> commands;
    /// What most of the commands are for, from 1 to 15; 0 when there is no such thing.
    int32_t category = 0;

    /// Runs the commands that the value belongs to. True when that changed what other channels' commands do, so that
    /// these have to be repeated. A value that comes again does nothing unless it is forced.
    bool ApplyValue(Fixture& fixture, RealTime::MechanicalCommandScope& scope, uint16_t value, bool force);
    /// Forgets which value came last.
    void Reset();

    // The way back. Of the wanted command only type, code, layer and range of components count.
    /// What the channel can do that is nearest to the value.
    std::optional<float> FindNearestValue(const Command& wanted, float value) const;
    std::optional<uint16_t> ValueToDmx(const Command& wanted, float value) const;

    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);

    /// Once the commands are there.
    void FindCategory();

  private:
    std::optional<uint16_t> lastValue_;
    /// While the value stays in this range, its commands keep hold of what they set.
    struct Range {
        uint16_t from, to;
    };
    std::optional<Range> held_;
};

} // namespace Model::Base
