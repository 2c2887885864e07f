/*
 * Passes data from a source to its reader through a ring of blocks that a worker thread keeps
 * filled. The mutex guards the counters and flags but not the blocks: a block is the worker's
 * until written_ passes it, then the reader's until read_ does, so both work on their blocks
 * unlocked. Each advance wakes the other side through changed_.
 */
#include "Core/IO/ReadAheadStreamReader.h"

#include <algorithm>
#include <cstring>

namespace Core::IO {

ReadAheadStreamReader::ReadAheadStreamReader(StreamReader* source)
    : source_(source) {
    for (auto& block : blocks_) block = std::make_unique<Block>();
    running_ = worker_.Start();
}

ReadAheadStreamReader::~ReadAheadStreamReader() {
    {
        // Set under the mutex, or the worker could test stopped_, miss the notification and sleep
        // on while Join waits for it.
        std::lock_guard lock(mutex_);
        stopped_ = true;
    }
    changed_.notify_all();
    if (running_) worker_.Join();
}

void ReadAheadStreamReader::ReadBlocks() {
    std::unique_lock lock(mutex_);
    while (!ended_) {
        // With written_ 6 and read_ 2 the ring is full. Once read_ is 3, block 6 % 4 = 2 is filled
        // again.
        changed_.wait(lock, [this] { return stopped_ || written_ - read_ < blocks_.size(); });
        if (stopped_) return;
        Block& block = *blocks_[written_ % blocks_.size()];
        lock.unlock();
        block.length = source_->Read(block.bytes.data(), BufferSize);
        lock.lock();
        // A short block is the last, whether the data ends there or can't be read on.
        ended_ = block.length < BufferSize;
        ++written_;
        changed_.notify_all();
    }
}

uint32_t ReadAheadStreamReader::GetSourceRemaining() {
    std::lock_guard lock(mutex_);
    if (!running_) return source_->GetRemaining();
    return ended_ && read_ == written_ ? 0 : Unknown;
}

uint32_t ReadAheadStreamReader::ReadSource(void* destination, uint32_t count) {
    // Without a thread to be had it is no faster, but works.
    if (!running_) return source_->Read(destination, count);
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [this] { return ended_ || read_ != written_; });
    // The worker has ended and all its blocks are used up.
    if (read_ == written_) return 0;
    Block& block = *blocks_[read_ % blocks_.size()];
    lock.unlock();
    uint32_t piece = std::min(count, block.length - taken_);
    std::memcpy(destination, block.bytes.data() + taken_, piece);
    taken_ += piece;
    if (taken_ < block.length) return piece;
    lock.lock();
    taken_ = 0;
    ++read_;
    changed_.notify_all();
    return piece;
}

} // namespace Core::IO
