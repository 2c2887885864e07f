#pragma once

#include "Core/Types/Collections.h"

#include <atomic>
#include <cstdlib>
#include <memory>
#include <string>
#include <string_view>

#include <sys/single_threaded.h>

namespace Core {

struct FreeMalloced {
    void operator()(void* block) const { std::free(block); }
};
/// Holds a block of the C heap, such as String's conversions hand out.
template<class T>
using ReleaseMalloced = std::unique_ptr<T[], FreeMalloced>;

} // namespace Core

namespace Core::Types {

/// UTF-16 text. Copies share one block, and a text written as u"..."_s is borrowed without any block.
/// The null string differs from the empty one and equals nothing, not even another null string; containers that need
/// it as a key use Compare. Units are stored as they are: unpaired surrogates stay, and a unit 0 ends the text.
/// ToUtf8 and FromUtf8 are the form of stored data, in which code points above U+FFFF have no place; paths,
/// clipboard and window texts go through ToNative and FromNative.
class String final : public Destructable {
  public:
    class Comparer;

    String() = default;
    String(const String& other)
        : Destructable(other)
        , text_(other.text_)
        , block_(other.block_)
        , length_(other.length_) {
        if (block_) block_->AddReference();
    }
    String(String&& other) noexcept
        : text_(std::exchange(other.text_, nullptr))
        , block_(std::exchange(other.block_, nullptr))
        , length_(std::exchange(other.length_, 0)) {}
    ~String() override {
        if (block_ && block_->RemoveReference()) std::free(block_);
    }
    String& operator=(const String& other) { return *this = String(other); }
    String& operator=(String&& other) noexcept {
        std::swap(text_, other.text_);
        std::swap(block_, other.block_);
        std::swap(length_, other.length_);
        return *this;
    }
    String& operator=(const char16_t* text) { return *this = FromWide(text); }

    // The text must live as long as the program.
    static String FromLiteral(const char16_t* text);
    static String FromWide(const char16_t* text, int32_t length = -1);
    static String FromView(std::u16string_view text);
    static String FromCharacter(char16_t unit);
    static String FromLatin1(const char* text, int32_t length = -1);
    static String FromUtf8(const char* text, int32_t length = -1);
    static String FromUtf8(std::string_view text);
    /// Stops at the first broken surrogate sequence; a pair becomes U+FFFD.
    static String FromUtf16(const char16_t* text, int32_t length = -1);
    /// True UTF-8 to true UTF-16. Malformed bytes become unpaired surrogates, which ToNative turns into the same bytes.
    static String FromNative(std::string_view text);
    static String FromInteger(int32_t value);
    static String FromHexBytes(const uint8_t bytes[16]);
    static String Join(const String& separator, const Collections::PtrList<String>& items);
    static const String& Empty();

    bool IsNull() const { return !text_; }
    bool IsEmpty() const { return !text_ || !*text_; }
    uint32_t GetLength() const { return length_; }
    /// The units with their terminating 0; null for the null string.
    const char16_t* GetText() const { return text_; }
    std::u16string_view View() const { return {text_ ? text_ : u"", length_}; }
    char16_t operator[](size_t index) const { return text_[index]; }

    friend bool operator==(const String& a, const String& b) { return a.text_ && b.text_ && a.View() == b.View(); }
    friend bool operator==(const String& a, const char16_t* b) { return a.text_ && b && a.View() == b; }
    /// -1, 0 or 1; null is less than everything else and equals null. Without case only A-Z fold.
    int Compare(const String& other, bool caseSensitive = true) const;
    /// Sorts "a2" before "a10".
    int CompareNatural(const String& other) const;
    bool StartsWith(const String& other) const;
    bool EndsWith(const char16_t* text) const;
    bool Contains(char16_t unit) const { return View().find(unit) != std::u16string_view::npos; }

    /// The units from start to end, both included; null when the range isn't one.
    String Substring(uint32_t start, uint32_t end) const;
    String TrimStart() const;
    String ToLower() const;
    /// Elements between separators; empty ones are left out unless they are quoted.
    Ref<Collections::PtrList<String>> Split(char16_t separator, bool honourQuotes = false) const;

