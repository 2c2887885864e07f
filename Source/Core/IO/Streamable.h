#pragma once

#include <cstddef>
#include <span>

namespace Core::IO {

class BlockTree;

/// The error record that readers and writers of stored objects pass along. Nothing clears the flag.
class StreamingContext {
  public:
    virtual ~StreamingContext() = default;

    void SetFailed() { failed_ = true; }
    bool HasFailed() const { return failed_; }

  private:
    bool failed_ = false;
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
