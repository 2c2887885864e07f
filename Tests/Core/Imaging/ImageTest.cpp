/*
 * Images are created, encoded, loaded and read from stored nodes and streams, then compared by
 * their pixels or bytes. Two outcomes are kept apart: no image at all, and a context marked as
 * failed, since a picture that can't be decoded need not spoil the data around it. The helpers
 * make a small PNG and a node with one child of pixel data for the tests to vary.
 */
#include "Core/Imaging/Image.h"

#include "Core/IO/File.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Imaging/Png.h"

#include <gtest/gtest.h>

using namespace Core;
using namespace Core::Imaging;
using Types::Color;
using Types::String;
using Types::Uuid;
using Types::Collections::ValBuffer;

namespace {

constexpr Uuid Identifier = Uuid::Literal("0a0b0c0d-0102-0304-0506-0708090a0b0c");

ValBuffer<uint8_t> MakePng(Color colour) {
    auto image = Image::CreateWithNewId(2, 1, true);
    std::ranges::fill(image->GetPixels(), colour);
    ValBuffer<uint8_t> file;
    EXPECT_TRUE(Png::Encode(*image, file));
    return file;
}

/// Reads a node with the given size and one child of data.
Types::Ref<Image> ReadNode(uint32_t width, uint32_t height, const String& key, const std::vector<uint8_t>& data,
                           bool& failed, uint32_t type = 0) {
    IO::StreamingContext context;
    Types::Ref<IO::BlockTree> node = IO::BlockTree::Create(u"Image"_s, nullptr);
    node->PutUInt32(&context, u"W"_s, width);
    node->PutUInt32(&context, u"H"_s, height);
    node->PutData(&context, key, data.data(), uint32_t(data.size()));
    if (type) node->PutUInt32(&context, u"CT"_s, type);
    auto image = Image::ReadTree(context, *node, u"Image"_s);
    failed = context.HasFailed();
    return image;
}

} // namespace

TEST(ImageTest, NamesLoadedDataByItsBytes) {
    auto identify = [](bool withAlpha) {
        // The 7 leaves out the terminating zero. The flag for alpha goes into the identifier, so
        // the same bytes have two, and the fixed values notice a change in how they are derived.
        return Image::IdentifierForData(std::as_bytes(std::span("picture", 7)), withAlpha);
    };
    EXPECT_EQ(identify(false), Uuid::Literal("9754455b-23b1-5302-b69b-da9a39563974"));
    EXPECT_EQ(identify(true), Uuid::Literal("6f2ed48e-a73e-5e01-a51f-28456c15b788"));
}

TEST(ImageTest, RefusesSizesBeyondTheLimit) {
    // 2^16 * 2^16 is 2^32, which would wrap to 0 in 32 bits.
    EXPECT_FALSE(Image::CreateWithNewId(0x10000, 0x10000, false));
    EXPECT_FALSE(Image::CreateWithNewId(0, 5, false));
}

TEST(ImageTest, TakesEverySecondPixelOfALargerFrame) {
    uint8_t frame[4][6 * 4]; // 4 by 4 pixels in rows of 6
    for (uint8_t y = 0; y < 4; ++y) {
        for (uint8_t x = 0; x < 24; ++x) frame[y][x] = uint8_t(y * 24 + x);
    }
    auto image = Image::CreateWithNewId(2, 2, false);
    image->CopyScaledFrom(frame, 4, 4, sizeof frame[0]);
    // Pixel (1, 1) comes from (2, 2) of the frame: 2 * 24 + 2 * 4 = 56, and the bytes 56, 57, 58
    // are blue, green and red.
    EXPECT_EQ(image->GetRow(1)[1], Color(58, 57, 56));
    EXPECT_EQ(image->GetRevision(), 0u);

    auto copy = Image::CreateWithNewId(2, 2, false);
    EXPECT_TRUE(image->CopyTo(*copy));
    EXPECT_EQ(copy->GetRow(1)[1], Color(58, 57, 56));
    // CopyTo counts as a change of its target, unlike the scaled copy above.
    EXPECT_EQ(copy->GetRevision(), 1u);
    EXPECT_FALSE(image->CopyTo(*Image::CreateWithNewId(2, 1, false)));
}