    String& Append(const char16_t* text) {
        return text ? AppendUnits(text, std::char_traits<char16_t>::length(text)) : *this;
    }
    String& Append(const String& text) { return text.text_ ? AppendUnits(text.text_, text.length_) : *this; }
    String& Append(std::u16string_view text) {
        return AppendUnits(text.data(), std::min(text.find(u'\0'), text.size()));
    }
    String& Insert(uint32_t position, const String& text);
    String& Replace(const char16_t* find, const char16_t* replacement);
    String& Remove(uint32_t position, uint32_t count);
    /// Returns what stands before the first space and keeps what follows it.
    String SplitFirstWord();
    void Clear() { *this = String(); }

    // Each call fills the placeholder with the lowest number: "{0} of {1}". Texts that users or files supply must not
    // become part of a pattern; join paths, keys and such texts with Append or +.
    String& Arg(const String& value);
    String& Arg(const char* value);
    String& Arg(int32_t value);
    String& Arg(uint32_t value, int32_t digits = -1);
    String& Arg(uint16_t value, int32_t digits = -1);
    String& Arg(float value, int32_t decimals);
    String& ArgHex(uint32_t value);
    bool FindPlaceholder(uint32_t& open, uint32_t& close) const;

    // New blocks of the C heap with a terminating 0; null for the null string.
    ReleaseMalloced<char> ToUtf8(uint32_t* lengthWithNul = nullptr) const;
    ReleaseMalloced<char> ToAscii() const;
    ReleaseMalloced<char> ToLatin1() const;
    ReleaseMalloced<char16_t> ToWideCopy() const;
    ReleaseMalloced<uint8_t> ToBytesFromHex(uint32_t* length) const;
    /// True UTF-8 for paths, the clipboard and the window system.
    std::string ToNative() const;

  private:
    /// The header of a text; its units follow in the same allocation. Shared text is never written.
    struct Block {
        std::atomic<int32_t> references = 1;
        uint32_t capacity = 0;

        char16_t* Text() { return reinterpret_cast<char16_t*>(this + 1); }
        bool IsShared() const { return references.load(std::memory_order_acquire) != 1; }
        // An atomic step costs half as much as copying 1 KB. It is left out where no other thread can look.
        void AddReference() {
            if (__libc_single_threaded) {
                references.store(references.load(std::memory_order_relaxed) + 1, std::memory_order_relaxed);
            } else {
                references.fetch_add(1, std::memory_order_relaxed);
            }
        }
        /// True for the last one.
        bool RemoveReference() {
            if (!IsShared()) return true;
            if (!__libc_single_threaded) return references.fetch_sub(1, std::memory_order_acq_rel) == 1;
            references.store(references.load(std::memory_order_relaxed) - 1, std::memory_order_relaxed);
            return false;
        }
    };
    static Block* NewBlock(size_t capacity);
    /// Takes over a block whose units are written, or a null one, and ends the text.
    String(Block* block, size_t length);
    /// The units have no 0 among them.
    String& AppendUnits(const char16_t* units, size_t count);
    // Apart, so that an append which has room saves and restores no registers for it.
    [[gnu::noinline]] String& AppendInNewBlock(const char16_t* units, size_t count);

    // text_ is the block's text, a borrowed literal, or null; block_ is null for the last two.
    const char16_t* text_ = nullptr;
    Block* block_ = nullptr;
    uint32_t length_ = 0;

    friend String operator""_s(const char16_t* text, size_t length);
};

inline String operator""_s(const char16_t* text, size_t length) {
    String result;
    result.text_ = text;
    result.length_ = uint32_t(length);
    return result;
}

String operator+(const String& a, const String& b);
String operator+(const String& a, const char16_t* b);

class String::Comparer final : public Core::Comparer<String> {
  public:
    explicit Comparer(bool caseSensitive)
        : caseSensitive_(caseSensitive) {}
    int Compare(const String* a, const String* b) const override { return a->Compare(*b, caseSensitive_); }

  private:
    bool caseSensitive_;
};

} // namespace Core::Types

namespace Core {
using Types::operator""_s;
}
