#pragma once

#include "Core/Destructable.h"

#include <array>
#include <span>

namespace Core::Cryptography {

/// AES for data that other lighting products send.
class Rijndael final : public ReferenceCounted {
  public:
    enum Mode { Ecb = 0, Cbc = 1 };
    enum KeyLength { Key16Bytes = 0, Key24Bytes = 1, Key32Bytes = 2 };
    enum Result { Success = 0, BadMode = -1, BadKeyLength = -3, NoKey = -4, NotReady = -5, BadData = -7 };

    /// After any result but Success every decryption gives NotReady.
    int32_t Init(int32_t mode, const uint8_t* key, int32_t keyLength);

    // Both start from a zero initialisation vector, and output may be input.

    /// Returns the number of bits in the whole blocks.
    int32_t BlockDecrypt(const uint8_t* input, int32_t lengthInBits, uint8_t* output) const;
    /// Returns the number of bytes without the padding, whose length the last byte tells.
    int32_t PadDecrypt(const uint8_t* input, int32_t lengthInBytes, uint8_t* output) const;

    void EncryptBlock(const uint8_t input[16], uint8_t output[16]) const;
    void DecryptBlock(const uint8_t input[16], uint8_t output[16]) const;

  private:
    using Block = std::array<uint8_t, 16>;
    /// Four columns for each round and four for the start.
    using RoundKeys = std::array<uint32_t, 4 * 15>;

    void KeySchedule(std::span<const uint8_t> key);
    void DecryptNext(const uint8_t* input, uint8_t* output, Block& previous) const;

    bool ready_ = false;
    int32_t mode_ = Ecb;
    int rounds_ = 0;
    RoundKeys encryptionKeys_{};
    RoundKeys decryptionKeys_{};
};

} // namespace Core::Cryptography
