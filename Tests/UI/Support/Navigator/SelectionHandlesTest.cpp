/*
 * Checks the geometry of the handles around a selection: which face of its box a pixel meets,
 * which faces can be seen, and which part of the rotation slice is hit. SelectionHandles is made
 * from a view, its size in pixels and a box, and the tests make a new one when the view or the box
 * has changed. RotationAnchor is tested by itself, with plain numbers.
 */
#include "UI/Support/Navigator/SelectionHandles.h"

#include "Model/Base/Project/Project.h"

#include <gtest/gtest.h>

using namespace Model::Base;
using namespace Core::Types::Composite;
using UI::Support::SelectionHandles;

TEST(SelectionHandlesTest, TheFaceUnderTheMouseSaysWhereTheSelectionMoves) {
    std::unique_ptr<Project> project = Project::Create();
    constexpr Vector2i Size{800, 600};
    auto view = SimulatorView::Create(project.get(), 1, {0, 6, 8}, {});
    view->Type.Load(SimulatorView::Types::Live);
    BoundingBox box{{-1, -1, -1}, {1, 1, 1}, true};
    // Takes the box by reference, so setting it invalid below changes later answers. The point has
    // to be in front of the camera, as the pixel is used without a check.
    auto hit = [&](const Vector3f& point) {
        Vector2f pixel = *view->GetPixel(point, Size.x, Size.y);
        return SelectionHandles(*view, Size, box).FindFace({int32_t(pixel.x), int32_t(pixel.y)});
    };
    const struct {
        Vector3f point;
        // Points on a plane give a * x + b * y + c * z + d = 0, so the top at y = 1 has a d of -1.
        Plane plane; // through the face itself, not through its margin
    } faces[] = {{{0, 1, 0}, {0, 1, 0, -1}}, {{0, 0, 1}, {0, 0, 1, -1}}};
    for (const auto& [point, expected] : faces) {
        auto face = hit(point);
        ASSERT_TRUE(face);
        Plane plane = SelectionHandles(*view, Size, box).GetPlane(*face);
        EXPECT_EQ(plane.a, expected.a);
        EXPECT_EQ(plane.b, expected.b);
        EXPECT_EQ(plane.c, expected.c);
        EXPECT_EQ(plane.d, expected.d);
    }
    // One metre to the right of the box.
    EXPECT_FALSE(hit({2, 0, 0}));
    box.valid = false;
    // The origin projects into the middle of the box, yet an invalid box has no faces.
    EXPECT_FALSE(hit({}));
}

TEST(SelectionHandlesTest, TurnedViewsWithoutPerspectiveHaveTheBox) {
    std::unique_ptr<Project> project = Project::Create();
    constexpr Vector2i Size{800, 600};
    const BoundingBox box{{-1, -1, -1}, {1, 1, 1}, true};
    // From far away, and so closely zoomed that the camera is inside.
    for (float distance : {8.0f, 0.1f}) {
        auto view = SimulatorView::Create(project.get(), 1, {0, distance, distance / 2}, {});
        view->Type.Load(SimulatorView::Types::Wireframe);
        // The camera looks down from y = distance and z = distance / 2. The line through the
        // middle of the picture leaves the box at y = 1 and z = 0.5, which is the top, face {1,
        // true}, even if the camera at 0.1 m is inside.
        const SelectionHandles handles(*view, Size, box);
        EXPECT_FALSE(handles.IsFlat());
        EXPECT_EQ(handles.FindFace({400, 300}), (SelectionHandles::Face{1, true})) << distance;
        for (int axis = 0; axis < 3; ++axis) {
            // The line of sight runs along the x faces, so neither of them shows; of the others,
            // those towards the camera do.
            EXPECT_EQ(handles.IsVisible({axis, true}), axis != 0) << distance;
            EXPECT_FALSE(handles.IsVisible({axis, false})) << distance;
        }
        view->Camera->SwingTo(PlotView::Front);
        EXPECT_TRUE(SelectionHandles(*view, Size, box).IsFlat());
    }
}

TEST(SelectionHandlesTest, TheSliceIsFoundPastAFullTurn) {
    using UI::Support::RotationAnchor;
    using Part = RotationAnchor::Part;
    const RotationAnchor anchor{
        .centre = {100, 100}, .radius = 50, .start = 6.2f, .width = 0.3f, .hasOuterRing = false};
    // The slice runs from 6.2 to 6.5, which is 0.217 past a full turn of 6.283. An angle of 0.1
    // therefore counts as 6.383 and lies within.
    EXPECT_EQ(anchor.Find({120, 98}), Part::Middle); // at an angle of 0.1
    EXPECT_EQ(anchor.Find({142, 99}), Part::InnerRing);
    // At 48 of 50 pixels, where an outer ring would be if there were one.
    EXPECT_EQ(anchor.Find({148, 99}), std::nullopt);
    // Near enough, but its angle of 0.46 is past the end at 0.217.
    EXPECT_EQ(anchor.Find({120, 90}), std::nullopt);
}
