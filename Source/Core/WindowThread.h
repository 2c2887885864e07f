#pragma once

#include "Core/Thread.h"
#include "Platform/Poller.h"

#include <deque>

namespace Core {

/// A thread that does what others hand it, and ticks at a fixed rate if it has one. The frames of the 3-D views are
/// such ticks; their windows themselves live on the main thread.
class WindowThread : public Destructable, public Thread {
  public:
    using Action = std::function<void()>;

    /// The tick runs `rate` times a second, each time after everything that waited. With rate 0 it runs only when Tick
    /// is called.
    WindowThread(const Types::String& name, uint32_t rate, Action tick = {});
    ~WindowThread() override;

    /// The action runs on this thread, after what was posted before. False when the thread doesn't run (any more); the
    /// action is then dropped.
    bool Post(Action action);
    /// Returns when the action has run, before anything posted. On this thread it runs at once. A window thread that
    /// waits here keeps serving what is sent to it, so that two may send to each other.
    bool Send(const Action& action);
    /// One tick now, after what was posted before; returns when it is done. Makes frames repeatable.
    bool Tick();

    /// Whatever was posted before still runs. Not from this thread itself.
    void Join() override;

  protected:
    bool OnStart() override;
    void Run() override;

    /// On this thread, for each ready descriptor of the poller.
    virtual void HandleMessage(const Platform::Poller::Notice&) {}
    Platform::Poller& GetPoller() { return poller_; }

  private:
    struct Sent;
    bool Pump(bool sleep);
    bool RunActions();
    void RunSent(std::unique_lock<std::mutex>& lock);

    uint32_t rate_;
    Action tick_;
    Platform::Poller poller_;
    bool open_ = false;
    std::deque<Sent*> sent_;
    std::deque<Action> posted_;
};

} // namespace Core
