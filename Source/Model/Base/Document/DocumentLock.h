#pragma once

#include <array>
#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <mutex>

namespace Model::Base {

/// The readers/writer lock of one document. Reads and writes nest; a waiting writer holds back new readers; a thread
/// that only reads can never begin to write, so it must end its read first. After the outermost write the writing
/// thread completes it (its triggers run) with everybody else still held back, and may read and write meanwhile.
///
/// Never enter it while holding a lock of the communication layer, or one of the real-time layer other than that of the
/// list of renderers. A worker's job takes no read of its own while its starter holds one and waits for it.
class DocumentLock {
  public:
    static constexpr size_t MaximumReaders = 32;

    void BeginRead();
    void EndRead();

    enum class Entry { Refused, Outermost, Nested };
    /// Refused only when it may not wait.
    Entry BeginWrite(bool mayWait = true);
    bool IsWriter() const { return writer_.load(std::memory_order_relaxed) == GetThreadNumber(); }

    /// Ends a nested write; the outermost one stays, and true asks for BeginCompletion and EndCompletion.
    bool EndWrite();
    void BeginCompletion();
    void EndCompletion();

    /// A small number above 0 for each thread that asks.
    static uint32_t GetThreadNumber();

  private:
    struct Reader {
        uint32_t thread = 0;
        uint32_t depth = 0;
    };

    Reader* FindReader(uint32_t thread);
    bool IsExclusiveFor(uint32_t thread) const { return writer_ == thread || completing_ == thread; }
    void Wait(std::unique_lock<std::mutex>& lock);
    void WakeAll();

    mutable std::mutex mutex_;
    std::condition_variable changed_;
    uint32_t waiting_ = 0;
    uint32_t pendingWriters_ = 0;
    std::array<Reader, MaximumReaders> readers_;
    uint32_t readerCount_ = 0;
    // Only the writer itself finds its own number here, so it may look without the mutex.
    std::atomic<uint32_t> writer_ = 0;
    uint32_t writeDepth_ = 0;
    uint32_t completing_ = 0;
    uint32_t completionDepth_ = 0;
};

} // namespace Model::Base
