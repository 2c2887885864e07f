/*
 * Gives the size of the mark at a handle and the box it takes up in a view.
 */
#include "Model/Base/Labels/Handle.h"

#include "Model/Plots/PlotStyle.h"

namespace Model::Base {

using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Vector3f;

float Handle::GetMarkSize(const Plots::PlotStyle* style) {
    return style ? style->MeasurementSize : 0.086f;
}

BoundingBox Handle::GetMarkExtent(const ExtentView& view, const Matrix4f& transformation) {
    Matrix4f placement = transformation * view.matrix;
    // At half 0 both corners fall on the handle's place, so the box is that single point.
    float half = view.plotAdjustments ? 0 : GetMarkSize(view.style) / 2;
    BoundingBox extent;
    for (float corner : {-half, half}) extent.Include(Vector3f::TransformBy({corner, corner, corner}, placement));
    return extent;
}

} // namespace Model::Base
