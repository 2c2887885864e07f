/*
 * Records where the objects of a project stand and brings them back there. CollectRecords takes
 * the records from the stage; Recall turns those of a scene into targets and moves the objects
 * once all targets are known. SwitchTo saves the stage into the current scene before it recalls
 * another, and Remove does the same before the current scene goes. Records find their objects by
 * identifier, so a record can outlast its object until undo brings that back.
 */
#include "Model/Base/Project/Scene.h"

#include "Model/Base/Document/ExchangeStep.h"
#include "Model/Base/Labels/Handle.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Visitor.h"

#include <ranges>
#include <unordered_map>
#include <unordered_set>

namespace Model::Base {

using namespace Core;
using Types::Uuid;
using Types::Composite::Matrix4f;

namespace {

/// Each group before its members.
template<class F>
void ForEachSceneObject(Project& project, F&& visit) {
    // Labels and handles get no records. Recall relies on the order of this walk: forwards it
    // meets outer groups first, backwards inner ones.
    FunctionVisitor visitor([&](Object* object) {
        if (!object->IsLabelOrHandle() && object->GetEffectiveIncludeInScenes()) visit(object);
    });
    project.Objects.Walk([&](Object* object) { Project::VisitObject(visitor, object); });
}

bool IsAnySelected(const Object* object) {
    const auto* group = As<Group>(object);
    return object->Selected || (group && group->Members.AnyOf(IsAnySelected));
}

// Climbs to the outermost group before it looks for a selection. If a group holds A and B and only
// B is selected, A counts as well, because the search starts again from the group.
bool IsInSelection(Object* object) {
    while (Group* group = As<Group>(object->GetParent())) object = group;
    return IsAnySelected(object);
}

} // namespace

Scene::ObjectRecords Scene::CollectRecords(Project& project, bool selectedOnly) {
    ObjectRecords records;
    ForEachSceneObject(project, [&](Object* object) {
        if (selectedOnly && !IsInSelection(object)) return;
        records.Append({object->GetIdentifier(), object->Transformation, object->Hidden});
    });
    return records;
}

bool Scene::Knows(const Object& object) const {
    auto isOfObject = [&](const ObjectRecord& record) { return record.identifier == object.GetIdentifier(); };
    bool isKnown = std::ranges::any_of(Records.Get(), isOfObject);
    // Goes down through nested groups, and stops descending once a record has been found.
    object.ForEachMember([&](const Object* member) { isKnown = isKnown || Knows(*member); });
    return isKnown;
}

// Drops only the object's own record. Those of a group's members stay, and from them Recall can
// work out a place for the group.
void Scene::Forget(const Object& object, bool undoable) {
    ObjectRecords others;
    for (const ObjectRecord& record : Records.Get()) {
        if (record.identifier != object.GetIdentifier()) others.Append(record);
    }
    // Without a match nothing is set, so a scene that never knew the object stays untouched.
    if (others.GetCount() < Records.Get().GetCount()) StoreRecords(std::move(others), undoable);
}

// --- recalling ---

namespace {

/// An object during a recall. The arrangement of a group is known from where its members stand before.
struct SceneObject {
    Object* object;
    bool hasTarget = false;
    Matrix4f target = {};
    bool hidden = false;