TEST(ImageTest, WritesBmp) {
    auto image = Image::CreateWithNewId(1, 2, false);
    image->GetPixels()[0] = Color(1, 2, 3);
    image->GetPixels()[1] = Color(4, 5, 6);
    ValBuffer<uint8_t> file;
    ASSERT_TRUE(image->EncodeBmp(file));
    // 62 bytes are 54 of header and two rows of 4, as each row of 3 is padded. Rows run from the
    // bottom up, with blue first.
    const uint8_t expected[] = {'B', 'M', 62, 0, 0, 0, 0, 0,  0, 0, 54, 0, 0, 0, 40, 0, 0, 0, 1, 0, 0,
                                0,   2,   0,  0, 0, 1, 0, 24, 0, 0, 0,  0, 0, 0, 0,  0, 0, 0, 0, 0, 0,
                                0,   0,   0,  0, 0, 0, 0, 0,  0, 0, 0,  0, 6, 5, 4,  0, 3, 2, 1, 0};
    EXPECT_TRUE(std::ranges::equal(file, expected));
}

TEST(ImageTest, SavesByExtensionAndLoadsAgain) {
    auto image = Image::CreateWithNewId(2, 1, false);
    std::ranges::fill(image->GetPixels(), Color(10, 200, 30));
    const String folder = String::FromNative(testing::TempDir());
    for (const char16_t* name : {u"Saved.png", u"Saved.JPEG"}) {
        String path = folder + name;
        ASSERT_TRUE(image->SaveToFile(path));
        auto loaded = Image::LoadFromFile(path, false, true);
        ASSERT_TRUE(loaded);
        EXPECT_NEAR(loaded->GetPixels()[1].green, 200, 5);
        EXPECT_EQ(loaded->GetSourceBytes().size(), IO::File::GetSize(path));
        IO::File::Delete(path);
    }
    EXPECT_FALSE(image->SaveToFile(folder + u"Saved.tif"));
    EXPECT_FALSE(IO::File::Exists(folder + u"Saved.tif"));
    EXPECT_FALSE(Image::LoadFromFile(folder + u"Missing.png", false, false));
}

TEST(ImageTest, TakesMemoryBeforeItDecodes) {
    ValBuffer<uint8_t> file;
    ASSERT_TRUE(Png::Encode(*Image::CreateWithNewId(100, 100, false), file));
    auto hasRoom = [&](uint64_t memory, bool decodes) {
        IO::StreamingContext context;
        context.LimitMemory(memory);
        EXPECT_EQ(bool(Image::Decode(Identifier, std::as_bytes(file.AsSpan()), false, &context)), decodes) << memory;
        return !context.IsOutOfMemory();
    };
    // 100 * 100 pixels of 4 bytes need 40000.
    EXPECT_TRUE(hasRoom(40000, true));
    EXPECT_FALSE(hasRoom(39999, false));
    // What is wrong with the pixels is found only after that.
    constexpr uint32_t firstPixels = 41;
    file[firstPixels] = 0xFF;
    // With enough memory the damage stops the decoding; with one byte less the memory runs out
    // first.
    EXPECT_TRUE(hasRoom(40000, false));
    EXPECT_FALSE(hasRoom(39999, false));
}

TEST(ImageTest, StoredFormsKeepTheFile) {
    ValBuffer<uint8_t> file = MakePng(Color(1, 2, 3, 4));
    auto image = Image::DecodeAndKeep(Identifier, file, true);
    ASSERT_TRUE(image);

    IO::StreamingContext context;
    Types::Ref<IO::BlockTree> root = IO::BlockTree::Create(u"Root"_s, nullptr);
    IO::BlockTree* node = image->WriteTree(context, root.Get(), u"Texture"_s);
    ASSERT_TRUE(node);
    // A node under another name is passed over, not treated as broken.
    EXPECT_FALSE(Image::ReadTree(context, *node, u"Other"_s));
    EXPECT_FALSE(context.HasFailed());
    ValBuffer<uint8_t> stream;
    IO::MemoryStreamWriter writer(&stream);
    ASSERT_TRUE(image->WriteStream(writer));
    // Version, identifier, one byte and the length of the file stand before the file itself.
    EXPECT_EQ(stream.GetCount(), 4 + 16 + 1 + 4 + file.GetCount());
    IO::MemoryStreamReader reader(std::as_bytes(stream.AsSpan()));

    for (auto& read : {Image::ReadTree(context, *node, u"Texture"_s), Image::ReadStream(context, reader)}) {
        ASSERT_TRUE(read);
        EXPECT_EQ(read->GetIdentifier(), Identifier);
        EXPECT_EQ(read->GetPixels()[1], Color(1, 2, 3, 4));
        EXPECT_TRUE(std::ranges::equal(read->GetSourceBytes(), file));
    }
}

