#pragma once

#include "Model/Base/Archive.h"
#include "Model/Base/Live/UniversePatchable.h"
#include "Model/RealTime/Mechanical.h"

namespace Model::Base {

/// What one range of a channel's values does to the fixture's mechanics. Commands that hold stand for no feature
/// of their own: whoever asks what a fixture can do passes over them.
using FixtureControllerCommand = RealTime::MechanicalCommand;

/// One DMX channel of a mode.
class FixtureControllerParameter {
  public:
    using String = Core::Types::String;
    using Command = FixtureControllerCommand;
    using Types = UniversePatchable::ByteRole;
    using ChannelKind = UniversePatchable::ChannelKind;

    String name = String::Empty();
    /// High bytes take the low one from the channel at partner; low bytes and unknown types have no value themselves.
    Types type = Types::Single;
    int16_t partner = -1;
    std::vector<Command> commands;
    /// What most of the commands are for.
    ChannelKind category = ChannelKind::Other;

    // From values to levels. Of the wanted command only type, code, layer and range of components count.

    /// What the channel can do that is nearest to the value.
    std::optional<float> FindNearestValue(const Command& wanted, float value) const;
    std::optional<uint16_t> ValueToDmx(const Command& wanted, float value) const;
    /// The level that leaves the mechanics most as they are; 0 when every command would do something else.
    uint16_t FindLevel(const RealTime::Mechanical& mechanical) const;

    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);

    /// Once the commands are there.
    void FindCategory();
};

} // namespace Model::Base
