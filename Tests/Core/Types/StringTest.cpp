/*
 * Pins down how String stores, compares, converts and edits UTF-16 text. Null is a state apart
 * from empty, and many checks here ask which of the two a failed or vanished result is. Copies
 * share one text until either is changed. The conversions differ in how they treat broken input:
 * some stop at it, some put a substitute in its place, and the native one carries foreign bytes
 * through unharmed.
 */
#include "Core/Types/String.h"

#include <gtest/gtest.h>

using namespace Core;
using Core::Types::String;

namespace {

// Copies the texts out of the list, so that a comparison looks at contents and not at pointers.
std::vector<std::string> Texts(const Types::Collections::PtrList<String>& list) {
    std::vector<std::string> result;
    for (const String* text : list) result.push_back(text->ToNative());
    return result;
}

} // namespace

TEST(StringTest, NullDiffersFromEmpty) {
    // A null text equals nothing, not even another null, although Compare returns 0 for the pair.
    // Only IsNull can test for it.
    EXPECT_FALSE(String() == String());
    EXPECT_TRUE(String() != String());
    EXPECT_TRUE(String::FromWide(u"") == String::Empty());
    EXPECT_TRUE(String::FromWide(nullptr).IsNull());
    EXPECT_TRUE(String::FromWide(u"").IsEmpty());
    EXPECT_EQ(String().Compare(String()), 0);
    EXPECT_EQ(String().Compare(String::Empty()), -1);
    EXPECT_TRUE(String().Append(String()).IsNull());
}

TEST(StringTest, CopiesKeepTheirTextWhenTheOtherChanges) {
    String a = String::FromWide(u"beam"), b = a;
    // Equal pointers show that the copy shares its text.
    EXPECT_EQ(a.GetText(), b.GetText());
    // The second Append reads from the very text it extends, so the source must outlast the growth
    // of the buffer.
    b.Append(u"er").Append(b);
    EXPECT_TRUE(a == u"beam");
    EXPECT_TRUE(b == u"beamerbeamer");
    String c = b;
    c.Append(u"!");
    EXPECT_TRUE(b == u"beamerbeamer");
    a = std::move(b);
    EXPECT_TRUE(a == u"beamerbeamer");
}

TEST(StringTest, AUnitZeroEndsTheText) {
    String text = String::FromWide(u"ab\0c", 4);
    // The zero wins over the given count of 4.
    EXPECT_EQ(text.GetLength(), 2u);
    text.Append(std::u16string_view(u"d\0e", 3));
    EXPECT_TRUE(text == u"abd");
    EXPECT_EQ(text.GetLength(), 3u);
}

TEST(StringTest, Compares) {
    struct Case {
        const char16_t *a, *b;
        int withCase, withoutCase, natural;
    };
    // Natural order compares runs of digits as numbers, so 2 comes before 10 and 07 equals 7. A
    // run too large for 32 bits counts as 4294967295, which makes the last pair equal. Digits sort
    // after letters there, the reverse of the plain order.
    for (auto [a, b, withCase, withoutCase, natural] : {
             Case{u"a", u"B", 1, -1, -1},
             Case{u"ab", u"abc", -1, -1, -1},
             Case{u"\u00C4", u"\u00E4", -1, -1, -1}, // only A to Z fold
             Case{u"a2", u"a10", 1, 1, -1},
             Case{u"a07", u"a7", -1, -1, 0},
             Case{u"1", u"a", -1, -1, 1},
             Case{u"B", u"b", -1, 0, 0},
             Case{u"x99999999999", u"x4294967295", 1, 1, 0},
         }) {
        String x = String::FromLiteral(a), y = String::FromLiteral(b);
        EXPECT_EQ(x.Compare(y), withCase) << x.ToNative();
        // Swapping the two sides must flip the sign, or sorting would not be reliable.
        EXPECT_EQ(y.Compare(x), -withCase) << x.ToNative();
        EXPECT_EQ(x.Compare(y, false), withoutCase) << x.ToNative();
        EXPECT_EQ(x.CompareNatural(y), natural) << x.ToNative();
        EXPECT_EQ(y.CompareNatural(x), -natural) << x.ToNative();
    }
}

