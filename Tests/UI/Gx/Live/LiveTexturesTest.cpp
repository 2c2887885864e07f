/*
 * Checks with fixed numbers how large the live textures are for a picture and a quality, how much
 * of them is drawn to, and how large the haze is.
 */
#include "UI/Gx/Live/LiveTextures.h"

#include <gtest/gtest.h>

namespace UI::Gx {

TEST(LiveTextures, HaveTheLinesThatTheQualityWants) {
    // Sides are multiples of 8: for 2400 pixels, 16:9 would give 1350 lines, and 1352 are
    // expected. Textures and drawn part differ only for Minimal, which draws 856 by 480 into
    // textures of the full size.
    struct {
        Quality quality;
        PictureSize picture, textures, drawn;
    } cases[] = {
        {Quality::AutomaticQuality, {1280, 720}, {1920, 1080}, {1920, 1080}},
        {Quality::AutomaticQuality, {1920, 1080}, {2400, 1352}, {2400, 1352}},
        {Quality::AutomaticQuality, {3840, 2160}, {3840, 2160}, {3840, 2160}},
        {Quality::AutomaticBalanced, {5120, 2880}, {3840, 2160}, {3840, 2160}},
        {Quality::AutomaticBalanced, {640, 360}, {1280, 720}, {1280, 720}},
        {Quality::AutomaticPerformance, {1000, 100}, {4096, 544}, {4096, 544}},
        {Quality::AutomaticSimple, {640, 360}, {640, 360}, {640, 360}},
        {Quality::Minimal, {1920, 1080}, {1920, 1080}, {856, 480}},
        {Quality::Ultra, {1920, 1080}, {1920, 1080}, {1920, 1080}},
        {FullHd, {640, 640}, {1920, 1080}, {1920, 1080}},
        {Quality::Medium, {1, 1}, {720, 720}, {720, 720}},
    };
    for (const auto& [quality, picture, textures, drawn] : cases) {
        EXPECT_EQ(GetLiveTextureSize(picture, quality), textures) << int(quality) << ", " << picture.width;
        EXPECT_EQ(GetRenderSize(textures, GetResolutionFactor(quality)), drawn)
            << int(quality) << ", " << picture.width;
    }
}

TEST(LiveTextures, SaveOnHazeInCoarsePictures) {
    EXPECT_EQ(GetHazeSize({1280, 720}), (PictureSize{1280, 720}));
    // Nine tenths of the lines, 432 of 480; the width of 770.4 becomes 776, the next multiple of
    // 8. At 240 lines it is half.
    EXPECT_EQ(GetHazeSize({856, 480}), (PictureSize{776, 432}));
    EXPECT_EQ(GetHazeSize({432, 240}), (PictureSize{216, 120}));
}

} // namespace UI::Gx
