/*
 * Checks which plane a hit test on a selected box returns for the pixel under the mouse. In a live
 * view it is the plane of the face that was hit, in a wireframe view one that faces the viewer,
 * and beside the box or with an invalid box there is none.
 */
#include "UI/Support/SelectionHandles.h"

#include "Model/Base/Project.h"

#include <gtest/gtest.h>

using namespace Model::Base;
using namespace Core::Types::Composite;
using UI::Support::SelectionHandles;

TEST(SelectionHandlesTest, TheFaceUnderTheMouseSaysWhereTheSelectionMoves) {
    std::unique_ptr<Project> project = Project::Create();
    constexpr Vector2i Size{800, 600};
    auto view = SimulatorView::Create(project.get(), 1, {0, 6, 8}, {});
    BoundingBox box{{-1, -1, -1}, {1, 1, 1}, true};
    // Projects the point to a pixel and makes new handles each time, so later changes to the
    // view's type and to the box take effect.
    auto hit = [&](const Vector3f& point) {
        Vector2f pixel = *view->GetPixel(point, Size.x, Size.y);
        return SelectionHandles(*view, Size, box).HitTest({int32_t(pixel.x), int32_t(pixel.y)});
    };

    view->Type.Load(SimulatorView::Types::Live);
    const struct {
        Vector3f point;
        Plane plane; // through the face itself, not through its margin
    } faces[] = {{{0, 1, 0}, {0, 1, 0, -1}}, {{0, 0, 1}, {0, 0, 1, -1}}};
    for (const auto& [point, expected] : faces) {
        auto plane = hit(point);
        ASSERT_TRUE(plane);
        EXPECT_EQ(plane->a, expected.a);
        EXPECT_EQ(plane->b, expected.b);
        EXPECT_EQ(plane->c, expected.c);
        EXPECT_EQ(plane->d, expected.d);
    }
    EXPECT_FALSE(hit({2, 0, 0}));

    // In a flat view the picture's plane.
    view->Type.Load(SimulatorView::Types::Wireframe);
    auto plane = hit({0, 1, 0});
    ASSERT_TRUE(plane);
    // The eye at 0 6 8 looks at the origin from a distance of 10, so the normal is 0 0.6 0.8. Its
    // sign is left open.
    EXPECT_NEAR(std::abs(plane->b), 0.6f, 1e-5f);
    EXPECT_NEAR(std::abs(plane->c), 0.8f, 1e-5f);
    EXPECT_FALSE(hit({0, 3, 0}));

    box.valid = false;
    EXPECT_FALSE(hit({}));
}
