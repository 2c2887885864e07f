/*
 * Holds Uuid to fixed answers for parsing and name-based creation, and to the version and variant
 * bits where the result is random.
 */
#include "Core/Types/Uuid.h"

#include <gtest/gtest.h>

using namespace Core;
using Core::Types::Uuid;

TEST(UuidTest, ParsesEitherCaseAndNothingElse) {
    constexpr Uuid expected = Uuid::Literal("A17A1233-44F8-4600-80B4-9FEA8DF718AA");
    EXPECT_EQ(Uuid::Parse(u"A17A1233-44F8-4600-80B4-9FEA8DF718AA"_s), expected);
    EXPECT_EQ(Uuid::Parse(u"a17a1233-44f8-4600-80b4-9fea8df718aa"_s), expected);
    // In turn: empty, one digit short, a G at the end, a digit in place of the first hyphen, and
    // braces at the correct length of 36.
    for (const char16_t* text : {u"", u"A17A1233-44F8-4600-80B4-9FEA8DF718A", u"A17A1233-44F8-4600-80B4-9FEA8DF718AG",
                                 u"A17A1233044F8-4600-80B4-9FEA8DF718AA", u"{17A1233-44F8-4600-80B4-9FEA8DF718A}"}) {
        EXPECT_FALSE(Uuid::Parse(Types::String::FromLiteral(text)).IsValid());
    }
    EXPECT_FALSE(Uuid::Parse(Types::String()).IsValid());
}

TEST(UuidTest, NameBasedIdentifiersAreStandardVersion5) {
    constexpr Uuid dns = Uuid::Literal("6ba7b810-9dad-11d1-80b4-00c04fd430c8");
    constexpr Uuid images = Uuid::Literal("07c94369-22b2-449f-aa4f-97ad56aed71b");
    // Python: uuid.uuid5(uuid.NAMESPACE_DNS, "www.")
    EXPECT_TRUE(Uuid::CreateFromName(dns, 0x2E777777).ToString() == u"3a364903-0de2-5867-98f4-5e32f2524d7d");
    EXPECT_TRUE(Uuid::CreateFromName(images, 1).ToString() == u"e1f81e25-7615-5515-bd1c-c861b668fccc");
}

TEST(UuidTest, RandomIdentifiersAreVersion4AndDiffer) {
    Uuid a = Uuid::Create();
    // Byte 6 carries the version in its upper half, byte 8 the variant, binary 10, in its top two
    // bits.
    EXPECT_EQ(a.ToBytes()[6] >> 4, 4);
    EXPECT_EQ(a.ToBytes()[8] >> 6, 2);
    EXPECT_NE(a, Uuid::Create());
}
