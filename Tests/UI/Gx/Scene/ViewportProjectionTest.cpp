/*
 * Checks how ViewportProjection turns points into pixels, with Y downwards and without adding the
 * viewport's own offset of (100, 50).
 */
#include "UI/Gx/Scene/ViewportProjection.h"

#include <gtest/gtest.h>

namespace UI::Gx {
namespace {

using Core::Types::Composite::Vector3f;

TEST(ViewportProjectionTest, GivesPixelsFromTheTopLeft) {
    ViewportProjection viewport = {.x = 100, .y = 50, .width = 800, .height = 600, .viewProjection = {}};
    EXPECT_EQ(viewport.Project({0, 0, 0}), (Vector3f{400, 300, -0.5f}));
    EXPECT_EQ(viewport.Project({-1, 1, 1}), (Vector3f{0, 0, -1}));
    viewport.viewProjection[15] = 2; // a w of 2
    // After the division by w, X is 0.5 and gives (0.5 + 1) / 2 * 800 = 600; a depth of 0.5 gives
    // -(0.5 + 1) / 2.
    EXPECT_EQ(viewport.Project({1, -1, 1}), (Vector3f{600, 450, -0.75f}));
}

} // namespace
} // namespace UI::Gx
