/*
 * Deciphers blocks of two 32-bit halves with a 16-round Feistel network whose subkeys start out as
 * the fraction of pi. GetDigitsOfPi computes those digits once, as 16 arctan(1/5) - 4
 * arctan(1/239). The constructor mixes the key into a copy of them and then replaces them with the
 * output of Encrypt; from then on Decrypt only reads them, in the opposite order.
 */
#include "Core/Cryptography/Blowfish.h"

#include <cstring>
#include <utility>
#include <vector>

namespace Core::Cryptography {

namespace {

/// A fixed-point number: the whole part, then 32 binary digits a word.
using Number = std::vector<uint32_t>;

/// Words before `first` are zero and stay so.
void Divide(const Number& number, uint32_t divisor, size_t first, Number& quotient) {
    // The remainder stays below the divisor, so each quotient fits in a word: 1 / 5 gives 0, then
    // 2^32 / 5 = 0x33333333 with remainder 1 again. Each word is read before it is written, so the
    // quotient may be the number itself.
    uint64_t remainder = 0;
    for (size_t i = first; i < number.size(); ++i) {
        uint64_t dividend = remainder << 32 | number[i];
        quotient[i] = uint32_t(dividend / divisor);
        remainder = dividend % divisor;
    }
}

void AddMultiple(Number& sum, const Number& number, int64_t factor, size_t first) {
    int64_t carry = 0;
    // From the last word up, and beyond `first` only while something is carried; a negative factor
    // makes the carry a borrow.
    for (size_t i = sum.size(); i-- > 0 && (i >= first || carry);) {
        carry += sum[i] + factor * (i >= first ? number[i] : 0);
        sum[i] = uint32_t(carry);
        carry >>= 32;
    }
}

/// Adds `factor` times the arc tangent of 1 / `x`.
void AddArcTangent(Number& sum, int64_t factor, uint32_t x) {
    Number power(sum.size()), term(sum.size());
    power[0] = 1;
    Divide(power, x, 0, power);
    size_t first = 0;
    for (uint32_t n = 1;; n += 2, factor = -factor) {
        while (first < power.size() && power[first] == 0) ++first;
        // The power has sunk below the last word, so further terms of the series would add
        // nothing.
        if (first == power.size()) return;
        Divide(power, n, first, term);
        AddMultiple(sum, term, factor, first);
        Divide(power, x * x, first, power);
    }
}

} // namespace

const Blowfish::Subkeys& Blowfish::GetDigitsOfPi() {
    static const Subkeys digits = [] {
        // The last two words take the rounding errors.
        Number pi(1 + sizeof(Subkeys) / sizeof(uint32_t) + 2);
        AddArcTangent(pi, 16, 5);
        AddArcTangent(pi, -4, 239);
        Subkeys result;
        std::memcpy(&result, &pi[1], sizeof result);
        return result;
    }();
    return digits;
}

std::unique_ptr<Blowfish> Blowfish::Create(std::span<const uint8_t> key) {
    return key.empty() ? nullptr : std::unique_ptr<Blowfish>(new Blowfish(key));
}

Blowfish::Blowfish(std::span<const uint8_t> key)
    : keys_(GetDigitsOfPi()) {
    size_t next = 0;
    for (uint32_t& word : keys_.p) {
        uint32_t keyWord = 0;
        // The key repeats over the 72 bytes of p: 5 key bytes give a word of bytes 0 1 2 3, then
        // one of 4 0 1 2.
        for (int i = 0; i < 4; ++i) keyWord = keyWord << 8 | key[next++ % key.size()];
        word ^= keyWord;
    }
    uint32_t left = 0, right = 0;
    auto replace = [&](auto& words) {
        for (size_t i = 0; i < words.size(); i += 2) {
            // Uses the words replaced so far, and the halves carry on from one table to the next,
            // so the order is fixed.
            Encrypt(&left, &right);
            words[i] = left;
            words[i + 1] = right;
        }
    };
    replace(keys_.p);
    for (auto& box : keys_.s) replace(box);
}

uint32_t Blowfish::Mix(uint32_t half) const {
    const auto& s = keys_.s;
    return ((s[0][half >> 24] + s[1][half >> 16 & 0xFF]) ^ s[2][half >> 8 & 0xFF]) + s[3][half & 0xFF];
}

void Blowfish::Encrypt(uint32_t* left, uint32_t* right) const {
    for (int round = 0; round < 16; ++round) {
        *left ^= keys_.p[round];
        *right ^= Mix(*left);
        std::swap(*left, *right);
    }
    // Takes back the swap of the last round.
    std::swap(*left, *right);
    *right ^= keys_.p[16];
    *left ^= keys_.p[17];
}

void Blowfish::Decrypt(uint32_t* left, uint32_t* right) const {
    for (int round = 17; round > 1; --round) {
        *left ^= keys_.p[round];
        *right ^= Mix(*left);
        std::swap(*left, *right);
    }
    std::swap(*left, *right);
    *right ^= keys_.p[1];
    *left ^= keys_.p[0];
}

} // namespace Core::Cryptography
