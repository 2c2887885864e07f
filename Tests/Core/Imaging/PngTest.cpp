/*
 * Builds tiny PNG files byte by byte, so that each test controls the header, scan lines and extra
 * chunks, and compares what Png::Decode makes of them with known pixels. One test goes the other
 * way and encodes first. The last tests feed in cut, altered and falsely sized files, where a
 * refusal, or just a return, is expected without memory being taken for data that isn't there.
 */
#include "Core/Imaging/Png.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <zlib.h>

using namespace Core;
using namespace Core::Imaging;
using Types::Color;
using Bytes = std::string;

namespace {

// PNG stores its numbers with the highest byte first, whatever the order of the machine.
Bytes Number(uint32_t value) {
    return {char(value >> 24), char(value >> 16), char(value >> 8), char(value)};
}

// The checksum covers type and data but not the length, so a test can change the length alone and
// leave the checksum matching.
Bytes Chunk(const Bytes& type, const Bytes& data) {
    Bytes body = type + data;
    return Number(uint32_t(data.size())) + body +
           Number(uint32_t(crc32(0, reinterpret_cast<const Bytef*>(body.data()), uInt(body.size()))));
}

/// The scan lines begin with their filter byte.
Bytes MakePng(uint32_t width, uint32_t height, int depth, int colourType, const Bytes& lines,
              const Bytes& extraChunks = "", int interlaced = 0) {
    // compressBound gives the largest size the result can have; compress then puts the real one
    // into size, to which the buffer is cut.
    Bytes packed(compressBound(lines.size()), 0);
    uLongf size = packed.size();
    compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(lines.data()),
             lines.size());
    packed.resize(size);
    Bytes header = Number(width) + Number(height) + char(depth) + char(colourType) + Bytes(2, 0) + char(interlaced);
    return "\x89PNG\r\n\x1A\n" + Chunk("IHDR", header) + extraChunks + Chunk("IDAT", packed) + Chunk("IEND", "");
}

Types::Ref<Image> DecodeBytes(const Bytes& bytes, bool withAlpha) {
    return Png::Decode(Types::Uuid(), std::as_bytes(std::span(bytes)), withAlpha);
}

} // namespace

TEST(PngTest, ReadsEveryColourTypeWithAndWithoutAlpha) {
    // The length is given because the data contains zero bytes, at which a plain literal would
    // end.
    const Bytes palette = Chunk("PLTE", Bytes("\xFF\x00\x00\x00\xFF\x00", 6));
    const struct {
        const char* name;
        Bytes file;
        // The first colour is expected when no alpha is asked for and the picture is laid on
        // white, the second when alpha is kept. Grey 100 with alpha 128 becomes (100 * 128 + 255 *
        // 127) / 255 = 177 on white. A 16 bit sample of 0x00FF becomes 255 / 257, rounded to 1,
        // where its high byte alone would give 0.
        Color onWhite, withAlpha;
    } cases[] = {
        {"grey of one bit", MakePng(1, 1, 1, 0, {0, '\x80'}), {255, 255, 255}, {255, 255, 255}},
        {"half transparent grey", MakePng(1, 1, 8, 4, {0, 100, '\x80'}), {177, 177, 177}, {100, 100, 100, 128}},
        {"16 bits are scaled", MakePng(1, 1, 16, 2, {0, 0, '\xFF', 0, 0, 0, 0}), {1, 0, 0}, {1, 0, 0}},
        {"16 bits, transparent", MakePng(1, 1, 16, 6, Bytes(9, 0)), {255, 255, 255}, {0, 0, 0, 0}},
        {"palette", MakePng(1, 1, 8, 3, {0, 1}, palette), {0, 255, 0}, {0, 255, 0}},
        {"palette, transparent",
         MakePng(1, 1, 8, 3, {0, 0}, palette + Chunk("tRNS", {0})),
         {255, 255, 255},
         {255, 0, 0, 0}},
        {"colour", MakePng(1, 1, 8, 2, {0, 1, 2, 3}), {1, 2, 3}, {1, 2, 3}},
        {"transparent colour",
         MakePng(1, 1, 8, 2, {0, 1, 2, 3}, Chunk("tRNS", {0, 1, 0, 2, 0, 3})),
         {255, 255, 255},
         {1, 2, 3, 0}},
    };
    for (const auto& [name, file, onWhite, withAlpha] : cases) {
        SCOPED_TRACE(name);
        auto opaque = DecodeBytes(file, false), transparent = DecodeBytes(file, true);
        ASSERT_TRUE(opaque && transparent);
        EXPECT_EQ(opaque->GetPixels()[0], onWhite);
        EXPECT_EQ(transparent->GetPixels()[0], withAlpha);
    }
}

