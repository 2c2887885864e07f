/*
 * Finds free channel ranges for devices, and takes fixture controllers off their addresses and
 * back on while their channel counts change. The keeper is used in order: Leave or Follow for each
 * controller, then the change of channels, then Return. Return puts those that left back first, as
 * near to their old address as it can, and then places the followers behind their predecessors.
 * Both fall back on FindRoom, which moves the project's start address on whenever it has to look
 * elsewhere.
 */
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
    // Goes on behind whatever is in the way: if 5 channels are wanted from 10 and a device covers
    // 8 to 13, the next try is at 14. The maximum keeps the search from going backwards.
    while (first + channelCount <= ChannelCount) {
        const std::vector<UniversePatchable*> devices = universe.FindDevices(first, channelCount);
        if (devices.empty()) return PatchAddress{&universe, uint16_t(first)};
        for (UniversePatchable* device : devices) {
            first = std::max<size_t>(first, device->GetPatchProperty()->Channel + device->GetChannelCount());
        }
    }
    return std::nullopt;
}

PatchAddress FindRoom(Project& project, PatchAddress wanted, uint32_t channelCount) {
    // No universe can hold such a count, so the address goes back unchecked.
    if (channelCount == 0 || channelCount > ChannelCount) return wanted;
    if (wanted.channel + channelCount <= ChannelCount &&
        wanted.universe->FindDevices(wanted.channel, channelCount).empty()) {
        return wanted;
    }

    const UniversePatchProperty& next = project.PatchStartAddress;
    std::optional<PatchAddress> found;
    if (next.Universe) found = FindFree(*next.Universe.Get(), next.Channel, channelCount);
    for (uint32_t i = 0; i < project.DmxUniverses.GetCount() && !found; ++i) {
        found = FindFree(*project.DmxUniverses[i], 0, channelCount);
    }
    if (!found) found = PatchAddress{&AddUniversesOperation::AddNext(project), 0};
    // The next search begins behind this device: 12 channels found at 20 make it 32. The channel
    // may come to equal ChannelCount, in which case FindFree finds nothing there and the other
    // universes are tried.
    project.PatchStartAddress.Set(found->universe, uint16_t(found->channel + channelCount), true);
    return *found;
}

AddressKeeper::AddressKeeper(Project& project)
    : project_(project) {
    project.EndPlaying();
}

void AddressKeeper::Leave(FixtureController& controller, uint32_t channelCount, bool undoable) {
    // One without a universe is not noted, so Return won't patch it either.
    if (!controller.Patch.Universe) return;
    away_.push_back({&controller, {controller.Patch.Universe.Get(), controller.Patch.Channel}, channelCount});
    controller.Patch.Universe.Set(nullptr, undoable);
}

void AddressKeeper::Return() {
    // In a row that needs more channels, each comes behind the one before it. Those that need no more keep their place.
    std::ranges::stable_sort(away_, {}, [this](const Away& each) {
        // False sorts before true, so those that don't grow come first. Of two that grow from 4 to
        // 6 channels at 10 and 14, the first stays at 10 and the second, finding 14 taken, goes to
        // 16.
        return std::tuple(each.controller->GetChannelCount() > each.channelCount,
                          project_.DmxUniverses.Find(each.address.universe), each.address.channel);
    });
    // From the address that was left to the one that now stands for it. If 14 has become 16, the
    // next controller from 14 starts at 16 too.
    std::map<PatchAddress, PatchAddress> moved;
    std::map<const UniversePatchable*, PatchAddress> origins;
    // Who needs another universe waits, or he would take the place of somebody who comes back there.
    for (const bool mayLeave : {false, true}) {
        for (const auto& [controller, old, oldCount] : away_) {
            if (controller->Patch.Universe) continue; // is back
            // Those that shared an address, such as a dimmer's, go on sharing one.
            PatchAddress& address = moved.try_emplace(old, old).first->second;
            const uint32_t channelCount = controller->GetChannelCount();
            auto mayShare = [&](UniversePatchable* other) {
                // One that has only just moved there is a stranger.
                if (const auto at = origins.find(other); at != origins.end() && at->second != old) return false;
                // Sharing takes the same first channel and the same commands in the same order;
                // otherwise one set of levels would mean different things to the two.
                const auto* device = dynamic_cast<const FixtureController*>(other);
                return device && device->Patch.Channel == address.channel &&
                       std::ranges::equal(device->GetActiveMode()->parameters, controller->GetActiveMode()->parameters,
                                          {}, &FixtureControllerParameter::commands,
                                          &FixtureControllerParameter::commands);
            };
            if (address.channel + channelCount > ChannelCount ||
                !std::ranges::all_of(address.universe->FindDevices(address.channel, channelCount), mayShare)) {
                const auto behind = FindFree(*address.universe, address.channel, channelCount);
                // In the first round it stays unpatched, and its entry in moved stays as it was
                // for the second.
                if (!behind && !mayLeave) continue;
                address = behind ? *behind : FindRoom(project_, address, channelCount);
            }
            controller->Patch.Set(address.universe, address.channel, true);
            origins[controller] = old;
        }
    }
    away_.clear();
    // Followers come last, because the address of the one before must be settled: if that is at 20
    // with 6 channels, 26 is wanted. One that follows another follower has to be added after it.
    for (const auto& [controller, before] : std::exchange(followers_, {})) {
        if (!before->Patch.Universe) continue;
        const PatchAddress behind{before->Patch.Universe.Get(),
                                  uint16_t(before->Patch.Channel + before->GetChannelCount())};
        const PatchAddress address = FindRoom(project_, behind, controller->GetChannelCount());
        controller->Patch.Set(address.universe, address.channel, true);
    }
}

} // namespace Model::Operations
