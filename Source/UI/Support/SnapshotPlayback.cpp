/*
 * Plays a snapshot's frames by the clock on a separate thread. Start ends what was playing, enters
 * the snapshot in the project's PlayedSnapshot and starts the thread, which calls Player::Step at
 * a limited rate. Stop joins the thread before it touches the context, so no step runs during the
 * release. StopIfOver notices that PlayedSnapshot no longer matches played_.
 */
#include "UI/Support/SnapshotPlayback.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Snapshot.h"
#include "Platform/Clock.h"

namespace UI::Support {

using namespace Core;
using Model::Base::Snapshot;
using Model::Operations::PlaySnapshotOperation;

// Steps per second. Rates come from files.
constexpr uint32_t SlowestRate = 25, FastestRate = 120;

void SnapshotPlayback::Player::Step(uint32_t now) {
    const std::vector<Snapshot::Frame>& frames = snapshot_.Frames;
    if (frames.empty()) return;
    const uint32_t duration = snapshot_.Duration;
    // Unsigned differences stay right when the millisecond counter wraps. A duration of 0 means a
    // single pass.
    const bool isOver = next_ && duration && now - start_ > duration;
    // A repeat starts on the grid of earlier passes, so late steps add no drift: start 1000,
    // duration 400 and now 2300 give 2200.
    if (!next_ || isOver) {
        // After a long sleep whole passes have gone by.
        start_ = isOver ? start_ + (now - start_) / duration * duration : now;
        PlaySnapshotOperation::ApplyFrame(context_, snapshot_, 0);
        next_ = 1;
    }
    // A late step applies all frames of the pass that have come due, in order. The loop stops at
    // the first one not due, so it counts on rising offsets.
    for (; next_ < frames.size() && now - start_ >= frames[next_].TimeOffset; ++next_) {
        PlaySnapshotOperation::ApplyFrame(context_, snapshot_, uint32_t(next_));
    }
}

class SnapshotPlayback::ExecutionThread final : public Thread {
  public:
    ExecutionThread(Model::Operations::PlaySnapshotOperationContext& context, const Snapshot& snapshot)
        : Thread(u"Snapshot Execution"_s)
        , rate_(std::clamp(snapshot.FrameRate, SlowestRate, FastestRate))
        , player_(context, snapshot) {}

    void Join() override {
        // Set before the wait, because the callback in Run reads it to tell whether to go on.
        isStopped_ = true;
        Thread::Join();
    }

  private:
    void Run() override {
        RunAtRate(rate_, [this] {
            if (!isStopped_) player_.Step(Platform::GetMilliseconds());
            return !isStopped_;
        });
    }

    const uint32_t rate_;
    Player player_;
    std::atomic<bool> isStopped_ = false;
};

SnapshotPlayback::SnapshotPlayback(Model::Base::Project& project)
    : context_(project) {}

SnapshotPlayback::~SnapshotPlayback() {
    Stop();
}

void SnapshotPlayback::Start(Snapshot& snapshot) {
    Stop();
    played_ = &snapshot;
    context_.project.PlayedSnapshot.Set(&snapshot, false);
    thread_ = std::make_unique<ExecutionThread>(context_, snapshot);
    // Stop also takes back PlayedSnapshot when the thread fails to start.
    if (!thread_->Start()) Stop();
}

void SnapshotPlayback::StopIfOver() {
    if (context_.project.PlayedSnapshot.Get() != played_) Stop();
}

void SnapshotPlayback::Stop() {
    if (thread_) thread_->Join();
    // First of all: cameras go back to where they were called only when no show plays.
    if (context_.project.PlayedSnapshot) context_.project.PlayedSnapshot.Set(nullptr, false);
    // The exchange empties thread_, so a second Stop, such as the destructor's, releases nothing
    // again.
    if (std::exchange(thread_, nullptr)) PlaySnapshotOperation::Release(context_);
    played_ = nullptr;
}

} // namespace UI::Support
