/*
 * Pins Hash::Bytes to fixed results, then uses it as the yardstick for the text and identifier
 * variants.
 */
#include "Core/Types/Hash.h"

#include <gtest/gtest.h>

using namespace Core;
using Core::Types::Hash;

TEST(HashTest, BytesOfEveryTailLength) {
    struct Case {
        std::string_view bytes;
        uint32_t expected;
    };
    for (auto [bytes, expected] :
         {Case{"a", 0x93642E87}, Case{"ab", 0x5B8C0EC3}, Case{"abc", 0xE5186B3A}, Case{"abcd", 0x3AB452D8},
          Case{"\xFF", 0x7FFAA939}, Case{"hello world", 0x4F799873}}) {
        EXPECT_EQ(Hash::Bytes(bytes.data(), int64_t(bytes.size()), 0), expected) << bytes;
    }
    // Without bytes the seed comes back unchanged.
    EXPECT_EQ(Hash::Bytes("a", 0, 7), 7u);
    EXPECT_EQ(Hash::Bytes(nullptr, 4, 7), 7u);
}

TEST(HashTest, TextsCountWithTheirTerminator) {
    uint32_t hash = 5;
    Hash::Add(hash, u"\u00E9"_s);
    // Length 3 takes in the literal's closing zero after the two UTF-8 bytes.
    EXPECT_EQ(hash, Hash::Bytes("\xC3\xA9", 3, 5));
}

TEST(HashTest, IdentifiersCountInStandardOrder) {
    uint32_t hash = 0;
    // The hex pairs 61 to 70 are the letters a to p in reading order.
    Hash::Uuid(hash, Types::Uuid::Literal("61626364-6566-6768-696a-6b6c6d6e6f70"));
    EXPECT_EQ(hash, Hash::Bytes("abcdefghijklmnop", 16, 0));
}