TEST(StringTest, StoredUtf8) {
    struct Case {
        std::string_view bytes;
        const char16_t* expected;
    };
    // A four-byte sequence becomes a single U+FFFD. A broken byte ends the text and keeps what
    // came before it, or gives null if that is nothing. A sequence cut off by the end of the input
    // discards even the good start.
    for (auto [bytes, expected] : {
             Case{"\xC3\xA9", u"\u00E9"}, Case{"\xE2\x82\xAC", u"\u20AC"}, Case{"\xF0\x9F\x98\x80", u"\uFFFD"},
             Case{"a\xFFz", u"a"}, Case{"\x80", nullptr}, Case{"\xC3\x41", nullptr},
             Case{"ab\xE2\x82", nullptr}, // cut inside a sequence
         }) {
        // An exact block, so that a read past its end shows.
        std::vector<char> exact(bytes.begin(), bytes.end());
        String text = String::FromUtf8(exact.data(), int32_t(exact.size()));
        EXPECT_EQ(text.IsNull(), expected == nullptr) << bytes;
        EXPECT_EQ(text == expected, expected != nullptr) << bytes;
    }
    uint32_t length = 0;
    EXPECT_STREQ(u"\u0800\u00E9x"_s.ToUtf8(&length).get(), "\xE0\xA0\x80\xC3\xA9x");
    // The length counts the closing zero: 3 + 2 + 1 + 1.
    EXPECT_EQ(length, 7u);
    // A lone surrogate survives the way there and back.
    const char16_t lone[] = {0xD83D, 0};
    EXPECT_TRUE(String::FromUtf8(String::FromWide(lone).ToUtf8().get()) == lone);
}

TEST(StringTest, NativeTextKeepsPairs) {
    // Unlike FromUtf8, the native conversion turns four bytes into a surrogate pair.
    EXPECT_TRUE(String::FromNative("\xF0\x9F\x98\x80") == u"\U0001F600");
    EXPECT_EQ(u"\U0001F600"_s.ToNative(), "\xF0\x9F\x98\x80");
}

TEST(StringTest, NativeTextKeepsBytesThatAreNoUtf8) {
    // These are stray, cut off, overlong or out of range sequences; ED B3 A9, for one, would be
    // the surrogate U+DCE9. Each must come back byte for byte.
    for (std::string_view name : {"Caf\xE9.q7p", "a\xC3", "\xF0\x9F\x98.", "\xC0\xAF", "\xED\xB3\xA9",
                                  "\xF0\x9F\x98\x80\x80", "\xFF\xF4\x90\x80\x80"}) {
        EXPECT_EQ(String::FromNative(name).ToNative(), name);
    }
    const char16_t unpaired[] = {u'a', 0xD83D, 0xDE00, 0xD83D, u'b', 0};
    // A surrogate without its partner has no bytes to restore, so U+FFFD takes its place, while
    // the proper pair before it is kept.
    EXPECT_EQ(String::FromWide(unpaired).ToNative(), "a\U0001F600\uFFFDb");
}

TEST(StringTest, Utf16EndsAtABrokenPair) {
    const char16_t broken[] = {u'a', 0xD83D, 0xDE00, u'b', 0xDE00, u'c', 0};
    // The whole pair turns into one U+FFFD, and the lone half after b ends the text, so c is lost.
    EXPECT_TRUE(String::FromUtf16(broken) == u"a\uFFFDb");
    // The limit of two units cuts the pair apart, which leaves only a.
    EXPECT_TRUE(String::FromUtf16(broken, 2) == u"a");
}

TEST(StringTest, EightBitConversions) {
    EXPECT_TRUE(String::FromLatin1("\xE9t\xE9", 2) == u"\u00E9t");
    // What the target set lacks becomes a space: Latin-1 has é but not the euro sign, and ASCII
    // has neither.
    EXPECT_STREQ(u"\u00E9\u20ACx"_s.ToLatin1().get(), "\xE9 x");
    EXPECT_STREQ(u"\u00E9\u20ACx"_s.ToAscii().get(), "  x");
    uint32_t length = 0;
    auto bytes = u"0aFf"_s.ToBytesFromHex(&length);
    EXPECT_EQ(std::vector(bytes.get(), bytes.get() + length), (std::vector<uint8_t>{0x0A, 0xFF}));
    // An odd number of digits gives no bytes at all.
    EXPECT_FALSE(u"abc"_s.ToBytesFromHex(&length));
    const uint8_t counted[16] = {0x01, 0x23, 0xAB};
    EXPECT_TRUE(String::FromHexBytes(counted) == u"0123AB00000000000000000000000000");
}

