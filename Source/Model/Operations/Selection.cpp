#include "Model/Operations/Selection.h"

#include "Model/Base/Labels/Annotation.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Visitor.h"
#include "Model/Operations/GetCenterOperation.h"
#include "Model/Operations/GetSelectionObjectsOperation.h"
#include "Model/Operations/GetSelectionOperationMaskOperation.h"
#include "Model/Operations/TrussLocator.h"

#include <unordered_set>

namespace Model::Base {

Selection::Counts Selection::Count(Project& project) {
    Counts counts;
    FunctionVisitor visitor([&](Object* object) {
        bool isFocusPlane = object->GetObjectType() == ObjectType::FocusPlane;
        counts.focusPlanes += isFocusPlane;
        if (!object->Selected) return;
        ++counts.selected;
        counts.selectedAtTop += visitor.GetDepth() == 0;
        counts.selectedFocusPlanes += isFocusPlane;
    });
    project.VisitObjects(visitor);
    return counts;
}

void Selection::SelectSubtree(Object* object, bool selected) {
    Document::WriteTransactionLock lock(object->GetDocument());
    const bool takesSeveral = selected && object->GetObjectType() == ObjectType::Group;
    std::vector<Object*> lamps;
    FunctionVisitor visitor([&](Object* each) {
        each->SetSelected(selected);
        if (!takesSeveral || each->GetObjectType() != ObjectType::Fixture) return;
        if (!HangsOnPassing(StateFilter::All, *each)) lamps.push_back(each);
    });
    Project::VisitObject(visitor, object);
    SelectLamps(std::move(lamps));
}

void Selection::SelectLamps(std::vector<Object*> lamps) {
    if (lamps.empty()) return;
    Operations::TrussLocator(*lamps[0]->GetProject()).SortLamps(lamps);
    for (Object* lamp : lamps) SelectSubtree(lamp, true);
}

void Selection::Clear(Project& project) {
    Document::WriteTransactionLock lock(&project);
    // Nobody needs to hear of those that were not selected.
    FunctionVisitor visitor([](Object* object) { object->SetSelected(false); }, StateFilter::Selected);
    project.VisitObjects(visitor);
}

// --- picking ---

namespace {

/// The object that this one lies in. Cameras of views lie in none.
Object* ObjectAround(const Object* object) {
    DocumentNode* parent = object->GetParent();
    if (!parent || parent->GetClassCode() == Document::ClassCode) return nullptr;
    if (object->GetObjectType() == ObjectType::Camera && parent->GetClassCode() != Group::ClassCode) return nullptr;
    return static_cast<Object*>(parent);
}

/// The icons of the hall's haze and of cameras lie amid the stage, but nothing can be duplicated with them. The same
/// goes for measures while only the plot is adjusted. So a rectangle takes them only by themselves.
bool StandsAlone(const Selection::Hit& hit, bool isPlotOnly) {
    auto* smoke = dynamic_cast<const Smoke*>(hit.object);
    if ((smoke && smoke->AutoSize) || hit.object->GetObjectType() == ObjectType::Camera) return true;
    if (!isPlotOnly) return false;
    using Mask = Operations::GetSelectionOperationMaskOperation;
    const Object* around = ObjectAround(hit.object);
    return !Mask::IsAdjustableOnPlots(hit.object->GetObjectType()) ||
           (around && !Mask::IsAdjustableOnPlots(around->GetObjectType()));
}

/// Labels lie on what they belong to. They are meant themselves only where labels or handles are all that is selected.
void TakeOwners(Project& project, Selection::Pick& pick) {
    const bool isAnySelected = Selection::Count(project).selected;
    if (isAnySelected && Operations::GetSelectionObjectsOperation::Run(project).empty()) return;
    for (Selection::Hit& hit : pick.hits) {
        if (auto* label = dynamic_cast<Annotation*>(hit.object)) hit.object = label->GetOwner();
    }
}

/// Each object once, with its front most hit, from front to back.
void Arrange(Selection::Pick& pick) {
    auto& hits = pick.hits;
    if (pick.promote) {
        for (Selection::Hit& hit : hits) {
            if (hit.object->GetObjectType() == ObjectType::Camera) continue;
            while (Object* around = ObjectAround(hit.object)) hit.object = around;
        }
    }
    std::ranges::stable_sort(hits, {}, &Selection::Hit::key);
    std::unordered_set<Object*> seen;
    std::erase_if(hits, [&](const Selection::Hit& hit) { return !seen.insert(hit.object).second; });
}

/// Groups that lack a member are no longer selected as a whole, or commands would take it along. With all of them they
/// are, or commands would pass them over.
void SynchronizeGroupsAround(const Object* object) {
    while (auto* group = As<Group>(ObjectAround(object))) {
        group->SetSelected(group->CountSelectedMembers() == group->Members.GetCount(), true);
        object = group;
    }
}

bool IsOnlyMember(const Object* object) {
    const auto* group = As<Group>(ObjectAround(object));
    return group && group->Members.GetCount() == 1;
}

/// Repeated clicks on an object go down from the level, one each.
void SelectDeeper(Project& project, Object* object, const Object* level) {
    const bool isFirst = !level;
    if (isFirst) level = Selection::FindLevel(object);
    Object* target = object;
    for (Object* each = object; each && each != level; each = ObjectAround(each)) {
        // What is all that its group has is selected with it: no level of its own. But who begins with such a lamp
        // means it, not the number on it.
        const bool isMeant = isFirst && each->GetObjectType() != ObjectType::Group;
        if (isMeant || !IsOnlyMember(each)) target = each;
    }
    Selection::Clear(project);
    Selection::SelectSubtree(target, true);
    SynchronizeGroupsAround(target);
}

void ToggleObject(Object* object) {
    Selection::SelectSubtree(object, !object->Selected);
    SynchronizeGroupsAround(object);
}

bool ApplyPoint(Project& project, const Selection::Pick& pick) {
    using enum Selection::PickMode;
    Object* front = pick.hits.front().object;
    switch (pick.mode) {
    case Replace:
        if (front->Selected) return false;
        Selection::Clear(project);
        Selection::SelectSubtree(front, true);
        return true;
    case Deeper:
        SelectDeeper(project, front, pick.level);
        return true;
    case Add:
        for (const Selection::Hit& hit : pick.hits) {
            if (hit.object->Selected) continue;
            Selection::SelectSubtree(hit.object, true);
            return true;
        }
        return false;
    case Toggle:
        ToggleObject(front);
        return true;
    }
    return false;
}

bool ApplyRectangle(Project& project, Selection::Pick& pick) {
    using enum Selection::PickMode;
    using Core::Types::Composite::Vector3f;
    if (pick.mode == Deeper) return false;
    for (Selection::Hit& hit : pick.hits) {
        std::optional<Vector3f> centre = Operations::GetCenterOperation::Run(hit.object, pick.view);
        hit.key = !centre ? 0 : pick.leftToRight ? centre->x : -centre->y;
    }
    std::ranges::stable_sort(pick.hits, {}, &Selection::Hit::key);
    if (pick.mode == Replace) Selection::Clear(project);
    bool changed = pick.mode != Add;
    // What lies beneath another hit goes with it, and must not be toggled back.
    std::unordered_set<const Object*> hits;
    for (const Selection::Hit& hit : pick.hits) hits.insert(hit.object);
    auto isBeneathHit = [&](const Object* object) {
        do object = ObjectAround(object);
        while (object && !hits.contains(object));
        return object != nullptr;
    };
    for (const Selection::Hit& hit : pick.hits) {
        if (pick.mode == Toggle) {
            if (!isBeneathHit(hit.object)) ToggleObject(hit.object);
        } else if (pick.mode == Replace || !hit.object->Selected) {
            Selection::SelectSubtree(hit.object, true);
            changed = true;
        }
    }
    return changed;
}

} // namespace

const Object* Selection::FindLevel(const Object* object) {
    const Object* level = nullptr;
    for (const Object* each = object; each; each = ObjectAround(each)) {
        const auto* group = As<Group>(each);
        const bool hasSelected = group && group->CountSelectedMembers();
        if (each->Selected || (hasSelected && !level)) level = each;
    }
    return level;
}

bool Selection::SelectPicked(Project& project, Pick pick) {
    Document::WriteTransactionLock lock(&project);
    auto standsAlone = [&](const Hit& hit) { return StandsAlone(hit, pick.isPlotOnly); };
    if (!pick.isPoint && !std::ranges::all_of(pick.hits, standsAlone)) std::erase_if(pick.hits, standsAlone);
    if (pick.mode == PickMode::Toggle && pick.isPoint) TakeOwners(project, pick);
    Arrange(pick);
    if (pick.hits.empty()) {
        if (pick.mode != PickMode::Replace) return false;
        Clear(project);
        return true;
    }
    return pick.isPoint || pick.hits.size() == 1 ? ApplyPoint(project, pick) : ApplyRectangle(project, pick);
}

} // namespace Model::Base
