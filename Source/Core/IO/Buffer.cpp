/*
 * Queues bytes in one heap block: Append copies them behind those held, Read and Discard move the
 * start forward, and MakeRoom wins back the space in front or enlarges the block.
 */
#include "Core/IO/Buffer.h"

#include "Core/IO/BlockTree.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace Core::IO {

Buffer::~Buffer() {
    std::free(data_);
}

bool Buffer::Append(const void* bytes, uint32_t count) {
    if (!MakeRoom(count)) return false;
    if (bytes && count) {
        std::memcpy(GetData() + length_, bytes, count);
        length_ += count;
    }
    return true;
}

bool Buffer::MakeRoom(uint32_t count) {
    uint64_t needed = uint64_t(length_) + count;
    if (start_ + needed <= capacity_) return true;
    if (needed > UINT32_MAX) return false;

    // Three times what is held: whatever moves the rest to the front happens once for as many bytes as it moves.
    uint64_t wanted = data_ ? length_ + std::max<uint64_t>(count, 2 * uint64_t(length_)) : count;
    // With 100 bytes held and 10 to come, wanted is 100 + max(10, 200) = 300. The move comes
    // before realloc, so that the bytes lie where start_ = 0 says even if that fails.
    if (start_) std::memmove(data_, GetData(), length_);
    start_ = 0;
    if (wanted <= capacity_) return true;
    uint32_t capacity = uint32_t(std::min<uint64_t>(wanted, UINT32_MAX));
    void* grown = std::realloc(data_, capacity);
    // Growing was only a wish if the move to the front has already made enough room.
    if (!grown) return needed <= capacity_;
    data_ = static_cast<uint8_t*>(grown);
    capacity_ = capacity;
    return true;
}

bool Buffer::Read(void* destination, uint32_t count, bool peek) {
    if (!destination || count == 0 || count > length_) return false;
    std::memcpy(destination, GetData(), count);
    return peek || Discard(count);
}

bool Buffer::Discard(uint32_t count) {
    if (count == 0 || count > length_) return false;
    length_ -= count;
    // An emptied buffer starts at the front again, which saves a later move.
    start_ = length_ ? start_ + count : 0;
    return true;
}

void Buffer::Clear() {
    std::free(data_);
    data_ = nullptr;
    capacity_ = start_ = length_ = 0;
}

bool Buffer::WriteTo(StreamingContext*, BlockTree* node) const {
    return node->SetData(GetData(), length_);
}

bool Buffer::ReadFrom(StreamingContext*, const BlockTree* node) {
    Clear();
    return node->GetSize() == 0 || Append(node->GetData().data(), node->GetSize());
}

} // namespace Core::IO
