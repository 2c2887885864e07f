/*
 * Compares digests, written as hexadecimal digits, with the published ones.
 */
#include "Core/Cryptography/Sha1.h"

#include <gtest/gtest.h>

#include <iomanip>
#include <sstream>

static std::string HexDigest(std::string_view message) {
    std::ostringstream text;
    for (uint8_t byte : Core::Cryptography::Sha1::Compute(std::as_bytes(std::span(message)))) {
        // The width holds for one output only, so it is set again for each byte; 9 becomes "09".
        // Without the cast, the byte would print as a character.
        text << std::hex << std::setw(2) << std::setfill('0') << int(byte);
    }
    return text.str();
}

TEST(Sha1Test, PublishedDigests) {
    EXPECT_EQ(HexDigest(""), "da39a3ee5e6b4b0d3255bfef95601890afd80709");
    EXPECT_EQ(HexDigest("abc"), "a9993e364706816aba3e25717850c26c9cd0d89d");
    // 56 bytes, so that the length has no room left in the message's own block.
    EXPECT_EQ(HexDigest("abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq"),
              "84983e441c3bd26ebaae4aa1f95129e5e54670f1");
}
