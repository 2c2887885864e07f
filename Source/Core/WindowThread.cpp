#include "Core/WindowThread.h"

#include <cassert>
#include <condition_variable>

namespace Core {

/// An action whose sender waits for its end.
struct WindowThread::Sent {
    const Action& action;
    bool done = false;
};

namespace {

// The queues of all window threads share one lock: who waits in Send listens both for the answer and for what is sent
// to itself. Never destroyed, because threads may outlive static objects.
struct Exchange {
    std::mutex lock;
    std::condition_variable changed;
};
Exchange& GetExchange() {
    static Exchange& exchange = *new Exchange;
    return exchange;
}

thread_local WindowThread* currentThread = nullptr;

} // namespace

WindowThread::WindowThread(const Types::String& name, uint32_t rate, Action tick)
    : Thread((u"{0} Window"_s).Arg(name))
    , rate_(rate)
    , tick_(std::move(tick)) {}

WindowThread::~WindowThread() {
    WindowThread::Join();
}

bool WindowThread::Post(Action action) {
    std::lock_guard guard(GetExchange().lock);
    if (!open_) return false;
    posted_.push_back(std::move(action));
    poller_.Wake();
    return true;
}

bool WindowThread::Send(const Action& action) {
    if (currentThread == this) {
        action();
        return true;
    }
    Exchange& exchange = GetExchange();
    std::unique_lock lock(exchange.lock);
    if (!open_) return false;
    Sent sent{action};
    sent_.push_back(&sent);
    poller_.Wake();
    exchange.changed.notify_all();
    while (!sent.done) {
        if (currentThread && !currentThread->sent_.empty()) {
            currentThread->RunSent(lock);
        } else {
            exchange.changed.wait(lock);
        }
    }
    return true;
}

bool WindowThread::Tick() {
    return Send([this] {
        RunActions();
        if (tick_) tick_();
    });
}

void WindowThread::Join() {
    assert(currentThread != this && "A thread can't wait for its own end");
    {
        std::lock_guard guard(GetExchange().lock);
        open_ = false;
        poller_.Wake();
    }
    Thread::Join();
}

bool WindowThread::OnStart() {
    if (!poller_.IsOpen()) return false;
    currentThread = this;
    std::lock_guard guard(GetExchange().lock);
    return open_ = true;
}

void WindowThread::Run() {
    if (rate_ == 0) {
        while (Pump(true)) {
        }
    } else {
        RunAtRate(rate_, [this] {
            if (!Pump(false)) return false;
            if (tick_) tick_();
            return true;
        });
    }
}

bool WindowThread::Pump(bool sleep) {
    for (const Platform::Poller::Notice& notice : poller_.Wait(sleep)) HandleMessage(notice);
    return RunActions();
}

/// False once the thread is closed and nothing is left to do.
bool WindowThread::RunActions() {
    std::unique_lock lock(GetExchange().lock);
    // What these actions post waits for the next round, or an action that posts itself would keep sockets and ticks
    // out.
    size_t count = posted_.size();
    while (!sent_.empty() || (count > 0 && !posted_.empty())) {
        if (!sent_.empty()) {
            RunSent(lock);
            continue;
        }
        Action action = std::move(posted_.front());
        posted_.pop_front();
        --count;
        lock.unlock();
        action();
        action = nullptr;
        lock.lock();
    }
    if (!posted_.empty()) poller_.Wake();
    return open_ || !posted_.empty();
}

void WindowThread::RunSent(std::unique_lock<std::mutex>& lock) {
    Sent* sent = sent_.front();
    sent_.pop_front();
    lock.unlock();
    sent->action();
    lock.lock();
    sent->done = true;
    GetExchange().changed.notify_all();
}

} // namespace Core
