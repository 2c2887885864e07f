#include "Core/Types/String.h"

#include <gtest/gtest.h>

using Core::Types::String;
using namespace Core;

TEST(StringTest, NullDiffersFromEmpty) {
    EXPECT_FALSE(String() == String());
    EXPECT_TRUE(u""_s == String::Empty());
    EXPECT_EQ(String().Compare(String()), 0);
}
