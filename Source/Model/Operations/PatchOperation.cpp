/*
 * Puts devices into blocks that share an address and lays these one behind the other, going on
 * into the universe with the next number when one is full. The block layout and the step between
 * blocks are worked out in one place, so the channel count, the search for a free start and the
 * patching agree. ProposeStart only moves the project's start address; Run takes the old addresses
 * away and has PatchBlocks give new ones from there, which also leaves the start address ready for
 * the next run.
 */
#include "Model/Operations/PatchOperation.h"

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Visitor.h"
#include "Model/Operations/AddUniversesOperation.h"

#include <map>
#include <set>

namespace Model::Operations {

using namespace Base;

static constexpr uint32_t ChannelCount = Communication::Base::ChannelCount;

std::vector<Fixture*> PatchOperation::FindFixtures(Project& project, bool (Fixture::*question)() const) {
    std::vector<Fixture*> fixtures;
    FunctionVisitor visitor([&](Object* object) {
        auto* fixture = dynamic_cast<Fixture*>(object);
        if (fixture && (fixture->*question)()) fixtures.push_back(fixture);
    });
    project.VisitObjects(visitor);
    return fixtures;
}

/// Of a head that has an address apart from its lamp.
static bool IsHead(const UniversePatchable* device) {
    const auto* controller = dynamic_cast<const FixtureController*>(device);
    return controller && controller != controller->GetFixture().Controllers[0];
}

std::vector<PatchOperation::Block> PatchOperation::GetBlocks() const {
    // Lamps share addresses with lamps, but heads and what hangs on lamps only with their like, or dimmers would turn
    // them.
    auto getKind = [](const UniversePatchable* device) {
        const auto* controller = dynamic_cast<const FixtureController*>(device);
        const bool isPart = IsHead(device) || (controller && controller->GetFixture().IsAccessory());
        return isPart ? device->GetPersonalityIdentifier() : Core::Types::Uuid();
    };
    // A limit of 0 would never equal the size of a block that has a device, so all devices of a
    // kind would pile up in one.
    const size_t size = size_t(std::max<int32_t>(project_.PatchFixtureOverlap, 1));
    std::vector<Block> blocks;
    std::map<Core::Types::Uuid, size_t> last; // block of each kind
    for (UniversePatchable* device : devices_) {
        // A new kind gets the index of the block about to be added. With an overlap of 2, the
        // order lamp, head, lamp, lamp puts two lamps in block 0, the head in block 1 and the last
        // lamp in block 2.
        const auto [block, isFirst] = last.try_emplace(getKind(device), blocks.size());
        if (isFirst || blocks[block->second].devices.size() == size) {
            block->second = blocks.size();
            blocks.emplace_back();
        }
        Block& joined = blocks[block->second];
        joined.devices.push_back(device);
        joined.channelCount = std::max(joined.channelCount, device->GetChannelCount());
    }
    return blocks;
}

uint32_t PatchOperation::GetStep(const Block& block) const {
    // The gap counts from start to start, not from the end of a block. Blocks of 16 channels lie
    // at 0, 20 and 40 with a gap of 20, and at 0, 16 and 32 without one.
    return project_.PatchChannelGap > 0 ? uint32_t(project_.PatchChannelGap.Get()) : block.channelCount;
}

uint32_t PatchOperation::GetChannelsRequired() const {
    std::vector<Block> blocks = GetBlocks();
    if (blocks.empty()) return 0;
    // The last block needs only its own channels: three blocks of 16 with a gap of 20 take 20 + 20
    // + 16 = 56. Channels left over at the end of a universe aren't counted.
    uint32_t sum = blocks.back().channelCount;
    for (size_t i = 0; i + 1 < blocks.size(); ++i) sum += GetStep(blocks[i]);
    return sum;
}

DmxUniverse* PatchOperation::FindNext(const DmxUniverse& universe) const {
    DmxUniverse* next = nullptr;
    for (DmxUniverse* candidate : project_.DmxUniverses) {
        if (candidate->PatchBase != int64_t(universe.PatchBase) + 1) continue;
        if (next) return nullptr;
        next = candidate;
    }
    return next;
}

std::optional<uint16_t> PatchOperation::FindFreeStart(const std::vector<Block>& blocks, const IsTaken& isTaken,
                                                      const DmxUniverse& universe, uint32_t first) const {
    bool isPastTheEnd = false; // then so is every later start
    // The way that PatchBlocks will go.
    auto isFree = [&](const DmxUniverse* in, uint32_t channel) {
        for (const Block& block : blocks) {
            // A block isn't split between universes. If they have 512 channels, one of 16 still
            // fits at 496, but from 497 on it goes to channel 0 of the next.
            if (channel + block.channelCount > ChannelCount) {
                in = FindNext(*in);
                channel = 0;
            }
            isPastTheEnd = !in;
            if (!in || isTaken(in, channel, block.channelCount)) return false;
            channel += GetStep(block);
        }
        return true;
    };
    // The first block has to fit in here, or the start would lie in a universe that the blocks
    // leave at once. The upper limit still lets channel 0 be tried for a block larger than a
    // universe.
    const uint32_t firstCount = blocks.empty() ? 1 : std::clamp(blocks[0].channelCount, 1u, ChannelCount);
    for (uint32_t channel = first; channel + firstCount <= ChannelCount && !isPastTheEnd; ++channel) {
        if (isFree(&universe, channel)) return uint16_t(channel);
    }
    return std::nullopt;
}

bool PatchOperation::ProposeStart() {
    const Document::WriteTransactionLock lock(&project_);
    UniversePatchProperty& start = project_.PatchStartAddress;
    const auto& universes = project_.DmxUniverses;
    const std::vector<Block> blocks = GetBlocks();
    // Their present addresses don't stand in the way, since Run takes these away before it gives
    // new ones.
    const std::set<UniversePatchable*> own(devices_.begin(), devices_.end());
    // Found once, since each block asks again for each start.
    std::map<const DmxUniverse*, std::vector<UniversePatchable*>> others;
    auto isTaken = [&](const DmxUniverse* in, uint32_t channel, uint32_t count) {
        const auto [entry, isNew] = others.try_emplace(in);
        if (isNew) {
            entry->second = in->FindDevices(0, ChannelCount);
            std::erase_if(entry->second, [&](UniversePatchable* device) { return own.contains(device); });
        }
        return std::ranges::any_of(entry->second,
                                   [&](UniversePatchable* device) { return device->Overlaps(channel, count); });
    };
    bool hasAdded = false;
    // From there to the last universe, and then from the first.
    auto search = [&](DmxUniverse* from, uint32_t channel) {
        const uint32_t count = universes.GetCount(), first = from ? universes.FindNode(from) : 0;
        // One round more than there are universes brings the first one up again, now from channel
        // 0. With three universes and a start at channel 100 of index 1, the order is 1 from 100,
        // 2, 0, then 1 from 0. A count of 0 must not reach the remainder.
        for (uint32_t i = 0; count && i <= count; ++i) {
            DmxUniverse* universe = universes[(first + i) % count];
            const auto found = FindFreeStart(blocks, isTaken, *universe, i == 0 && from ? channel : 0);
            if (!found) continue;
            start.Set(universe, *found, hasAdded);
            return true;
        }
        return false;
    };
    bool isFound = search(start.Universe.Get(), start.Channel);
    // At worst each device needs a universe to itself.
    for (size_t i = 0; !isFound && i <= devices_.size(); ++i) {
        hasAdded = true;
        // The search goes round the older universes again, too, because blocks that ran past the
        // last one may now go on into the new one.
        isFound = search(&AddUniversesOperation::AddNext(project_), 0);
    }
    return hasAdded;
}

bool PatchOperation::Run(PromptHandler& prompt, DmxUniverse* universe, uint16_t channel) {
    if (universe) project_.PatchStartAddress.Set(universe, channel, true);
    // Heads don't count, so a lamp together with its heads passes as a single device.
    const bool isOne = std::ranges::count(devices_, false, IsHead) <= 1;
    if ((!universe || !isOne) && !prompt.ConfirmPatch(*this)) return false;
    if (!project_.PatchStartAddress.Universe) return false;

    project_.BeginWrite(Document::BeginMode::NewGroup);
    // All addresses go before the first new one is given, so devices that PatchBlocks doesn't
    // reach after a stop end up without an address rather than with their old one.
    for (UniversePatchable* device : devices_) {
        UniversePatchProperty& patch = *device->GetPatchProperty();
        if (patch.Universe) patch.Set(nullptr, patch.Channel, true); // a show that drives it is over
    }
    bool isWanted = PatchBlocks(prompt);
    project_.EndWrite(isWanted ? Document::EndMode::Commit : Document::EndMode::RollBack);
    return true;
}

bool PatchOperation::PatchBlocks(PromptHandler& prompt) {
    using enum PromptHandler::Overflow;
    DmxUniverse* universe = project_.PatchStartAddress.Universe.Get();
    uint32_t channel = project_.PatchStartAddress.Channel;
    bool asks = true;
    // Of all that is used again after a question.
    std::vector<Core::Types::Ref<NodeLife>> lives;
    for (UniversePatchable* device : devices_) {
        lives.push_back(device->GetPatchProperty()->Universe.GetOwner()->GetLife());
    }
    for (DmxUniverse* each : project_.DmxUniverses) lives.push_back(each->GetLife());
    for (Block& block : GetBlocks()) {
        if (channel + block.channelCount > ChannelCount) {
            DmxUniverse* next = FindNext(*universe);
            // Nobody shall find lamps without an address that the program didn't speak of.
            if (asks || !next) {
                // The document is free while the user thinks. Whatever else is written meanwhile joins this edit.
                project_.EndWrite(Document::EndMode::KeepGroupOpen);
                PromptHandler::Overflow answer = prompt.ResolveOverflow(*this, *universe, next);
                project_.BeginWrite(Document::BeginMode::ContinueGroup);
                // Once one of these nodes is gone, the pointers in the blocks may lead nowhere, so
                // nothing more is touched. True keeps what has been patched so far.
                if (!std::ranges::all_of(lives, [](const auto& life) { return life->GetNode(); })) return true;
                if (answer == Abort) return false;
                if (answer == Stop) break;
                asks = answer != ContinueUntilComplete;
            }
            if (!next) break;
            universe = next;
            channel = 0;
        }
        // All of them will do what the first one does, so light goes first.
        std::ranges::stable_partition(block.devices, [](const UniversePatchable* device) {
            const auto* controller = dynamic_cast<const FixtureController*>(device);
            return controller && controller->GetFixture().IsLit();
        });
        for (UniversePatchable* device : block.devices) {
            device->GetPatchProperty()->Set(universe, uint16_t(channel), true);
        }
        channel += GetStep(block);
    }
    // A full universe has no next address, but the one behind it has.
    if (DmxUniverse* next = channel >= ChannelCount ? FindNext(*universe) : nullptr) {
        universe = next;
        channel = 0;
    }
    // Without a next universe the start stays at the end of the full one, where no block fits, so
    // the next run begins with the question. A wide gap can lead far beyond the end, hence the
    // limit.
    project_.PatchStartAddress.Set(universe, uint16_t(std::min(channel, ChannelCount)), true);
    return true;
}

} // namespace Model::Operations
