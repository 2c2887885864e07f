#pragma once

#include "Core/Thread.h"

namespace Core::Concurrency {

/// The process's worker pool: short jobs that the frame and the simulation post in batches and wait for.
/// A batch is an int32_t of the submitter that starts at 0 and counts the jobs still to be done.
class WorkerThread final : public Thread {
  public:
    using Job = std::function<void()>;
    static constexpr uint32_t MaximumCount = 24;

    static void StartPool(uint32_t count = std::thread::hardware_concurrency());
    /// Jobs that nobody has begun are dropped, and their batches never reach 0.
    static void StopPool();
    /// 0 while the pool doesn't run: jobs then run inside Submit.
    static uint32_t GetCount();

    /// Waits while the table is full, except on a worker, which then does the job itself. The batch may be null.
    static void Submit(int32_t* batch, Job job);
    static void WaitForGroup(const int32_t* batch);

  private:
    WorkerThread();
    void Run() override;
};

} // namespace Core::Concurrency
