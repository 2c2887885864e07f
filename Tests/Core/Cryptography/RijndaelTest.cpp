/*
 * Checks the cipher against published and openssl results, then its padding rules, and last how it
 * refuses bad keys. Init chooses mode and key, and EncryptBlock serves to make the input for the
 * padding tests. BlockDecrypt counts in bits, while PadDecrypt takes and returns bytes; negative
 * or special results stand for errors.
 */
#include "Core/Cryptography/Rijndael.h"

#include "Core/Types/String.h"

#include <gtest/gtest.h>

using namespace Core;
using Cryptography::Rijndael;

namespace {

std::vector<uint8_t> FromHex(const char* digits) {
    uint32_t length = 0;
    auto bytes = Types::String::FromLatin1(digits).ToBytesFromHex(&length);
    // The vector copies the bytes, since their buffer is freed on return.
    return {bytes.get(), bytes.get() + length};
}

std::vector<uint8_t> CountingKey(int length) {
    std::vector<uint8_t> key(length);
    for (int i = 0; i < length; ++i) key[i] = uint8_t(i);
    return key;
}

} // namespace

TEST(RijndaelTest, PublishedVectorsOfEveryKeyLength) {
    const std::vector<uint8_t> plain = FromHex("00112233445566778899aabbccddeeff");
    const char* ciphers[] = {"69c4e0d86a7b0430d8cdb78070b4c55a", "dda97ca4864cdfe06eaf70a0ec0d7191",
                             "8ea2b7ca516745bfeafc49904b496089"};
    for (int length = 0; length < 3; ++length) {
        Rijndael aes;
        // The index doubles as the constant for the key length: 0, 1 and 2 go with 16, 24 and 32
        // bytes.
        ASSERT_EQ(aes.Init(Rijndael::Ecb, CountingKey(16 + 8 * length).data(), length), Rijndael::Success);
        std::vector<uint8_t> cipher = FromHex(ciphers[length]), output(25);
        // Bits beyond the whole blocks are left alone.
        EXPECT_EQ(aes.BlockDecrypt(cipher.data(), 200, output.data()), 128);
        EXPECT_EQ(std::vector(output.begin(), output.begin() + 16), plain);
        aes.EncryptBlock(plain.data(), output.data());
        EXPECT_EQ(std::vector(output.begin(), output.begin() + 16), cipher);
    }
}

// The messages were encrypted with openssl enc -aes-128-cbc and a zero initialisation vector.
TEST(RijndaelTest, ChainedMessagesLoseTheirPadding) {
    Rijndael aes;
    ASSERT_EQ(aes.Init(Rijndael::Cbc, CountingKey(16).data(), Rijndael::Key16Bytes), Rijndael::Success);
    for (auto [cipher, plain] :
         {std::pair("b08b1f809a035064420d1d754022ab55", "abc"),
          std::pair("281567ab2f4cf0d73d3198225b8b83938e0d4fe286966ba47afeab038d2e3acc", "0123456789abcdef")}) {
        std::vector<uint8_t> message = FromHex(cipher);
        // Decrypts in place, so a cipher block is needed for the next one after its place has been
        // overwritten. The second message shows this: 16 characters take a whole block of padding,
        // 32 bytes in all. It also shows that the chain starts afresh with each message.
        int32_t length = aes.PadDecrypt(message.data(), int32_t(message.size()), message.data());
        ASSERT_EQ(length, int32_t(strlen(plain)));
        EXPECT_EQ(std::string(message.begin(), message.begin() + length), plain);
    }
}

TEST(RijndaelTest, PaddingRulesOfBothModes) {
    constexpr int32_t Bad = Rijndael::BadData;
    struct Case {
        uint8_t last;
        int32_t ecb, cbc;
    };
    // A last byte of 0 means no padding in Ecb, which keeps all 16 bytes, but is an error in Cbc.
    // A block of nothing but padding, 16, is the reverse: empty text in Cbc, an error in Ecb.
    for (auto [last, ecb, cbc] : {Case{0, 16, Bad}, Case{1, 15, 15}, Case{16, Bad, 0}, Case{17, Bad, Bad}}) {
        for (int32_t mode : {Rijndael::Ecb, Rijndael::Cbc}) {
            Rijndael aes;
            aes.Init(mode, CountingKey(16).data(), Rijndael::Key16Bytes);
            std::vector<uint8_t> message(16, last), output(16);
            // The chain starts from zero, so a single block encrypts alike in both modes.
            aes.EncryptBlock(message.data(), message.data());
            EXPECT_EQ(aes.PadDecrypt(message.data(), 16, output.data()), mode == Rijndael::Ecb ? ecb : cbc);
            EXPECT_EQ(aes.PadDecrypt(message.data(), 15, output.data()), Bad);
        }
    }
    Rijndael aes;
    aes.Init(Rijndael::Ecb, CountingKey(16).data(), Rijndael::Key16Bytes);
    std::vector<uint8_t> message(16, 3);
    // The last byte claims 3 bytes of padding, 13 to 15, and the first of them differs.
    message[13] = 4;
    aes.EncryptBlock(message.data(), message.data());
    EXPECT_EQ(aes.PadDecrypt(message.data(), 16, message.data()), Bad);
}

TEST(RijndaelTest, WithoutAProperKeyNothingDecrypts) {
    Rijndael aes;
    std::vector<uint8_t> key = CountingKey(32);
    // A good key comes first, so that the failures below have to take it away again.
    aes.Init(Rijndael::Ecb, key.data(), Rijndael::Key32Bytes);
    EXPECT_EQ(aes.Init(2, key.data(), 0), Rijndael::BadMode);
    EXPECT_EQ(aes.Init(0, key.data(), 3), Rijndael::BadKeyLength);
    EXPECT_EQ(aes.Init(0, nullptr, 0), Rijndael::NoKey);
    EXPECT_EQ(aes.BlockDecrypt(key.data(), 128, key.data()), Rijndael::NotReady);
    EXPECT_EQ(aes.PadDecrypt(key.data(), 16, key.data()), Rijndael::NotReady);
}
