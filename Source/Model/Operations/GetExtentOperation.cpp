/*
 * Unites the extents of visited objects into one box. Project's visiting functions call Visit for
 * the objects, and the options decide there which are left out before the box grows. The two
 * static functions lock the document for reading, run such a visit over given objects and return
 * the box.
 */
#include "Model/Operations/GetExtentOperation.h"

#include "Model/Base/Labels/Annotation.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Group.h"

namespace Model::Operations {

using Base::ObjectType;

namespace {

bool IsInGroup(const Base::DocumentNode* node) {
    return Base::As<Base::Group>(node->GetParent());
}

/// Views don't draw these inside of groups.
bool IsLeftOutOfGroups(const Base::Object* object) {
    switch (object->GetObjectType()) {
    case ObjectType::ReportItem:
    case ObjectType::Snapper:
        return IsInGroup(object);
    // A handle sits in a measure, so it is the measure's parent that may be the group.
    case ObjectType::MeasureHandle:
        return object->GetParent() && IsInGroup(object->GetParent());
    default:
        return false;
    }
}

bool IsLabelOfSelected(const Base::Object* object) {
    return object->GetObjectType() == ObjectType::Annotation &&
           static_cast<const Base::Annotation*>(object)->GetOwner()->Selected;
}

/// A group is as large as its members, which are visited anyway. Only an empty one has nothing but its mark.
bool IsMeasuredByMembers(const Base::Object* object) {
    const auto* group = Base::As<Base::Group>(object);
    return group && !group->Members.IsEmpty();
}

} // namespace

void GetExtentOperation::Visit(Base::Object* object) {
    // Comes before the options, so a group with members never adds an extent of its own. An empty
    // one has to pass the tests below like other objects.
    if (IsMeasuredByMembers(object)) return;
    if (!options_.everyKind && !object->IsScenery()) return;
    if (!options_.everyLabel && IsLabelOfSelected(object)) return;
    if (!options_.includeHidden && (object->IsHidden() || IsLeftOutOfGroups(object))) return;
    if (options_.layerSet && !object->IsInLayerSet(*options_.layerSet)) return;
    extent_.Union(object->GetExtent(options_.view));
}

GetExtentOperation::BoundingBox GetExtentOperation::RunOnObjects(std::span<Base::Object* const> objects,
                                                                 const Base::TextMetrics* textMetrics) {
    // The lock is taken through the first object, so there must be one, and the others have to
    // belong to the same document.
    if (objects.empty()) return {};
    Base::Document::ReadTransactionLock lock(objects.front()->GetDocument());
    Options options;
    options.view.textMetrics = textMetrics;
    GetExtentOperation operation(Base::StateFilter::All, options);
    for (Base::Object* object : objects) Base::Project::VisitObject(operation, object);
    return operation.GetExtent();
}

GetExtentOperation::BoundingBox GetExtentOperation::RunOnObject(Base::Object* object, const Base::ExtentView& view,
                                                                bool includeHidden) {
    Base::Document::ReadTransactionLock lock(object->GetDocument());
    GetExtentOperation operation(Base::StateFilter::Selected, {view, includeHidden, true, false});
    Base::Project::VisitObject(operation, object);
    return operation.GetExtent();
}

} // namespace Model::Operations
