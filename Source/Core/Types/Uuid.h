#pragma once

#include "Core/Types/String.h"

#include <array>
#include <compare>

namespace Core::Types {

/// The identifier of every project item, library entry and image. Nil stands for none.
class Uuid {
  public:
    constexpr Uuid() = default;
    constexpr Uuid(uint32_t data1, uint16_t data2, uint16_t data3, std::array<uint8_t, 8> data4)
        : data1_(data1)
        , data2_(data2)
        , data3_(data3)
        , data4_(data4) {}

    /// For identifiers written in the code: "D32CA1A7-F336-4235-8A09-F15B5815DDCF".
    static consteval Uuid Literal(const char (&text)[37]) {
        std::array<uint8_t, 16> bytes{};
        int digits = 0;
        for (int i = 0; i < 36; ++i) {
            char c = text[i];
            if (c == '-') continue;
            int digit = c >= '0' && c <= '9'                 ? c - '0'
                        : (c | 32) >= 'a' && (c | 32) <= 'f' ? (c | 32) - 'a' + 10
                                                             : throw "not an identifier";
            bytes[digits / 2] = uint8_t(bytes[digits / 2] << 4 | digit);
            ++digits;
        }
        if (digits != 32) throw "not an identifier";
        return FromBytes(bytes);
    }

    /// The usual form of 8-4-4-4-12 digits; anything else gives nil.
    static Uuid Parse(const String& text);
    /// A new random identifier.
    static Uuid Create();
    /// A version 5 identifier whose name is the value's four bytes, the lowest first.
    static Uuid CreateFromName(const Uuid& nameSpace, uint32_t value);

    bool IsValid() const { return *this != Uuid(); }
    /// Lower-case digits in the form that Parse reads.
    String ToString() const;

    // The order of RFC 4122, in which identifiers are stored, hashed and sent.
    static constexpr Uuid FromBytes(const std::array<uint8_t, 16>& b) {
        return Uuid(uint32_t(b[0]) << 24 | uint32_t(b[1]) << 16 | uint32_t(b[2]) << 8 | b[3],
                    uint16_t(b[4] << 8 | b[5]), uint16_t(b[6] << 8 | b[7]),
                    {b[8], b[9], b[10], b[11], b[12], b[13], b[14], b[15]});
    }
    constexpr std::array<uint8_t, 16> ToBytes() const {
        return {uint8_t(data1_ >> 24),
                uint8_t(data1_ >> 16),
                uint8_t(data1_ >> 8),
                uint8_t(data1_),
                uint8_t(data2_ >> 8),
                uint8_t(data2_),
                uint8_t(data3_ >> 8),
                uint8_t(data3_),
                data4_[0],
                data4_[1],
                data4_[2],
                data4_[3],
                data4_[4],
                data4_[5],
                data4_[6],
                data4_[7]};
    }

    friend constexpr auto operator<=>(const Uuid&, const Uuid&) = default;

  private:
    uint32_t data1_ = 0;
    uint16_t data2_ = 0;
    uint16_t data3_ = 0;
    std::array<uint8_t, 8> data4_{};
};
static_assert(sizeof(Uuid) == 16);

} // namespace Core::Types

template<>
struct std::hash<Core::Types::Uuid> {
    size_t operator()(const Core::Types::Uuid& id) const noexcept {
        // Random and name-based identifiers alike are even in their last bytes.
        auto b = id.ToBytes();
        size_t value;
        std::memcpy(&value, b.data() + 8, sizeof value);
        return value ^ (size_t(b[0]) << 24 | size_t(b[1]) << 16 | size_t(b[2]) << 8 | b[3]);
    }
};
