#include "Model/Operations/InsertObjectOperation.h"

#include "Model/Base/Object.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Visitor.h"
#include "Model/Operations/SelectingEdit.h"
#include "Model/Operations/Selection.h"

#include <algorithm>
#include <vector>

namespace Model::Operations {

using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

/// The point on which an object of this extent stands.
static Vector3f GetFoot(const Base::Object& object, const BoundingBox& extent) {
    const Vector3f origin = object.Transformation.Get().GetTranslation();
    return {origin.x, extent.minimum.y, origin.z};
}

/// To the right, until it stands in none of its kind, if one stands on the same point: two would look like one there.
static void MoveAside(Base::Project& project, Base::Object& object) {
    constexpr float Tolerance = 0.001f; // m
    const BoundingBox start = object.GetExtent({});
    const Vector3f foot = GetFoot(object, start);
    bool isTaken = false;
    std::vector<BoundingBox> others;
    Base::FunctionVisitor collector([&](const Base::Object* other) {
        if (other->GetClassCode() != object.GetClassCode()) return;
        const BoundingBox& extent = others.emplace_back(other->GetExtent({}));
        isTaken |= (GetFoot(*other, extent) - foot).GetLength() < Tolerance;
    });
    project.VisitObjects(collector);
    if (!isTaken) return;
    std::ranges::sort(others, {}, [](const BoundingBox& other) { return other.minimum.x; });
    float way = 0;
    for (const BoundingBox& other : others) {
        BoundingBox box = start.Transformed(Matrix4f::Translation(way, 0, 0));
        box.Inflate(-Tolerance);
        if (box.Overlaps(other)) way = other.maximum.x - start.minimum.x;
    }
    object.Transformation.Load(object.Transformation.Get() * Matrix4f::Translation(way, 0, 0));
}

void InsertObjectOperation::Run(Base::Project& project, std::unique_ptr<Base::Object> object, const Vector3f& point) {
    Base::Document::WriteTransactionLock lock(&project);
    Base::Object* inserted = object.get();
    // Many objects have their origin in the middle.
    const float bottom = inserted->GetExtent({}).minimum.y;
    Matrix4f place = inserted->Transformation; // turned as its kind stands best
    place.SetTranslation(point - Vector3f{0, bottom, 0});
    inserted->Transformation.Load(place);
    MoveAside(project, *inserted);
    inserted->Layer.Set(project.CurrentDrawingLayer.Get(), false);
    const Base::SelectingEdit selecting(project);
    project.Objects.Insert(std::move(object));
    Base::Selection::Clear(project);
    Base::Selection::SelectSubtree(inserted, true);
}

} // namespace Model::Operations
