/*
 * Decrypts single blocks with keys of sixteen bytes and of one byte, and compares both halves with
 * published values.
 */
#include "Core/Cryptography/Blowfish.h"

#include <gtest/gtest.h>

#include <vector>

using Core::Cryptography::Blowfish;

TEST(BlowfishTest, PublishedVectorsDecrypt) {
    struct Case {
        std::vector<uint8_t> key;
        uint32_t cipher[2], plain[2];
    };
    for (auto& [key, cipher, plain] : {
             Case{std::vector<uint8_t>(16), {0x4EF99745, 0x6198DD78}, {0, 0}},
             Case{{0xF0, 0xE1, 0xD2, 0xC3, 0xB4, 0xA5, 0x96, 0x87, 0x78, 0x69, 0x5A, 0x4B, 0x3C, 0x2D, 0x1E, 0x0F},
                  {0x93142887, 0xEE3BE15C},
                  {0xFEDCBA98, 0x76543210}},
             Case{{0xF0}, {0xF9AD597C, 0x49DB005E}, {0xFEDCBA98, 0x76543210}},
         }) {
        // Decrypt replaces the halves in place, and the cases in the list are constant, so it
        // works on copies.
        uint32_t left = cipher[0], right = cipher[1];
        Blowfish::Create(key)->Decrypt(&left, &right);
        EXPECT_EQ(left, plain[0]);
        EXPECT_EQ(right, plain[1]);
    }
    // An empty key gives no cipher at all.
    EXPECT_EQ(Blowfish::Create({}), nullptr);
}
