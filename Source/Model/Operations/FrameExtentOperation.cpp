/*
 * Measures the filtered objects along the camera's own axes, works out the distance from which
 * they fill the picture with some margin, and moves the camera there without turning it.
 */
#include "Model/Operations/FrameExtentOperation.h"

#include "Model/Base/Project/Project.h"

#include <algorithm>
#include <cmath>

namespace Model::Operations {

using namespace Base;
using Core::Types::Degree;
using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

void FrameExtentOperation::Run(const SimulatorView& view, StateFilter filter, GetExtentOperation::Options options) {
    constexpr float LargestDiagonal = 100000, Margin = 1.8f;
    Camera& camera = *view.Camera.Get();
    const Matrix4f orientation = camera.GetOrientation();
    options.view.matrix = orientation.Transposed();
    GetExtentOperation measure(filter, options);
    {
        Document::ReadTransactionLock lock(camera.GetProject());
        camera.GetProject()->VisitObjects(measure);
    }
    const BoundingBox& extent = measure.GetExtent();
    const Vector3f size = extent.GetSize();
    // Written as a negation so that a diagonal that is not a number is turned away as well.
    if (!extent.valid || !(size.GetLength() <= LargestDiagonal)) return;
    const float slope = 2 * std::tan(camera.VerticalFieldOfView * Degree / 2);
    // Height and width each ask for a distance, and the larger wins. At a 90 degree field the
    // slope is 2, so a height of 4 needs 2.
    const float middle = std::max(size.y / slope, size.x / (slope * camera.viewportAspectRatio));
    // Perspective makes the near end larger.
    const float distance = std::max(middle * Margin, middle + (view.IsPerspective() ? size.z / 2 : 0));
    // The centre was measured in camera axes, so the orientation turns it back into the project's.
    camera.SetViewpoint(orientation, Vector3f::TransformBy(extent.GetCentre(), orientation),
                        std::clamp(distance, Camera::MinimumFocalDistance, Camera::MaximumFocalDistance));
}

} // namespace Model::Operations