    /// From where it stands to where it comes to stand.
    std::optional<Matrix4f> GetChange() const {
        // In these products the left factor acts first: the inverse takes the object back from its
        // present place, then target puts it in the new one. From x = 2 to x = 5 the change is a
        // shift by 3, and a follower at x = 4 comes to x = 7.
        Matrix4f toObject = object->Transformation;
        // A matrix that can't be inverted, such as one with a scale of zero, gives no change.
        if (!toObject.Invert()) return std::nullopt;
        return toObject * target;
    }
    /// Where it comes to stand when it moves rigidly with the leader.
    std::optional<Matrix4f> Follow(const SceneObject& leader) const {
        const std::optional<Matrix4f> change = leader.GetChange();
        return change ? std::optional(object->Transformation * *change) : std::nullopt;
    }
    void SetTargetFrom(const SceneObject& leader) {
        // If the leader has no usable change, the object stays where it is, but still takes over
        // the hidden flag and counts as having a target.
        target = Follow(leader).value_or(object->Transformation.Get());
        hidden = leader.hidden;
        hasTarget = true;
    }
};

/// Measures and line snappers have their places in their handles, of which scenes keep no record.
void MoveHandles(const SceneObject& entry, bool undoable) {
    const std::optional<Matrix4f> change = entry.GetChange();
    if (!change) return;
    entry.object->ForEachPart([&](Object* part) {
        if (!part || part->GetClassCode() != Handle::ClassCode) return; // slots for accessories may be empty
        part->Transformation.Set(part->Transformation * *change, undoable);
    });
}

// The tolerance, for each element, absorbs the rounding of the inverse and the products. An exact
// comparison would take rounding for a new arrangement.
bool IsClose(const Matrix4f& a, const Matrix4f& b) {
    return std::ranges::equal(a.m, b.m, [](float x, float y) { return std::fabs(x - y) <= 0.0001f; });
}

} // namespace

void Scene::Recall(bool undoable) {
    Document::WriteTransactionLock lock(GetDocument());
    std::unordered_map<Uuid, const ObjectRecord*> records;
    // Of two records with one identifier, emplace keeps the first.
    for (const ObjectRecord& record : Records.Get()) records.emplace(record.identifier, &record);

    std::vector<SceneObject> objects;
    std::unordered_map<const DocumentNode*, size_t> indices;
    ForEachSceneObject(*GetProject(), [&](Object* object) {
        SceneObject entry{object};
        if (auto found = records.find(object->GetIdentifier()); found != records.end()) {
            const Matrix4f& stored = found->second->transformation;
            // Records without a sound place would make the object vanish for good.
            entry.target = stored.IsValid() ? stored : object->Transformation.Get();
            entry.hidden = found->second->hidden;
            entry.hasTarget = true;
        }
        indices.emplace(object, objects.size());
        objects.push_back(entry);
    });
    // The pointers it returns point into objects, which must not grow any more from here on.
    auto findWithTarget = [&](const DocumentNode* node) -> const SceneObject* {
        auto found = indices.find(node);
        return found != indices.end() && objects[found->second].hasTarget ? &objects[found->second] : nullptr;
    };
    auto findGroup = [&](const SceneObject& entry) { return findWithTarget(As<Group>(entry.object->GetParent())); };

    // The order matters: each of these passes builds on the targets that the earlier ones gave.
    for (SceneObject& entry : objects) {
        // Where group and member both have records, the group's move wins over the member's own
        // record. If the group goes from x = 0 to x = 10 and the member stands at x = 3, it comes
        // to x = 13, even if its record says 12. Outer groups come first, so a nested group passes
        // on its corrected target.
        const SceneObject* group = entry.hasTarget ? findGroup(entry) : nullptr;
        std::optional<Matrix4f> followed = group ? entry.Follow(*group) : std::nullopt;
        if (followed && !IsClose(*followed, entry.target)) entry.target = *followed;
    }
    // The inner groups first, for the outer ones to follow them.
    for (SceneObject& entry : std::views::reverse(objects)) {
        // A group without a record gets its target from its members: the first one with a target
        // leads, and the group moves rigidly with it.
        Group* group = entry.hasTarget ? nullptr : As<Group>(entry.object);
        if (!group) continue;
        const SceneObject* leader = nullptr;
        bool areHidden = true, isArrangedAnew = false;
        for (const Object* object : group->Members) {
            const SceneObject* member = findWithTarget(object);
            if (!member) continue;
            if (!leader) leader = member;
            areHidden &= member->hidden;
            const std::optional<Matrix4f> followed = member->Follow(*leader);
            // Compares each member with where the leader's move would take it. If the leader goes
            // from 0 to 5 and another member from 2 to 9, following would give 7, so the members
            // stand differently to each other in this scene.
            isArrangedAnew |= followed && !IsClose(*followed, member->target);
        }
        if (!leader) continue;
        entry.SetTargetFrom(*leader);
        // Replaces the leader's flag, which SetTargetFrom has just set: the group is hidden only
        // if all its members with targets are.
        entry.hidden = areHidden;
        // This scene is from before the group was made. With a record of it, others would take over the arrangement.
        if (!isArrangedAnew) continue;
        // Once its record is gone, the group is placed from its members in those scenes too, and
        // their own records count again.
        for (Scene* scene : GetProject()->Scenes) scene->Forget(*group, undoable);
    }
    // What still has no target follows its group. Outer groups come first, so this reaches down
    // through nested ones; what has neither record nor such a group isn't touched.
    for (SceneObject& entry : objects) {
        if (entry.hasTarget) continue;
        if (const SceneObject* group = findGroup(entry)) entry.SetTargetFrom(*group);
    }

    // Nothing moves before this loop, because the passes above measure from where the objects
    // stand now.
    for (const SceneObject& entry : objects) {
        if (!entry.hasTarget) continue;
        // Must come before the object's own transformation is set; afterwards its change would be
        // none and the handles would stay behind.
        MoveHandles(entry, undoable);
        entry.object->Transformation.Set(entry.target, undoable);
        entry.object->Hidden.Set(entry.hidden, undoable);
    }
}

void Scene::StoreStage(bool undoable) {
    ObjectRecords records = CollectRecords(*GetProject(), false);
    // Undo may bring back what has gone, also after consoles have changed scenes.
    std::unordered_set<Uuid> present;
    // Visits the project's objects without the filter for scenes. So an old record is kept only if
    // its object is gone, not if the object is there but no longer takes part in scenes.
    FunctionVisitor visitor([&](const Object* object) { present.insert(object->GetIdentifier()); });
    GetProject()->VisitObjects(visitor);
    for (const ObjectRecord& record : Records.Get()) {
        if (!present.contains(record.identifier)) records.Append(record);
    }
    StoreRecords(std::move(records), undoable);
}

void Scene::SwitchTo(bool undoable) {
    Project& project = *GetProject();
    Scene* current = project.CurrentScene.Get();
    if (this == current) return;
    Document::WriteTransactionLock lock(&project);
    // Stored before the recall, or the current scene would take over the arrangement of the new
    // one.
    if (current) current->StoreStage(undoable);
    Recall(undoable);
    project.CurrentScene.Set(this, undoable);
}

void Scene::SwitchTo(Project& project, uint8_t slot) {
    // Slot 0 stands for no scene, and scenes without a slot hold 0 too; without this check the
    // first of them would be recalled.
    if (!slot) return;
    auto scene = std::ranges::find_if(project.Scenes, [=](const Scene* each) { return each->DMXControlSlot == slot; });
    if (scene != project.Scenes.end()) (*scene)->SwitchTo();
}

void Scene::Remove() {
    Project& project = *GetProject();
    Document::WriteTransactionLock lock(&project);
    if (project.CurrentScene.Get() == this) {
        // Saves the latest stage into the scene, so that it is up to date if undo brings it back.
        StoreStage(false);
        project.CurrentScene.Set(nullptr, false);
        // Undo leaves on stage what a console has put there since.
        ExchangeStep::Record(project, true, [&project, life = GetLife()] {
            // The step may outlast the scene, so it holds the scene's life instead of a pointer
            // and checks what that returns.
            auto* scene = static_cast<Scene*>(life->GetNode());
            if (scene && scene->IsAttached() && !project.CurrentScene) project.CurrentScene.Set(scene, false);
        });
    }
    project.Scenes.Remove(this);
}

// --- storage ---

void Scene::ObjectRecord::StreamFields(StreamArchive& archive) {
    archive(identifier);
    archive(transformation);
    archive(hidden);
}

void Scene::ObjectRecord::TreeFields(TreeArchive& archive) {
    archive(u"Identifier"_s, identifier);
    archive(u"Transformation"_s, transformation);
    archive(u"Hidden"_s, hidden);
}

void Scene::StreamFields(StreamArchive& archive) {
    archive.Identifier(*this);
    archive(Name);
    archive(DMXControlSlot);
    WithValue(Records, archive.IsReading(), [&](ObjectRecords& records) {
        uint32_t count = records.GetCount();
        archive(count);
        // When reading, count comes from the stream; stopping at the first failure keeps a damaged
        // count from adding records without end.
        for (uint32_t i = 0; i < count && !archive.HasFailed(); ++i) {
            if (archive.IsReading()) records.Append({});
            archive(records[i]);
        }
    });
}

void Scene::TreeFields(TreeArchive& archive) {
    archive.Identifier(*this);
    archive(u"Name"_s, Name);
    archive(u"DMXControlSlot"_s, DMXControlSlot);
    WithValue(Records, archive.IsReading(), [&](ObjectRecords& records) {
        archive.Children(u"ObjectRecord"_s, records.GetCount(), [&](TreeArchive& child, uint32_t index) {
            if (child.IsReading()) records.Append({});
            records[index].TreeFields(child);
        });
    });
}

} // namespace Model::Base
