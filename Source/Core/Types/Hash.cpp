/*
 * Mixes bytes into a running 32-bit value, four at a time, then the one to three left over, then a
 * final stir. The other methods reduce their argument to bytes and pass them to Bytes, each call
 * starting from the result of the one before.
 */
#include "Core/Types/Hash.h"

namespace Core::Types {

/// SuperFastHash, with a seed in place of the length.
uint32_t Hash::Bytes(const void* bytes, int64_t length, uint32_t seed) {
    // Empty input leaves the chain as it was, without a trace in the result.
    if (!bytes || length <= 0) return seed;
    const uint8_t* at = static_cast<const uint8_t*>(bytes);
    // Puts the pair together from single bytes, so neither alignment nor the machine's byte order
    // matters.
    auto takePair = [&] {
        uint32_t pair = at[0] | at[1] << 8;
        at += 2;
        return pair;
    };
    uint32_t hash = seed;
    for (; length >= 4; length -= 4) {
        hash += takePair();
        hash = hash << 16 ^ (takePair() << 11 ^ hash);
        hash += hash >> 11;
    }
    // A single last byte counts with its sign.
    switch (length) {
    case 3:
        hash += takePair();
        hash ^= hash << 16;
        hash ^= uint32_t(int8_t(*at)) << 18;
        hash += hash >> 11;
        break;
    case 2:
        hash += takePair();
        hash ^= hash << 11;
        hash += hash >> 17;
        break;
    case 1:
        hash += uint32_t(int8_t(*at));
        hash ^= hash << 10;
        hash += hash >> 1;
        break;
    }
    // Runs at the end of each call, so hashing a block in two parts gives another result than
    // hashing it whole.
    hash ^= hash << 3;
    hash += hash >> 5;
    hash ^= hash << 4;
    hash += hash >> 17;
    hash ^= hash << 25;
    hash += hash >> 6;
    return hash;
}

void Hash::Add(uint32_t& hash, const String& text) {
    uint32_t length = 0;
    ReleaseMalloced<char> utf8 = text.ToUtf8(&length);
    AddBytes(hash, utf8.get(), length);
}

void Hash::Point(uint32_t& hash, const Composite::Vector3f& point) {
    Value(hash, point.x);
    Value(hash, point.y);
    Value(hash, point.z);
}

void Hash::Uuid(uint32_t& hash, const Types::Uuid& id) {
    auto bytes = id.ToBytes();
    AddBytes(hash, bytes.data(), bytes.size());
}

} // namespace Core::Types
