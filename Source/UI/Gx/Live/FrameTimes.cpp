/*
 * Times pictures with a ring of three timers, and counts pictures per second in slots of time. For
 * each picture Begin, Mark and End have to follow in this order. End submits the buffer, steps to
 * the next timer and reads the older result there before Begin uses that timer again.
 */
#include "UI/Gx/Live/FrameTimes.h"

#include <numeric>

namespace UI::Gx {

namespace {

/// Pictures whose times don't count after a disturbance.
constexpr uint32_t IgnoredAfterDisturbance = 10;

} // namespace

void FrameTimes::Begin(Device& device) {
    if (!timers_[current_]) timers_[current_] = new Timer(device);
    timers_[current_]->Begin();
}

void FrameTimes::Mark(CommandBuffer& commandBuffer, FrameMark mark) {
    commandBuffer.Append(InsertTimestampCommand{timers_[current_], uint32_t(mark)});
}

void FrameTimes::End(CommandBuffer& commandBuffer, PictureSize size) {
    Mark(commandBuffer, FrameMark::End);
    commandBuffer.Submit();
    timers_[current_]->End();
    sizes_[current_] = size;
    current_ = (current_ + 1) % timers_.size();
    const uint32_t disturbances = disturbances_;
    // However many disturbances came since the last picture, the count starts again at its full
    // length. Each view compares with its own copy, as the counter is common to all.
    if (std::exchange(knownDisturbances_, disturbances) != disturbances) ignoredCount_ = IgnoredAfterDisturbance;
    // current_ now names the oldest timer, and sizes_ has the size of the same picture. During the
    // first two pictures there is no such timer yet.
    if (!timers_[current_] || !timers_[current_]->Read(last_)) return;
    if (ignoredCount_ > 0) {
        --ignoredCount_;
        return;
    }
    const double seconds =
        last_.sinceFirst[uint32_t(FrameMark::End)] - last_.sinceFirst[uint32_t(FrameMark::Preparation)];
    secondsPerPixel_[next_] = seconds / sizes_[current_].CountPixels();
    next_ = (next_ + 1) % secondsPerPixel_.size();
}

void FrameRate::Count(uint32_t time) {
    const uint32_t slot = time / SlotTime;
    if (slot != slot_) {
        // After a long pause the limit clears all slots. Going from slot 1 to slot 3 moves the
        // counts by two and empties the last two.
        const uint32_t passed = std::min(slot - slot_, uint32_t(counts_.size()));
        std::shift_left(counts_.begin(), counts_.end(), passed);
        std::fill(counts_.end() - passed, counts_.end(), 0);
        slot_ = slot;
    }
    ++counts_.back();
}

uint32_t FrameRate::Get() const {
    // The unfinished last slot would lower the rate, so it is left out. The other four cover 1200
    // ms: 72 pictures give 72 * 1000 / 1200 = 60.
    return std::accumulate(counts_.begin(), counts_.end() - 1, 0u) * 1000 / (SlotTime * uint32_t(counts_.size() - 1));
}

} // namespace UI::Gx
