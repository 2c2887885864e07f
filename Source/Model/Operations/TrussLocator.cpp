#include "Model/Operations/TrussLocator.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Base/Visitor.h"

namespace Model::Operations {

using namespace Base;
using Core::Types::Composite::Vector3f;

TrussLocator::TrussLocator(Project& project) {
    FunctionVisitor collector([this](Object* object) {
        if (object->GetObjectType() != ObjectType::Truss) return;
        auto* truss = static_cast<Truss*>(object);
        const BodyModel* model = truss->Body->GetModel();
        if (!model) return;
        for (const BodyModel::AssemblyLine& line : model->AssemblyLines) {
            lines_.push_back({Vector3f::TransformBy(line.Start, truss->Transformation),
                              Vector3f::TransformBy(line.End, truss->Transformation), truss});
        }
    });
    project.VisitObjects(collector);
}

Truss* TrussLocator::FindTruss(const Object& object) const {
    const Vector3f position = object.Transformation.Get().GetTranslation();
    // As far as the object itself reaches.
    float reach = 0.5f;
    auto extent = object.GetExtent({});
    if (extent.valid) reach = std::max(reach, extent.GetSize().GetLength());
    Truss* nearest = nullptr;
    for (const Line& line : lines_) {
        float distance = (Vector3f::ClosestPointOnSegment(position, line.start, line.end) - position).GetLength();
        if (distance > reach) continue;
        reach = distance;
        nearest = line.truss;
    }
    return nearest;
}

std::optional<Vector3f> TrussLocator::FindHook(const Truss& truss) const {
    std::optional<Vector3f> lowest;
    for (const Line& line : lines_) {
        const Vector3f middle = (line.start + line.end) * 0.5f;
        if (line.truss == &truss && (!lowest || middle.y < lowest->y)) lowest = middle;
    }
    return lowest;
}

} // namespace Model::Operations
