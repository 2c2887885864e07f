/*
 * Deciphers AES data in ECB or CBC mode, with tables computed at compile time. Init has
 * KeySchedule expand the key into one set of round keys for each direction; until it succeeds,
 * BlockDecrypt and PadDecrypt return NotReady. Transform carries out either direction and takes
 * what differs from a Cipher: the box, the row shift and the mixing table. The two decryptions go
 * block by block through DecryptNext, which also does the chaining, and PadDecrypt then checks and
 * removes the padding.
 */
#include "Core/Cryptography/Rijndael.h"

#include <algorithm>
#include <bit>

namespace Core::Cryptography {

namespace {

using Bytes = std::array<uint8_t, 256>;

/// In the field of 256 elements.
constexpr uint8_t Multiply(uint8_t a, uint8_t b) {
    uint8_t product = 0;
    for (; b; b >>= 1) {
        if (b & 1) product ^= a;
        // Doubles a; a bit pushed out at the top comes back as 0x1B, so 0x80 times 2 is 0x1B.
        a = uint8_t(a << 1 ^ (a & 0x80 ? 0x1B : 0));
    }
    return product;
}

constexpr Bytes MakeBox() {
    Bytes box{};
    // 3 generates the field, so stepping by 3 and by its inverse 0xF6 meets every element with its inverse.
    uint8_t element = 1, inverse = 1;
    do {
        uint8_t b = inverse;
        box[element] = 0x63 ^ b ^ std::rotl(b, 1) ^ std::rotl(b, 2) ^ std::rotl(b, 3) ^ std::rotl(b, 4);
        element = Multiply(element, 3);
        inverse = Multiply(inverse, 0xF6);
    } while (element != 1);
    // 0 has no inverse, and the loop never comes to it.
    box[0] = 0x63;
    return box;
}

constexpr Bytes Invert(const Bytes& box) {
    Bytes inverse{};
    for (int i = 0; i < 256; ++i) inverse[box[i]] = uint8_t(i);
    return inverse;
}

/// What the forward and the inverse cipher differ in.
struct Cipher {
    Bytes box;
    /// The column that row 1 comes from, counted from the column it goes to.
    int shift;
    /// What a byte of row 0 gives its column after substitution and mixing; other rows give the same, rotated.
    std::array<uint32_t, 256> mixed{};

