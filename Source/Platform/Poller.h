#pragma once

#include "Platform/Descriptor.h"

#include <cstdint>
#include <mutex>
#include <span>
#include <unordered_map>
#include <vector>

namespace Platform {

/// Lets one thread sleep until a descriptor is ready or another thread wakes it.
/// "Readable" repeats while there is something to read. "Writable" comes once after Watch and once after each
/// RequestWritable, so that an idle socket doesn't keep the thread awake.
class Poller {
  public:
    struct Notice {
        // Never used twice, while descriptor numbers are: a late notice can't be taken for one of a newer descriptor.
        uint64_t id;
        bool readable;
        bool writable;
        /// The other end is gone or an error is pending. Repeats until the descriptor is no longer watched.
        bool ended;
    };

    Poller();
    bool IsOpen() const { return epoll_ && wake_; }

    // From any thread.

    /// The id under which notices come; 0 on failure.
    uint64_t Watch(int descriptor);
    void Unwatch(int descriptor);
    void RequestWritable(int descriptor);
    void Wake();

    /// What is ready now; when nothing is and `sleep` is set, waits for a notice or a wake-up. The result is valid
    /// until the next call.
    std::span<const Notice> Wait(bool sleep);

  private:
    bool Control(int operation, uint64_t id, bool writable);

    Descriptor epoll_;
    Descriptor wake_;
    std::mutex lock_;
    std::unordered_map<int, uint64_t> ids_;
    uint32_t lastSerial_ = 0;
    std::vector<Notice> notices_;
};

} // namespace Platform
