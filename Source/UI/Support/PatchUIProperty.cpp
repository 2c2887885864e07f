/*
 * Binds DMX patch settings to property editors: one class takes an address as text and writes
 * universe and channel together, the other offers universe numbers as the base of a universe. Each
 * hands a single bound property to UIProperty but also keeps a reference to its owner, because
 * text and changes involve more than that property. Methods that reach the project check IsBound()
 * before they use GetDocument().
 */
#include "UI/Support/PatchUIProperty.h"

#include "Model/Base/Project.h"

namespace UI::Support {

using Model::Base::DmxUniverse;
using Model::Base::Project;

UniversePatchUIProperty::UniversePatchUIProperty(const String& name, Model::Base::UniversePatchProperty& bound,
                                                 PropertyHandler* handler)
    : UIProperty(name, bound.Channel, handler)
    , bound_(bound) {}

bool UniversePatchUIProperty::TakeText(const String& text) {
    // Unbound, the text counts as taken and is dropped. False is left for text that does not
    // parse, and then nothing has been set.
    if (!IsBound()) return true;
    DmxUniverse* universe = nullptr;
    uint16_t channel = 0;
    const auto& project = static_cast<const Project&>(*GetDocument());
    if (!bound_.ParsePatchAddress(text, project, universe, channel)) return false;
    bound_.Set(universe, channel, true);
    return true;
}

int UniversePatchUIProperty::Compare(const Property& other) const {
    return GetText().CompareNatural(other.GetText());
}

PatchBaseUIProperty::PatchBaseUIProperty(const String& name, DmxUniverse& universe, PropertyHandler* handler)
    : UIProperty(name, universe.PatchBase, handler)
    , universe_(universe) {}

std::vector<Core::Types::Property::Choice> PatchBaseUIProperty::GetChoices() const {
    std::vector<Choice> choices;
    if (!IsBound()) return choices;
    int32_t count = int32_t(static_cast<Project*>(GetDocument())->DmxUniverses.GetCount());
    auto add = [&](int32_t number) {
        choices.push_back({DmxUniverse::GetPatchBaseText(number, universe_.PatchStyle), number});
    };
    for (int32_t number = 1; number <= count; ++number) add(number);
    // A base beyond the count, say 7 in a project with 4 universes, follows 1 to 4 as an entry of
    // its own, so the current choice can be found in the list.
    if (universe_.PatchBase > count) add(universe_.PatchBase);
    return choices;
}

int32_t PatchBaseUIProperty::GetChoice() const {
    return IsBound() ? universe_.PatchBase : 0;
}

void PatchBaseUIProperty::Choose(int32_t value) {
    if (IsBound()) universe_.PatchBase.Set(value);
}

Core::Types::String PatchBaseUIProperty::GetBoundText() const {
    return DmxUniverse::GetPatchBaseText(universe_.PatchBase, universe_.PatchStyle);
}

int PatchBaseUIProperty::Compare(const Property& other) const {
    int32_t a = GetChoice(), b = other.GetChoice();
    // The comparison a > b yields 1 or 0, which makes -1, 0 or 1 without a subtraction that could
    // overflow.
    return a < b ? -1 : a > b;
}

} // namespace UI::Support
