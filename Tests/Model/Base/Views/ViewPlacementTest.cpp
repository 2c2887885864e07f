/*
 * Tests a placement that looks at a focus point from some distance and can orbit, turn and pan.
 * LookAt sets up the eye, the axes and the distance, and the later movements build on that state,
 * so the order of the steps matters within a test. The last tests push it to the poles and through
 * many small steps.
 */
#include "Model/Base/Views/ViewPlacement.h"

#include <gtest/gtest.h>
#include <numbers>

using namespace Model::Base;
using namespace Core::Types::Composite;

namespace {

void ExpectNear(const Vector3f& actual, const Vector3f& expected) {
    EXPECT_LT((actual - expected).GetLength(), 0.0001f) << actual.x << ' ' << actual.y << ' ' << actual.z;
}

} // namespace

TEST(ViewPlacementTest, LooksAtPoints) {
    // Straight above or below the focus, the usual upward y is the line of sight itself. The right
    // axis then stays +x, and up becomes -z from above and +z from below.
    const struct {
        Vector3f eye, right, up;
    } cases[] = {
        {{0, 5, 0}, {1, 0, 0}, {0, 0, -1}},
        {{0, -5, 0}, {1, 0, 0}, {0, 0, 1}},
        {{0, 0, 5}, {1, 0, 0}, {0, 1, 0}},
        {{3, 0, 0}, {0, 0, -1}, {0, 1, 0}},
    };
    for (const auto& [eye, right, up] : cases) {
        ViewPlacement view;
        EXPECT_EQ(view.LookAt(eye, {}), eye.GetLength());
        ExpectNear(view.placement.GetAxis(0), right);
        ExpectNear(view.GetUpVector(), up);
        ExpectNear(view.placement.GetAxis(2), eye.Normalized());
        ExpectNear(view.GetFocusPoint(), {});
    }
}

TEST(ViewPlacementTest, OrbitsTurnsAndPans) {
    ViewPlacement view;
    view.LookAt({1, 2, 8}, {1, 2, 3});
    // A quarter turn takes the eye from 5 m along +z to 5 m along +x of the focus.
    view.OrbitAroundFocus(std::numbers::pi_v<float> / 2, 0);
    ExpectNear(view.GetEyePosition(), {6, 2, 3});
    ExpectNear(view.GetFocusPoint(), {1, 2, 3});
    view.OrbitAroundFocus(0, std::numbers::pi_v<float> / 4);
    // Raised by 45 degrees at a distance of 5, the eye gains 5 * 0.707, about 3.54.
    EXPECT_GT(view.GetEyePosition().y, 2 + 3.5f);
    view.ViewFromNegativeX();
    ExpectNear(view.GetEyePosition(), {-4, 2, 3});
    // Here the eye stays and the focus swings to its other side, 5 m on from x = -4.
    view.TurnAroundEye(std::numbers::pi_v<float>, 0);
    ExpectNear(view.GetFocusPoint(), {-9, 2, 3});
    // The view now looks along -x, so its right is -z: 1 to the right lowers z from 3 to 2, and 2
    // up raises y to 4.
    view.Pan(1, 2);
    ExpectNear(view.GetEyePosition(), {-4, 4, 2});
}

TEST(ViewPlacementTest, NeverStandsOnItsHead) {
    ViewPlacement view;
    view.LookAt({0, 0, 5}, {});
    for (float end : {1.0f, -1.0f}) {
        // Ten steps make 4 radians, more than the half circle from pole to pole, so each round
        // must end exactly at a pole.
        for (int i = 0; i < 10; ++i) view.OrbitAroundFocus(0, 0.4f * end);
        ExpectNear(view.GetEyePosition(), {0, 5 * end, 0});
        ExpectNear(view.GetUpVector(), {0, 0, -end});
    }
    // A camera that hangs upside down is not righted with a jump.
    view.placement = Matrix4f::RotationZ(std::numbers::pi_v<float>);
    view.OrbitAroundFocus(0, -0.1f);
    EXPECT_NEAR(view.GetUpVector().y, -std::cos(0.1f), 1e-5f);
}

TEST(ViewPlacementTest, StaysRigid) {
    ViewPlacement view;
    view.LookAt({1, 2, 3}, {1, 2, 3}); // no distance, no direction
    // Rounding errors of so many rotations would add up to a skewed or scaled matrix if they were
    // not kept in check. With a distance of zero, orbiting must also leave the eye in place.
    for (int i = 0; i < 10000; ++i) view.OrbitAroundFocus(0.013f, 0.007f);
    ExpectNear(view.GetEyePosition(), {1, 2, 3});
    EXPECT_NEAR(view.placement.GetDeterminant(), 1, 0.00001);
    EXPECT_FALSE(view.placement.HasScale());
}
