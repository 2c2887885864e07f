/*
 * Sums up the visited objects and turns the result into lines of text. Each visit function first
 * passes its object on to the more general one, down to VisitObject, which notes the layer, and
 * then adds its own share of weight, power, channels or filters. ToText only reads what was
 * gathered. Nothing resets the totals, so a second visit with the same instance adds to the first.
 */
#include "Model/Base/Project/Information.h"

#include "Core/Translation.h"
#include "Core/Types/Expression.h"
#include "Model/Base/Fixtures/FrameList.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Wizards/FlatScreen.h"
#include "Model/Wizards/Panel.h"
#include "Model/Wizards/StageDeck.h"

namespace Model::Base {

using namespace Core;
using Types::Expression;
using Types::String;

// Layers are told apart by pointer and kept once each, so two layers with the same name both
// appear in the text. An object without a layer adds nothing.
void Information::VisitObject(Object* object) {
    const Layer* layer = object->Layer.Get();
    if (layer && !std::ranges::count(layers_, layer)) layers_.push_back(layer);
}

void Information::VisitTruss(Truss* truss) {
    VisitObject(truss);
    weight_ += truss->Weight;
}

void Information::VisitStageDeck(Wizards::StageDeck* deck) {
    VisitObject(deck);
    weight_ += deck->Weight;
}

// Only flat screens and panels add to the totals here; any other wizard counts just for its layer.
void Information::VisitWizard(Wizards::Wizard* wizard) {
    VisitObject(wizard);
    if (auto* screen = dynamic_cast<Wizards::FlatScreen*>(wizard)) weight_ += screen->Weight;
    if (auto* panel = dynamic_cast<Wizards::Panel*>(wizard)) {
        weight_ += panel->Weight;
        rating_ += panel->Rating;
    }
}

void Information::VisitFixture(Fixture* fixture) {
    VisitObject(fixture);
    ++fixtureCount_;
    // Channel 0 is left out of the list, though the fixture still counts. The set merges fixtures
    // that share a channel.
    if (fixture->Channel != 0) channels_.insert(uint16_t(fixture->Channel));
    for (const FixtureController* controller : fixture->Controllers) {
        const DmxUniverse* universe = controller->Patch.Universe.Get();
        // A controller without a universe has no address to list. A universe with base 0 is kept,
        // and ToText then prints the channel alone.
        if (universe) patches_.emplace(uint32_t(universe->PatchBase), controller->Patch.Channel.Get());
    }
    weight_ += fixture->Weight;
    rating_ += fixture->Rating;
}

void Information::VisitLightingFixture(LightingFixture* fixture) {
    VisitFixture(fixture);
    // The optics in use add their rating to that of the fixture itself, which VisitFixture has
    // added already.
    for (const LightingFixtureLightSource* source : fixture->LightSources) {
        if (const LightingFixtureOptics* optics = source->GetActiveOptics()) rating_ += optics->Rating;
    }
    if (!fixture->SlotFrames) return;
    for (const FrameList::Frame* frame : fixture->SlotFrames->Frames) {
        if (frame->Filter) AddFilter(*frame->Filter.Get());
    }
}

void Information::AddFilter(const Filter& filter) {
    // The last text that isn't empty wins: code before name before origin, with the part number as
    // the fallback. With origin "A", an empty name and code "201" the label is "201".
    String label = filter.PartNo;
    for (const String* text : {&filter.Origin.Get(), &filter.Name.Get(), &filter.Code.Get()}) {
        if (!text->IsEmpty()) label = *text;
    }
    auto at = std::ranges::find_if(filters_, [&](const FilterInfo& info) { return !info.label.Compare(label); });
    // The insertion may move the vector's storage, so the iterator is taken anew from its result
    // before the count is raised.
    if (at == filters_.end()) at = filters_.insert(at, {label, 0});
    ++at->count;
}

namespace {

void Append(String& list, const String& item) {
    if (!list.IsEmpty()) list.Append(u", ");
    list.Append(item);
}

String MakeLine(const char16_t* phrase, const String& text) {
    return Translate(u"Selection"_s, String::FromLiteral(phrase)) + u": " + text;
}

/// "1-3, 7"
String FormatRuns(const std::set<uint16_t>& numbers) {
    String text = String::Empty();
    // The inner loop moves the iterator, so this one must not. For 1, 2, 3, 7 it starts at 1,
    // carries last to 3 and stops at 7, which gives "1-3"; the next round gives "7". The sum last
    // + 1 is an int and doesn't wrap at 65535.
    for (auto at = numbers.begin(); at != numbers.end();) {
        uint16_t first = *at, last = first;
        while (++at != numbers.end() && *at == last + 1) last = *at;
        String run = String::FromInteger(first);
        if (last != first) run = run + u"-" + String::FromInteger(last);
        Append(text, run);
    }
    return text;
}

} // namespace

// Lines for fixtures, channels, patches and filters are left out when there is nothing to say.
// Those for layers, weight and rating are always there and show the translated "No" instead.
String Information::ToText() const {
    const String no = Translate(u"Common"_s, u"No"_s);
    auto isBefore = [](const String& a, const String& b) { return a.CompareNatural(b) < 0; };
    String text = String::Empty();
    if (fixtureCount_) text = text + MakeLine(u"Fixtures", String::FromInteger(int32_t(fixtureCount_))) + u"\n";
    if (!channels_.empty()) text = text + MakeLine(u"ChannelsUsed", FormatRuns(channels_)) + u"\n";
    if (!patches_.empty()) {
        String patches = String::Empty();
        for (const auto& [universe, channel] : patches_) {
            // Channels are stored from 0 and shown from 1: universe 2 with channel 0 becomes
            // "2.1", universe 0 with channel 9 just "10".
            String address = String::FromInteger(channel + 1);
            Append(patches, universe ? String::FromInteger(int32_t(universe)) + u"." + address : address);
        }
        text = text + MakeLine(u"PatchUsed", patches) + u"\n";
    }

    std::vector<String> names;
    for (const Layer* layer : layers_) names.push_back(layer->Name);
    std::ranges::sort(names, isBefore);
    String layers = String::Empty();
    for (const String& name : names) Append(layers, name);
    text = text + MakeLine(u"LayersUsed", names.empty() ? no : layers) + u"\n";

    if (!filters_.empty()) {
        // Sorts a copy, as this method is const and filters_ stays in the order of discovery.
        std::vector<FilterInfo> sorted = filters_;
        std::ranges::sort(sorted, isBefore, &FilterInfo::label);
        String filters = String::Empty();
        for (const FilterInfo& filter : sorted) {
            String count = filter.count > 1 ? u" x "_s + String::FromInteger(int32_t(filter.count)) : String::Empty();
            Append(filters, filter.label + count);
        }
        text = text + MakeLine(u"FiltersUsed", filters) + u"\n";
    }
    auto format = [&](float value, int32_t unit) { return value == 0 ? no : Expression::FormatValue(value, unit); };
    return text + MakeLine(u"TotalWeight", format(weight_, Expression::Weight)) + u"\n" +
           MakeLine(u"TotalRating", format(rating_, Expression::Power));
}

} // namespace Model::Base