TEST(StringTest, Substrings) {
    String text = String::FromWide(u"truss");
    // Both arguments are positions, and the last one is included: 1 to 3 of truss is rus.
    EXPECT_TRUE(text.Substring(1, 3) == u"rus");
    // Asking for the whole range shares the text instead of copying it.
    EXPECT_EQ(text.Substring(0, 4).GetText(), text.GetText());
    EXPECT_TRUE(text.Substring(2, 1).IsNull());
    // A last position beyond the end gives null and is not clipped.
    EXPECT_TRUE(text.Substring(0, 5).IsNull());
    EXPECT_TRUE(u" \tx "_s.TrimStart() == u"x ");
    // Trimming everything away gives null, yet a text that was empty from the start stays empty.
    EXPECT_TRUE(u"  "_s.TrimStart().IsNull());
    EXPECT_FALSE(u""_s.TrimStart().IsNull());
    EXPECT_TRUE(text.StartsWith(u""_s) && text.StartsWith(u"tr"_s) && !text.StartsWith(String()));
    EXPECT_TRUE(text.EndsWith(u"uss") && !text.EndsWith(u"a truss"));
}

TEST(StringTest, Splits) {
    struct Case {
        const char16_t* text;
        bool quotes;
        std::vector<std::string> expected;
    };
    // Empty parts are dropped unless they were written as a pair of quotes. Inside quotes the
    // separator is ordinary text and a doubled quote stands for one. With quotes off, the marks
    // are plain characters.
    for (auto& [text, quotes, expected] : {
             Case{u"a,b,,c", false, {"a", "b", "c"}},
             Case{u",a,,", false, {"a"}},
             Case{u"", false, {}},
             Case{u"\"x,\"\"y\"\",z\",w", true, {"x,\"y\",z", "w"}},
             Case{u"a,\"\"", true, {"a", ""}},
             Case{u"a,\"b,c", true, {"a", "b,c"}}, // never closed
             Case{u"\"a,b\"", false, {"\"a", "b\""}},
         }) {
        EXPECT_EQ(Texts(*String::FromWide(text).Split(u',', quotes)), expected);
    }
}

TEST(StringTest, Joins) {
    Types::Collections::PtrList<String> items;
    EXPECT_TRUE(String::Join(u", "_s, items).IsNull());
    items.Append(new String(u"a"_s));
    items.Append(new String());
    items.Append(new String(u"b"_s));
    // A null item still takes its place, as an empty text between two separators.
    EXPECT_TRUE(String::Join(u", "_s, items) == u"a, , b");
}

TEST(StringTest, Edits) {
    // The search runs from the left and does not overlap: the first two letters become b and the
    // third stays.
    EXPECT_TRUE(u"aaa"_s.Replace(u"aa", u"b") == u"ba");
    EXPECT_TRUE(u"a-b-c"_s.Replace(u"-", nullptr) == u"abc");
    EXPECT_TRUE(u"abc"_s.Replace(u"", u"x") == u"abc");
    // A count past the end is clipped, and a start at the end removes nothing.
    EXPECT_TRUE(u"abc"_s.Remove(1, 100) == u"a");
    EXPECT_TRUE(u"abc"_s.Remove(3, 1) == u"abc");
    EXPECT_TRUE(u"ac"_s.Insert(1, u"b"_s) == u"abc");

    String words = u"one two three"_s;
    // The word is returned and cut off the string together with the space behind it.
    EXPECT_TRUE(words.SplitFirstWord() == u"one");
    EXPECT_TRUE(words == u"two three");
    words = u" x"_s;
    // A leading space means that there is no first word, but the space is still removed.
    EXPECT_TRUE(words.SplitFirstWord().IsNull());
    EXPECT_TRUE(words == u"x");
    // Without a space nothing is split off, so the last word stays in the string and the caller
    // must take it from there.
    EXPECT_TRUE(words.SplitFirstWord().IsNull());
    EXPECT_TRUE(words == u"x");
}
