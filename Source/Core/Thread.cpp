/*
 * Runs a derived class's OnStart and Run on a thread of its own. Start creates the thread and
 * waits on a semaphore until ThreadProc has stored OnStart's result. Run then goes on beside the
 * caller until it returns, and Join waits for that. Two static helpers count cores and pace a
 * callback.
 */
#include "Core/Thread.h"

#include <pthread.h>

#include <algorithm>
#include <cassert>
#include <chrono>
#include <fstream>
#include <set>
#include <system_error>

namespace Core {

Thread::Thread(const Types::String& name)
    : name_(name) {}

Thread::~Thread() {
    assert(!thread_.joinable() && "Join was not called");
}

bool Thread::Start() {
    try {
        thread_ = std::thread(&Thread::ThreadProc, this);
    } catch (const std::system_error&) {
        return false;
    }
    started_.acquire();
    // After a failed OnStart the thread is about to end; joining it here means that the owner
    // needs no Join.
    if (!startResult_) thread_.join();
    return startResult_;
}

void Thread::Join() {
    if (thread_.joinable()) thread_.join();
}

void Thread::ThreadProc() {
    // The kernel keeps 15 bytes of a name.
    pthread_setname_np(pthread_self(), name_.ToNative().substr(0, 15).c_str());
    startResult_ = OnStart();
    // Comes after startResult_ is written, so Start can't read it too early.
    started_.release();
    if (startResult_) Run();
}

uint32_t Thread::GetProcessorCoreCount() {
    static const uint32_t Count = [] {
        std::set<std::pair<int, int>> cores;
        for (uint32_t processor = 0; processor < std::thread::hardware_concurrency(); ++processor) {
            std::string folder = "/sys/devices/system/cpu/cpu" + std::to_string(processor) + "/topology/";
            int package, core;
            if (std::ifstream(folder + "physical_package_id") >> package && std::ifstream(folder + "core_id") >> core) {
                // Hardware threads of one core share both numbers, so the set keeps one entry for
                // them: 8 processors on 4 cores give 4.
                cores.emplace(package, core);
            }
        }
        return cores.empty() ? std::max(std::thread::hardware_concurrency(), 1u) : uint32_t(cores.size());
    }();
    return Count;
}

void Thread::RunAtRate(uint32_t rate, const std::function<bool()>& callback) {
    using Clock = std::chrono::steady_clock;
    const Clock::duration period = std::chrono::nanoseconds(1'000'000'000 / rate);
    Clock::time_point due = Clock::now();
    while (callback()) {
        // At 100 calls a second, one that takes 25 ms is past its 10 ms, so the next follows at
        // once and the schedule goes on from there.
        due = std::max(due + period, Clock::now());
        std::this_thread::sleep_until(due);
    }
}

} // namespace Core
