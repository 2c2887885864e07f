/*
 * Tests whether a device's channels overlap a range, and tells universes when a device joins or
 * leaves.
 */
#include "Model/Base/Live/UniversePatchable.h"

#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Live/UniversePatchProperty.h"

namespace Model::Base {

bool UniversePatchable::Overlaps(size_t first, size_t count) {
    const size_t start = GetPatchProperty()->Channel;
    // Both ranges exclude their ends: four channels from 10 don't overlap a range that starts at
    // 14.
    return start < first + count && first < start + GetChannelCount();
}

void UniversePatchable::UpdatePatchedUniverse(DmxUniverse* universe, bool undoable, bool restoring) {
    Change change{.undoable = undoable, .restoring = restoring};
    if (patchedUniverse_ && patchedUniverse_ != universe) {
        patchedUniverse_->NotifyPropertyChanged(DmxUniverse::PatchChanged, change);
        patchedUniverse_ = nullptr;
    }
    if (!universe) return;
    // An unchanged universe is notified again.
    universe->NotifyPropertyChanged(DmxUniverse::PatchChanged, change);
    patchedUniverse_ = universe;
}

} // namespace Model::Base
