#pragma once

#include "Core/Destructable.h"
#include "Core/IO/Streamable.h"

#include <cstdint>

namespace Core::IO {

/// Bytes that are appended behind and taken from the front: scratch space, a writer's target, a socket's queue.
class Buffer final : public Destructable, public Streamable {
  public:
    Buffer() = default;
    Buffer(const Buffer&) = delete;
    Buffer& operator=(const Buffer&) = delete;
    ~Buffer() override;

    const uint8_t* GetData() const { return data_ + start_; }
    uint8_t* GetData() { return data_ + start_; }
    uint32_t GetLength() const { return length_; }
    uint32_t GetCapacity() const { return capacity_; }
    std::span<const std::byte> AsBytes() const { return {reinterpret_cast<const std::byte*>(GetData()), length_}; }

    /// Null bytes only make room. A failure leaves the buffer as it was.
    bool Append(const void* bytes, uint32_t count);
    /// All of count, or nothing.
    bool Read(void* destination, uint32_t count, bool peek = false);
    bool Discard(uint32_t count);
    /// Frees the memory too.
    void Clear();

    bool WriteTo(StreamingContext* context, BlockTree* node) const override;
    bool ReadFrom(StreamingContext* context, const BlockTree* node) override;

  private:
    bool MakeRoom(uint32_t count);

    uint8_t* data_ = nullptr;
    uint32_t capacity_ = 0;
    // Taking from the front only moves the start; the rest is moved when room is needed.
    uint32_t start_ = 0;
    uint32_t length_ = 0;
};

} // namespace Core::IO
