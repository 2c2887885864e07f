/*
 * Ties two seeds to their first outputs, so that a change to the generator or its seeding shows.
 */
#include "Core/Types/Random.h"

#include <gtest/gtest.h>

using Core::Types::Random;

TEST(RandomTest, SeedsRepeatTheirSequences) {
    Random random(42);
    for (uint32_t expected : {0xD35F0383u, 0x575BF942u, 0xD9362112u, 0xEB10598Cu}) EXPECT_EQ(random.Next(), expected);
    Random other(1);
    for (uint32_t expected : {0x197523A9u, 0xCF5013D1u}) EXPECT_EQ(other.Next(), expected);
}
