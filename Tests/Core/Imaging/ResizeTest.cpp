/*
 * Shrinks and enlarges small hand-made pictures whose results can be worked out on paper.
 * ResizeBgra is checked for colour and alpha, ResizeChannels for plain bytes with one or two
 * channels. The last tests cover what builds on scaling: a set that keeps its scaled images, and
 * the fitting of a picture into a square.
 */
#include "Core/Imaging/Resize.h"

#include "Core/Imaging/ScaledImageSet.h"

#include <gtest/gtest.h>

using namespace Core;
using namespace Core::Imaging;
using Types::Color;

TEST(ResizeTest, AveragesColoursInLinearLight) {
    const Color black = Color::Black(), white = Color::White(), clear(0, 0, 0, 0);
    const Color source[4][4] = {{black, white, black, black},
                                {white, black, black, black},
                                {white, white, clear, clear},
                                {white, white, black, black}};
    Color target[2][2];
    ResizeBgra(source[0], {4, 4}, target[0], {2, 2});
    // Two black and two white pixels average to half the light, which is 188 in sRGB; averaging
    // the stored bytes would give 128.
    EXPECT_EQ(target[0][0], Color(188, 188, 188));
    EXPECT_EQ(target[0][1], black);
    EXPECT_EQ(target[1][0], white);
    // Two clear and two opaque black pixels: the alpha is 255 / 2, rounded up.
    EXPECT_EQ(target[1][1], Color(0, 0, 0, 128));
}

TEST(ResizeTest, KeepsEveryByteOfAnEvenPicture) {
    for (int value = 0; value < 256; ++value) {
        // Neither 7 / 3 nor 5 / 2 is whole, so weights are fractions, whose rounding must not
        // shift any value. At value 0 the blue of 255 has to survive an alpha of 0.
        std::vector<Color> source(7 * 5, Color(uint8_t(value), 0, 255, uint8_t(value))), target(3 * 2);
        ResizeBgra(source.data(), {7, 5}, target.data(), {3, 2});
        for (const Color& pixel : target) EXPECT_EQ(pixel, source[0]);
    }
}

TEST(ResizeTest, WeighsPartlyCoveredPixels) {
    // Two of three pixels each: 30 + 60 / 2 and 60 / 2 + 90, divided by 1.5.
    const uint8_t source[] = {30, 60, 90};
    uint8_t target[2];
    ResizeChannels(source, {3, 1}, target, {2, 1}, 1);
    EXPECT_EQ(target[0], 40);
    EXPECT_EQ(target[1], 80);

    // One column of two pixels with two channels each. The channels stay apart: (0 + 10) / 2 and
    // (100 + 200) / 2, without conversion to linear light.
    const uint8_t pairs[] = {0, 100, 10, 200};
    ResizeChannels(pairs, {1, 2}, target, {1, 1}, 2);
    EXPECT_EQ(target[0], 5);
    EXPECT_EQ(target[1], 150);
}

TEST(ResizeTest, StaysInsideTheSource) {
    // In single precision the last column of this pair reaches past the end.
    std::vector<uint8_t> source(4107, 200), target(4089);
    ResizeChannels(source.data(), {4107, 1}, target.data(), {4089, 1}, 1);
    EXPECT_EQ(target.back(), 200);
    // With a width of 0 there is nothing to write, so a null target must do.
    ResizeChannels(source.data(), {4107, 1}, nullptr, {0, 1}, 1);
}

TEST(ResizeTest, RepeatsPixelsWhenEnlarging) {
    const Color source[2] = {Color(1, 2, 3), Color(4, 5, 6)};
    Color target[2][4];
    ResizeBgra(source, {2, 1}, target[0], {4, 2});
    for (auto& row : target) {
        // Each source pixel fills two columns and both rows, without blending: x = 0 and 1 take
        // the first, 2 and 3 the second.
        for (int x = 0; x < 4; ++x) EXPECT_EQ(row[x], source[x / 2]);
    }
}

TEST(ResizeTest, ScaledSetMakesEachSizeOnce) {
    auto source = Image::CreateWithNewId(4, 4, true);
    auto set = ScaledImageSet::Create(source);
    EXPECT_EQ(set->Select({4, 4}), source);
    auto small = set->Select({2, 2});
    ASSERT_TRUE(small);
    EXPECT_TRUE(small->HasAlpha());
    // The same object must come back, not an equal one made anew.
    EXPECT_EQ(set->Select({2, 2}), small);
    EXPECT_FALSE(set->Select({0, 2}));
}

TEST(ResizeTest, SquaresKeepAPicturesProportions) {
    auto image = Image::CreateWithNewId(8, 2, true);
    std::ranges::fill(image->GetPixels(), Color(255, 0, 0));
    for (uint32_t y = 0; y < 2; ++y) std::fill_n(image->GetRow(y), 4, Color(255, 255, 255, 0)); // white, but unseen
    const Color k = Color::Black(), r(255, 0, 0);
    auto square = FitIntoSquare(*image, 4);
    ASSERT_EQ(square->GetHeight(), 4u);
    // 8 by 2 shrinks to 4 by 1 and lands in the second of four rows, with one row free above and
    // two below. The unseen half shows the black background.
    EXPECT_TRUE(std::ranges::equal(square->GetPixels(), std::vector{k, k, k, k, k, k, r, r, k, k, k, k, k, k, k, k}));
    // A small picture isn't enlarged; the side stays at its longer edge.
    EXPECT_EQ(FitIntoSquare(*image, 1000)->GetWidth(), 8u);
    std::ranges::fill(image->GetPixels(), Color(0, 0, 0, 100));
    // The first pixel lies in the free row above the picture, so it shows the background, which
    // turns white behind black.
    EXPECT_EQ(FitIntoSquare(*image, 4)->GetPixels()[0], Color::White()) << "a black logo";
}