TEST(PngTest, ReadsInterlacedFiles) {
    // In a picture of 2 by 2 only three of the seven passes have pixels: the first holds 10, the
    // sixth 20 and the seventh the lower row of 30 and 40. Each line of a pass has its own filter
    // byte.
    auto image = DecodeBytes(MakePng(2, 2, 8, 0, {0, 10, 0, 20, 0, 30, 40}, "", 1), false);
    ASSERT_TRUE(image);
    for (uint8_t i = 0; i < 4; ++i) EXPECT_EQ(image->GetPixels()[i].red, 10 + 10 * i);
}

TEST(PngTest, WritesWhatItReads) {
    for (bool hasAlpha : {false, true}) {
        auto image = Image::Create(Types::Uuid(), 3, 2, hasAlpha);
        for (uint8_t i = 0; Color & pixel : image->GetPixels()) {
            // With alpha, the first pixel is fully transparent but has a colour, which must
            // survive the round trip too.
            pixel = Color(i, uint8_t(i + 1), uint8_t(i + 2), hasAlpha ? uint8_t(i * 40) : 255), ++i;
        }
        Types::Collections::ValBuffer<uint8_t> file;
        ASSERT_TRUE(Png::Encode(*image, file));
        // The colour type follows 8 bytes of signature, 8 of chunk length and type, 8 of width and
        // height, and 1 of depth. 6 means colour with alpha, 2 without.
        EXPECT_EQ(file[25], hasAlpha ? 6 : 2);
        auto again = Png::Decode(Types::Uuid(), std::as_bytes(file.AsSpan()), true);
        ASSERT_TRUE(again);
        EXPECT_TRUE(std::ranges::equal(again->GetPixels(), image->GetPixels()));
    }
}

TEST(PngTest, RefusesDamagedFiles) {
    const Bytes file = MakePng(2, 2, 8, 2, Bytes(14, 0));
    // The closing IEND chunk takes the last 12 bytes. Each length tried here also cuts into what
    // comes before it.
    for (size_t length = 0; length < file.size() - 12; ++length) {
        EXPECT_FALSE(DecodeBytes(file.substr(0, length), false)) << length;
    }
    // Starts behind the signature, so that the damage reaches the chunks. Some changes may still
    // give a picture, so the result is left unchecked.
    for (size_t i = 8; i < file.size(); ++i) {
        Bytes damaged = file;
        damaged[i] = char(~damaged[i]);
        DecodeBytes(damaged, true);
    }
    // Five bytes of scan lines stand against 16000 * 16000 * 3 = 768 million expected ones. In the
    // next case even the number of pixels exceeds 32 bits.
    EXPECT_FALSE(DecodeBytes(MakePng(16000, 16000, 8, 2, "short"), false));
    EXPECT_FALSE(DecodeBytes(MakePng(900000, 900000, 8, 2, "short"), false));
}

TEST(PngTest, RefusesChunksLongerThanTheFile) {
    Bytes file = MakePng(1, 1, 8, 0, {0, 1}, Chunk("tEXt", "ab"));
    EXPECT_TRUE(DecodeBytes(file, true));
    // The length stands in the four bytes before the type.
    size_t length = file.find("tEXt") - 4;
    file.replace(length, 4, Number(0x7FFFFFFF));
    auto getPeak = [] {
        rusage usage;
        getrusage(RUSAGE_SELF, &usage);
        return usage.ru_maxrss; // KB
    };
    // The peak only grows while the process runs, so it must be read before the decoding it is
    // compared with. The chunk claims about 2 GB; 100 MB of growth are allowed.
    long before = getPeak();
    EXPECT_FALSE(DecodeBytes(file, true));
    EXPECT_FALSE(DecodeBytes(file.substr(0, length + 10), true)) << "two bytes of the chunk";
    EXPECT_LT(getPeak(), before + 100000) << "no room for what isn't there";
}