    constexpr Cipher(const Bytes& theBox, int theShift, const std::array<uint8_t, 4>& factors)
        : box(theBox)
        , shift(theShift) {
        for (int i = 0; i < 256; ++i) {
            // The first factor ends up in the highest byte: the forward box turns 0 into 0x63, and
            // the factors 2, 1, 1, 3 make that 0xC66363A5.
            for (uint8_t factor : factors) mixed[i] = mixed[i] << 8 | Multiply(box[i], factor);
        }
    }
};

constexpr Cipher Forward(MakeBox(), 1, {2, 1, 1, 3});
constexpr Cipher Inverse(Invert(MakeBox()), 3, {14, 9, 13, 11});

constexpr uint8_t GetRow(uint32_t column, int row) {
    return uint8_t(column >> (24 - 8 * row));
}

uint32_t Substitute(uint32_t column) {
    for (int row = 0; row < 4; ++row) column = column << 8 | Forward.box[column >> 24];
    return column;
}

void Transform(const Cipher& cipher, const uint32_t* keys, int rounds, const uint8_t* input, uint8_t* output) {
    // The input is read whole into the state before any output is written, so both may be the same
    // block.
    std::array<uint32_t, 4> state{}, next{};
    for (int i = 0; i < 16; ++i) state[i / 4] = state[i / 4] << 8 | input[i];
    for (uint32_t& column : state) column ^= *keys++;
    for (int round = 1; round < rounds; ++round) {
        for (int i = 0; i < 4; ++i) {
            next[i] = *keys++;
            for (int row = 0; row < 4; ++row) {
                // One lookup substitutes a byte and mixes it into the column; the index picks the
                // column that the row shift takes it from.
                next[i] ^= std::rotr(cipher.mixed[GetRow(state[(i + row * cipher.shift) % 4], row)], 8 * row);
            }
        }
        state = next;
    }
    // The last round has no mixing, hence the plain box.
    for (int i = 0; i < 16; ++i) {
        int column = i / 4, row = i % 4;
        output[i] = cipher.box[GetRow(state[(column + row * cipher.shift) % 4], row)] ^ GetRow(keys[column], row);
    }
}

} // namespace

int32_t Rijndael::Init(int32_t mode, const uint8_t* key, int32_t keyLength) {
    // A failed call leaves the object without a usable key even if it had one before.
    ready_ = false;
    if (mode != Ecb && mode != Cbc) return BadMode;
    if (keyLength < Key16Bytes || keyLength > Key32Bytes) return BadKeyLength;
    if (!key) return NoKey;
    mode_ = mode;
    KeySchedule({key, size_t(16 + 8 * keyLength)});
    ready_ = true;
    return Success;
}

void Rijndael::KeySchedule(std::span<const uint8_t> key) {
    // Keys of 16, 24 and 32 bytes are 4, 6 and 8 words and give 44, 52 and 60 words for 10, 12 and
    // 14 rounds.
    int keyWords = int(key.size() / 4), words = 4 * (keyWords + 7);
    rounds_ = keyWords + 6;
    encryptionKeys_ = {};
    for (size_t i = 0; i < key.size(); ++i) encryptionKeys_[i / 4] = encryptionKeys_[i / 4] << 8 | key[i];
    uint8_t roundConstant = 1;
    for (int i = keyWords; i < words; ++i) {
        uint32_t word = encryptionKeys_[i - 1];
        if (i % keyWords == 0) {
            word = Substitute(std::rotl(word, 8)) ^ uint32_t(roundConstant) << 24;
            roundConstant = Multiply(roundConstant, 2);
        } else if (keyWords > 6 && i % keyWords == 4) {
            word = Substitute(word);
        }
        encryptionKeys_[i] = encryptionKeys_[i - keyWords] ^ word;
    }

    // Backwards by rounds, with all but the outer ones mixed, so that decryption takes the steps in forward order.
    for (int i = 0; i < words; ++i) {
        // With 44 words, i = 0 to 3 take words 40 to 43, and i = 4 to 7 take 36 to 39.
        uint32_t word = encryptionKeys_[words - 4 - i / 4 * 4 + i % 4];
        decryptionKeys_[i] = word;
        if (i < 4 || i >= words - 4) continue;
        decryptionKeys_[i] = 0;
        for (int row = 0; row < 4; ++row) {
            // The inverse table substitutes before it mixes; the forward box cancels that and
            // leaves the mixing alone.
            decryptionKeys_[i] ^= std::rotr(Inverse.mixed[Forward.box[GetRow(word, row)]], 8 * row);
        }
    }
}

void Rijndael::EncryptBlock(const uint8_t input[16], uint8_t output[16]) const {
    Transform(Forward, encryptionKeys_.data(), rounds_, input, output);
}

void Rijndael::DecryptBlock(const uint8_t input[16], uint8_t output[16]) const {
    Transform(Inverse, decryptionKeys_.data(), rounds_, input, output);
}

void Rijndael::DecryptNext(const uint8_t* input, uint8_t* output, Block& previous) const {
    // Kept because output may overwrite input, while CBC needs this ciphertext for the next block.
    Block current;
    std::copy_n(input, current.size(), current.begin());
    DecryptBlock(current.data(), output);
    if (mode_ == Ecb) return;
    for (size_t i = 0; i < current.size(); ++i) output[i] ^= previous[i];
    previous = current;
}

int32_t Rijndael::BlockDecrypt(const uint8_t* input, int32_t lengthInBits, uint8_t* output) const {
    if (!ready_) return NotReady;
    if (!input || lengthInBits <= 0) return 0;
    int32_t blocks = lengthInBits / 128;
    // Starts anew with each call, so a CBC message has to come in one piece. Bits beyond the last
    // whole block are left out: 300 bits give two blocks and the result 256.
    Block previous{};
    for (int32_t i = 0; i < blocks; ++i) DecryptNext(input + 16 * i, output + 16 * i, previous);
    return blocks * 128;
}

int32_t Rijndael::PadDecrypt(const uint8_t* input, int32_t lengthInBytes, uint8_t* output) const {
    if (!ready_) return NotReady;
    if (!input || lengthInBytes <= 0) return 0;
    if (lengthInBytes % 16) return BadData;
    // The last block goes to a buffer of its own, so that its padding is never written to output.
    Block previous{}, last;
    int32_t lastStart = lengthInBytes - 16;
    for (int32_t i = 0; i < lastStart; i += 16) DecryptNext(input + i, output + i, previous);
    DecryptNext(input + lastStart, last.data(), previous);

    // The senders leave a whole last block unpadded in ECB mode only, and add a block of padding in CBC mode only.
    int padding = last.back();
    if (mode_ == Ecb ? padding > 15 : padding < 1 || padding > 16) return BadData;
    if (std::any_of(last.end() - padding, last.end(), [=](uint8_t byte) { return byte != padding; })) return BadData;
    std::copy(last.begin(), last.end() - padding, output + lastStart);
    // 32 bytes whose last block ends in five bytes of 5 give 27; in CBC mode a single block of
    // padding gives 0.
    return lengthInBytes - padding;
}

} // namespace Core::Cryptography