TEST(ImageTest, StreamsThatMakeNoSenseFail) {
    const struct {
        uint8_t version, length;
        bool fails;
    } cases[] = {{2, 1, true}, {1, 200, true}, {1, 1, false}}; // the last one is a picture that can't be decoded
    for (auto [version, length, fails] : cases) {
        // Offsets follow the stored form: version at 0, identifier at 4, length at 4 + 16 + 1 =
        // 21, one byte of data at 25. A length of 200 asks for more than is there.
        std::vector<uint8_t> bytes(26);
        bytes[0] = version;
        bytes[4] = 0x77;
        bytes[21] = length;
        IO::StreamingContext context;
        IO::MemoryStreamReader reader(bytes.data(), uint32_t(bytes.size()));
        Uuid identifier;
        EXPECT_FALSE(Image::ReadStream(context, reader, &identifier));
        EXPECT_EQ(context.HasFailed(), fails) << int(version) << ' ' << int(length);
        if (!fails) {
            EXPECT_EQ(identifier.ToBytes()[0], 0x77);
        }
    }
}

TEST(ImageTest, ReadsRawPixels) {
    bool failed;
    auto image = ReadNode(2, 1, u"RGBA"_s, {1, 2, 3, 4, 5, 6, 7, 8}, failed);
    ASSERT_TRUE(image);
    EXPECT_EQ(image->GetPixels()[1], Color(5, 6, 7, 8));
    // Two pixels need eight bytes, and seven aren't filled up.
    EXPECT_FALSE(ReadNode(2, 1, u"RGBA"_s, {1, 2, 3, 4, 5, 6, 7}, failed));
    EXPECT_TRUE(failed);
    // 0x40000000 * 4 wraps to 0 in 32 bits, which would agree with the empty data.
    EXPECT_FALSE(ReadNode(0x40000000, 4, u"RGBA"_s, {}, failed));
    EXPECT_TRUE(failed);
}

TEST(ImageTest, ReadsCompactPixels) {
    // The first byte stays 0 and stands for 256 colours, as 256 doesn't fit; colour i has red i.
    std::vector<uint8_t> large(1 + 256 * 4);
    for (int i = 0; i < 256; ++i) large[1 + i * 4] = uint8_t(i);
    large.insert(large.end(), {0x40, 0x80, 0xC0}); // the indices 129 and 3, with nine bits
    // Type 1 holds a count, the colours and packed indices. Type 100 holds colours of three bytes;
    // 0 followed by 2 repeats the last colour twice, and 0, 0 announces a colour that itself
    // begins with 0. A run of 200 ends with the picture.
    const struct {
        const char* name;
        uint32_t type;
        std::vector<uint8_t> data;
        std::vector<int> red; // none where the data is refused
    } cases[] = {
        // Three colours take two bits: 0, 1, 2, 3 modulo 3.
        {"palette", 1, {3, 10, 0, 0, 0, 20, 0, 0, 0, 30, 0, 0, 0, 0b00011011}, {10, 20, 30, 10}},
        {"palette of 256", 1, large, {129, 3, 0, 0}},
        {"short indices", 1, {1, 10, 0, 0, 0}, {0, 0, 0, 0}},
        {"short palette", 1, {9, 10, 0, 0, 0}, {}},
        {"runs", 100, {7, 0, 0, 0, 2, 9, 0, 0}, {7, 7, 7, 9}},
        {"a colour that begins with 0", 100, {0, 0, 0, 5, 5, 0, 200}, {0, 0, 0, 0}},
        {"half a colour", 100, {7, 0, 0, 8, 0}, {7, 0, 0, 0}},
        {"unknown", 2, {1, 2, 3}, {}},
    };
    // Pixels without data stay 0: in "short indices" they don't take the only colour, whose red is
    // 10.
    for (const auto& [name, type, data, red] : cases) {
        SCOPED_TRACE(name);
        bool failed;
        auto image = ReadNode(4, 1, u"CD"_s, data, failed, type);
        EXPECT_EQ(failed, red.empty());
        ASSERT_EQ(bool(image), !red.empty());
        for (size_t i = 0; i < red.size(); ++i) EXPECT_EQ(image->GetPixels()[i].red, red[i]) << i;
    }
}
