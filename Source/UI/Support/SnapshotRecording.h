#pragma once

#include "Core/Thread.h"
#include "Model/Operations/RecordSnapshotOperation.h"

namespace UI::Support {

/// Records what a project shows on a thread of its own, from its creation until Finish.
class SnapshotRecording final : Core::Thread {
  public:
    explicit SnapshotRecording(Model::Base::Project& project);
    ~SnapshotRecording() override;

    /// Not from within a transaction. Null when nothing was recorded.
    std::unique_ptr<Model::Base::Snapshot> Finish();

  private:
    void Run() override;

    Model::Operations::RecordSnapshotOperation operation_;
    std::atomic<bool> isStopped_ = false;
    const bool isStarted_; // last: the thread needs the others
};

} // namespace UI::Support
