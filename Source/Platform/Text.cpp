#include "Platform/Text.h"

#include <cstdint>

namespace Platform {

std::u16string Utf8ToUtf16(std::string_view text) {
    std::u16string result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size();) {
        uint8_t lead = uint8_t(text[i++]);
        int following = lead < 0x80                   ? 0
                        : lead >= 0xC2 && lead < 0xE0 ? 1
                        : lead >= 0xE0 && lead < 0xF0 ? 2
                        : lead >= 0xF0 && lead < 0xF5 ? 3
                                                      : -1;
        uint32_t codePoint = following < 0 ? 0xFFFD : following == 0 ? lead : lead & (0x3F >> following);
        for (int k = 0; k < following; ++k) {
            if (i == text.size() || (uint8_t(text[i]) & 0xC0) != 0x80) {
                codePoint = 0xFFFD;
                following = 0;
                break;
            }
            codePoint = codePoint << 6 | (uint8_t(text[i++]) & 0x3F);
        }
        bool overlong = (following == 2 && codePoint < 0x800) || (following == 3 && codePoint < 0x10000);
        if (overlong || codePoint > 0x10FFFF || (codePoint & 0xFFFFF800) == 0xD800) codePoint = 0xFFFD;
        if (codePoint > 0xFFFF) {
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
        } else if ((codePoint & 0xF800) == 0xD800) {
            codePoint = 0xFFFD;
        }
        int following = codePoint < 0x80 ? 0 : codePoint < 0x800 ? 1 : codePoint < 0x10000 ? 2 : 3;
        static constexpr uint8_t Leads[] = {0, 0xC0, 0xE0, 0xF0};
        result += char(Leads[following] | codePoint >> (6 * following));
        while (following--) result += char(0x80 | (codePoint >> (6 * following) & 0x3F));
    }
    return result;
}

} // namespace Platform
