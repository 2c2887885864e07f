/*
 * Runs the event manager with real timers and connected pairs of local sockets. Handlers are
 * called on the manager's thread and put what they see into a Recorder, whose Wait blocks the test
 * until enough entries are there. The manager keeps plain pointers to handlers, so they must be
 * unregistered before they go; the tests also cover doing so during a call, from inside a call,
 * and not at all.
 */
#include "Core/EventManager.h"

#include "Core/Log.h"
#include "Core/Recorder.h"

#include <gtest/gtest.h>

#include <sys/socket.h>

#include <latch>
#include <thread>

using namespace Core;

namespace {

struct SocketPair {
    SocketPair() {
        int ends[2] = {-1, -1};
        // Non-blocking, so that a read without data returns to the manager's thread at once. If
        // the call fails, both ends stay -1.
        socketpair(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK, 0, ends);
        near = Platform::Descriptor(ends[0]);
        far = Platform::Descriptor(ends[1]);
    }
    Platform::Descriptor near, far;
};

class TickRecorder final : public EventManager::TimerHandler {
  public:
    Recorder<int32_t> ticks;

  private:
    void OnTimer(int32_t identifier) override { ticks.Add(identifier); }
};

class SocketRecorder final : public EventManager::SocketHandler {
  public:
    Recorder<std::string> events;

  private:
    void OnRead(int socket) override {
        // So small that longer data needs several calls, which the manager has to make as long as
        // something is left.
        char bytes[4];
        ssize_t count = recv(socket, bytes, sizeof bytes, 0);
        // recv returns -1 on failure, which would become a huge length if it were not raised to 0.
        events.Add("read " + std::string(bytes, size_t(std::max<ssize_t>(count, 0))));
    }
    void OnWrite(int) override { events.Add("write"); }
    void OnClose(int) override { events.Add("close"); }
};

} // namespace

TEST(EventManagerTest, TellsTimersApart) {
    auto manager = EventManager::Create(u"Test"_s);
    TickRecorder first, second;
    ASSERT_TRUE(manager->RegisterTimer(&first, 101, 1));
    ASSERT_TRUE(manager->RegisterTimer(&first, 102, 1));
    // The same number as above with another handler: a timer is known by both together.
    ASSERT_TRUE(manager->RegisterTimer(&second, 101, 1));
    first.ticks.Wait(10);
    second.ticks.Wait(2);
    manager->UnregisterTimer(&first, 101);
    // Counted only after unregistering, so that a last tick of 101 still falls before the mark.
    // Whatever comes after it must be from 102.
    size_t before = first.ticks.Get().size();
    std::vector<int32_t> ticks = first.ticks.Wait(before + 5);
    // Shows that 101 did tick earlier, without which its absence later would mean nothing.
    EXPECT_NE(std::ranges::find(ticks, 101), ticks.end());
    EXPECT_EQ(std::vector(ticks.begin() + ssize_t(before), ticks.end()), std::vector(ticks.size() - before, 102));
    manager->UnregisterTimer(&first, 102);
    manager->UnregisterTimer(&second, 101);
}

TEST(EventManagerTest, ReportsWritingOnRequestAndTheEndOnceAfterAllData) {
    auto manager = EventManager::Create(u"Test"_s);
    SocketPair pair;
    SocketRecorder handler;
    ASSERT_TRUE(manager->RegisterSocket(&handler, pair.near.Get()));
    // Registering reports once, unasked, that the socket can be written to; after that it takes a
    // request.
    EXPECT_EQ(handler.events.Wait(1), (std::vector<std::string>{"write"}));
    manager->RequestWrite(pair.near.Get());
    handler.events.Wait(2);
    ASSERT_EQ(send(pair.far.Get(), "abcdefghij", 10, 0), 10);
    // The far end closes while up to 10 bytes are still unread. They must arrive as 4, 4 and 2
    // before the close is reported.
    pair.far.Close();
    std::vector<std::string> expected = {"write", "write", "read abcd", "read efgh", "read ij", "close"};
    EXPECT_EQ(handler.events.Wait(expected.size()), expected);

    // Turns of the manager in which a closed socket would show up again.
    TickRecorder timer;
    manager->RegisterTimer(&timer, 1, 1);
    timer.ticks.Wait(5);
    EXPECT_EQ(handler.events.Get(), expected);
    manager->UnregisterTimer(&timer, 1);
    manager->UnregisterSocket(&handler, pair.near.Get());
}

TEST(EventManagerTest, UnregisteringWaitsForARunningHandler) {
    class SlowHandler final : public EventManager::TimerHandler {
      public:
        std::latch entered{1};
        std::atomic<bool> left = false;

      private:
        void OnTimer(int32_t) override {
            // The timer goes on ticking until it is unregistered, and the latch may be counted
            // down only once.
            if (left) return;
            entered.count_down();
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            left = true;
        }
    };
    auto manager = EventManager::Create(u"Test"_s);
    auto handler = std::make_unique<SlowHandler>();
    manager->RegisterTimer(handler.get(), 1, 1);
    handler->entered.wait();
    // Called while the handler sleeps. If it returned before OnTimer had ended, the reset below
    // would free the object under a running call.
    manager->UnregisterTimer(handler.get(), 1);
    EXPECT_TRUE(handler->left);
    handler.reset();
}

TEST(EventManagerTest, HandlerMayCloseItsOwnSocketWhoseNumberIsUsedAgain) {
    // Owns itself: it is created with new and deleted in its first OnRead.
    class Handler final : public EventManager::SocketHandler {
      public:
        Handler(EventManager& manager, Recorder<int>& closed, Platform::Descriptor socket)
            : manager_(manager)
            , closed_(closed)
            , socket_(std::move(socket)) {
            // Must be the last step. The byte is already waiting in the socket, so OnRead may run
            // and delete the object at once, before the constructor has returned.
            manager.RegisterSocket(this, socket_.Get());
        }

      private:
        void OnRead(int socket) override {
            // Called from the handler itself, so here unregistering must not wait for the running
            // call to end. It comes before the delete, which closes the socket.
            manager_.UnregisterSocket(this, socket);
            closed_.Add(socket);
            delete this;
        }
        EventManager& manager_;
        Recorder<int>& closed_;
        Platform::Descriptor socket_;
    };
    auto manager = EventManager::Create(u"Test"_s);
    Recorder<int> closed;
    // Both ends are closed in each round, so the system is free to give the same numbers to the
    // next pair, and nothing left over from an old socket may reach the new handler.
    for (size_t i = 0; i < 50; ++i) {
        SocketPair pair;
        send(pair.far.Get(), "x", 1, 0);
        new Handler(*manager, closed, std::move(pair.near));
        ASSERT_EQ(closed.Wait(i + 1).size(), i + 1);
    }
}

TEST(EventManagerTest, LogsSocketsThatAreLeft) {
    class Sink final : public LogSink {
      public:
        Recorder<LogLevel> levels;

      private:
        void Log(LogLevel level, const Types::String&, const Types::String&) override { levels.Add(level); }
    } sink;
    Logger::SetSink(&sink);
    Logger::SetEnabled(true);
    SocketPair pair;
    SocketRecorder handler;
    auto manager = EventManager::Create(u"Test"_s);
    manager->RegisterSocket(&handler, pair.near.Get());
    // Sockets still registered at this point are logged as one error. The handler and the pair
    // were declared earlier and so outlive the manager.
    manager.reset();
    Logger::SetEnabled(false);
    // The logger is global, while the sink ends with this test.
    Logger::SetSink(nullptr);
    EXPECT_EQ(sink.levels.Get(), std::vector{LogLevel::Error});
}
