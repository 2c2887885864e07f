#include "Model/Operations/FindRoom.h"

#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Live/UniversePatchable.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/AddUniversesOperation.h"

#include <map>

namespace Model::Operations {

using namespace Base;
using Communication::Base::ChannelCount;

/// The first range from this channel on.
static std::optional<PatchAddress> FindFree(DmxUniverse& universe, size_t first, uint32_t channelCount) {
    while (first + channelCount <= ChannelCount) {
        const std::vector<UniversePatchable*> devices = universe.FindDevices(first, channelCount);
        if (devices.empty()) return PatchAddress{&universe, uint16_t(first)};
        for (UniversePatchable* device : devices) {
            first = std::max<size_t>(first, device->GetPatchProperty()->Channel + device->GetChannelCount());
        }
    }
    return std::nullopt;
}

PatchAddress FindRoom(Project& project, PatchAddress wanted, uint32_t channelCount,
                      const std::function<bool(UniversePatchable&)>& mayShare) {
    if (channelCount == 0 || channelCount > ChannelCount) return wanted;
    auto shares = [&](UniversePatchable* device) { return mayShare && mayShare(*device); };
    if (wanted.channel + channelCount <= ChannelCount &&
        std::ranges::all_of(wanted.universe->FindDevices(wanted.channel, channelCount), shares)) {
        return wanted;
    }

    const UniversePatchProperty& next = project.PatchStartAddress;
    std::optional<PatchAddress> found;
    if (next.Universe) found = FindFree(*next.Universe.Get(), next.Channel, channelCount);
    for (uint32_t i = 0; i < project.DmxUniverses.GetCount() && !found; ++i) {
        found = FindFree(*project.DmxUniverses[i], 0, channelCount);
    }
    if (!found) found = PatchAddress{&AddUniversesOperation::AddNext(project), 0};
    project.PatchStartAddress.Set(found->universe, uint16_t(found->channel + channelCount), true);
    return *found;
}

AddressKeeper::AddressKeeper(Project& project)
    : project_(project) {
    project.EndPlaying();
}

void AddressKeeper::Leave(FixtureController& controller, bool undoable) {
    if (!controller.Patch.Universe) return;
    away_.push_back({&controller, {controller.Patch.Universe.Get(), controller.Patch.Channel}});
    controller.Patch.Universe.Set(nullptr, undoable);
}

void AddressKeeper::Return() {
    std::map<PatchAddress, PatchAddress> moved;
    std::map<const UniversePatchable*, PatchAddress> origins;
    for (const auto& [controller, old] : away_) {
        // Those that shared an address, such as a dimmer's, go on sharing one.
        PatchAddress& address = moved.try_emplace(old, old).first->second;
        address = FindRoom(project_, address, controller->GetChannelCount(), [&](UniversePatchable& other) {
            // One that has only just moved there is a stranger.
            if (const auto at = origins.find(&other); at != origins.end() && at->second != old) return false;
            const auto* device = dynamic_cast<const FixtureController*>(&other);
            return device && device->Patch.Channel == address.channel &&
                   std::ranges::equal(device->GetActiveMode()->parameters, controller->GetActiveMode()->parameters, {},
                                      &FixtureControllerParameter::commands, &FixtureControllerParameter::commands);
        });
        controller->Patch.Set(address.universe, address.channel, true);
        origins[controller] = old;
    }
    away_.clear();
    for (const auto& [controller, before] : std::exchange(followers_, {})) {
        if (!before->Patch.Universe) continue;
        const PatchAddress behind{before->Patch.Universe.Get(),
                                  uint16_t(before->Patch.Channel + before->GetChannelCount())};
        const PatchAddress address = FindRoom(project_, behind, controller->GetChannelCount());
        controller->Patch.Set(address.universe, address.channel, true);
    }
}

} // namespace Model::Operations
