#pragma once

#include "Core/IO/StreamReader.h"
#include "Core/Thread.h"

#include <array>
#include <condition_variable>
#include <mutex>

namespace Core::IO {

/// Reads a source on a thread of its own, some blocks ahead: for one that takes time, such as inflating, while the
/// reader makes something of the data. The source is the thread's until this reader is gone.
class ReadAheadStreamReader final : public BufferedStreamReader {
  public:
    explicit ReadAheadStreamReader(StreamReader* source);
    ~ReadAheadStreamReader() override;

  protected:
    uint32_t GetSourceRemaining() override;
    uint32_t ReadSource(void* destination, uint32_t count) override;

  private:
    struct Block {
        std::array<uint8_t, BufferSize> bytes;
        uint32_t length = 0;
    };
    class Worker final : public Thread {
      public:
        explicit Worker(ReadAheadStreamReader* reader)
            : Thread(u"Read Ahead"_s)
            , reader_(reader) {}
        void Run() override { reader_->ReadBlocks(); }

      private:
        ReadAheadStreamReader* reader_;
    };
    void ReadBlocks();

    StreamReader* source_;
    std::mutex mutex_;
    std::condition_variable changed_;
    // A ring: the worker fills the block at written_, the reader empties the one at read_.
    std::array<std::unique_ptr<Block>, 4> blocks_;
    uint32_t written_ = 0;
    uint32_t read_ = 0;
    uint32_t taken_ = 0; // bytes of the block at read_
    bool ended_ = false;
    bool stopped_ = false;
    Worker worker_{this};
    bool running_;
};

} // namespace Core::IO
