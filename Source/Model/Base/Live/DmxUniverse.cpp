/*
 * Merges live, blind and override levels into one output that devices copy. Whoever changes a
 * source stores it under lock_, then ComputeOutput rebuilds the output. Changes from within the
 * program are announced at once in a write transaction; received ones just set a flag, which
 * AnnounceReceivedLevels turns into a notification later. The connection to an outside universe
 * has its own connectionLock_, taken before lock_, and lock_ is released before the communication
 * manager is called.
 */
#include "Model/Base/Live/DmxUniverse.h"

#include "Core/Translation.h"
#include "Model/Base/Document/ExchangeStep.h"
#include "Model/Base/Live/UniversePatchable.h"
#include "Model/Base/Project/Project.h"
#include "Platform/Clock.h"

namespace Model::Base {

using namespace Core;
using Communication::Base::ChannelCount;
using Communication::Base::CommunicationManager;

DmxUniverse::~DmxUniverse() {
    // The manager holds a plain pointer to this handler, which must not outlive the object.
    Disconnect();
}

// --- levels ---

bool DmxUniverse::IsBlindActive() const {
    // Reads what lock_ guards, so the caller has to hold it.
    switch (blindMode_) {
    case BlindModes::Never:
        return false;
    case BlindModes::Only:
        return true;
    default:
        // Blind levels delivered at 10000 ms count up to 11499 ms and no longer at 11500. Before
        // the first delivery they do not count at all.
        return blindReceived_ && Platform::GetMilliseconds() - blindTime_ < BlindTimeout;
    }
}

void DmxUniverse::ComputeOutput() {
    // LevelsReceived and Detach come here with lock_ already held, so the lock has to allow the
    // same thread in again.
    CriticalSectionGuard guard(lock_);
    blindActive_ = IsBlindActive();
    output_ = blindActive_ ? blind_ : live_;
    // Overrides are laid on last and so win over either source. The test of the mask ends the loop
    // at once when there are none.
    for (size_t i = 0; i < ChannelCount && overrideMask_.any(); ++i) {
        if (overrideMask_[i]) output_[i] = overrides_[i];
    }
}

void DmxUniverse::LocalLevelsSet() {
    // The transaction comes before lock_, which ComputeOutput has released again by the time
    // listeners are told and ask for levels. Callers must not hold lock_ here.
    Document::WriteTransactionLock lock(GetDocument());
    ComputeOutput();
    NotifyPropertyChanged(LocalLevelsChanged, {});
}

DmxUniverse::Levels DmxUniverse::GetLevels() const {
    CriticalSectionGuard guard(lock_);
    return output_;
}

void DmxUniverse::CopyLevels(size_t first, std::span<uint8_t> levels) const {
    CriticalSectionGuard guard(lock_);
    // Nothing is clipped: first plus the size must not exceed ChannelCount, or the subspan is
    // undefined.
    std::ranges::copy(std::span(output_).subspan(first, levels.size()), levels.begin());
}

std::vector<UniversePatchable*> DmxUniverse::FindDevices(size_t first, size_t count) const {
    std::vector<UniversePatchable*> devices;
    ForEachReferrer([&](const DocumentNode* referrer, uint32_t) {
        auto* device = dynamic_cast<UniversePatchable*>(const_cast<DocumentNode*>(referrer));
        // Referrers of other kinds fail the cast, and detached devices are passed over.
        if (device && referrer->IsAttached() && device->Overlaps(first, count)) devices.push_back(device);
    });
    return devices;
}

void DmxUniverse::ExchangeLevels(Levels& levels, const ChannelMask& channels) {
    {
        CriticalSectionGuard guard(lock_);
        for (size_t i = 0; i < ChannelCount; ++i) {
            // A swap rather than a copy, so the same call made again restores the former state.
            // With 10 live and 200 given, 200 becomes live and the caller holds 10. Channels
            // outside the mask stay untouched on both sides.
            if (channels[i]) std::swap(live_[i], levels[i]);
        }
    }
    LocalLevelsSet();
}

void DmxUniverse::SetLevels(const Levels& levels, const ChannelMask& channels) {
    if (Project* project = GetProject()) project->TakeOverPlayedLook();
    // ExchangeLevels writes the old levels into its argument, so it gets a copy.
    Levels wanted = levels;
    ExchangeLevels(wanted, channels);
    // No undo step is recorded here; the document is merely marked as changed.
    if (Document* document = GetDocument()) document->GetUndo().MarkChanged();
}

void DmxUniverse::SetLevel(uint16_t channel, uint8_t level) {
    if (channel >= ChannelCount) return;
    Levels levels{};
    levels[channel] = level;
    SetLevels(levels, ChannelMask().set(channel));
}

void DmxUniverse::ChangeWithUndo(Levels levels, const ChannelMask& channels) {
    // The closure owns its levels and is mutable, since they trade places with the live ones on
    // each run. The first run has to come before recording: from then on it holds the old levels,
    // which undo needs.
    auto exchange = [this, levels, channels]() mutable { ExchangeLevels(levels, channels); };
    exchange();
    ExchangeStep::Record(*this, true, std::move(exchange));
}

void DmxUniverse::SetLevelsWithUndo(size_t first, std::span<const uint8_t> levels) {
    if (Project* project = GetProject()) project->TakeOverPlayedLook();
    Levels wanted{};
    ChannelMask channels;
    // With 512 channels, four levels from 510 set 510 and 511 and drop the other two.
    for (size_t i = 0; i < levels.size() && first + i < ChannelCount; ++i) {
        wanted[first + i] = levels[i];
        channels.set(first + i);
    }
    ChangeWithUndo(wanted, channels);
}

void DmxUniverse::PrepareLevels(size_t first, std::span<const uint8_t> levels) {
    // Levels alone may be left from a device that has gone.
    if (GetExternalUniverse().IsValid() || !FindDevices(first, levels.size()).empty()) return;
    SetLevelsWithUndo(first, levels);
}

void DmxUniverse::SetOverrides(const Levels& levels, const ChannelMask& channels) {
    {
        CriticalSectionGuard guard(lock_);
        // Replaces the former set as a whole: a channel missing from the new mask falls back to
        // live or blind.
        overrides_ = levels;
        overrideMask_ = channels;
    }
    LocalLevelsSet();
}

bool DmxUniverse::IsOverridden(uint16_t channel) const {
    CriticalSectionGuard guard(lock_);
    return channel < ChannelCount && overrideMask_[channel];
}

void DmxUniverse::TakeOverOverrides() {
    Levels levels;
    ChannelMask channels;
    {
        CriticalSectionGuard guard(lock_);
        levels = overrides_;
        // Swapping with an empty mask ends the overrides. Undo later brings back the live levels,
        // not the overrides.
        std::swap(channels, overrideMask_);
    }
    // Without overrides no empty undo step is left behind.
    if (channels.any()) ChangeWithUndo(levels, channels);
}

void DmxUniverse::LevelsReceived(Communication::Base::Universe&, const Levels& live, const Levels& blind,
                                 uint32_t blindTime, Communication::Base::LevelFlags flags) {
    CriticalSectionGuard guard(lock_);
    if (flags.liveChanged) live_ = live;
    if (flags.blindChanged) blind_ = blind;
    if (flags.blindDelivered) {
        blindTime_ = blindTime;
        blindReceived_ = true;
    }
    // Judged after the new time is stored, so that a first delivery of blind levels switches over
    // at once.
    bool blindActive = IsBlindActive();
    // Stored, but without effect on the output: for instance new live levels while blind ones are
    // in force.
    if (blindActive == blindActive_ && !(blindActive ? flags.blindChanged : flags.liveChanged)) return;
    ComputeOutput();
    received_ = true;
    if (Project* project = GetProject()) project->SetLiveDataPending();
}

void DmxUniverse::UniverseRemoved(Communication::Base::Universe& universe) {
    CriticalSectionGuard guard(lock_);
    // The name is kept, so ConnectByName can find the universe when it returns.
    if (externalUniverse_ == universe.GetIdentifier()) externalUniverse_ = Uuid();
}

void DmxUniverse::AnnounceReceivedLevels() {
    // The flag is cleared before telling, so levels that arrive meanwhile are announced by the
    // next call.
    if (received_.exchange(false)) NotifyPropertyChanged(RemoteLevelsChanged, {});
}

void DmxUniverse::Detach(bool restoring) {
    Stored::Detach(restoring);
    // Playing may end before undo brings the universe back.
    CriticalSectionGuard guard(lock_);
    overrideMask_.reset();
    ComputeOutput();
}

void DmxUniverse::NotifyPropertyChanged(uint32_t property, Change change) {
    if (property == BlindLevelsMode.GetIdentifier()) {
        {
            CriticalSectionGuard guard(lock_);
            // A copy under lock_, because levels may arrive on another thread, which must not read
            // the property itself.
            blindMode_ = BlindLevelsMode;
        }
        if (IsAttached()) LocalLevelsSet();
    }
    Stored::NotifyPropertyChanged(property, change);
}

// --- the connection to the outside ---

bool DmxUniverse::Connect(const Uuid& identifier) {
    {
        // Stored before the handler is added, so that a removal reported right afterwards finds
        // the identifier to clear.
        CriticalSectionGuard guard(lock_);
        externalUniverse_ = identifier;
    }
    CommunicationManager* manager = CommunicationManager::GetCurrent();
    if (identifier.IsValid() && manager && manager->AddUniverseHandler(identifier, this)) return true;
    // A nil identifier, a missing manager or a refusal all end here, unconnected.
    CriticalSectionGuard guard(lock_);
    externalUniverse_ = Uuid();
    return false;
}

void DmxUniverse::Disconnect() {
    CriticalSectionGuard connection(connectionLock_);
    Uuid identifier = GetExternalUniverse();
    CommunicationManager* manager = CommunicationManager::GetCurrent();
    // Without lock_: the manager delivers levels with its own locks held and then waits for lock_,
    // so holding it here could block both threads.
    if (identifier.IsValid() && manager) manager->RemoveUniverseHandler(identifier, this);
    CriticalSectionGuard guard(lock_);
    externalUniverse_ = Uuid();
}

void DmxUniverse::SetExternalUniverse(const Uuid& identifier, const String& name) {
    CriticalSectionGuard connection(connectionLock_);
    Disconnect();
    if (!identifier.IsValid()) {
        externalName_ = String();
    } else if (Connect(identifier)) {
        // Set on success alone; after a failure the name chosen earlier stays.
        externalName_ = name;
    }
}

Types::Uuid DmxUniverse::GetExternalUniverse() const {
    CriticalSectionGuard guard(lock_);
    return externalUniverse_;
}

Types::String DmxUniverse::GetExternalUniverseName() const {
    CriticalSectionGuard connection(connectionLock_);
    Uuid identifier = GetExternalUniverse();
    if (identifier.IsValid()) {
        CommunicationManager* manager = CommunicationManager::GetCurrent();
        return manager ? manager->GetUniverseLabel(identifier) : String();
    }
    return externalName_.IsNull() ? String() : Translate(u"DMXUniverse"_s, u"SearchingForExternalUniverse"_s);
}

Types::String DmxUniverse::GetChosenExternalUniverse() const {
    CriticalSectionGuard connection(connectionLock_);
    return externalName_;
}

void DmxUniverse::ConnectByName() {
    CriticalSectionGuard connection(connectionLock_);
    CommunicationManager* manager = CommunicationManager::GetCurrent();
    if (!manager || GetExternalUniverse().IsValid() || externalName_.IsEmpty()) return;
    // A name that is not found may give nil, which Connect treats as a failure.
    Connect(manager->FindUniverseByName(externalName_));
}

void DmxUniverse::ConnectByNumber() {
    CommunicationManager* manager = CommunicationManager::GetCurrent();
    if (!manager || BlockAutoConnection) return;
    CriticalSectionGuard connection(connectionLock_);
    // Numbers count from 1 and indices from 0: PatchBase 3 asks for index 2.
    Uuid identifier = manager->GetUniverseIdByIndex(uint8_t(PatchBase - 1));
    if (identifier == GetExternalUniverse()) return;
    // Replaces a connection made by hand too, unless BlockAutoConnection is set. Its name goes as
    // well, or ConnectByName would look for the old universe again.
    if (GetExternalUniverse().IsValid()) {
        Disconnect();
        externalName_ = String();
    }
    Connect(identifier);
}

Types::String DmxUniverse::GetPatchBaseText(int32_t patchBase, PatchStyles style) {
    if (style != PatchStyles::Contiguous) return u"{0}.1-512"_s.Arg(patchBase);
    // Number 3 gives 1025-1536 when contiguous and 3.1-512 otherwise. The product is taken in 64
    // bits, where it cannot overflow.
    int64_t last = int64_t(patchBase) * int64_t(ChannelCount);
    return u"{0}-{1}"_s.Arg(int32_t(last - int64_t(ChannelCount) + 1)).Arg(int32_t(last));
}

// --- storage ---

/// A console may send while the project is written.
DmxUniverse::Levels DmxUniverse::GetLiveLevels() const {
    CriticalSectionGuard guard(lock_);
    return live_;
}

void DmxUniverse::StreamFields(StreamArchive& archive) {
    archive.Item(*this);
    archive(Name);
    archive(PatchBase);
    // The fallback is derived from PatchBase, which therefore has to be read first.
    archive.Since(240000003, PatchStyle, PatchBase != 0 ? PatchStyles::Contiguous : PatchStyles::Indexed);
    archive(BlockAutoConnection);
    archive(ShowLevelsInDMX);
    archive(externalName_);
    Levels live = GetLiveLevels();
    archive.Bytes(live.data(), live.size());
    // Changes the source alone; the output follows when FinishReading computes it.
    if (archive.IsReading()) live_ = live;
}

void DmxUniverse::TreeFields(TreeArchive& archive) {
    archive.Item(*this);
    archive(u"Name"_s, Name);
    // This encoding knows the style only by whether there is a number.
    int32_t patchBase = PatchStyle == PatchStyles::Contiguous ? PatchBase : 0;
    archive(u"PatchBase"_s, patchBase);
    if (archive.IsReading()) {
        PatchBase.Load(patchBase);
        PatchStyle.Load(patchBase ? PatchStyles::Contiguous : PatchStyles::Indexed);
    }
    archive.Bool32(u"BlockAutoConnection"_s, BlockAutoConnection);
    archive.Bool32(u"ShowLevelsInDMX"_s, ShowLevelsInDMX);
    archive(u"EDCUniverseRecreationData"_s, externalName_);
    Levels live = GetLiveLevels();
    archive.Bytes(u"LiveLevels"_s, live.data(), uint32_t(live.size()));
    if (archive.IsReading()) live_ = live;
}

} // namespace Model::Base
