/*
 * Hands out places in one buffer that stays mapped, cut into parts that are filled in turn, with a
 * block of zeros behind them. A caller makes sure that the stream is open, calls Prepare with the
 * room for its next writes, and then Write. Only Prepare moves to another part, and a fence for
 * each part keeps the processor from overwriting what the card still reads.
 */
#include "UI/Gx/Gpu/Stream.h"

#include "UI/Gx/Gpu/OpenGl.h"

#include <cassert>
#include <cstring>

namespace UI::Gx::Gpu {

Stream::Stream(Device& device)
    : device_(&device) {
    Device::Scope scope(device);
    constexpr GLbitfield Access = GL_MAP_WRITE_BIT | GL_MAP_PERSISTENT_BIT | GL_MAP_COHERENT_BIT;
    glCreateBuffers(1, &name_);
    glNamedBufferStorage(name_, Zeros + ZeroSize, nullptr, Access);
    memory_ = static_cast<std::byte*>(glMapNamedBufferRange(name_, 0, Zeros + ZeroSize, Access));
    if (memory_) {
        std::memset(memory_ + Zeros, 0, ZeroSize);
    } else {
        device.HandleError(GL_OUT_OF_MEMORY);
    }
}

Stream::~Stream() {
    Device::Scope scope(*device_);
    for (void* fence : read_) glDeleteSync(static_cast<GLsync>(fence));
    glDeleteBuffers(1, &name_);
}

bool Stream::Prepare(uint32_t room) {
    assert(room <= PartSize);
    if (end_ + room <= (part_ + 1) * PartSize) return false;
    // The fence covers the commands issued so far, so draws that read this part must be issued
    // before the call that leaves it.
    read_[part_] = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
    part_ = (part_ + 1) % PartCount;
    end_ = part_ * PartSize;
    if (void*& fence = read_[part_]) {
        // Returns at once when the context is lost.
        glClientWaitSync(static_cast<GLsync>(fence), GL_SYNC_FLUSH_COMMANDS_BIT, GL_TIMEOUT_IGNORED);
        glDeleteSync(static_cast<GLsync>(fence));
        fence = nullptr;
    }
    return true;
}

uint32_t Stream::Write(std::span<const std::byte> data, uint32_t size) {
    const uint32_t place = end_;
    // A size of 300 takes 512 bytes, which keeps every place a multiple of 256, fit for the offset
    // of a uniform block.
    end_ += GetRoom(size);
    assert(data.size() <= size && end_ <= (part_ + 1) * PartSize);
    if (!data.empty()) std::memcpy(memory_ + place, data.data(), data.size());
    std::memset(memory_ + place + data.size(), 0, size - data.size());
    return place;
}

} // namespace UI::Gx::Gpu
