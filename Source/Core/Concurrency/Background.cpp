#include "Core/Concurrency/Background.h"

#include <pthread.h>

#include <condition_variable>
#include <mutex>
#include <thread>

namespace Core::Concurrency {

namespace {

/// Counts the calls that run, so that what they use outlives them where possible.
struct Calls {
    std::mutex mutex;
    std::condition_variable changed;
    uint32_t count = 0;
};

Calls& GetCalls() {
    // Never destroyed: a call may outlast the program's end.
    static Calls& calls = *new Calls;
    return calls;
}

struct Farewell {
    ~Farewell() {
        Calls& calls = GetCalls();
        std::unique_lock lock(calls.mutex);
        calls.changed.wait_for(lock, std::chrono::seconds(1), [&] { return calls.count == 0; });
    }
} farewell;

} // namespace

void RunInBackground(const char* name, std::function<void()> call) {
    Calls& calls = GetCalls();
    {
        std::lock_guard lock(calls.mutex);
        ++calls.count;
    }
    std::thread([name, call = std::move(call), &calls]() mutable {
        pthread_setname_np(pthread_self(), name);
        call();
        call = nullptr;
        std::lock_guard lock(calls.mutex);
        --calls.count;
        calls.changed.notify_all();
    }).detach();
}

} // namespace Core::Concurrency
