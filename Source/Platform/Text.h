#pragma once

#include <string>
#include <string_view>

namespace Platform {

// Full UTF-8 and UTF-16 with surrogate pairs. A byte that is no UTF-8, as in file names from older systems, becomes the
// unpaired surrogate 0xDC00 + byte and from there the same byte again. Other unpaired surrogates become U+FFFD.
std::u16string Utf8ToUtf16(std::string_view text);
std::string Utf16ToUtf8(std::u16string_view text);

} // namespace Platform
