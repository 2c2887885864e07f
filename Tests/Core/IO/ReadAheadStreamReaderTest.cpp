/*
 * Reads through a reader that fetches ahead of its caller and compares the result with the source
 * bytes. Lengths lie just under, at and over 65536 to catch the seams between blocks.
 */
#include "Core/IO/ReadAheadStreamReader.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <thread>
#include <vector>

namespace Core::IO {
namespace {

std::vector<uint8_t> MakeBytes(size_t count) {
    std::vector<uint8_t> bytes(count);
    // i * 31 alone repeats every 256 bytes; i >> 8 shifts each run, so byte 256 is 1 and not 0.
    for (size_t i = 0; i < count; ++i) bytes[i] = uint8_t(i * 31 + (i >> 8));
    return bytes;
}

TEST(ReadAheadStreamReaderTest, DeliversEverythingInOrder) {
    for (size_t length : {0u, 1u, 65535u, 65536u, 65537u, 1000000u}) {
        std::vector<uint8_t> bytes = MakeBytes(length), read(length + 100);
        MemoryStreamReader source(bytes.data(), uint32_t(length));
        ReadAheadStreamReader reader(&source);
        uint32_t total = 0;
        // Small pieces and pieces above a block alike.
        for (uint32_t piece = 1; total < length; piece = piece * 3 % 200003) {
            uint32_t got = reader.Read(read.data() + total, std::min(piece, uint32_t(read.size()) - total));
            ASSERT_GT(got, 0u) << length;
            total += got;
        }
        read.resize(total);
        EXPECT_EQ(read, bytes);
        uint8_t rest;
        EXPECT_EQ(reader.Read(&rest, 1), 0u);
        EXPECT_EQ(reader.GetRemaining(), 0u);
        EXPECT_FALSE(reader.HasError());
        // Read just returns 0 at the end, while ReadBytes takes the missing byte for an error.
        reader.ReadBytes(&rest, 1);
        EXPECT_TRUE(reader.HasError());
    }
}

TEST(ReadAheadStreamReaderTest, MayGoAtAnyTime) {
    std::vector<uint8_t> bytes = MakeBytes(1000000);
    for (uint32_t used : {0u, 1u, 70000u}) {
        MemoryStreamReader source(bytes.data(), uint32_t(bytes.size()));
        // Declared after the source, the reader goes first, with most of the bytes still unread.
        ReadAheadStreamReader reader(&source);
        reader.ReadBytes(nullptr, used);
    }
}

} // namespace
} // namespace Core::IO
