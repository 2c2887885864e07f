/*
 * Measures the graphics card's time for pictures with a ring of three timers, and counts pictures
 * in slots of time. Begin and End must alternate, as End moves on to the next timer, which is the
 * oldest, and reads it before the following Begin starts it again.
 */
#include "UI/Gx/FrameTimes.h"

#include <numeric>

namespace UI::Gx {

namespace {

constexpr uint32_t EndMark = 1;

} // namespace

void FrameTimes::Begin(Device& device) {
    if (!timers_[current_]) timers_[current_] = new Timer(device);
    timers_[current_]->Begin();
}

void FrameTimes::End(CommandBuffer& commandBuffer) {
    const Core::Types::Ref<Timer>& timer = timers_[current_];
    // The mark goes in last and the buffer is submitted before the timer ends, so the time covers
    // all of the picture's commands.
    commandBuffer.Append(InsertTimestampCommand{timer, EndMark});
    commandBuffer.Submit();
    timer->End();
    current_ = (current_ + 1) % timers_.size();
    Timer::Results results;
    // During the first two pictures the next timer doesn't exist yet. When no result can be read,
    // times_ keeps its older values.
    if (!timers_[current_] || !timers_[current_]->Read(results)) return;
    times_[next_] = results.sinceFirst[EndMark];
    next_ = (next_ + 1) % times_.size();
}

void FrameRate::Count(uint32_t time) {
    const uint32_t slot = time / SlotTime;
    if (slot != slot_) {
        // From slot 10 to slot 12 the counts move two places and two zeros follow. After five
        // slots or more the shift does nothing and the fill clears them all, as it does when the
        // clock jumps back.
        const uint32_t passed = std::min(slot - slot_, uint32_t(counts_.size()));
        std::shift_left(counts_.begin(), counts_.end(), passed);
        std::fill(counts_.end() - passed, counts_.end(), 0);
        slot_ = slot;
    }
    ++counts_.back();
}

uint32_t FrameRate::Get() const {
    // Leaves out the slot still being filled. The other four cover 1200 ms, so 72 pictures in them
    // give 60.
    return std::accumulate(counts_.begin(), counts_.end() - 1, 0u) * 1000 / (SlotTime * uint32_t(counts_.size() - 1));
}

} // namespace UI::Gx
