#include "Core/Types/Uuid.h"

#include "Core/Cryptography/Sha1.h"

#include <unistd.h>

namespace Core::Types {

namespace {

constexpr bool IsDash(size_t position) {
    return position == 8 || position == 13 || position == 18 || position == 23;
}

Uuid WithVersion(std::array<uint8_t, 16> bytes, uint8_t version) {
    bytes[6] = uint8_t(version << 4 | (bytes[6] & 0x0F));
    bytes[8] = 0x80 | (bytes[8] & 0x3F);
    return Uuid::FromBytes(bytes);
}

} // namespace

Uuid Uuid::Parse(const String& text) {
    std::u16string_view units = text.View();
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
        if (digit > 15) digit -= 6;
        bytes[digits / 2] = uint8_t(bytes[digits / 2] << 4 | digit);
        ++digits;
    }
    return FromBytes(bytes);
}

Uuid Uuid::Create() {
    std::array<uint8_t, 16> bytes;
    // Fails only for more than 256 bytes at once.
    if (getentropy(bytes.data(), bytes.size()) != 0) std::abort();
    return WithVersion(bytes, 4);
}

Uuid Uuid::CreateFromName(const Uuid& nameSpace, uint32_t value) {
    std::array<uint8_t, 20> name;
    std::ranges::copy(nameSpace.ToBytes(), name.begin());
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
