/*
 * Binds one fixture to an address in a DMX universe. Levels come in from the universe and go
 * through the mode in use, which runs them as commands on the fixture; WriteCommandValue goes the
 * other way, from a wanted value to levels. Changes of patch or mode arrive in
 * NotifyPropertyChanged, those of the universe itself in ReferencedNodeChanged. The controller
 * holds its own copies of the modes, and each remembers the levels it saw last, so that memory has
 * to be cleared when equal levels must count again.
 */
#include "Model/Base/Fixtures/FixtureController.h"

#include "Model/Base/Document/ExchangeStep.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Snapshot.h"

namespace Model::Base {

using namespace Core;
using Communication::Base::ChannelCount;

FixtureController::FixtureController(Fixture& fixture)
    : ProjectItem(fixture.GetProject(), ClassCode)
    , fixture_(fixture) {}

// An index that is too large, such as 5 with 3 modes, gives null just like none. The pointer goes
// into modes, so it must not be kept across a change of that vector.
const FixtureControllerMode* FixtureController::GetActiveMode() const {
    const uint32_t index = uint32_t(ActiveMode.Get()); // none is beyond the end
    return index < modes.size() ? &modes[index] : nullptr;
}

FixtureControllerMode* FixtureController::GetActiveMode() {
    // The const overload does the search. Casting its const away is allowed because this object is
    // not const here.
    return const_cast<FixtureControllerMode*>(std::as_const(*this).GetActiveMode());
}

// --- levels ---

void FixtureController::ApplyUniverseLevels() {
    FixtureControllerMode* mode = GetActiveMode();
    if (!mode || !Patch.Universe) return;
    // Channels beyond the universe's end stay as they are.
    const size_t start = std::min<size_t>(Patch.Channel, ChannelCount);
    uint8_t levels[ChannelCount];
    // With 512 channels, a mode of 20 patched at 500 gets a window of 12, and an address at or
    // beyond the end an empty one. The array is not initialised, so nothing outside the window may
    // be read.
    const std::span window(levels, std::min(mode->parameters.size(), ChannelCount - start));
    Patch.Universe->CopyLevels(start, window);
    mode->ApplyLevels(fixture_, window);
}

void FixtureController::ResetParameters() {
    // Has to come first: ApplyLevels returns at once when the levels equal those it remembers.
    if (FixtureControllerMode* mode = GetActiveMode()) mode->Reset();
    ApplyUniverseLevels();
}

// Works with the universe and channel it is given, not with Patch, which need not be set to them
// yet.
void FixtureController::PrepareForPatch(DmxUniverse& universe, uint16_t channel) {
    const FixtureControllerMode* mode = GetActiveMode();
    if (!mode || !IsAttached()) return;
    // Levels that are there may change what it does, and nothing else would bring that back.
    ExchangeStep::Record(fixture_, true, [&fixture = fixture_, restore = fixture_.KeepLook()]() mutable {
        // The look of this moment is kept before the older one is put back, so each run leaves
        // behind what the next one needs to go the other way.
        std::exchange(restore, fixture.KeepLook())();
    });
    if (universe.GetExternalUniverse().IsValid()) return; // whoever sends there says what is lit

    const size_t first = std::min<size_t>(channel, ChannelCount);
    // As many levels as the mode has channels, cut off at the end of the universe.
    std::vector<uint8_t> present(std::min<size_t>(GetChannelCount(), ChannelCount - first));
    universe.CopyLevels(first, present);
    const Fixture::Kinds kind = fixture_.GetKind();
    const bool isLamp = kind == Fixture::Kinds::Lighting || kind == Fixture::Kinds::Shape;
    const bool isLit = fixture_.IsLit() || fixture_.IsAccessory();
    const bool hasLevels = std::ranges::any_of(present, [](uint8_t level) { return level != 0; });
    // What moves or burns follows the levels that are there, unless it has been set by hand.
    if (!isLamp && hasLevels && !fixture_.ForgetsLook()) return;
    // What others there do without the show that drives them now is not seen, and stays as it is.
    const Snapshot* played = fixture_.GetProject()->PlayedSnapshot.Get();
    // The first channel stands for all of them here.
    const bool isHidden = played && played->Duration && universe.IsOverridden(channel);
    // Levels alone may be left from a device that has gone.
    if ((!isLit || hasLevels || isHidden) && !universe.FindDevices(first, present.size()).empty()) return;
    std::vector<uint8_t> wanted = mode->FindLevels(fixture_.GetMechanical());
    // Only ever shortens: a mode of 20 channels with room for 12 loses its last 8 levels.
    wanted.resize(present.size());
    universe.SetLevelsWithUndo(first, wanted);
}

bool FixtureController::SupportsCommand(const Command& wanted) const {
    const FixtureControllerMode* mode = GetActiveMode();
    return mode && mode->SupportsCommand(wanted);
}

bool FixtureController::WriteCommandValue(const Command& wanted, float value,
                                          DmxUniverseFeedbackBuffer* feedback) const {
    const FixtureControllerMode* mode = GetActiveMode();
    // The universe is dereferenced in the last term, so the test for it has to stay in front.
    return mode && Patch.Universe &&
           mode->WriteCommandValue(*Patch.Universe.Get(), Patch.Channel, wanted, value, feedback);
}

// --- copies ---

bool FixtureController::ActivateModeByIdentifier(const Uuid& identifier, bool undoable) {
    auto at = std::ranges::find(modes, identifier, &FixtureControllerMode::libraryIdentifier);
    if (at == modes.end()) return false;
    // ActiveMode holds a position in modes, not an identifier. Where two modes share one, the
    // first is taken.
    ActiveMode.Set(int32_t(at - modes.begin()), undoable);
    return true;
}

std::unique_ptr<FixtureController> FixtureController::Clone(Fixture& fixture) const {
    auto copy = std::make_unique<FixtureController>(fixture);
    copy->name = name;
    copy->modes = modes;
    // The copied modes bring along the levels and held ranges of the source. Without this, the new
    // fixture would miss levels that equal the old ones.
    for (FixtureControllerMode& mode : copy->modes) mode.Reset();
    copy->ActiveMode.Set(ActiveMode, false);
    return copy;
}

// Goes through all modes for each test before it tries a weaker one: identifier, then name with
// channel count, then channel count alone. A wanted "Standard (12 chs)" without identifier finds
// "Extended (12 chs)" behind "Basic (8 chs)" in the third round and gives 1.
int32_t FixtureController::FindModeLike(const FixtureControllerMode& mode) const {
    auto find = [&](auto&& isLike) {
        auto at = std::ranges::find_if(modes, isLike);
        return at == modes.end() ? -1 : int32_t(at - modes.begin());
    };
    int32_t found = find([&](const FixtureControllerMode& own) {
        // Without the check for validity, two modes that both lack an identifier would count as
        // the same.
        return mode.libraryIdentifier.IsValid() && own.libraryIdentifier == mode.libraryIdentifier;
    });
    if (found < 0)
        found = find([&](const FixtureControllerMode& own) {
            return own.displayNameWithChannels == mode.displayNameWithChannels;
        });
    if (found < 0)
        found = find([&](const FixtureControllerMode& own) { return own.parameters.size() == mode.parameters.size(); });
    return found;
}

void FixtureController::CopyStateFrom(const FixtureController& source, bool sameType, bool copyPatch) {
    const FixtureControllerMode* sourceMode = sameType ? source.GetActiveMode() : nullptr;
    // Falls back to the first mode when the types differ, the source has none in use or nothing is
    // like it: -1 becomes 0. Without modes, the property stays untouched.
    if (!modes.empty()) ActiveMode.Set(sourceMode ? std::max(FindModeLike(*sourceMode), 0) : 0, false);
    // After the mode, so that levels applied on a change of patch go through the mode now in use.
    if (copyPatch && source.Patch.Universe) CopyPatchFrom(source);
}

// The source has to be patched. Within one project both share the universe; in another, the first
// universe with the same PatchBase takes its place, and without one the patch stays as it was.
void FixtureController::CopyPatchFrom(const FixtureController& source) {
    if (GetProject() == source.GetProject()) {
        Patch.Set(source.Patch.Universe.Get(), source.Patch.Channel, false);
    } else if (GetProject()) {
        for (DmxUniverse* universe : GetProject()->DmxUniverses) {
            if (universe->PatchBase != source.Patch.Universe->PatchBase) continue;
            Patch.Set(universe, source.Patch.Channel, false);
            return;
        }
    }
}

// --- changes ---

void FixtureController::Attach(DocumentNode* parent, bool restoring, bool silent) {
    ProjectItem::Attach(parent, restoring, silent);
    if (silent) return;
    // A silent attach skips this and the levels.
    UpdatePatchedUniverse(Patch.Universe.Get(), false, restoring);
    ApplyUniverseLevels();
}

void FixtureController::Detach(bool restoring) {
    // Passes null instead of clearing Patch, because Attach reads that again.
    UpdatePatchedUniverse(nullptr, false, restoring);
    ProjectItem::Detach(restoring);
}

void FixtureController::NotifyPropertyChanged(uint32_t property, Change change) {
    if (IsAttached()) {
        if (property == Patch.Universe.GetIdentifier()) {
            UpdatePatchedUniverse(Patch.Universe.Get(), change.undoable, change.restoring);
            // It may have been set by hand since the last levels.
            if (FixtureControllerMode* mode = GetActiveMode()) mode->Repeat();
            ApplyUniverseLevels();
        } else if (property == ActiveMode.GetIdentifier()) {
            // What the other controllers drive was reset, too. Who wants to keep it goes by ChangeModeOperation.
            fixture_.ResetMechanics();
            // After the reset, which would otherwise wipe out what the refresh brings back.
            fixture_.RefreshControllers();
            // The mode decides the channel count, so the space taken in the universe may have
            // changed.
            if (Patch.Universe) Patch.Universe->NotifyPropertyChanged(DmxUniverse::PatchChanged, change);
        }
    }
    ProjectItem::NotifyPropertyChanged(property, change);
}

void FixtureController::ReferencedNodeChanged(DocumentNode* referenced, uint32_t property, Change change) {
    ProjectItem::ReferencedNodeChanged(referenced, property, change);
    if (!IsAttached() || referenced != Patch.Universe.GetNode()) return;
    const DmxUniverse& universe = *Patch.Universe.Get();
    if (DmxUniverse::IsLevelChange(property)) {
        // Comes for levels of the whole universe; ApplyLevels drops the call when this fixture's
        // own are unchanged.
        ApplyUniverseLevels();
    } else if (property >= universe.Name.GetIdentifier() && property <= universe.PatchStyle.GetIdentifier()) {
        // The test above relies on the order of the identifiers: a property numbered between Name
        // and PatchStyle is covered without being named.
        NotifyPropertyChanged(Object::PlotAppearanceChanged, change);
    }
}

// --- as a device of its universe ---

Types::Uuid FixtureController::GetPatchableIdentifier() const {
    // The fixture's and not the controller's own, so all controllers of one fixture answer with
    // the same.
    return fixture_.GetIdentifier();
}
Types::String FixtureController::GetManufacturer() const {
    return fixture_.Make;
}
Types::String FixtureController::GetModel() const {
    return fixture_.Name;
}

Types::Uuid FixtureController::GetPersonalityIdentifier() const {
    const FixtureControllerMode* mode = GetActiveMode();
    return mode ? mode->libraryIdentifier : Uuid();
}

// Each parameter is one channel, so a value of 16 bits counts twice.
uint32_t FixtureController::GetChannelCount() const {
    const FixtureControllerMode* mode = GetActiveMode();
    return mode ? uint32_t(mode->parameters.size()) : 0;
}

std::vector<UniversePatchable::ChannelDetail> FixtureController::GetChannelNames() const {
    std::vector<ChannelDetail> details;
    const FixtureControllerMode* mode = GetActiveMode();
    if (!mode) return details;
    for (const FixtureControllerParameter& parameter : mode->parameters) {
        details.push_back({parameter.name, parameter.type, parameter.partner, parameter.category});
    }
    return details;
}

// --- storage ---

void FixtureController::StreamFields(StreamArchive& archive) {
    // Older archives have no name here, and it keeps the value it had.
    archive.Since(2021000027, name);
    archive(Patch);
    archive.Records(modes, [&](FixtureControllerMode& mode) { archive(mode); });
    archive(ActiveMode);
    // Restores the rule that -1 goes with an empty list of modes. It has to follow both fields, as
    // it looks at both.
    if (archive.IsReading() && ActiveMode == -1 && !modes.empty()) ActiveMode.Load(0);
}

void FixtureController::TreeFields(TreeArchive& archive) {
    Patch.DeviceFields(archive);
    archive.Records(u"Mode"_s, modes);
    archive(u"ActiveMode"_s, ActiveMode);
    if (archive.IsReading() && ActiveMode == -1 && !modes.empty()) ActiveMode.Load(0);
}

} // namespace Model::Base
