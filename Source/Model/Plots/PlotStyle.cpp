#include "Model/Plots/PlotStyle.h"

namespace Model::Plots {

using namespace Core;

void PlotStyle::NotifyPropertyChanged(uint32_t property, Base::Change change) {
    Stored::NotifyPropertyChanged(property, change);
    if (IsAttached() && property >= TextSize.GetIdentifier() && property <= LightingFixtureCircuit.GetIdentifier()) {
        NotifyPropertyChanged(ContentChanged, change);
    }
}

template<class F>
void PlotStyle::WithSlotFrames(bool reading, F&& transfer) {
    bool shown = !reading && (LightingFixtureFilters || LightingFixtureGobos);
    transfer(shown);
    if (!reading) return;
    LightingFixtureFilters.Load(shown);
    LightingFixtureGobos.Load(shown);
}

void PlotStyle::StreamFields(Base::StreamArchive& archive) {
    archive.Identifier(*this);
    archive(Name);
    if (archive.GetVersion() >= 230000012) {
        archive(TextSize);
        archive(MeasurementTextSize);
        archive.Since(2019000014, MeasurementSize, MeasurementTextSize.Get());
    }
    archive(RegularTextSize);
    archive(SmallTextSize);
    if (archive.IsReading() && archive.GetVersion() < 230000012) {
        for (auto* size : {&TextSize, &MeasurementTextSize, &MeasurementSize}) size->Load(RegularTextSize);
    }
    archive.Since(240000009, SymbolScale);
    archive(ObjectAnnotations);
    archive.Since(2019000015, MeasurementAnnotations, ObjectAnnotations.Get());
    archive(SymbolAnnotations);
    archive(TrussAnnotations);
    archive(LightingFixtureFocus);
    if (archive.GetVersion() >= 2021000026) {
        archive(LightingFixtureFilters);
        archive(LightingFixtureGobos);
    } else {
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
