/*
 * Encodes a small gradient with Jpeg::Encode and examines the result from three sides: the decoded
 * pixels, the segments that declare the colour space, and the behaviour on cut or altered data.
 * The tests get their input from one helper, so no sample picture is needed on disk.
 */
#include "Core/Imaging/Jpeg.h"

#include "Core/Types/Random.h"

#include <gtest/gtest.h>

using namespace Core;
using namespace Core::Imaging;
using Types::Color;
using Types::Collections::ValBuffer;

namespace {

ValBuffer<uint8_t> EncodeGradient() {
    auto image = Image::Create(Types::Uuid(), 40, 30, false);
    // The factors keep both products inside a byte: at most 39 * 6 = 234 for red and 29 * 8 = 232
    // for green.
    for (uint32_t y = 0; y < 30; ++y) {
        for (uint32_t x = 0; x < 40; ++x) image->GetRow(y)[x] = Color(uint8_t(x * 6), uint8_t(y * 8), 50);
    }
    ValBuffer<uint8_t> file;
    EXPECT_TRUE(Jpeg::Encode(*image, file));
    return file;
}

Types::Ref<Image> DecodeFile(std::span<const uint8_t> file) {
    return Jpeg::Decode(Types::Uuid(), std::as_bytes(file));
}

} // namespace

TEST(JpegTest, KeepsColoursInTheirPlaces) {
    auto image = DecodeFile(EncodeGradient().AsSpan());
    ASSERT_TRUE(image);
    EXPECT_FALSE(image->HasAlpha());
    for (uint32_t y = 1; y < 30; y += 7) {
        for (uint32_t x = 1; x < 40; x += 9) {
            Color pixel = image->GetRow(y)[x];
            // JPEG is lossy, so values may be off by 12: at x = 10, y = 8, red may be 48 to 72 and
            // green 52 to 76.
            EXPECT_NEAR(pixel.red, x * 6, 12);
            EXPECT_NEAR(pixel.green, y * 8, 12);
            EXPECT_NEAR(pixel.blue, 50, 12);
            EXPECT_EQ(pixel.alpha, 255);
        }
    }
}

TEST(JpegTest, SaysThatItIsSrgb) {
    const uint8_t exif[] = {0xFF, 0xE1, 0x00, 0x3E, 0x45, 0x78, 0x69, 0x66, 0x00, 0x00, 0x49, 0x49, 0x2A,
                            0x00, 0x08, 0x00, 0x00, 0x00, 0x01, 0x00, 0x69, 0x87, 0x04, 0x00, 0x01, 0x00,
                            0x00, 0x00, 0x1A, 0x00, 0x00, 0x00, 0x2C, 0x00, 0x00, 0x00, 0x01, 0x00, 0x01,
                            0xA0, 0x03, 0x00, 0x01, 0x00, 0x00, 0x00, 0x01, 0x00, 0x00, 0x00, 0x00, 0x00,
                            0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0xFF, 0xD8, 0xFF, 0xD9};
    ValBuffer<uint8_t> file = EncodeGradient();
    auto at = std::ranges::search(file, exif).begin();
    ASSERT_NE(at, file.end());
    at += sizeof exif;
    ASSERT_EQ(at[0] << 8 | at[1], 0xFFE2);
    // Marker and length take four bytes. The name with its closing zero is followed by the part
    // number and the count of parts, both 1.
    EXPECT_EQ(std::memcmp(at + 4, "ICC_PROFILE\0\1\1", 14), 0);
    // The profile counts its own length, and ends with the marker.
    EXPECT_EQ((at[2] << 8 | at[3]) - 16, at[20] << 8 | at[21]);
    // The profile starts at 18, after 4 bytes of marker and length and 14 of heading, and has its
    // signature 36 bytes further on.
    EXPECT_EQ(std::memcmp(at + 18 + 36, "acsp", 4), 0);
}

TEST(JpegTest, RefusesDamagedFiles) {
    const ValBuffer<uint8_t> file = EncodeGradient();
    for (uint32_t length = 0; length < file.GetCount(); length += 13) {
        EXPECT_FALSE(DecodeFile(file.AsSpan().first(length))) << length;
    }
    // The fixed seed repeats the same damage in each run. Altered data may still decode, so the
    // result isn't checked, only that the decoder returns.
    Types::Random random(1);
    for (int i = 0; i < 500; ++i) {
        ValBuffer<uint8_t> damaged = file;
        for (int j = 0; j < 3; ++j) damaged[random.Next() % damaged.GetCount()] = uint8_t(random.Next());
        DecodeFile(damaged.AsSpan());
    }
}
