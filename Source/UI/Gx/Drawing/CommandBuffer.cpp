/*
 * Records commands and parameter blocks, has the renderer run them, and keeps the emptied memory
 * for the next recording.
 */
#include "UI/Gx/Drawing/CommandBuffer.h"

#include "UI/Gx/Drawing/Renderer.h"

namespace UI::Gx {

DrawListCommand& CommandBuffer::NewDrawList() {
    auto& list = Append(DrawListCommand());
    if (!spareItems_.empty()) {
        list.items = std::move(spareItems_.back());
        spareItems_.pop_back();
    }
    return list;
}

ParameterBlock CommandBuffer::CopyParameters(const void* data, uint32_t size) {
    assert(size <= MaximumParameterSize);
    // A block never spans two chunks; what is left of the old one stays unused. As bytesUsed_
    // starts at ChunkSize, the first block always opens a chunk.
    if (bytesUsed_ + size > ChunkSize) {
        if (chunksUsed_ == chunks_.size()) chunks_.push_back(std::make_unique<std::byte[]>(ChunkSize));
        ++chunksUsed_;
        bytesUsed_ = 0;
    }
    std::byte* copy = chunks_[chunksUsed_ - 1].get() + bytesUsed_;
    std::memcpy(copy, data, size);
    bytesUsed_ += size;
    return {copy, size};
}

void CommandBuffer::Submit() {
    renderer_.Execute(*this);
    // Has to happen before TakeBack, after which the buffer may not be touched.
    Clear();
    renderer_.TakeBack(*this);
}

void CommandBuffer::Clear() {
    for (Command& command : commands_) {
        auto* list = std::get_if<DrawListCommand>(&command);
        if (!list) continue;
        list->items.clear();
        spareItems_.push_back(std::move(list->items));
    }
    commands_.clear();
    chunksUsed_ = 0;
    bytesUsed_ = ChunkSize;
}

} // namespace UI::Gx
