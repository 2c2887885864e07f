/*
 * Computes the SHA-1 digest of a whole message in one call. Compute feeds the bytes to Add, which
 * has Transform mix in each full block of 64, and then sends the padding the same way, so that the
 * last byte of the length completes the last block and the chaining words are final.
 */
#include "Core/Cryptography/Sha1.h"

#include <bit>

namespace Core::Cryptography {

Sha1::Digest Sha1::Compute(std::span<const std::byte> message) {
    Sha1 context;
    for (std::byte byte : message) context.Add(byte);

    // The padding ends with the length in bits.
    context.Add(std::byte(0x80));
    while (context.blockIndex_ != 56) context.Add(std::byte(0));
    // If the message left 56 to 63 bytes in its last block, the length had no room there and the
    // zeros have run on into a further block.
    uint64_t bits = uint64_t(message.size()) * 8;
    for (int shift = 56; shift >= 0; shift -= 8) context.Add(std::byte(bits >> shift));

    Digest digest;
    // High byte first: digest byte 5 is bits 16 to 23 of chain_[1].
    for (size_t i = 0; i < digest.size(); ++i) digest[i] = uint8_t(context.chain_[i / 4] >> (24 - 8 * (i % 4)));
    return digest;
}

void Sha1::Add(std::byte byte) {
    block_[blockIndex_++] = byte;
    if (blockIndex_ == block_.size()) Transform();
}

void Sha1::Transform() {
    std::array<uint32_t, 80> words{};
    for (size_t i = 0; i < block_.size(); ++i) words[i / 4] = words[i / 4] << 8 | uint32_t(block_[i]);
    for (size_t i = 16; i < words.size(); ++i) {
        words[i] = std::rotl(words[i - 3] ^ words[i - 8] ^ words[i - 14] ^ words[i - 16], 1);
    }
    auto [a, b, c, d, e] = chain_;
    for (size_t i = 0; i < words.size(); ++i) {
        uint32_t mix = i < 20   ? ((b & c) | (~b & d)) + 0x5A827999
                       : i < 40 ? (b ^ c ^ d) + 0x6ED9EBA1
                       : i < 60 ? ((b & c) | (b & d) | (c & d)) + 0x8F1BBCDC
                                : (b ^ c ^ d) + 0xCA62C1D6;
        uint32_t next = std::rotl(a, 5) + mix + e + words[i];
        e = d;
        d = c;
        c = std::rotl(b, 30);
        b = a;
        a = next;
    }
    chain_ = {chain_[0] + a, chain_[1] + b, chain_[2] + c, chain_[3] + d, chain_[4] + e};
    blockIndex_ = 0;
}

} // namespace Core::Cryptography
