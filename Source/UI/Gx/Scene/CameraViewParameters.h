#pragma once

#include "Core/Types/Composite.h"

namespace Model::Base {
class Camera;
}

namespace UI::Gx {

/// All that a frame needs to know of a camera, so that it never reads the camera while it is drawn.
struct CameraViewParameters {
    using Vector3f = Core::Types::Composite::Vector3f;

    Core::Types::Composite::Matrix4f transformation;
    Vector3f position, target, up;
    float farDistance = 2000;
    float verticalFieldOfView = 0; // degrees
    bool hasFixedAspect = false;
    float aspectRatio = 1;
    float ambientIntensity = 0;
    Vector3f ambientColor; // linear ACEScg
    bool fillLighting = false;
    float fillAmount = 0;
    bool automaticExposure = false;
    float exposure = 0;
    float colorTemperature = 0; // kelvin
    float hueClamp = 0;
    float bloomAmount = 0;
};

/// The caller holds the document's read lock, or runs on the thread that owns the document.
CameraViewParameters GetCameraViewParameters(const Model::Base::Camera& camera);

} // namespace UI::Gx
