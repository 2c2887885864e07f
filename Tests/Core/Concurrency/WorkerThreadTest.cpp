/*
 * Submits jobs in groups and waits for them, with and without a pool. A group is known by the
 * address of a counter that holds its unfinished jobs, so the counter has to live until the group
 * is done. The pool is global, and the tests that start one also stop it.
 */
#include "Core/Concurrency/WorkerThread.h"

#include <gtest/gtest.h>

#include <atomic>
#include <latch>
#include <thread>

using Core::Concurrency::WorkerThread;

TEST(WorkerThreadTest, RunsJobsAtOnceWithoutPool) {
    int32_t batch = 0;
    std::thread::id runner;
    // Without a pool, Submit runs the job in the calling thread before it returns, so the counter
    // is back at 0 and the wait below has nothing to do.
    WorkerThread::Submit(&batch, [&] { runner = std::this_thread::get_id(); });
    EXPECT_EQ(runner, std::this_thread::get_id());
    EXPECT_EQ(batch, 0);
    WorkerThread::WaitForGroup(&batch);
}

// More jobs than slots, each with nested jobs that it waits for.
TEST(WorkerThreadTest, NestedBatchesAllFinish) {
    WorkerThread::StartPool(4);
    EXPECT_EQ(WorkerThread::GetCount(), 4u);
    std::atomic<int> done = 0;
    int32_t batch = 0;
    for (int i = 0; i < 200; ++i) {
        WorkerThread::Submit(&batch, [&] {
            int32_t inner = 0;
            std::atomic<int> innerDone = 0;
            for (int k = 0; k < 10; ++k) WorkerThread::Submit(&inner, [&] { ++innerDone; });
            // All four workers can be in outer jobs at once, so a waiting worker has to run queued
            // jobs itself, or the inner ones would find nobody. The wait also keeps inner and
            // innerDone alive for the jobs that refer to them.
            WorkerThread::WaitForGroup(&inner);
            done += innerDone;
        });
    }
    WorkerThread::WaitForGroup(&batch);
    EXPECT_EQ(done, 2000);
    WorkerThread::StopPool();
    EXPECT_EQ(WorkerThread::GetCount(), 0u);
}

TEST(WorkerThreadTest, BatchesEndIndependentlyAndStoppingDropsWhatWaits) {
    WorkerThread::StartPool(2);
    std::latch started(1), release(1);
    std::atomic<bool> dropped = true;
    int32_t slow = 0, quick = 0;
    WorkerThread::Submit(&slow, [&] {
        started.count_down();
        release.wait();
    });
    started.wait();
    WorkerThread::Submit(&quick, [] {});
    // Returns although a job of the other group is still held up.
    WorkerThread::WaitForGroup(&quick);

    // Both workers are busy when the last job comes, and stay so until the pool stops.
    std::latch secondStarted(1);
    WorkerThread::Submit(&slow, [&] {
        secondStarted.count_down();
        release.wait();
    });
    secondStarted.wait();
    WorkerThread::Submit(&quick, [&] { dropped = false; });
    // StopPool waits for the workers, which wait for release, so it needs a thread of its own. The
    // count falls to 0 as soon as stopping begins; releasing the workers earlier could let one
    // take the queued job.
    std::thread stopper(WorkerThread::StopPool);
    while (WorkerThread::GetCount() > 0) std::this_thread::yield();
    release.count_down();
    stopper.join();
    EXPECT_TRUE(dropped);
    // The dropped job is not counted off, so a wait for this group would have no end.
    EXPECT_EQ(quick, 1);
    EXPECT_EQ(slow, 0);

    WorkerThread::StartPool(1);
    int32_t fresh = 0;
    WorkerThread::Submit(&fresh, [] {});
    WorkerThread::WaitForGroup(&fresh);
    WorkerThread::StopPool();
    EXPECT_TRUE(dropped) << "a later pool must not find the old job";
}
