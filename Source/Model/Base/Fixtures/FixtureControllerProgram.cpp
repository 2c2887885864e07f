/*
 * Packs the channels that carry a value, with their commands, into two flat arrays and returns a
 * program that holders of equal channel lists share. The hash picks a bucket of weak references; a
 * full comparison under the lock then decides whether a living program is reused.
 */
#include "Model/Base/Fixtures/FixtureControllerProgram.h"

#include <mutex>
#include <unordered_map>

namespace Model::Base {

std::shared_ptr<const FixtureControllerProgram>
FixtureControllerProgram::Get(const std::vector<FixtureControllerParameter>& channels) {
    auto program = std::make_shared<FixtureControllerProgram>();
    for (size_t i = 0; i < channels.size(); ++i) {
        const FixtureControllerParameter& parameter = channels[i];
        const bool isHigh = parameter.type == FixtureControllerParameter::Types::High;
        if (!isHigh && parameter.type != FixtureControllerParameter::Types::Single) continue;
        if (isHigh && size_t(parameter.partner) >= channels.size()) continue; // none is beyond the end
        const uint32_t low = isHigh ? uint32_t(parameter.partner) : Channel::None;
        const size_t first = program->commands_.size();
        program->commands_.insert(program->commands_.end(), parameter.commands.begin(), parameter.commands.end());
        // The range ends one past the last command: two channels with three and two commands get 0
        // to 3 and 3 to 5.
        program->channels_.push_back({uint32_t(i), low, uint32_t(first), uint32_t(program->commands_.size())});
    }

    static std::mutex lock;
    static std::unordered_map<size_t, std::vector<std::weak_ptr<const FixtureControllerProgram>>> known;
    std::lock_guard guard(lock);
    auto& alike = known[program->GetHash()];
    // Weak references let a program die with its last holder; dead entries go when their bucket is
    // next searched.
    std::erase_if(alike, [](const auto& entry) { return entry.expired(); });
    for (const auto& entry : alike) {
        auto shared = entry.lock();
        if (shared && shared->channels_ == program->channels_ && shared->commands_ == program->commands_) return shared;
    }
    alike.push_back(program);
    return program;
}

size_t FixtureControllerProgram::GetHash() const {
    size_t hash = channels_.size();
    auto add = [&](size_t value) { hash = (hash ^ value) * 0x100000001B3; };
    for (const Command& command : commands_) {
        // Levels and other fields left out here merely lead to a shared bucket, where Get tells
        // the programs apart.
        add(size_t(command.type) << 32 | command.code);
        add(size_t(command.first) << 48 | size_t(command.last) << 32 | size_t(command.dmxFrom) << 16 | command.dmxTo);
    }
    return hash;
}

} // namespace Model::Base
