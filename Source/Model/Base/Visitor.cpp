#include "Model/Base/Visitor.h"

#include "Model/Base/Object.h"
#include "Model/Base/Project.h"
#include "Model/Base/ProjectVisitor.h"

namespace Model::Base {

bool PassesFilter(StateFilter filter, const Object& object) {
    switch (filter) {
    case StateFilter::Selected:
        return object.Selected;
    case StateFilter::Unselected:
        return !object.Selected;
    case StateFilter::Highlighted:
        return object.Highlighted;
    case StateFilter::Marked:
        return object.Marked;
    case StateFilter::Unmarked:
        return !object.Marked;
    default:
        return true;
    }
}

void Project::VisitObject(Visitor& visitor, Object* object) {
    if (!object) return;
    if (visitor.Filter(object)) visitor.Visit(object);
    bool isGroup = object->GetObjectType() == ObjectType::Group;
    bool isSelectedGroup = isGroup && object->Selected;
    ++visitor.depth_;
    visitor.groupDepth_ += isGroup;
    visitor.selectedGroupDepth_ += isSelectedGroup;
    object->ForEachMember([&](Object* member) { VisitObject(visitor, member); });
    visitor.groupDepth_ -= isGroup;
    visitor.selectedGroupDepth_ -= isSelectedGroup;
    object->ForEachPart([&](Object* part) { VisitObject(visitor, part); });
    --visitor.depth_;
}

void Project::VisitObjects(Visitor& visitor) {
    Objects.Walk([&](Object* object) { VisitObject(visitor, object); });
}

namespace {

void VisitThrough(ProjectVisitor& visitor, Object* object) {
    object->BeginVisit(visitor);
    object->Accept(visitor);
    object->AcceptChildren(visitor);
    object->EndVisit(visitor);
}

} // namespace

void Project::Visit(ProjectVisitor& visitor, bool objectsOnly) {
    Objects.Walk([&](Object* object) { VisitThrough(visitor, object); });
}

} // namespace Model::Base
