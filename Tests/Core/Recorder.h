#pragma once

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <vector>

/// What other threads reported, in order.
template<class T>
class Recorder {
  public:
    void Add(T entry) {
        std::lock_guard guard(lock_);
        entries_.push_back(std::move(entry));
        changed_.notify_all();
    }

    /// Waits for that many entries; hands out fewer when they don't come.
    std::vector<T> Wait(size_t count) {
        std::unique_lock lock(lock_);
        changed_.wait_for(lock, std::chrono::seconds(20), [&] { return entries_.size() >= count; });
        return entries_;
    }

    std::vector<T> Get() { return Wait(0); }

  private:
    std::mutex lock_;
    std::condition_variable changed_;
    std::vector<T> entries_;
};
