#include "Core/Concurrency/ViewGate.h"

#include <algorithm>

namespace Core::Concurrency {

using Clock = std::chrono::steady_clock;
using std::chrono::milliseconds;

ViewGate& ViewGate::Get() {
    static ViewGate& gate = *new ViewGate;
    return gate;
}

bool ViewGate::IsHeldByThisThread() const {
    std::lock_guard guard(lock_);
    return owner_ == std::this_thread::get_id();
}

void ViewGate::EnterInput() {
    Restore(1);
}

void ViewGate::EnterFrame() {
    std::unique_lock lock(lock_);
    if (owner_ != std::this_thread::get_id()) {
        LetInputPass(lock);
        owner_ = std::this_thread::get_id();
        frameBegan_ = Clock::now();
    }
    ++depth_;
}

/// Events that queued up during a long frame come with short gaps. If the next frame began in the first of them, each
/// event would wait for a frame of its own.
void ViewGate::LetInputPass(std::unique_lock<std::mutex>& lock) {
    // In proportion to the frames: short ones are not held up, and a view still moves while events go on without end.
    const Clock::duration gap = frameLength_ / 32,
                          patience = std::min<Clock::duration>(frameLength_, milliseconds(500));
    const auto start = Clock::now();
    const auto overdue = start + std::max<Clock::duration>(patience, milliseconds(50));
    auto isFree = [this] { return depth_ == 0 && waitingInputs_ == 0; };
    uint32_t seen = inputs_;
    while (changed_.wait_until(lock, overdue, isFree) && seen != inputs_ && Clock::now() < start + patience) {
        seen = inputs_;
        changed_.wait_for(lock, gap, [&] { return seen != inputs_; });
    }
    if (isFree()) return;
    frameOverdue_ = true;
    changed_.wait(lock, [this] { return depth_ == 0; });
    frameOverdue_ = false;
}

void ViewGate::LeaveFrame() {
    {
        std::lock_guard guard(lock_);
        if (depth_ == 1) frameLength_ = Clock::now() - frameBegan_;
    }
    Leave();
}

void ViewGate::Leave() {
    std::lock_guard guard(lock_);
    if (--depth_ > 0) return;
    owner_ = {};
    changed_.notify_all();
}

uint32_t ViewGate::Release() {
    std::lock_guard guard(lock_);
    if (owner_ != std::this_thread::get_id()) return 0;
    owner_ = {};
    changed_.notify_all();
    return std::exchange(depth_, 0);
}

void ViewGate::Restore(uint32_t depth) {
    if (depth == 0) return;
    ++waitingInputs_; // before the lock, for which short frames compete too
    std::unique_lock lock(lock_);
    if (owner_ != std::this_thread::get_id()) {
        changed_.wait(lock, [this] { return depth_ == 0 && !frameOverdue_; });
        owner_ = std::this_thread::get_id();
        ++inputs_;
    }
    --waitingInputs_;
    depth_ += depth;
}

} // namespace Core::Concurrency
