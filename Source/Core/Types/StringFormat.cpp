/*
 * Fills numbered placeholders such as {1} in a string with texts and numbers. FindPlaceholder
 * picks the place; the Arg overloads for numbers turn their value into text and hand it to the
 * String overload, which replaces one placeholder a call. Calls in a row thus fill the numbers in
 * rising order, as long as no inserted text holds a placeholder. FillIn finds its places before it
 * inserts anything.
 */
#include "Core/Types/StringFormat.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <functional>
#include <vector>

// Numbers are made without the C library's printf: a user-interface library may change the process's locale.
namespace Core::Types {

namespace {

/// Decimal digits, padded with zeros to `digits` (-1: as they are) and cut to `limit` units.
String FormatInteger(uint32_t value, int32_t digits, size_t limit) {
    char buffer[16];
    char* end = std::to_chars(buffer, buffer + sizeof buffer, value).ptr;
    // With `digits` 0 a zero becomes an empty text.
    if (digits == 0 && value == 0) end = buffer;
    // Counted in 64 bits and held between 0 and `limit`, so that -1 adds nothing and a huge
    // `digits` allocates little. 7 with 3 digits gets two zeros: "007".
    std::string text(size_t(std::clamp<int64_t>(int64_t(digits) - (end - buffer), 0, int64_t(limit))), '0');
    text.append(buffer, end);
    return String::FromLatin1(text.c_str(), int32_t(std::min(text.size(), limit)));
}

} // namespace

// Takes the lowest number, and the leftmost of equal ones. In "{2} of {1}" `open` becomes 7 and
// `close` 9, the positions of the braces themselves. Neither is written when nothing is found.
bool String::FindPlaceholder(uint32_t& open, uint32_t& close) const {
    bool found = false;
    uint32_t lowest = 0;
    for (uint32_t i = 0; i < length_; ++i) {
        if (text_[i] != u'{') continue;
        uint32_t end = i + 1, number = 0;
        while (end < length_ && text_[end] >= u'0' && text_[end] <= u'9') number = number * 10 + (text_[end++] - u'0');
        if (end == i + 1 || end == length_ || text_[end] != u'}') continue;
        if (found && number >= lowest) continue;
        found = true;
        lowest = number;
        open = i;
        close = end;
    }
    return found;
}

// A null value leaves its placeholder for a later call.
String& String::Arg(const String& value) {
    uint32_t open, close;
    if (value.IsNull() || !FindPlaceholder(open, close)) return *this;
    // Built apart, because the pieces, and `value` too if it is this string, are read from the
    // text that the assignment replaces.
    std::u16string result;
    result.reserve(length_ + value.length_);
    result.append(View().substr(0, open)).append(value.View()).append(View().substr(close + 1));
    return *this = FromView(result);
}

String& String::Arg(const char* value) {
    return Arg(FromLatin1(value));
}

String& String::Arg(int32_t value) {
    char buffer[16];
    return Arg(FromLatin1(buffer, int32_t(std::to_chars(buffer, buffer + sizeof buffer, value).ptr - buffer)));
}

String& String::Arg(uint32_t value, int32_t digits) {
    return Arg(FormatInteger(value, digits, 15));
}

String& String::Arg(uint16_t value, int32_t digits) {
    return Arg(FormatInteger(value, digits, 6));
}

String& String::Arg(float value, int32_t decimals) {
    // Room for a sign, the 39 digits of the largest float, the point and 400 decimals.
    char buffer[512];
    auto [end, error] = std::to_chars(buffer, buffer + sizeof buffer, double(value), std::chars_format::fixed,
                                      std::clamp(decimals, 0, 400));
    return Arg(FromLatin1(buffer, std::min(int32_t(end - buffer), 63)));
}

String& String::ArgHex(uint32_t value) {
    char buffer[16] = "0x";
    char* end = std::to_chars(buffer + 2, buffer + sizeof buffer, value, 16).ptr;
    // Starts after the prefix, whose x stays small: 255 gives "0xFF".
    std::transform(buffer + 2, end, buffer + 2, [](char digit) { return digit >= 'a' ? char(digit - 32) : digit; });
    return Arg(FromLatin1(buffer, int32_t(end - buffer)));
}

String FillIn(const String& pattern, std::initializer_list<String> texts) {
    struct Place {
        uint32_t open, close;
        const String* text;
    };
    std::vector<Place> places;
    std::u16string rest(pattern.View());
    for (const String& text : texts) {
        Place place{.open = 0, .close = 0, .text = &text};
        if (!String::FromView(rest).FindPlaceholder(place.open, place.close)) break;
        places.push_back(place);
        // Spoils this placeholder for the next search without moving the others, so the positions
        // hold for the pattern too.
        rest[place.open] = u' '; // found
    }
    // From the back, since a replacement shifts whatever follows it.
    std::ranges::sort(places, std::greater(), &Place::open);
    rest = pattern.View();
    for (const Place& place : places) rest.replace(place.open, place.close + 1 - place.open, place.text->View());
    return String::FromView(rest);
}

} // namespace Core::Types
