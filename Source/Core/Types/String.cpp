/*
 * Builds, compares, edits and converts reference-counted UTF-16 text. Functions that copy text in
 * measure it up to a given length or the first 0, get a block from NewBlock and hand it to the
 * private constructor, which ends the text and takes the block over. Appending writes in place
 * when the block is unshared and has room. Insert, Replace and Remove build a new text and assign
 * it, so copies that share the old block keep their content. Where no block can be had, the
 * copying functions give the null string.
 */
#include "Core/Types/String.h"

#include "Platform/Text.h"

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <limits>
#include <new>

namespace Core::Types {

namespace {

// In units, not bytes. It fits int32_t as well as the uint32_t fields for length and capacity.
constexpr size_t MaximumLength = 0x7FFFFFF0;

char16_t Fold(char16_t unit) {
    return unit >= u'A' && unit <= u'Z' ? char16_t(unit + 32) : unit;
}
bool IsDigit(char16_t unit) {
    return unit >= u'0' && unit <= u'9';
}

// A negative length means up to the terminating 0. The bound is tested before the unit is read, so
// text with a given length needs no terminator.
template<class Unit>
size_t Measure(const Unit* text, int32_t length) {
    size_t end = 0;
    while ((length < 0 || end < size_t(length)) && text[end]) ++end;
    return end;
}

template<class T>
ReleaseMalloced<T> Allocate(size_t count) {
    // The zeroed memory matters: the conversions below write no terminator of their own, and
    // ToBytesFromHex ORs its digits into the bytes.
    return ReleaseMalloced<T>(static_cast<T*>(std::calloc(count, sizeof(T))));
}

/// Reads one sequence of stored UTF-8 and moves past it; false when it is malformed or cut.
bool Decode(const uint8_t*& at, const uint8_t* end, uint32_t& codePoint) {
    uint8_t lead = *at++;
    if (lead < 0x80) {
        codePoint = lead;
        return true;
    }
    // These leads carry no value bits and decode as 0, which ends the text in FromUtf8.
    if (lead >= 0xFE) {
        codePoint = 0;
        return true;
    }
    // 0x80 to 0xBF are continuation bytes and can't begin a sequence.
    if (lead < 0xC0) return false;
    int following = lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : lead < 0xF8 ? 3 : lead < 0xFC ? 4 : 5;
    if (end - at < following) return false;
    // Keeps the value bits of the lead. For C3 A4, following is 1 and the mask 0x1F, which leaves
    // 3; the loop then gives 3 << 6 | 0x24 = 0xE4.
    codePoint = lead & (0x3F >> following);
    for (; following; --following, ++at) {
        if ((*at & 0xC0) != 0x80) return false;
        codePoint = codePoint << 6 | (*at & 0x3F);
    }
    return true;
}

} // namespace

// The capacity leaves out the terminating 0, for which one more unit is allocated. The block
// starts with one reference, which belongs to the String that takes it over.
String::Block* String::NewBlock(size_t capacity) {
    if (capacity > MaximumLength) return nullptr;
    void* memory = std::malloc(sizeof(Block) + (capacity + 1) * sizeof(char16_t));
    if (!memory) return nullptr;
    Block* block = new (memory) Block;
    block->capacity = uint32_t(capacity);
    return block;
}

String::String(Block* block, size_t length) {
    // A failed NewBlock can thus be passed straight in and leaves the null string.
    if (!block) return;
    block->Text()[length] = 0;
    text_ = block->Text();
    block_ = block;
    length_ = uint32_t(length);
}

String String::FromLiteral(const char16_t* text) {
    String result;
    result.text_ = text;
    result.length_ = text ? uint32_t(Measure(text, -1)) : 0;
    return result;
}

String String::FromWide(const char16_t* text, int32_t length) {
    return text ? FromView({text, Measure(text, length)}) : String();
}

String String::FromView(std::u16string_view text) {
    // Without a 0, find gives npos and substr keeps the whole view.
    text = text.substr(0, text.find(u'\0'));
    Block* block = NewBlock(text.size());
    if (block) std::ranges::copy(text, block->Text());
    return String(block, text.size());
}

String String::FromCharacter(char16_t unit) {
    return FromView({&unit, 1});
}

String String::FromLatin1(const char* text, int32_t length) {
    if (!text) return String();
    size_t count = Measure(text, length);
    Block* block = NewBlock(count);
    // Going through uint8_t avoids sign extension: where char is signed, byte 0xE4 would otherwise
    // become 0xFFE4.
    if (block) std::transform(text, text + count, block->Text(), [](char byte) { return char16_t(uint8_t(byte)); });
    return String(block, count);
}

String String::FromUtf8(const char* text, int32_t length) {
    return text ? FromUtf8(std::string_view(text, Measure(text, length))) : String();
}

String String::FromUtf8(std::string_view text) {
    text = text.substr(0, text.find('\0'));
    // A sequence takes at least one byte and yields one unit, so the byte count is enough room.
    Block* block = NewBlock(text.size());
    if (!block) return String();
    // The result owns the block from here on, so the early return on malformed input frees it.
    String result(block, 0);
    const uint8_t* at = reinterpret_cast<const uint8_t*>(text.data());
    const uint8_t* end = at + text.size();
    uint32_t count = 0;
    while (at < end) {
        uint32_t codePoint;
        if (!Decode(at, end, codePoint)) return String();
        block->Text()[count++] = codePoint > 0xFFFF ? 0xFFFD : char16_t(codePoint);
    }
    block->Text()[count] = 0;
    // Measured again because a decoded 0 ends the text before count.
    result.length_ = uint32_t(Measure(block->Text(), -1));
    return result;
}

String String::FromUtf16(const char16_t* text, int32_t length) {
    if (!text) return String();
    size_t count = Measure(text, length);
    Block* block = NewBlock(count);
    if (!block) return String();
    uint32_t written = 0;
    for (size_t i = 0; i < count; ++i) {
        // True for units outside D800 to DFFF. The units 'a', D83D, DE00 give two: 'a' and FFFD.
        if ((text[i] & 0xF800) != 0xD800) {
            block->Text()[written++] = text[i];
        } else if ((text[i] & 0xFC00) == 0xD800 && i + 1 < count && (text[i + 1] & 0xFC00) == 0xDC00) {
            block->Text()[written++] = 0xFFFD;
            ++i;
        } else {
            break;
        }
    }
    return String(block, written);
}

String String::FromNative(std::string_view text) {
    return FromView(Platform::Utf8ToUtf16(text));
}

std::string String::ToNative() const {
    return Platform::Utf16ToUtf8(View());
}

String String::FromInteger(int32_t value) {
    return u"{0}"_s.Arg(value);
}

String String::FromHexBytes(const uint8_t bytes[16]) {
    char16_t text[32];
    // Even positions take the high four bits, odd ones the low four: 0x3F gives '3', then 'F'.
    for (int i = 0; i < 32; ++i) text[i] = u"0123456789ABCDEF"[i % 2 ? bytes[i / 2] & 15 : bytes[i / 2] >> 4];
    return FromView({text, 32});
}

String String::Join(const String& separator, const Collections::PtrList<String>& items) {
    String result;
    for (const String* item : items) {
        // Null marks that no item has been added yet. Making it empty first lets an empty first
        // item count: "" and "a" joined with "," give ",a". An empty list gives null.
        if (result.IsNull()) {
            result = Empty();
        } else {
            result.Append(separator);
        }
        result.Append(*item);
    }
    return result;
}

const String& String::Empty() {
    static const String empty = u""_s;
    return empty;
}

int String::Compare(const String& other, bool caseSensitive) const {
    if (!text_ || !other.text_) return int(text_ != nullptr) - int(other.text_ != nullptr);
    std::u16string_view a = View(), b = other.View();
    for (size_t i = 0; i < a.size() && i < b.size(); ++i) {
        char16_t x = caseSensitive ? a[i] : Fold(a[i]);
        char16_t y = caseSensitive ? b[i] : Fold(b[i]);
        if (x != y) return x < y ? -1 : 1;
    }
    return a.size() < b.size() ? -1 : a.size() > b.size();
}

// Cuts both texts into runs of digits and of other units and compares them pair by pair, digits by
// value and the rest without case. "b9" and "b12" agree on "b", then 9 < 12 gives -1. A result of
// 0 doesn't mean equal text: "a01" ties with "a1", and null with empty.
int String::CompareNatural(const String& other) const {
    std::u16string_view a = View(), b = other.View();
    auto takeRun = [](std::u16string_view& text) {
        size_t end = 1;
        while (end < text.size() && IsDigit(text[end]) == IsDigit(text[0])) ++end;
        std::u16string_view run = text.substr(0, end);
        text.remove_prefix(end);
        return run;
    };
    auto valueOf = [](std::u16string_view digits) {
        uint64_t value = 0;
        // The cap keeps value * 10 within 64 bits however long the run is; numbers at or above it
        // tie.
        for (char16_t digit : digits) value = std::min<uint64_t>(value * 10 + (digit - u'0'), 0xFFFFFFFF);
        return value;
    };
    while (!a.empty() && !b.empty()) {
        std::u16string_view x = takeRun(a), y = takeRun(b);
        // A digit run sorts after a run of other units.
        if (IsDigit(x[0]) != IsDigit(y[0])) return IsDigit(x[0]) ? 1 : -1;
        if (IsDigit(x[0])) {
            uint64_t p = valueOf(x), q = valueOf(y);
            if (p != q) return p < q ? -1 : 1;
            continue;
        }
        for (size_t i = 0; i < x.size() && i < y.size(); ++i) {
            char16_t p = Fold(x[i]), q = Fold(y[i]);
            if (p != q) return p < q ? -1 : 1;
        }
        if (x.size() != y.size()) return x.size() < y.size() ? -1 : 1;
    }
    return int(!a.empty()) - int(!b.empty());
}

bool String::StartsWith(const String& other) const {
    return text_ && other.text_ && View().starts_with(other.View());
}

bool String::EndsWith(const char16_t* text) const {
    return text_ && text && View().ends_with(text);
}

String String::Substring(uint32_t start, uint32_t end) const {
    if (!text_ || end < start || end >= length_) return String();
    // The whole text is returned as a copy that shares the block.
    if (start == 0 && end == length_ - 1) return *this;
    return FromView(View().substr(start, end - start + 1));
}

String String::TrimStart() const {
    size_t start = View().find_first_not_of(u" \t\r\n");
    // Text without leading blanks comes back as it is, while text of nothing but blanks gives
    // null.
    if (start == 0 || IsEmpty()) return *this;
    return start == std::u16string_view::npos ? String() : FromView(View().substr(start));
}

String String::ToLower() const {
    if (!text_) return String();
    String result = FromView(View());
    // The fresh copy has a block of its own, so writing to it changes no other String.
    if (result.block_) std::ranges::transform(View(), result.block_->Text(), Fold);
    return result;
}

Ref<Collections::PtrList<String>> String::Split(char16_t separator, bool honourQuotes) const {
    Ref<Collections::PtrList<String>> result = new Collections::PtrList<String>;
    std::u16string_view text = View();
    size_t at = 0;
    // Skips a whole row of separators, so "a,,b" gives two elements.
    while ((at = text.find_first_not_of(separator, at)) != std::u16string_view::npos) {
        if (honourQuotes && text[at] == u'"') {
            std::u16string content;
            size_t end = at + 1;
            for (; end < text.size(); ++end) {
                // A quote followed by another is content, and a single one closes the element.
                // Without a closing quote the element runs to the end of the text.
                if (text[end] == u'"') {
                    if (end + 1 == text.size() || text[end + 1] != u'"') break;
                    ++end; // a doubled quote stands for one
                }
                content += text[end];
            }
            result->Append(new String(FromView(content)));
            // Past the closing quote and the separator behind it, neither of which need be there.
            at = std::min(end + 2, text.size());
        } else {
            size_t end = std::min(text.find(separator, at), text.size());
            // Substring includes its end. The unit at the start is no separator, so end - 1 is
            // never below it.
            result->Append(new String(Substring(uint32_t(at), uint32_t(end - 1))));
            at = end;
        }
    }
    return result;
}

String& String::AppendUnits(const char16_t* units, size_t count) {
    size_t length = length_ + count;
    // A block with other owners must not be written, even if it has room, since their text would
    // change too.
    if (!block_ || length > block_->capacity || block_->IsShared()) return AppendInNewBlock(units, count);
    std::memcpy(block_->Text() + length_, units, count * sizeof(char16_t));
    block_->Text()[length] = 0;
    length_ = uint32_t(length);
    return *this;
}

String& String::AppendInNewBlock(const char16_t* units, size_t count) {
    // Appending an empty text to null gives the empty string, not null.
    if (!text_) return *this = FromView({units, count});
    if (count == 0) return *this;
    // With 10 units and 6 to add, length is 16 and the new block holds 32. Beyond MaximumLength
    // NewBlock refuses, and the text stays as it was.
    size_t length = length_ + count;
    // Room for as much again, so that a text grown piece by piece is not copied at every piece.
    Block* block = NewBlock(std::max(length, std::min(length * 2, MaximumLength)));
    if (!block) return *this;
    std::copy(units, units + count, std::ranges::copy(View(), block->Text()).out);
    // The old block is released by this assignment, after the copying, so units may point into
    // this same text.
    return *this = String(block, length);
}

String& String::Insert(uint32_t position, const String& text) {
    // A position equal to the length is allowed and appends.
    if (!text_ || text.IsEmpty() || position > length_) return *this;
    std::u16string result(View());
    return *this = FromView(result.insert(position, text.View()));
}

String& String::Replace(const char16_t* find, const char16_t* replacement) {
    std::u16string_view text = View(), wanted = find ? find : u"", inserted = replacement ? replacement : u"";
    size_t next = wanted.empty() ? std::u16string_view::npos : text.find(wanted);
    if (next == std::u16string_view::npos) return *this;
    std::u16string result;
    size_t at = 0;
    // The search runs over the old text from behind the last match, so inserted text isn't
    // searched again: "aaa" with "aa" replaced by "b" gives "ba".
    for (; next != std::u16string_view::npos; next = text.find(wanted, at)) {
        result.append(text, at, next - at).append(inserted);
        at = next + wanted.size();
    }
    return *this = FromView(result.append(text, at));
}

String& String::Remove(uint32_t position, uint32_t count) {
    if (position >= length_) return *this;
    std::u16string result(View());
    // erase stops at the end when count reaches past it. Removing everything leaves the empty
    // string, not null.
    return *this = FromView(result.erase(position, count));
}

String String::SplitFirstWord() {
    size_t space = View().find(u' ');
    // Without a space the text stays untouched and the result is null.
    if (space == std::u16string_view::npos) return String();
    // Copied out before the text is replaced. "open file now" returns "open" and keeps "file now";
    // a leading space gives a null word, and a space at the end leaves null behind.
    String word = space ? FromView(View().substr(0, space)) : String();
    *this = space + 1 < length_ ? FromView(View().substr(space + 1)) : String();
    return word;
}

ReleaseMalloced<char> String::ToUtf8(uint32_t* lengthWithNul) const {
    if (!text_) return nullptr;
    size_t size = 1;
    // Must match the branches of the loop below, which writes without checking for room.
    // Surrogates are encoded one by one, in three bytes each.
    for (char16_t unit : View()) size += unit < 0x80 ? 1 : unit < 0x800 ? 2 : 3;
    ReleaseMalloced<char> result = Allocate<char>(size);
    if (!result) return nullptr;
    char* out = result.get();
    for (char16_t unit : View()) {
        if (unit < 0x80) {
            *out++ = char(unit);
            continue;
        }
        if (unit < 0x800) {
            *out++ = char(0xC0 | unit >> 6);
        } else {
            *out++ = char(0xE0 | unit >> 12);
            *out++ = char(0x80 | (unit >> 6 & 0x3F));
        }
        *out++ = char(0x80 | (unit & 0x3F));
    }
    if (lengthWithNul) *lengthWithNul = uint32_t(size);
    return result;
}

namespace {
ReleaseMalloced<char> Narrow(const String& text, char16_t limit) {
    if (text.IsNull()) return nullptr;
    ReleaseMalloced<char> result = Allocate<char>(text.GetLength() + 1);
    if (result) {
        // One byte per unit, so positions stay the same; units at or above the limit become
        // spaces.
        std::ranges::transform(text.View(), result.get(),
                               [=](char16_t unit) { return unit < limit ? char(unit) : ' '; });
    }
    return result;
}
} // namespace

ReleaseMalloced<char> String::ToAscii() const {
    return Narrow(*this, 128);
}
ReleaseMalloced<char> String::ToLatin1() const {
    return Narrow(*this, 256);
}

ReleaseMalloced<char16_t> String::ToWideCopy() const {
    if (!text_) return nullptr;
    ReleaseMalloced<char16_t> result = Allocate<char16_t>(length_ + 1);
    if (result) std::ranges::copy(View(), result.get());
    return result;
}

ReleaseMalloced<uint8_t> String::ToBytesFromHex(uint32_t* length) const {
    // Two digits make a byte, so an odd count is refused.
    if (IsEmpty() || length_ % 2) return nullptr;
    ReleaseMalloced<uint8_t> result = Allocate<uint8_t>(length_ / 2);
    if (!result) return nullptr;
    for (uint32_t i = 0; i < length_; ++i) {
        char16_t unit = Fold(text_[i]);
        int digit = IsDigit(unit) ? unit - u'0' : unit >= u'a' && unit <= u'f' ? unit - u'a' + 10 : 0;
        // The first digit of a pair goes to the high half: "7F" gives 0x70, then 0x7F. Units that
        // are no hex digits count as 0.
        result[i / 2] |= uint8_t(digit << (i % 2 ? 0 : 4));
    }
    if (length) *length = length_ / 2;
    return result;
}

String operator+(const String& a, const String& b) {
    // The copy shares its block with a, if there is one, so appending units moves it to a new
    // block and a keeps its text.
    return String(a).Append(b);
}
String operator+(const String& a, const char16_t* b) {
    return String(a).Append(b);
}

} // namespace Core::Types
