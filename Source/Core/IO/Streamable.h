#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>

namespace Core::IO {

class BlockTree;

/// The error record that readers and writers of stored objects pass along. Nothing clears the flag. Any thread may
/// call.
class StreamingContext {
  public:
    virtual ~StreamingContext() = default;

    void SetFailed() { failed_ = true; }
    bool HasFailed() const { return failed_; }

    // A few bytes of a file can ask for any amount of memory, so what grows out of them is counted. Without a limit it
    // all goes.
    void LimitMemory(uint64_t bytes) { memory_ = int64_t(bytes); }
    /// False, as a failure, once there is more than the limit.
    bool TakeMemory(uint64_t bytes) {
        if ((memory_ -= int64_t(bytes)) >= 0) return true;
        SetFailed();
        return false;
    }
    bool IsOutOfMemory() const { return memory_ < 0; }

    /// For what nobody looks at before everything is read. Done at once unless a context knows better.
    virtual void RunLater(std::function<void()> work) { work(); }

  private:
    std::atomic<bool> failed_ = false;
    std::atomic<int64_t> memory_ = INT64_MAX;
};

/// An object that stores itself in a node of a block tree.
class Streamable {
  public:
    virtual bool WriteTo(StreamingContext* context, BlockTree* node) const = 0;
    virtual bool ReadFrom(StreamingContext* context, const BlockTree* node) = 0;

  protected:
    Streamable() = default;
    Streamable(const Streamable&) = default;
    Streamable& operator=(const Streamable&) = default;
    ~Streamable() = default;
};

// For templates that store raw bytes and can't see the whole of BlockTree.
bool SetNodeData(BlockTree& node, std::span<const std::byte> bytes);
std::span<const std::byte> GetNodeData(const BlockTree& node);

} // namespace Core::IO
