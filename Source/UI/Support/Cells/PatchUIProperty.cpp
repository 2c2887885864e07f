/*
 * Cells for where something sits in the DMX universes: one takes an address as text and sets
 * universe and channel together, the other offers universe numbers as a list. Both read the
 * project from the bound property's document, so they test IsBound before using it.
 */
#include "UI/Support/Cells/PatchUIProperty.h"

#include "Model/Base/Project/Project.h"

namespace UI::Support {

using Model::Base::DmxUniverse;
using Model::Base::Project;

UniversePatchUIProperty::UniversePatchUIProperty(const String& name, Model::Base::UniversePatchProperty& bound,
                                                 PropertyHandler* handler)
    : UIProperty(name, bound.Channel, handler)
    , bound_(bound) {}

bool UniversePatchUIProperty::TakeText(const String& text) {
    // Unbound, there is nothing to set, and the text counts as taken.
    if (!IsBound()) return true;
    DmxUniverse* universe = nullptr;
    uint16_t channel = 0;
    const auto& project = static_cast<const Project&>(*GetDocument());
    // Parsed before the lock is taken, so text that is refused opens no transaction.
    if (!bound_.ParsePatchAddress(text, project, universe, channel)) return false;
    Model::Base::Document::WriteTransactionLock lock(GetDocument());
    bound_.Set(universe, channel, true);
    ApplyToFollowers();
    return true;
}

// Copies universe and channel and not the text, so nothing is parsed again for the followers.
void UniversePatchUIProperty::ApplyFrom(const UIProperty& other, bool undoable) {
    auto* source = dynamic_cast<const UniversePatchUIProperty*>(&other);
    if (source && source->IsBound() && IsBound()) {
        bound_.Set(source->bound_.Universe.Get(), source->bound_.Channel, undoable);
    }
}

bool UniversePatchUIProperty::EqualTo(const UIProperty& other) const {
    auto* cell = dynamic_cast<const UniversePatchUIProperty*>(&other);
    return cell && cell->IsBound() && IsBound() && bound_.Universe.Get() == cell->bound_.Universe.Get() &&
           bound_.Channel == cell->bound_.Channel;
}

// Natural order puts "2/9" before "2/17".
int UniversePatchUIProperty::Compare(const Property& other) const {
    return GetText().CompareNatural(other.GetText());
}

PatchBaseUIProperty::PatchBaseUIProperty(const String& name, DmxUniverse& universe, PropertyHandler* handler)
    : ValueUIProperty(name, universe.PatchBase, handler)
    , universe_(universe) {}

std::vector<Core::Types::Property::Choice> PatchBaseUIProperty::GetChoices() const {
    std::vector<Choice> choices;
    if (!IsBound()) return choices;
    int32_t count = int32_t(static_cast<Project*>(GetDocument())->DmxUniverses.GetCount());
    auto add = [&](int32_t number) {
        choices.push_back({DmxUniverse::GetPatchBaseText(number, universe_.PatchStyle), number});
    };
    for (int32_t number = 1; number <= count; ++number) add(number);
    // Keeps the present number among the choices when it exceeds the count: with 4 universes and a
    // base of 9 the list is 1 to 4, then 9.
    if (universe_.PatchBase > count) add(universe_.PatchBase);
    return choices;
}

Core::Types::String PatchBaseUIProperty::GetBoundText() const {
    return DmxUniverse::GetPatchBaseText(universe_.PatchBase, universe_.PatchStyle);
}

} // namespace UI::Support
