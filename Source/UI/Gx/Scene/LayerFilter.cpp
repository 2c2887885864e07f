/*
 * Turns a layer set into the layers and universes that it hides, so that testing an object takes
 * only a few lookups. The constructor gathers them from the project, and Passes compares pointers
 * without reading the set again.
 */
#include "UI/Gx/Scene/LayerFilter.h"

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"

#include <algorithm>

namespace UI::Gx {

LayerFilter::LayerFilter(const Model::Base::Project& project, const Model::Base::FilterSet* set) {
    if (!set) return;
    std::vector<Core::Types::Uuid> shown;
    for (const Model::Base::FilterSet::ItemRecord* record : set->Members) shown.push_back(record->member);
    // The binary search below needs them sorted.
    std::ranges::sort(shown);
    auto hide = [&](const Model::Base::ProjectItem* item) {
        // The set names what is shown, so an empty one hides every layer and universe.
        if (!std::ranges::binary_search(shown, item->GetIdentifier())) hidden_.insert(item);
    };
    for (const Model::Base::Layer* layer : project.Layers) hide(layer);
    for (const Model::Base::DmxUniverse* universe : project.DmxUniverses) hide(universe);
}

bool LayerFilter::Passes(const Model::Base::Object& object) const {
    if (hidden_.empty()) return true;
    // No layer or no universe means nothing that could be hidden.
    auto passes = [&](const Model::Base::ProjectItem* item) { return !item || !hidden_.contains(item); };
    if (!passes(object.Layer.Get())) return false;
    if (object.GetObjectType() != Model::Base::ObjectType::Fixture) return true;
    const auto& controllers = static_cast<const Model::Base::Fixture&>(object).Controllers;
    // Unpatched fixtures are let through explicitly, as no controller could vouch for them.
    return controllers.IsEmpty() || controllers.AnyOf([&](const Model::Base::FixtureController* controller) {
        return passes(controller->Patch.Universe.Get());
    });
}

} // namespace UI::Gx
