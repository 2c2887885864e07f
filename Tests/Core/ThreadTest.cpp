/*
 * Checks that Start reports a refusal by OnStart without calling Run, and that RunAtRate repeats
 * its callback until it returns false.
 */
#include "Core/Thread.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

using namespace Core;

namespace {

class FailingThread final : public Thread {
  public:
    FailingThread()
        : Thread(u"Failing"_s) {}
    // Atomic because Run would set it on another thread.
    std::atomic<bool> ran = false;

  private:
    bool OnStart() override { return false; }
    void Run() override { ran = true; }
};

} // namespace

TEST(ThreadTest, FailedInitialisationIsReportedAndNothingRuns) {
    FailingThread thread;
    EXPECT_FALSE(thread.Start());
    EXPECT_FALSE(thread.ran);
    // Joining must return even though nothing was started.
    thread.Join();
}

TEST(ThreadTest, RateLoopEndsWithTheCallThatSaysSo) {
    int calls = 0;
    // The fifth call returns false and still counts.
    Thread::RunAtRate(1000, [&] { return ++calls < 5; });
    EXPECT_EQ(calls, 5);
}
