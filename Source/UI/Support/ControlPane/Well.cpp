/*
 * Lays out what the boxes of a fixture window have in common, and fills the box that names the
 * fixtures. Each well has a vertical layout, to which derived classes add a header, titled rows
 * and their own widgets from their constructors. The header well has no values to refresh: its
 * three texts change in UpdateFixtures alone.
 */
#include "UI/Support/ControlPane/Well.h"

#include "Core/Translation.h"
#include "Model/Base/Project/Snapshot.h"

#include <set>

namespace UI::Support::ControlPane {

using Core::operator""_s;
using Direction = GxUiLayout::Direction;

Well::Well(FixtureWindow& window)
    : GxUiWindow(window, 0)
    , window_(window) {
    const Style& style = window.GetStyle();
    Ref<GxUiLayout> layout = new GxUiLayout(GetSpace(), Direction::Vertical);
    layout->margin = style.margin;
    layout->spacing = style.spacing;
    SetLayout(layout);
}

// Phrases of the wells are looked up under "Control". A title from elsewhere has to be translated
// by the caller and passed to AddTitle or AddRow, which take it as it is.
Core::Types::String Well::Translate(const char16_t* phrase) {
    return Core::Translate(u"Control"_s, String::FromLiteral(phrase));
}

void Well::AddHeader(const char* icon, const char16_t* title, Ref<GxUiWindow> value, uint32_t valueWeight) {
    AddTitle(icon, Translate(title), std::move(value), valueWeight);
}

// Returns the label so that a caller can change the title later, as WheelWell does with the name
// of its wheel.
GxUiLabel& Well::AddTitle(const char* icon, const String& title, Ref<GxUiWindow> value, uint32_t valueWeight) {
    const Style& style = window_.GetStyle();
    Ref<GxUiLayout> row = new GxUiLayout(GetSpace(), Direction::Horizontal);
    row->spacing = style.headerSpacing;
    row->Add(Ref<GxUiWindow>(new IconWindow(*this, style.iconSize, Style::LoadImage(icon))));
    Ref<GxUiLabel> label = new GxUiLabel(*this);
    label->SetText(title);
    row->Add(Ref<GxUiWindow>(label), TitleWeight);
    // Without a value the title has the rest of the row to itself.
    if (value) row->Add(value, valueWeight);
    GetLayout()->Add(row, 1);
    return *label;
}

GxUiLayout& Well::AddRow(const String& title, Ref<GxUiWindow> value, uint32_t titleWeight, uint32_t valueWeight) {
    Ref<GxUiLayout> row = new GxUiLayout(GetSpace(), Direction::Horizontal);
    Ref<GxUiLabel> label = new GxUiLabel(*this);
    label->SetText(title);
    row->Add(Ref<GxUiWindow>(label), titleWeight);
    row->Add(value, valueWeight);
    GetLayout()->Add(row);
    return *row;
}

HeaderWell::HeaderWell(FixtureWindow& window)
    : Well(window)
    , name_(new GxUiLabel(*this))
    , channels_(new GxUiLabel(*this))
    , addresses_(new GxUiLabel(*this)) {
    for (const Ref<GxUiLabel>& label : {name_, channels_, addresses_}) GetLayout()->Add(Ref<GxUiWindow>(label));
}

void HeaderWell::UpdateFixtures() {
    auto fixtures = window_.GetFixtures();
    // Several fixtures are shown under the name of the first one.
    name_->SetText(fixtures.empty() ? String::Empty() : fixtures[0]->Name);
    // The texts get the least width of a window without the margins on both sides: 145 - 2 * 5 =
    // 135 with the default style.
    const uint32_t width = window_.GetStyle().fixtureWindowWidth - 2 * window_.GetStyle().margin;
    channels_->SetText(GetChannels(), width);
    const Model::Base::Snapshot* show = window_.GetPlayedShow();
    // While a show is played, its name takes the place of the addresses.
    addresses_->SetText(show ? Translate(u"Playing").Arg(show->Name.Get()) : GetAddresses(), width);
}

Core::Types::String HeaderWell::GetChannels() const {
    // The set sorts the channels and drops duplicates, and 0 counts as no channel. Fixtures on 3,
    // 1, 3 and 0 are listed as 1, 3 after the plural word.
    std::set<int32_t> channels;
    for (const auto* fixture : window_.GetFixtures()) {
        if (fixture->Channel) channels.insert(fixture->Channel);
    }
    if (channels.empty()) return String::Empty();
    String text = Translate(channels.size() == 1 ? u"Channel" : u"Channels");
    // A space follows the word, and commas stand between the numbers.
    const char16_t* separator = u" ";
    for (int32_t channel : channels) {
        text.Append(separator).Append(String::FromInteger(channel));
        separator = u", ";
    }
    return text;
}

Core::Types::String HeaderWell::GetAddresses() const {
    auto isBefore = [](const String& a, const String& b) { return a.CompareNatural(b) < 0; };
    std::vector<String> addresses;
    for (const auto* fixture : window_.GetFixtures()) {
        String text = fixture->GetPatchText(true);
        // Fixtures with the same patch text are listed once, and those without one are left out.
        if (!text.IsEmpty() && std::ranges::find(addresses, text) == addresses.end()) addresses.push_back(text);
    }
    // Sorted after collecting, so the order of the selection doesn't show in the text.
    std::ranges::sort(addresses, isBefore);
    String text = String::Empty();
    for (const String& address : addresses) {
        if (!text.IsEmpty()) text.Append(u", ");
        text.Append(address);
    }
    return text;
}

} // namespace UI::Support::ControlPane
