#pragma once

#include "Core/Thread.h"
#include "Model/Operations/PlaySnapshotOperation.h"

namespace UI::Support {

/// Plays a project's snapshots, one at a time, on a thread of its own.
class SnapshotPlayback {
  public:
    explicit SnapshotPlayback(Model::Base::Project& project);
    SnapshotPlayback(const SnapshotPlayback&) = delete;
    ~SnapshotPlayback();

    /// From its beginning. The snapshot must exist until the next start or Stop.
    void Start(Model::Base::Snapshot& snapshot);
    /// Returns once everything that the snapshot took over is free again. Not from within a transaction.
    void Stop();
    /// Follows the project's PlayedSnapshot, which goes with the snapshot or when the user changes its levels. Undo
    /// keeps snapshots until the next edit.
    void StopIfOver();

    /// What is due at this time, in milliseconds; the thread's work.
    class Player {
      public:
        Player(Model::Operations::PlaySnapshotOperationContext& context, const Model::Base::Snapshot& snapshot)
            : context_(context)
            , snapshot_(snapshot) {}
        void Step(uint32_t now);

      private:
        Model::Operations::PlaySnapshotOperationContext& context_;
        const Model::Base::Snapshot& snapshot_;
        uint32_t start_ = 0;
        size_t next_ = 0; // frame; 0 before the first step
    };

  private:
    class ExecutionThread;

    Model::Operations::PlaySnapshotOperationContext context_;
    std::unique_ptr<ExecutionThread> thread_;
    const Model::Base::Snapshot* played_ = nullptr;
};

} // namespace UI::Support
