#include "Core/Concurrency/ViewGate.h"

namespace Core::Concurrency {

// Events may follow each other without a gap, too. A frame that waited this long goes first, so that a view still moves
// while its handlers are slow.
static constexpr auto FramePatience = std::chrono::milliseconds(50);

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
        if (!changed_.wait_for(lock, FramePatience, [this] { return depth_ == 0 && waitingInputs_ == 0; })) {
            frameOverdue_ = true;
            changed_.wait(lock, [this] { return depth_ == 0; });
            frameOverdue_ = false;
        }
        owner_ = std::this_thread::get_id();
    }
    ++depth_;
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
    }
    --waitingInputs_;
    depth_ += depth;
}

} // namespace Core::Concurrency
