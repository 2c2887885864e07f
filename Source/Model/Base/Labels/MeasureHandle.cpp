/*
 * Takes a measure's handles through visits and works out the room that each needs. GetExtent rests
 * on the owning measure: its type picks the shape, and the handle's index in the owner's list
 * picks the neighbours it faces. Moving one handle can therefore change the extent of another.
 */
#include "Model/Base/Labels/MeasureHandle.h"

#include "Model/Base/Labels/Measure.h"
#include "Model/Base/ProjectVisitor.h"

namespace Model::Base {

using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Vector3f;

MeasureHandle::MeasureHandle(Measure* measure)
    : Handle(ObjectType::MeasureHandle, measure) {}

Measure* MeasureHandle::GetMeasure() const {
    return static_cast<Measure*>(GetOwner());
}

void ProjectVisitor::VisitMeasureHandle(MeasureHandle* handle) {
    VisitObject(handle);
}

bool MeasureHandle::Accept(ProjectVisitor& visitor) {
    if (!visitor.Passes(*this)) return false;
    visitor.VisitMeasureHandle(this);
    return true;
}

BoundingBox MeasureHandle::GetExtent(const ExtentView& view) const {
    using enum Measure::Types;
    const Measure& measure = *GetMeasure();
    const auto& handles = measure.Handles;
    const Vector3f position = GetPosition();
    const float half = GetMarkSize(view.style) / 2;
    const uint32_t index = handles.Find(this);
    BoundingBox extent;
    auto include = [&](const Vector3f& point) { extent.Include(Vector3f::TransformBy(point, view.matrix)); };
    auto includeTowards = [&](uint32_t other) {
        // For the last handle index + 1 fails this test, so nothing is added beyond the end.
        if (other < handles.GetCount()) {
            // This is the middle of the mark: a mark of 0.2 puts it 0.1 away, and the Inflate at
            // the end spreads the box around it.
            include(position + (handles[other]->GetPosition() - position).Normalized() * half);
        }
    };

    bool hasMark = !view.plotAdjustments;
    switch (measure.type) {
    case Distance:
        if (!hasMark) break;
        if (!measure.Cumulative) includeTowards(index + 1);
        if (index > 0) includeTowards(index - 1);
        break;
    case Angle:
        if (hasMark && handles.GetCount() > 1) {
            // The arc leaves the handle at a right angle to its leg.
            Vector3f vertex = measure.Transformation.Get().GetTranslation();
            Vector3f leg = position - vertex;
            Vector3f normal = Cross(leg, handles[index == 0 ? 1 : 0]->GetPosition() - vertex).Normalized();
            // The second cross product is at a right angle to the leg, on the side of the other
            // one. With the vertex at 0, handles at (1, 0, 0) and (0, 1, 0) and half 0.1, the
            // first handle gives (0.9, 0.1, 0).
            include(position + ((-leg).Normalized() + Cross(normal, leg).Normalized()) * half);
        }
        break;
    case Ruler:
        if (hasMark) includeTowards(index == 0 ? 1 : 0);
        break;
    case Line:
    case Cable:
        hasMark = false;
        break;
    default:
        return {};
    }
    // Reached without a point when there is no mark or no neighbour to face.
    if (!extent.valid) include(position);
    if (hasMark) extent.Inflate(half);
    return extent;
}

} // namespace Model::Base
