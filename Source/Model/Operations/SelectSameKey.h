#pragma once

#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Visitor.h"
#include "Model/Operations/Selection.h"

#include <unordered_set>

namespace Model::Operations {

/// Selects groups all of whose members are selected, and deselects those without any. Groups come before those in
/// them.
void SynchronizeGroups(std::span<Base::Group* const> groups);
std::vector<Base::Group*> GetGroups(Base::Project& project);

/// Selects all objects that have a key in common with a selected one. The function returns an optional key. Objects
/// that are selected already become the latest ones. What hangs on a lamp goes with it, unless the user has selected
/// such a thing by itself.
template<class KeyOf>
void SelectSameKey(Base::Project& project, KeyOf getKey) {
    using Base::Object, Base::Selection, Base::StateFilter;
    using Key = typename std::invoke_result_t<KeyOf, Object*>::value_type;
    Base::Document::WriteTransactionLock lock(&project);
    std::unordered_set<Key> selected;
    std::vector<std::pair<Object*, Key>> candidates;
    bool areAccessoriesMeant = false;
    std::vector<Base::Group*> groups;
    Base::FunctionVisitor visitor([&](Object* object) {
        if (auto* group = Base::As<Base::Group>(object)) groups.push_back(group);
        auto key = getKey(object);
        if (!key) return;
        if (object->Selected && !Selection::HangsOnPassing(StateFilter::Selected, *object)) {
            selected.insert(*key);
            areAccessoriesMeant |= Selection::HangsOnPassing(StateFilter::All, *object);
        }
        candidates.emplace_back(object, std::move(*key));
    });
    project.VisitObjects(visitor);
    std::vector<Object*> lamps;
    for (auto& [object, key] : candidates) {
        if (!selected.contains(key)) continue;
        if (!areAccessoriesMeant && Selection::HangsOnPassing(StateFilter::All, *object)) continue;
        const bool isFixture = object->GetObjectType() == Base::ObjectType::Fixture;
        isFixture ? lamps.push_back(object) : object->SetSelected(true);
    }
    Selection::SelectLamps(std::move(lamps));
    SynchronizeGroups(groups);
}

} // namespace Model::Operations
