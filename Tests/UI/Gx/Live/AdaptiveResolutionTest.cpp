/*
 * Feeds invented picture times to AdaptiveResolution and checks the factor it answers with;
 * nothing is drawn. An Update tells how long a picture took, what its light cost and whether it
 * was the same as before, and GetFactor then lies between 0 for the coarsest and 0.5 for the
 * finest under the maximum of 1080. Earlier updates influence later ones, so the order of calls is
 * part of what is tested. FrameRate is fed with invented clock times in the same way.
 */
#include "UI/Gx/Live/AdaptiveResolution.h"
#include "UI/Gx/Live/FrameTimes.h"

#include <gtest/gtest.h>

namespace UI::Gx {

namespace {

/// Used to its light, and free to take the next step.
AdaptiveResolution MakeSettled(Quality quality) {
    AdaptiveResolution resolution;
    resolution.SetMaximum(1080);
    // The light cost equals that of the first cases below, so that a case with a higher one stands
    // for a sudden change of light.
    for (int i = 0; i < 100; ++i) resolution.Update(quality, {.width = 1000, .lightCost = 1000, .time = 0.028});
    return resolution;
}

} // namespace

TEST(AdaptiveResolution, FollowsTimeAndLight) {
    // One update from 0.25 each. A slow picture costs more than a fast one gains: 0.05 s leads
    // down to 0.24, 0.015 s up to 0.255 only. With a patience of 5 the same 0.05 s leads up
    // instead. Costlier light lowers the factor at an unchanged time, but not when the picture
    // took just 0.01 s.
    struct {
        Quality quality;
        double time, lightCost, patience;
        float factor;
    } cases[] = {
        {Quality::AutomaticBalanced, 0.028, 1000, 1, 0.25f},
        {Quality::AutomaticBalanced, 0.2, 1000, 1, 0.05f},
        {Quality::AutomaticBalanced, 0.05, 1000, 1, 0.24f},
        {Quality::AutomaticBalanced, 0.031, 1000, 1, 0.245f},
        {Quality::AutomaticBalanced, 0.02, 1000, 1, 0.251f},
        {Quality::AutomaticBalanced, 0.015, 1000, 1, 0.255f},
        {Quality::AutomaticBalanced, 0.05, 1000, 5, 0.255f},
        {Quality::AutomaticPerformance, 0.028, 6000, 1, 0.249f},
        {Quality::AutomaticPerformance, 0.028, 16000, 1, 0.125f},
        {Quality::AutomaticPerformance, 0.028, 21000, 1, 0.1f},
        {Quality::AutomaticPerformance, 0.01, 21000, 1, 0.255f},
    };
    for (const auto& [quality, time, lightCost, patience, factor] : cases) {
        AdaptiveResolution resolution = MakeSettled(quality);
        EXPECT_EQ(resolution.GetFactor(), 0.25f);
        resolution.Update(quality, {.width = 1000, .lightCost = lightCost, .time = time, .patience = patience});
        EXPECT_NEAR(resolution.GetFactor(), factor, 1e-5f) << int(quality) << ", " << time << ", " << lightCost;
    }
}

/// On a machine that is too slow for more than the coarsest pictures.
TEST(AdaptiveResolution, BecomesSharpWhileNothingMoves) {
    AdaptiveResolution resolution;
    resolution.SetMaximum(1080);
    auto draw = [&](double interval, bool isSame) {
        resolution.Update(Quality::AutomaticPerformance,
                          {.width = 1000, .time = interval, .interval = interval, .isSame = isSame});
        return resolution.GetFactor();
    };
    for (int i = 0; i < 20; ++i) draw(0.12, false);
    EXPECT_EQ(resolution.GetFactor(), 0);
    EXPECT_TRUE(resolution.IsChanging()); // so that the next picture comes although nothing moves
    double elapsed = 0;
    // The limit of 10 seconds ends the loop if the factor never settles.
    while (resolution.IsChanging() && elapsed < 10) {
        const double interval = 0.08 + 0.3 * resolution.GetFactor();
        draw(interval, true);
        elapsed += interval;
        // The long picture is left out of the elapsed time, and must not push the factor down.
        if (resolution.GetFactor() == 0.3f) {
            EXPECT_EQ(draw(3, true), 0.3f); // the machine was busy for a moment
        }
    }
    EXPECT_EQ(resolution.GetFactor(), 0.5f);
    EXPECT_LT(elapsed, 2);
    for (int i = 0; i < 20; ++i) EXPECT_EQ(draw(0.12, false), 0);

    // Where the finest would take too long, it rests at what can be had.
    for (elapsed = 0; resolution.IsChanging() && elapsed < 10;) {
        // At 0.45 a picture takes 0.08 + 1.2 * 0.45 = 0.62 s; the finest, at 0.5, would take 0.68
        // s.
        const double interval = 0.08 + 1.2 * resolution.GetFactor();
        draw(interval, true);
        elapsed += interval;
    }
    EXPECT_FALSE(resolution.IsChanging());
    EXPECT_FLOAT_EQ(resolution.GetFactor(), 0.45f);
}

/// By what the sharp pictures took, which has no influence on later ones.
TEST(AdaptiveResolution, GivesWayAtTheFirstInput) {
    AdaptiveResolution resolution = MakeSettled(Quality::AutomaticBalanced);
    auto draw = [&](bool isSame) {
        // The time grows with the square of the lines: 0.1 s at 720 lines, which is a factor of
        // 0.25. It follows the quick factor, whereas the lambda returns the lines of the factor in
        // use.
        const double lines = 240 + 1920 * resolution.GetQuickFactor();
        resolution.Update(Quality::AutomaticBalanced, {.width = 1000,
                                                       .lightCost = 1000,
                                                       .time = 0.1 * lines * lines / 720 / 720,
                                                       .interval = 0.1,
                                                       .isSame = isSame});
        return 240 + 1920 * resolution.GetFactor();
    };
    for (int i = 0; i < 20; ++i) draw(true);
    EXPECT_EQ(resolution.GetFactor(), 0.5f);
    const float quickLines = draw(false);
    // About 401 lines, as 0.1 * 401 * 401 / 720 / 720 is 0.031. The very first moving picture has
    // to get there, without a series of steps.
    EXPECT_NEAR(0.1 * quickLines * quickLines / 720 / 720, 0.031, 0.001);
    for (int i = 0; i < 20; ++i) EXPECT_NEAR(draw(false), quickLines, 10);
}

TEST(AdaptiveResolution, ComesToRestAtTheFinest) {
    AdaptiveResolution resolution;
    resolution.SetMaximum(1080);
    int count = 0;
    do {
        resolution.Update(Quality::AutomaticBalanced, {.width = 1000, .time = 0.001});
    } while (resolution.IsChanging() && ++count < 1000);
    EXPECT_EQ(resolution.GetFactor(), 0.5f);
    EXPECT_LT(count, 200);
}

TEST(FrameRate, CountsWholeSlots) {
    FrameRate rate;
    // 100 pictures, 20 ms apart, make 50 a second.
    for (uint32_t time = 1000000; time < 1002000; time += 20) rate.Count(time);
    EXPECT_EQ(rate.Get(), 50);
    // A single picture after a gap of eight seconds: the old ones no longer count.
    rate.Count(1010000);
    EXPECT_EQ(rate.Get(), 0);
}

} // namespace UI::Gx
