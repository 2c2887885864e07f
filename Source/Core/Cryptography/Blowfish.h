#pragma once

#include "Core/Destructable.h"

#include <array>
#include <memory>
#include <span>

namespace Core::Cryptography {

/// Decrypts what other lighting products send. The caller forms the two halves in its protocol's byte order.
class Blowfish final : public Destructable {
  public:
    /// Null without a key.
    static std::unique_ptr<Blowfish> Create(std::span<const uint8_t> key);
    void Decrypt(uint32_t* left, uint32_t* right) const;

  private:
    explicit Blowfish(std::span<const uint8_t> key);
    void Encrypt(uint32_t* left, uint32_t* right) const;
    uint32_t Mix(uint32_t half) const;

    // Standing one after the other, as the digits of pi fill them.
    struct Subkeys {
        std::array<uint32_t, 18> p;
        std::array<std::array<uint32_t, 256>, 4> s;
    };
    static const Subkeys& GetDigitsOfPi();

    Subkeys keys_;
};

} // namespace Core::Cryptography
