/*
 * Copies a camera's settings into a plain value, which can then be used without the camera. Most
 * are taken as they are; the aspect ratio is resolved to a number, and the ambient light is
 * converted to what the shading works with.
 */
#include "UI/Gx/Scene/CameraViewParameters.h"

#include "Core/Types/ColourScience.h"
#include "Model/Base/Views/Camera.h"

namespace UI::Gx {

namespace ColourScience = Core::Types::ColourScience;
using Core::Types::Composite::Vector3f;
using Model::Base::Camera;

// Leaves farDistance at its default, since nothing here takes it from the camera.
CameraViewParameters GetCameraViewParameters(const Camera& camera) {
    CameraViewParameters parameters;
    parameters.transformation = camera.Transformation.Get();
    parameters.position = parameters.transformation.GetTranslation();
    parameters.target = camera.GetTargetPoint();
    parameters.up = camera.GetUpVector();
    parameters.verticalFieldOfView = camera.VerticalFieldOfView.Get();

    Camera::AspectRatios ratio = camera.AspectRatio.Get();
    parameters.hasFixedAspect = ratio != Camera::AspectRatios::ViewControlled;
    // Whatever isn't one of the two fixed formats takes the viewport's ratio.
    parameters.aspectRatio = ratio == Camera::AspectRatios::Aspect4x3    ? 4.f / 3
                             : ratio == Camera::AspectRatios::Aspect16x9 ? 16.f / 9
                                                                         : camera.viewportAspectRatio;

    // Squared, so that the control is fine where it is dark.
    float ambient = camera.AmbientLighting.Get();
    // A setting of 0.5 gives 0.25, and 0.1 gives 0.01; 0 and 1 stay as they are.
    parameters.ambientIntensity = ambient * ambient;
    Core::Types::Color color = camera.AmbientLightingColor.Get();
    // Bytes become 0 to 1, still sRGB encoded; the conversion to XYZ needs them in that form.
    Vector3f encoded = Vector3f{float(color.red), float(color.green), float(color.blue)} / 255;
    parameters.ambientColor = ColourScience::XyzToAcesCg(ColourScience::SrgbToXyz(encoded));

    parameters.fillLighting = camera.FillLighting.Get();
    parameters.fillAmount = camera.FillLightingAdjustment.Get();
    parameters.automaticExposure = camera.AutomaticExposure.Get();
    parameters.exposure = camera.ExposureAdjustment.Get();
    parameters.colorTemperature = camera.WhiteBalance.Get();
    parameters.hueClamp = camera.HueClamp.Get();
    parameters.bloomAmount = camera.BloomAmount.Get();
    return parameters;
}

} // namespace UI::Gx
