#pragma once

#include <string>
#include <string_view>

namespace Platform {

// Full UTF-8 and UTF-16 with surrogate pairs; what is malformed becomes U+FFFD.
std::u16string Utf8ToUtf16(std::string_view text);
std::string Utf16ToUtf8(std::u16string_view text);

} // namespace Platform
