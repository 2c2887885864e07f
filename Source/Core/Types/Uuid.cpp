/*
 * Makes identifiers from text, random numbers or a name, and writes them as text. Parse and
 * ToString both ask IsDash where the dashes belong, so they agree on the form. Create and
 * CreateFromName end in WithVersion, which marks how the bytes came about.
 */
#include "Core/Types/Uuid.h"

#include "Core/Cryptography/Sha1.h"

#include <random>
#include <unistd.h>

namespace Core::Types {

namespace {

constexpr bool IsDash(size_t position) {
    return position == 8 || position == 13 || position == 18 || position == 23;
}

// Replaces the upper half of byte 6 and the top two bits of byte 8. With version 4, 0xAB in byte 6
// becomes 0x4B; 0xFF in byte 8 becomes 0xBF.
Uuid WithVersion(std::array<uint8_t, 16> bytes, uint8_t version) {
    bytes[6] = uint8_t(version << 4 | (bytes[6] & 0x0F));
    bytes[8] = 0x80 | (bytes[8] & 0x3F);
    return Uuid::FromBytes(bytes);
}

} // namespace

Uuid Uuid::Parse(const String& text) {
    std::u16string_view units = text.View();
    // 36 units less the four dashes leave exactly 32 digits, which keeps `digits / 2` below 16.
    if (units.size() != 36) return {};
    std::array<uint8_t, 16> bytes{};
    size_t digits = 0;
    for (size_t i = 0; i < units.size(); ++i) {
        if (IsDash(i)) {
            if (units[i] != u'-') return {};
            continue;
        }
        size_t digit = std::u16string_view(u"0123456789abcdefABCDEF").find(units[i]);
        if (digit == std::u16string_view::npos) return {};
        // The capitals follow the small letters in the table: A is found at 16 and becomes 10.
        if (digit > 15) digit -= 6;
        bytes[digits / 2] = uint8_t(bytes[digits / 2] << 4 | digit);
        ++digits;
    }
    return FromBytes(bytes);
}

Uuid Uuid::Create() {
    // They need to be unique, not secret, and every node of a document draws one: the system is asked once a thread.
    thread_local std::mt19937_64 generator = [] {
        std::array<uint32_t, 16> entropy;
        if (getentropy(&entropy, sizeof entropy) != 0) std::abort();
        std::seed_seq seed(entropy.begin(), entropy.end());
        return std::mt19937_64(seed);
    }();
    return WithVersion(std::bit_cast<std::array<uint8_t, 16>>(std::array{generator(), generator()}), 4);
}

Uuid Uuid::CreateFromName(const Uuid& nameSpace, uint32_t value) {
    std::array<uint8_t, 20> name;
    std::ranges::copy(nameSpace.ToBytes(), name.begin());
    // The byte order is part of the name: another one would give the same value a different
    // identifier.
    for (int i = 0; i < 4; ++i) name[16 + i] = uint8_t(value >> (8 * i));
    Cryptography::Sha1::Digest digest = Cryptography::Sha1::Compute(std::as_bytes(std::span(name)));
    std::array<uint8_t, 16> bytes;
    std::copy_n(digest.begin(), bytes.size(), bytes.begin());
    return WithVersion(bytes, 5);
}

String Uuid::ToString() const {
    String digits = String::FromHexBytes(ToBytes().data()).ToLower();
    char16_t text[36];
    size_t next = 0;
    for (size_t i = 0; i < 36; ++i) text[i] = IsDash(i) ? u'-' : digits[next++];
    return String::FromView({text, 36});
}

} // namespace Core::Types
