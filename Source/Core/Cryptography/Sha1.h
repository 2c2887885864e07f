#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

namespace Core::Cryptography {

/// For name-based identifiers, not for anything that must resist an attacker.
class Sha1 {
  public:
    using Digest = std::array<uint8_t, 20>;

    static Digest Compute(std::span<const std::byte> message);

  private:
    void Add(std::byte byte);
    /// Mixes the full block into the chaining words.
    void Transform();

    std::array<uint32_t, 5> chain_{0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476, 0xC3D2E1F0};
    std::array<std::byte, 64> block_{};
    size_t blockIndex_ = 0;
};

} // namespace Core::Cryptography
