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

void FrameExtentOperation::Run(Camera& camera, StateFilter filter, GetExtentOperation::Options options) {
    constexpr float LargestDiagonal = 100000, Margin = 1.8f;
    const Matrix4f orientation = camera.GetOrientation();
    options.view.matrix = orientation.Transposed();
    GetExtentOperation measure(filter, options);
    {
        Document::ReadTransactionLock lock(camera.GetProject());
        camera.GetProject()->VisitObjects(measure);
    }
    const BoundingBox& extent = measure.GetExtent();
    const Vector3f size = extent.GetSize();
    if (!extent.valid || !(size.GetLength() <= LargestDiagonal)) return;
    const float slope = 2 * std::tan(camera.VerticalFieldOfView * Degree / 2);
    const float distance = std::max(size.y / slope, size.x / (slope * camera.viewportAspectRatio)) * Margin;
    camera.SetViewpoint(orientation, Vector3f::TransformBy(extent.GetCentre(), orientation),
                        std::clamp(distance, Camera::MinimumFocalDistance, Camera::MaximumFocalDistance));
}

} // namespace Model::Operations
