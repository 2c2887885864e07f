/*
 * Checks a byte buffer that takes bytes at its end and gives them out at its front, by results,
 * length and capacity together.
 */
#include "Core/IO/Buffer.h"

#include <gtest/gtest.h>

#include <numeric>

using Core::IO::Buffer;

TEST(BufferTest, GrowsToThreeTimesWhatItHolds) {
    Buffer buffer;
    ASSERT_TRUE(buffer.Append("0123456789", 10));
    EXPECT_EQ(buffer.GetCapacity(), 10u);
    ASSERT_TRUE(buffer.Append("a", 1));
    EXPECT_EQ(buffer.GetCapacity(), 30u);
    // A null source makes room without adding length: 11 + 100 = 111, more than three times 11.
    ASSERT_TRUE(buffer.Append(nullptr, 100));
    EXPECT_EQ(buffer.GetCapacity(), 111u);
    EXPECT_EQ(buffer.GetLength(), 11u);
}

TEST(BufferTest, ReadsAllOrNothing) {
    Buffer buffer;
    buffer.Append("abc", 3);
    char bytes[5] = {};
    EXPECT_FALSE(buffer.Read(bytes, 4));
    EXPECT_FALSE(buffer.Read(bytes, 0));
    // The third argument leaves the bytes in place, so the next read starts at 'a' again.
    EXPECT_TRUE(buffer.Read(bytes, 3, true));
    EXPECT_TRUE(buffer.Read(bytes + 1, 2));
    EXPECT_STREQ(bytes, "aab");
    EXPECT_EQ(buffer.GetLength(), 1u);
    EXPECT_FALSE(buffer.Discard(2));
    EXPECT_TRUE(buffer.Discard(1));
}

TEST(BufferTest, KeepsOrderAndSizeAsAQueue) {
    Buffer buffer;
    uint8_t next = 0, expected = 0;
    for (int round = 0; round < 10000; ++round) {
        uint8_t in[7], out[7];
        std::iota(in, in + 7, next);
        next += 7;
        ASSERT_TRUE(buffer.Append(in, 7));
        // The first 20 rounds leave 20 * 7 = 140 bytes behind; later rounds hold 147 at most.
        if (round < 20) continue;
        ASSERT_TRUE(buffer.Read(out, 7));
        for (uint8_t byte : out) ASSERT_EQ(byte, expected++);
    }
    EXPECT_EQ(buffer.GetLength(), 140u);
    EXPECT_LE(buffer.GetCapacity(), 3 * 147u);
}

TEST(BufferTest, RefusesWhatPasses32Bits) {
    Buffer buffer;
    buffer.Append("abc", 3);
    // In 32 bits 3 + 0xFFFFFFFE would wrap to 1.
    EXPECT_FALSE(buffer.Append(nullptr, 0xFFFFFFFE));
    EXPECT_EQ(buffer.GetLength(), 3u);
    EXPECT_EQ(buffer.GetData()[2], 'c');
}
