#pragma once

#include "Core/Types/String.h"

#include <functional>
#include <semaphore>
#include <thread>

namespace Core {

/// A thread with a name that reports whether its own initialisation succeeded.
/// The owner calls Join before it deletes a started thread.
class Thread {
  public:
    explicit Thread(const Types::String& name);
    Thread(const Thread&) = delete;
    virtual ~Thread();

    /// Returns when OnStart has run on the new thread; false when it failed or there is no thread.
    bool Start();
    /// Waits for the thread's end. Does nothing when none was started.
    virtual void Join();

    /// Physical cores; at least 1.
    static uint32_t GetProcessorCoreCount();
    /// Calls back at once and then `rate` times a second until false comes back. A late call is not made up for.
    static void RunAtRate(uint32_t rate, const std::function<bool()>& callback);

  protected:
    virtual bool OnStart() { return true; }
    virtual void Run() = 0;

  private:
    void ThreadProc();

    Types::String name_;
    std::thread thread_;
    std::binary_semaphore started_{0};
    bool startResult_ = false;
};

} // namespace Core
