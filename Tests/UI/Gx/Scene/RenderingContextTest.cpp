/*
 * Checks that a still picture with other proportions than its view shows the full width of that
 * view, for both a wireframe and a live camera.
 */
#include "UI/Gx/Scene/RenderingContext.h"

#include "Model/Base/Project/Project.h"

#include <gtest/gtest.h>

using namespace Model::Base;

TEST(RenderingContextTest, StillPicturesKeepTheSidesOfAWiderView) {
    constexpr uint32_t Width = 1600, Height = 400;
    const auto project = Project::Create();
    const auto view = SimulatorView::Create(project.get(), 1, {3, 4, 5}, {});
    view->Camera->viewportAspectRatio = float(Width) / Height;
    UI::Gx::ViewportOptions options;
    options.isStill = true;
    for (auto type : {SimulatorView::Types::Wireframe, SimulatorView::Types::Live}) {
        view->Type.Load(type);
        const Ray corner = view->GetPickRay({0, 0}, Width, Height);
        const auto context = UI::Gx::RenderingContext::Create(*view, options, 1280, 720);
        // Takes a point 5 m along the ray through the view's top left corner and projects it as
        // the still does.
        const auto seen = (context.viewMatrix * context.projectionMatrix)
                              .TransformProjective(corner.origin + corner.direction.Normalized() * 5);
        EXPECT_NEAR(seen.x, -1, 0.01f) << int(type);
        // The view is 4 : 1 and the still 16 : 9, so the view's upper edge lies at 1.778 / 4 =
        // 0.444 of the still's half height.
        EXPECT_NEAR(seen.y, 1280.0f / 720 / 4, 0.01f) << int(type);
    }
}
