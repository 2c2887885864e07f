/*
 * Checks where a camera aims and how far back it goes to show all or only the selected objects of
 * a project. Probes of 2 m are placed one after the other, and each call continues with the camera
 * that the one before has set.
 */
#include "Model/Operations/FrameExtentOperation.h"

#include "Model/Base/Probe.h"

#include <gtest/gtest.h>

namespace Model::Operations {
namespace {

using namespace Base;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

TEST(FrameExtentOperationTest, FramesWhatCounts) {
    auto project = Project::Create();
    const auto view = SimulatorView::Create(project.get(), 1, {0, 0, 20}, {});
    Camera* camera = view->Camera.Get();
    camera->viewportAspectRatio = 2;
    auto expectTarget = [&](const Vector3f& expected) {
        const Vector3f target = camera->GetTargetPoint();
        EXPECT_LT((target - expected).GetLength(), 1e-4f) << target.x << ' ' << target.y << ' ' << target.z;
    };
    camera->VerticalFieldOfView.Set(90);
    camera->SwingTo(PlotView::Section);
    FrameExtentOperation::Run(*view, StateFilter::All, {});
    EXPECT_EQ(camera->focalDistance, 20) << "nothing to see";

    Probe::AddTo(*project, {-3, 1, -5});
    Probe* second = Probe::AddTo(*project, {3, 1, 3});
    FrameExtentOperation::Run(*view, StateFilter::All, {});
    expectTarget({0, 1, -1});
    // Seen along x the box reaches from -6 to 4, so it is 10 wide. With 90 degrees and an aspect
    // ratio of 2 the view is four times as wide as its distance, hence 10 / 4 and a factor of 1.8.
    EXPECT_NEAR(camera->focalDistance, 10 / 4.0 * 1.8, 1e-4) << "as wide as both are along z";
    EXPECT_EQ(camera->GetAlignment(), PlotView::Section);

    second->SetSelected(true);
    FrameExtentOperation::Run(*view, StateFilter::Selected, {});
    expectTarget({3, 1, 3});
    EXPECT_NEAR(camera->focalDistance, 2 / 2.0 * 1.8, 1e-4) << "now the height decides";
    view->Type.Set(SimulatorView::Types::Live);
    FrameExtentOperation::Run(*view, StateFilter::Selected, {});
    EXPECT_NEAR(camera->focalDistance, 2 / 2.0 + 1, 1e-4) << "perspective makes its near side larger";
    second->Transformation.Set(Matrix4f::Translation(1e6f, 0, 0));
    // An object this far off makes the call leave the camera alone. Framing just the first probe
    // would have aimed at (-3, 1, -5).
    FrameExtentOperation::Run(*view, StateFilter::All, {});
    expectTarget({3, 1, 3});
}

} // namespace
} // namespace Model::Operations
