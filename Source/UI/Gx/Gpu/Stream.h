#pragma once

#include "UI/Gx/Gpu/Device.h"

#include <span>

namespace UI::Gx::Gpu {

/// What draws need only once, on its way to the card. The processor writes it round and round into memory that the card
/// reads by itself, so a draw costs no copy, and neither waits for the other unless it is almost a round behind. For
/// whoever has entered the device.
class Stream final {
  public:
    static constexpr uint32_t Alignment = 256; // the most that a card may want for a uniform block
    static constexpr uint32_t PartSize = 4 << 20, PartCount = 3;
    static constexpr uint32_t Zeros = PartSize * PartCount, ZeroSize = 4096; // a place that always holds zeros

    explicit Stream(Device& device);
    Stream(const Stream&) = delete;
    ~Stream();

    bool IsOpen() const { return memory_; } ///< False when there was no memory: nothing may be written.
    uint32_t GetName() const { return name_; }

    /// How much Write takes for so many bytes.
    static constexpr uint32_t GetRoom(uint32_t size) { return (size + Alignment - 1) / Alignment * Alignment; }
    /// Makes room for what follows, at most a part. True when draws from now on must not read what was written before.
    bool Prepare(uint32_t room);
    /// Returns the place in the buffer. What the data leaves of the size is filled with zeros.
    uint32_t Write(std::span<const std::byte> data, uint32_t size);

  private:
    Core::Types::Ref<Device> device_;
    uint32_t name_ = 0;
    std::byte* memory_ = nullptr;
    uint32_t part_ = 0, end_ = 0;
    void* read_[PartCount] = {}; // signalled when the card is done with the part
};

} // namespace UI::Gx::Gpu
