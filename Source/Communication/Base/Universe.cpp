/*
 * Keeps the last live and blind levels and hands both to the handlers on every delivery, with
 * flags that tell which set came and whether it differs from the one before. Storing and calling
 * share one lock, so handlers get deliveries in the order in which they were stored.
 */
#include "Communication/Base/Universe.h"

#include <algorithm>

namespace Communication::Base {

using Core::CriticalSectionGuard;

void Universe::SetLiveLevels(std::span<const uint8_t, ChannelCount> levels) {
    CriticalSectionGuard guard(lock_);
    // Must come before the copy, which overwrites the old levels. Equal levels are still
    // delivered, with liveChanged false.
    bool changed = !std::ranges::equal(levels, live_);
    std::ranges::copy(levels, live_.begin());
    Deliver({.liveChanged = changed, .liveDelivered = true});
}

void Universe::SetBlindLevels(std::span<const uint8_t, ChannelCount> levels, uint32_t time) {
    CriticalSectionGuard guard(lock_);
    bool changed = !std::ranges::equal(levels, blind_);
    std::ranges::copy(levels, blind_.begin());
    blindTime_ = time;
    blindReceived_ = true;
    Deliver({.blindChanged = changed, .blindDelivered = true});
}

void Universe::Deliver(LevelFlags flags) {
    handlers_.ForEach(
        [&](UniverseHandler* handler) { handler->LevelsReceived(*this, live_, blind_, blindTime_, flags); });
}

void Universe::AddHandler(UniverseHandler* handler) {
    CriticalSectionGuard guard(lock_);
    handlers_.Add(handler);
    // Live levels count as changed even before any came, when they are all zero; blind ones only
    // once received, as blindTime_ has no meaning earlier.
    handler->LevelsReceived(
        *this, live_, blind_, blindTime_,
        {.liveChanged = true, .liveDelivered = true, .blindChanged = blindReceived_, .blindDelivered = blindReceived_});
}

void Universe::RemoveHandler(UniverseHandler* handler) {
    CriticalSectionGuard guard(lock_);
    handlers_.Remove(handler);
}

void Universe::Removed() {
    CriticalSectionGuard guard(lock_);
    handlers_.Drain([this](UniverseHandler* handler) { handler->UniverseRemoved(*this); });
}

} // namespace Communication::Base
