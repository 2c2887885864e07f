/*
 * Covers two ways to fill numbered placeholders: chained Arg calls, which each work on the result
 * of the last, and FillIn, which takes all texts at once.
 */
#include "Core/Types/StringFormat.h"

#include <gtest/gtest.h>

using namespace Core;
using Core::Types::FillIn;
using Core::Types::String;

TEST(StringFormatTest, TheLowestPlaceholderIsFilledFirst) {
    struct Case {
        const char16_t *pattern, *expected;
    };
    for (auto [pattern, expected] : {
             // Each call fills one placeholder, the leftmost of the lowest number. In {10}{9} the
             // 9 is lower, so a goes second.
             Case{u"{0} and {1}", u"a and b"},
             Case{u"{1} and {0}", u"b and a"},
             Case{u"{1}{0}", u"ba"},
             Case{u"x{0}{0}", u"xab"},
             Case{u"{{0}{", u"{a{"},
             Case{u"{}{x}{12", u"{}{x}{12"},
             Case{u"{10}{9}", u"ba"},
         }) {
        EXPECT_TRUE(String::FromWide(pattern).Arg(u"a"_s).Arg("b") == expected)
            << String::FromLiteral(pattern).ToNative();
    }
    // An inserted text is searched again by the next Arg: {1} becomes {0} and then z.
    EXPECT_TRUE(u"{1}"_s.Arg(u"{0}"_s).Arg(u"z"_s) == u"z");
    EXPECT_TRUE(u"{0}"_s.Arg(String()) == u"{0}");
    EXPECT_TRUE(u"{0}"_s.Arg(u""_s) == u"");
}

TEST(StringFormatTest, TextsOfUsersAreNoPattern) {
    // FillIn never looks inside what it inserted, so braces in the texts survive.
    EXPECT_EQ(FillIn(u"\"{0}\" failed: {1}."_s, {u"x{0}{1}"_s, u"{0}"_s}), u"\"x{0}{1}\" failed: {0}.");
    EXPECT_EQ(FillIn(u"{1} of {0}"_s, {u"b"_s, u"a"_s, u"c"_s}), u"a of b");
}

TEST(StringFormatTest, Numbers) {
    EXPECT_TRUE(u"{0}"_s.Arg(-2147483647 - 1) == u"-2147483648");
    // The second argument is a minimum width filled with zeros; longer numbers are not cut.
    EXPECT_TRUE(u"{0} {1} {2}"_s.Arg(7u, 3).Arg(1234u, 3).Arg(4294967295u) == u"007 1234 4294967295");
    EXPECT_TRUE(u"<{0}>"_s.Arg(0u, 0) == u"<>");
    EXPECT_TRUE(u"{0}"_s.Arg(uint16_t(5), 2) == u"05");
    EXPECT_TRUE(u"{0} {1}"_s.ArgHex(255).ArgHex(0) == u"0xFF 0x0");
    EXPECT_TRUE(u"{0} {1} {2} {3}"_s.Arg(3.0f, 2).Arg(1.2345f, 2).Arg(7.25f, 0).Arg(-0.5f, 1) == u"3.00 1.23 7 -0.5");
    // A hundred decimals are cut to 63 characters.
    EXPECT_EQ(u"{0}"_s.Arg(1.0f, 100).GetLength(), 63u);
}
