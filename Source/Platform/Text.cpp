/*
 * Converts between UTF-8 and UTF-16, carrying invalid bytes through as lone low surrogates.
 * Utf8ToUtf16 decodes one sequence at a time and, when it is invalid, turns only its first byte
 * into a surrogate and tries again from the next byte. Utf16ToUtf8 joins surrogate pairs first and
 * only then looks for such bytes, so the order of its tests matters.
 */
#include "Platform/Text.h"

#include <cstdint>

namespace Platform {

/// Where the surrogates begin that stand for single bytes.
static constexpr uint32_t RawByte = 0xDC00;

std::u16string Utf8ToUtf16(std::string_view text) {
    std::u16string result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size();) {
        uint8_t lead = uint8_t(text[i]);
        size_t following = lead < 0xC0 ? 0 : lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : 3;
        uint32_t codePoint = lead & (following ? 0x3F >> following : 0x7F);
        // Bytes 0x80 to 0xBF can't begin a sequence, and the length check keeps the loop below
        // within the text.
        bool valid = (lead < 0x80 || lead >= 0xC0) && lead < 0xF8 && text.size() - i > following;
        for (size_t k = 1; valid && k <= following; ++k) {
            valid = (uint8_t(text[i + k]) & 0xC0) == 0x80;
            codePoint = codePoint << 6 | (uint8_t(text[i + k]) & 0x3F);
        }
        static constexpr uint32_t Lowest[] = {0, 0x80, 0x800, 0x10000};
        // Refuses overlong forms, such as 0xC0 0x80 for 0, and encoded surrogates, which would not
        // come back as the same bytes.
        valid = valid && codePoint >= Lowest[following] && codePoint <= 0x10FFFF && (codePoint & 0xFFFFF800) != 0xD800;
        if (!valid) {
            result += char16_t(RawByte + lead);
            ++i;
            continue;
        }
        i += 1 + following;
        if (codePoint > 0xFFFF) {
            // 0xD7C0 is 0xD800 less 0x10000 >> 10: U+1F600 gives 0xD83D and 0xDE00.
            result += char16_t(0xD7C0 + (codePoint >> 10));
            result += char16_t(0xDC00 + (codePoint & 0x3FF));
        } else {
            result += char16_t(codePoint);
        }
    }
    return result;
}

std::string Utf16ToUtf8(std::u16string_view text) {
    std::string result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        uint32_t codePoint = text[i];
        if ((codePoint & 0xFC00) == 0xD800 && i + 1 < text.size() && (text[i + 1] & 0xFC00) == 0xDC00) {
            codePoint = 0x10000 + ((codePoint & 0x3FF) << 10) + (text[++i] & 0x3FF);
        } else if (codePoint >= RawByte + 0x80 && codePoint <= RawByte + 0xFF) {
            result += char(codePoint - RawByte);
            continue;
        } else if ((codePoint & 0xF800) == 0xD800) {
            codePoint = 0xFFFD;
        }
        int following = codePoint < 0x80 ? 0 : codePoint < 0x800 ? 1 : codePoint < 0x10000 ? 2 : 3;
        static constexpr uint8_t Leads[] = {0, 0xC0, 0xE0, 0xF0};
        // U+20AC has two following bytes and becomes 0xE2 0x82 0xAC.
        result += char(Leads[following] | codePoint >> (6 * following));
        while (following--) result += char(0x80 | (codePoint >> (6 * following) & 0x3F));
    }
    return result;
}

} // namespace Platform
