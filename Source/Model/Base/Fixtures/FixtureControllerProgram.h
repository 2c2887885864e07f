#pragma once

#include "Model/Base/Fixtures/FixtureControllerParameter.h"

namespace Model::Base {

/// What the channels of a mode do, packed for the frames. Never changes, and modes that do the same share it: however
/// many fixtures of a type there are, their levels run through the same few kilobytes.
class FixtureControllerProgram {
  public:
    using Command = FixtureControllerCommand;

    /// One that has a value itself.
    struct Channel {
        static constexpr uint32_t None = ~0u;

        uint32_t number;
        uint32_t low; ///< the channel with the low byte, or none
        uint32_t firstCommand, lastCommand;
        friend bool operator==(const Channel&, const Channel&) = default;
    };

    static std::shared_ptr<const FixtureControllerProgram> Get(const std::vector<FixtureControllerParameter>& channels);

    const std::vector<Channel>& GetChannels() const { return channels_; }
    std::span<const Command> GetCommands(const Channel& channel) const {
        return std::span(commands_).subspan(channel.firstCommand, channel.lastCommand - channel.firstCommand);
    }

  private:
    size_t GetHash() const;

    std::vector<Channel> channels_;
    std::vector<Command> commands_;
};

} // namespace Model::Base
