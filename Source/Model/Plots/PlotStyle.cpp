/*
 * Finds or makes styles for old plots, reports changes of a style and stores it. Much of the
 * storage code fills in what older formats lack, from fields that were read just before, so the
 * order of the fields matters for more than the layout. WithSlotFrames bridges the formats that
 * have one switch where the style has two.
 */
#include "Model/Plots/PlotStyle.h"

#include "Core/Translation.h"
#include "Model/Base/Project/Project.h"

namespace Model::Plots {

using namespace Core;

// Compares only the nine properties listed in Pairs, so a style that is found may have other text
// sizes, annotations or power locations than a new one. Since slotFrames is paired with both
// filters and gobos, a style that shows just one of them never matches.
PlotStyle* PlotStyle::FindOrCreate(Base::Project& project, const FixtureSwitches& switches) {
    constexpr struct {
        DocumentProperty<bool> PlotStyle::*property;
        bool FixtureSwitches::*value;
    } Pairs[] = {{&PlotStyle::LightingFixtureFocus, &FixtureSwitches::focus},
                 {&PlotStyle::LightingFixtureFilters, &FixtureSwitches::slotFrames},
                 {&PlotStyle::LightingFixtureGobos, &FixtureSwitches::slotFrames},
                 {&PlotStyle::LightingFixtureOptics, &FixtureSwitches::optics},
                 {&PlotStyle::LightingFixtureUnit, &FixtureSwitches::unit},
                 {&PlotStyle::LightingFixtureWattage, &FixtureSwitches::wattage},
                 {&PlotStyle::LightingFixtureChannel, &FixtureSwitches::channel},
                 {&PlotStyle::LightingFixturePatch, &FixtureSwitches::patch},
                 {&PlotStyle::LightingFixtureCircuit, &FixtureSwitches::circuit}};
    // The first match in the project's order wins. When several views with equal switches are
    // converted, the first adds a style and the later ones find it.
    for (PlotStyle* style : project.PlotStyles) {
        auto agrees = [&](auto& pair) { return style->*pair.property == switches.*pair.value; };
        if (std::ranges::all_of(Pairs, agrees)) return style;
    }
    auto style = std::make_unique<PlotStyle>(&project);
    style->Name.Load(Translate(u"PlotStylesToolPane"_s, u"NewPlotStyleName"_s) + u" (" +
                     Translate(u"Common"_s, u"Converted"_s) + u")");
    // Properties without a pair keep their defaults, such as LightingFixturePowerLocation, which
    // stays on.
    for (auto& pair : Pairs) (style.get()->*pair.property).Load(switches.*pair.value);
    // Taken before the move, which leaves the unique_ptr empty.
    PlotStyle* added = style.get();
    project.PlotStyles.Add(std::move(style));
    return added;
}

void PlotStyle::NotifyPropertyChanged(uint32_t property, Base::Change change) {
    Stored::NotifyPropertyChanged(property, change);
    // A new name is reported as itself but raises no ContentChanged, so PlotView, which waits for
    // ContentChanged, does not count it as a change of its content.
    if (IsAttached() && IsOwnProperty(property) && property != Name.GetIdentifier()) {
        NotifyPropertyChanged(ContentChanged, change);
    }
}

template<class F>
void PlotStyle::WithSlotFrames(bool reading, F&& transfer) {
    // On writing, one switch stands for two and is on if either is: filters on and gobos off are
    // stored as true and come back as both on. On reading it starts as false, and what the
    // transfer leaves in it goes to both.
    bool shown = !reading && (LightingFixtureFilters || LightingFixtureGobos);
    transfer(shown);
    if (!reading) return;
    LightingFixtureFilters.Load(shown);
    LightingFixtureGobos.Load(shown);
}

void PlotStyle::StreamFields(Base::StreamArchive& archive) {
    archive.Identifier(*this);
    archive(Name);
    if (archive.Since(230000012)) {
        archive(TextSize);
        archive(MeasurementTextSize);
        // Streams between the two versions have the text size but not this one, which then takes
        // the value read on the line before.
        archive.Since(2019000014, MeasurementSize, MeasurementTextSize.Get());
    }
    archive(RegularTextSize);
    archive(SmallTextSize);
    // The counterpart of the block above for older streams. It has to wait until here because
    // RegularTextSize, the source of all three sizes, has only now been read.
    if (archive.IsReading() && !archive.Since(230000012)) {
        for (auto* size : {&TextSize, &MeasurementTextSize, &MeasurementSize}) size->Load(RegularTextSize);
    }
    archive.Since(240000009, SymbolScale);
    archive(ObjectAnnotations);
    // ObjectAnnotations must already be read, as older streams used it for measurements too.
    archive.Since(2019000015, MeasurementAnnotations, ObjectAnnotations.Get());
    archive(SymbolAnnotations);
    archive(TrussAnnotations);
    archive(LightingFixtureFocus);
    if (archive.Since(2021000026)) {
        archive(LightingFixtureFilters);
        archive(LightingFixtureGobos);
    } else {
        // The archive itself is the transfer: it is called with the one switch and reads or writes
        // it.
        WithSlotFrames(archive.IsReading(), archive);
    }
    archive(LightingFixtureOptics);
    archive(LightingFixtureUnit);
    archive(LightingFixturePowerLocation);
    archive(LightingFixtureWattage);
    archive(LightingFixtureChannel);
    archive(LightingFixturePatch);
    archive(LightingFixtureCircuit);
}

void PlotStyle::TreeFields(Base::TreeArchive& archive) {
    archive.Identifier(*this);
    archive(u"Name"_s, Name);
    archive(u"RegularTextSize"_s, RegularTextSize);
    archive(u"SmallTextSize"_s, SmallTextSize);
    archive(u"ObjectAnnotations"_s, ObjectAnnotations);
    if (archive.IsReading()) {
        // The tree has no fields for these sizes or for the measurement annotations, so they
        // follow the nearest fields that it does have.
        for (auto* size : {&TextSize, &MeasurementTextSize, &MeasurementSize}) size->Load(RegularTextSize);
        MeasurementAnnotations.Load(ObjectAnnotations);
    }
    archive(u"SymbolAnnotations"_s, SymbolAnnotations);
    archive(u"TrussAnnotations"_s, TrussAnnotations);
    archive(u"LightingFixtureFocus"_s, LightingFixtureFocus);
    WithSlotFrames(archive.IsReading(), [&](bool& shown) { archive(u"LightingFixtureSlotFrames"_s, shown); });
    archive(u"LightingFixtureOptics"_s, LightingFixtureOptics);
    archive(u"LightingFixtureUnit"_s, LightingFixtureUnit);
    archive(u"LightingFixturePowerLocation"_s, LightingFixturePowerLocation);
    archive(u"LightingFixtureWattage"_s, LightingFixtureWattage);
    archive(u"LightingFixtureChannel"_s, LightingFixtureChannel);
    archive(u"LightingFixturePatch"_s, LightingFixturePatch);
    archive(u"LightingFixtureCircuit"_s, LightingFixtureCircuit);
}

} // namespace Model::Plots
