/*
 * Writes a small picture of half floats and reads it back with OpenEXR itself, comparing size,
 * colour space and single channels.
 */
#include "Core/Imaging/ExrWriter.h"

#include <ImfChromaticitiesAttribute.h>
#include <ImfRgbaFile.h>
#include <ImfStandardAttributes.h>
#include <filesystem>
#include <gtest/gtest.h>

using namespace Core;

TEST(ExrWriterTest, WritesColoursAndTheirSpace) {
    const std::string path = testing::TempDir() + "Bühne.exr";
    half pixels[2][3][4];
    for (int y = 0; y < 2; ++y) {
        for (int x = 0; x < 3; ++x) {
            // Each value tells its place: 121 is row 1, pixel 2, channel 1.
            for (int channel = 0; channel < 4; ++channel) pixels[y][x][channel] = float(y * 100 + x * 10 + channel);
        }
    }
    auto* bits = reinterpret_cast<const uint16_t*>(pixels);
    ASSERT_TRUE(Imaging::ExrWriter::Write(Types::String::FromNative(path), bits, 3, 2));
    {
        Imf::RgbaInputFile file(path.c_str());
        EXPECT_EQ(file.dataWindow(), Imath::Box2i({0, 0}, {2, 1}));
        EXPECT_EQ(Imf::chromaticities(file.header()).red, Imath::V2f(0.713f, 0.293f));
        Imf::Rgba read[2][3];
        file.setFrameBuffer(read[0], 1, 3);
        file.readPixels(0, 1);
        EXPECT_EQ(float(read[1][2].r), 120);
        EXPECT_EQ(float(read[1][2].g), 121);
        EXPECT_EQ(float(read[0][1].b), 12);
        // 13 was passed in as alpha here, yet it reads back as 1.
        EXPECT_EQ(float(read[0][1].a), 1);
    }
    std::filesystem::remove(path);

    // A width of 0 is refused without leaving a file, which shows only because the first one is
    // gone.
    EXPECT_FALSE(Imaging::ExrWriter::Write(Types::String::FromNative(path), bits, 0, 2));
    EXPECT_FALSE(std::filesystem::exists(path));
}
