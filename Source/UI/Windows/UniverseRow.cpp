/*
 * Builds the table row for a DMX universe, including the cell that picks its outside universe.
 * That cell joins two things into one choice: BlockAutoConnection and the chosen universe's name.
 * GetChoices fills offered_, which GetChoice and Choose then use to translate between list values
 * and universes, so it has to run before them.
 */
#include "UI/Windows/UniverseRow.h"

#include "Core/Translation.h"
#include "Model/Base/Project/Project.h"

#include <algorithm>

namespace UI::Windows {

using namespace Core;
using Communication::Base::CommunicationManager;
using Model::Base::DmxUniverse;
using Support::AlternativesUIProperty;
using Types::Property;
using Types::String;

constexpr Phrases GetPhrase{u"DMXUniverse"};

// --- the outside universe ---

ExternalUniverseUIProperty::ExternalUniverseUIProperty(const String& name, DmxUniverse& universe,
                                                       PropertyHandler* handler)
    : ValueUIProperty(name, universe.BlockAutoConnection, handler)
    , universe_(universe) {}

// Brackets mark a universe that was connected automatically: "(Name)" as against a chosen "Name".
// Automatic without a connection shows the phrase for it.
String ExternalUniverseUIProperty::GetBoundText() const {
    String name = universe_.GetExternalUniverseName();
    if (universe_.BlockAutoConnection) return name;
    return name.IsEmpty() ? GetPhrase(u"ExternalUniverseAuto") : u"("_s + name + u")";
}

std::vector<Property::Choice> ExternalUniverseUIProperty::GetChoices() const {
    std::vector<Choice> choices = {{GetPhrase(u"ExternalUniverseAuto"), Automatic},
                                   {GetPhrase(u"ExternalUniverseNo"), None}};
    offered_.clear();
    if (CommunicationManager* manager = CommunicationManager::GetCurrent()) {
        for (const auto& entry : manager->ListUniverses()) {
            // The value is FirstOffered plus the position in offered_, so the third entry gets
            // FirstOffered + 2. Both lists must grow together.
            choices.push_back({entry.label, FirstOffered + int32_t(offered_.size())});
            offered_.push_back({entry.identifier, entry.name});
        }
    }
    return choices;
}

int32_t ExternalUniverseUIProperty::GetChoice() const {
    if (!IsBound()) return -1;
    if (!universe_.BlockAutoConnection) return Automatic;
    String name = universe_.GetChosenExternalUniverse();
    if (name.IsEmpty()) return None;
    // Compared by name, not by identifier. A chosen universe that isn't in the list at present
    // gives -1, as an unbound cell does.
    auto found = std::ranges::find(offered_, name, &Offer::name);
    return found == offered_.end() ? -1 : FirstOffered + int32_t(found - offered_.begin());
}

// A value from FirstOffered up indexes offered_, so it must come from the list that GetChoices
// made last.
void ExternalUniverseUIProperty::Choose(int32_t value) {
    if (!IsBound()) return;
    Model::Base::Document::WriteTransactionLock lock(GetDocument());
    // The connection itself is no step for undo: it depends on what is there outside.
    Offer offer = value < FirstOffered ? Offer() : offered_[size_t(value - FirstOffered)];
    universe_.SetExternalUniverse(offer.identifier, offer.name);
    // Automatic and None both pass an empty offer above; this flag alone keeps them apart.
    universe_.BlockAutoConnection.Set(value != Automatic);
}

// --- the row ---

std::vector<String> UniverseRow::GetTitles() {
    // The order is that of the cells: the constructor takes the titles by index.
    return {Translate(u"Common"_s, u"Name"_s), GetPhrase(u"PatchStyle"), GetPhrase(u"PatchBase"),
            GetPhrase(u"ExternalUniverse"), GetPhrase(u"BlindLevelsMode")};
}

UniverseRow::UniverseRow(DmxUniverse& universe)
    : ItemRow(universe) {
    const std::vector<String> titles = GetTitles();
    cells_.push_back(std::make_unique<Support::StringUIProperty>(titles[0], universe.Name, this));

    using Styles = DmxUniverse::PatchStyles;
    auto style = std::make_unique<AlternativesUIProperty<Styles>>(titles[1], universe.PatchStyle, this);
    style->AddAlternative(GetPhrase(u"PatchStyleIndexed"), Styles::Indexed);
    style->AddAlternative(GetPhrase(u"PatchStyleContiguous"), Styles::Contiguous);
    cells_.push_back(std::move(style));

    cells_.push_back(std::make_unique<Support::PatchBaseUIProperty>(titles[2], universe, this));
    cells_.push_back(std::make_unique<ExternalUniverseUIProperty>(titles[3], universe, this));

    using Modes = DmxUniverse::BlindModes;
    auto blind = std::make_unique<AlternativesUIProperty<Modes>>(titles[4], universe.BlindLevelsMode, this);
    blind->AddAlternative(GetPhrase(u"BlindLevelsNever"), Modes::Never);
    blind->AddAlternative(GetPhrase(u"BlindLevelsAutomatic"), Modes::Automatic);
    blind->AddAlternative(GetPhrase(u"BlindLevelsOnly"), Modes::Only);
    cells_.push_back(std::move(blind));
}

void UniverseRow::RefreshExternalUniverse() {
    // Index 3 is the outside universe's cell. It is bound to BlockAutoConnection, but its text
    // also depends on the connected universe's name, so a change of that name has to be announced
    // separately.
    cells_[3]->NotifyChanged();
}

} // namespace UI::Windows
