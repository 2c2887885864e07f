/*
 * Runs callbacks on a WindowThread and checks their order, their refusal before the start and
 * after the end, calls between two threads, and the tick callback.
 */
#include "Core/WindowThread.h"

#include "Core/Recorder.h"

#include <gtest/gtest.h>

#include <latch>
#include <thread>

using namespace Core;

TEST(WindowThreadTest, EndsAfterWhatWasPosted) {
    WindowThread thread(u"Test"_s, 0);
    EXPECT_FALSE(thread.Post([] {})) << "not started";
    ASSERT_TRUE(thread.Start());

    std::vector<int> order;
    for (int i = 0; i < 100; ++i) thread.Post([&, i] { order.push_back(i); });
    // Send waits for its callback, so on the thread itself it has to run it directly or it would
    // wait for ever.
    thread.Post([&] { EXPECT_TRUE(thread.Send([&] { order.push_back(100); })) << "on its own thread"; });
    // Join returns after the queue has run, which is what lets this thread read order without a
    // lock.
    thread.Join();
    ASSERT_EQ(order.size(), 101u);
    EXPECT_TRUE(std::ranges::is_sorted(order));

    EXPECT_FALSE(thread.Post([&] { order.clear(); }));
    EXPECT_FALSE(thread.Send([&] { order.clear(); }));
    EXPECT_EQ(order.size(), 101u);
}

TEST(WindowThreadTest, TwoThreadsMaySendToEachOther) {
    WindowThread a(u"A"_s, 0), b(u"B"_s, 0);
    ASSERT_TRUE(a.Start() && b.Start());
    // Neither thread sends before both are inside a callback, so each must serve the other's call
    // while its own Send waits.
    std::latch bothBusy(2);
    Recorder<std::thread::id> answers;
    auto ask = [&](WindowThread& other) {
        bothBusy.arrive_and_wait();
        other.Send([&] { answers.Add(std::this_thread::get_id()); });
    };
    a.Post([&] { ask(b); });
    b.Post([&] { ask(a); });
    std::vector<std::thread::id> seen = answers.Wait(2);
    ASSERT_EQ(seen.size(), 2u);
    EXPECT_NE(seen[0], seen[1]);
    a.Join();
    b.Join();
}

TEST(WindowThreadTest, TicksAfterWhatWaited) {
    int posted = 0;
    std::vector<int> ticks;
    // With 0 the callback runs once per Tick, after the posts before it: 2, 4, 6. With 500 below
    // it runs without Tick.
    WindowThread byHand(u"Frames"_s, 0, [&] { ticks.push_back(posted); });
    ASSERT_TRUE(byHand.Start());
    for (int i = 0; i < 3; ++i) {
        byHand.Post([&] { ++posted; });
        byHand.Post([&] { ++posted; });
        byHand.Tick();
    }
    byHand.Join();
    EXPECT_EQ(ticks, (std::vector{2, 4, 6}));

    Recorder<int> byItself;
    WindowThread paced(u"Paced"_s, 500, [&] { byItself.Add(0); });
    ASSERT_TRUE(paced.Start());
    EXPECT_GE(byItself.Wait(3).size(), 3u);
    paced.Join();
}
