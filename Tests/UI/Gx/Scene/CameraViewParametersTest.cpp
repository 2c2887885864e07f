/*
 * Checks what GetCameraViewParameters reads out of a Camera: where it stands and looks, how strong
 * its ambient light is, and whether its aspect ratio is fixed. One camera serves throughout and is
 * changed between calls.
 */
#include "UI/Gx/Scene/CameraViewParameters.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/Camera.h"

#include <gtest/gtest.h>

namespace UI::Gx {
namespace {

using Core::Types::Composite::Vector3f;
using Model::Base::Camera;

TEST(CameraViewParametersTest, DescribesTheCamera) {
    std::unique_ptr<Model::Base::Project> project = Model::Base::Project::Create();
    Camera camera(project.get());
    camera.viewportAspectRatio = 2;
    camera.AmbientLighting.Set(0.5f, false);
    CameraViewParameters parameters = GetCameraViewParameters(camera);
    EXPECT_EQ(parameters.position, (Vector3f{0, 0, 20}));
    EXPECT_EQ(parameters.target, (Vector3f{0, 0, 0}));
    EXPECT_EQ(parameters.up, (Vector3f{0, 1, 0}));
    // The setting of 0.5 comes out as 0.25, so it is not handed on as it stands.
    EXPECT_EQ(parameters.ambientIntensity, 0.25f);

    const std::tuple<Camera::AspectRatios, bool, float> ratios[] = {
        {Camera::AspectRatios::ViewControlled, false, 2},
        {Camera::AspectRatios::Aspect4x3, true, 1.3333334f},
        {Camera::AspectRatios::Aspect16x9, true, 1.7777778f},
    };
    // ViewControlled takes the 2 from viewportAspectRatio; the fixed settings give 4 / 3 and 16 /
    // 9 whatever the viewport is.
    for (auto [setting, isFixed, ratio] : ratios) {
        camera.AspectRatio.Set(setting, false);
        parameters = GetCameraViewParameters(camera);
        EXPECT_EQ(parameters.hasFixedAspect, isFixed);
        EXPECT_EQ(parameters.aspectRatio, ratio);
    }
}

} // namespace
} // namespace UI::Gx
