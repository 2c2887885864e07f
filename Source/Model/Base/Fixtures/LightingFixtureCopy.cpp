/*
 * Copies one lamp into another, either as a full clone or as settings taken over by a lamp that
 * stays what it is. CopyProperties steers this by flags: CopyTypeData replaces what defines the
 * type, through CopyDefinitionFrom, and CopyState takes over what the user has set, through
 * CopySettingsFrom. The definition goes first because the settings are matched against the ranges
 * and light sources in place by then. Child objects are cloned for the receiving project, and the
 * mechanics are marked as stale at the end.
 */
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureAccessoryBody.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"

namespace Model::Base {

// The copy is made for the target project from the start, so that the children cloned into it
// belong there too.
std::unique_ptr<Object> LightingFixture::Clone(Project* target) const {
    auto copy = std::make_unique<LightingFixture>(target, Type);
    copy->CopyProperties(*this, CopyTypeData | CopyState);
    return copy;
}

void LightingFixture::CopyProperties(const Object& source, uint32_t flags) {
    Fixture::CopyProperties(source, flags);
    const auto* fixture = dynamic_cast<const LightingFixture*>(&source);
    // The base class has copied its share by now, even if the source is another kind of object.
    // Copying from itself has to stop here, since the lists are cleared before they are refilled.
    if (!fixture || fixture == this) return;
    Document::WriteTransactionLock lock(GetDocument());
    PlotBlock->CopyProperties(*fixture->PlotBlock.Get(), flags);
    const bool sameType = library.identifier == fixture->library.identifier;
    if (flags & CopyTypeData) CopyDefinitionFrom(*fixture);
    if (flags & CopyState) {
        CopySettingsFrom(*fixture);
        // Another type comes with what hangs on it. What both can do is part of the look that it takes.
        if (sameType) {
            ExternalAccessory.Assign(fixture->ExternalAccessory);
            // Comes after both accessories are assigned. NotifyPropertyChanged can reset the iris
            // or the leaves when an accessory changes, and this puts the source's values in place
            // afterwards.
            Controls = fixture->Controls;
        }
        PlotSymbolUse.Assign(fixture->PlotSymbolUse);
        PlotSymbolColorByFilter.Assign(fixture->PlotSymbolColorByFilter);
        PlotSymbolFocus.Assign(fixture->PlotSymbolFocus);
        PlotSymbolSnap.Assign(fixture->PlotSymbolSnap);
        PlotSymbolShowOptics.Assign(fixture->PlotSymbolShowOptics);
        PlotSymbolShowWattage.Assign(fixture->PlotSymbolShowWattage);
        // The selected lens is looked up in this lamp's own list, because its position may differ
        // there. Lenses match by library identifier, or by name if neither has a valid one.
        // Without a match, or without a selected lens in the source, the present choice stays.
        for (uint32_t i = 0; i < std::min(LightSources.GetCount(), fixture->LightSources.GetCount()); ++i) {
            const LightingFixtureOptics* wanted = fixture->LightSources[i]->GetActiveOptics();
            const auto& lenses = LightSources[i]->Optics;
            // Names are those of the library from which each lamp came, which may have changed them.
            auto isWanted = [&](const LightingFixtureOptics& lens) {
                return lens.LibraryIdentifier == wanted->LibraryIdentifier &&
                       (lens.LibraryIdentifier.IsValid() || lens.Name == wanted->Name);
            };
            for (uint32_t k = 0; wanted && k < lenses.GetCount(); ++k)
                if (isWanted(*lenses[k])) LightSources[i]->ActiveOptics.Assign(int32_t(k));
        }
    }
    if (fixture->SlotFrames) {
        // Done whatever the flags are. The slots of this lamp decide what is taken along, except
        // that gobos also come with a lamp of the same type.
        auto frames = fixture->SlotFrames->Clone(GetProject(), HasFilterSlot, HasGoboSlot || sameType);
        frames->isLocal = true;
        SlotFrames.Set(std::move(frames), false);
    }
    if (flags & CopyTypeData) {
        Wheels.Clear();
        for (const LightingFixtureWheel* wheel : fixture->Wheels) Wheels.Add(wheel->Clone(GetProject()));
    } else if ((flags & CopyState) && sameType) {
        // Wheels stay and only their frame lists are exchanged, and only where the identifiers
        // differ. The smaller count limits the loop, in case the two lamps have different numbers
        // of wheels.
        for (uint32_t i = 0; i < std::min(Wheels.GetCount(), fixture->Wheels.GetCount()); ++i) {
            const FrameList *from = fixture->Wheels[i]->FrameList.Get(), *to = Wheels[i]->FrameList.Get();
            if (from && (!to || to->GetIdentifier() != from->GetIdentifier()))
                Wheels[i]->FrameList.Set(from->Clone(GetProject()), false);
        }
    }
    beamDriver_.PhotometryChanged();
    // Has to come before RefreshControllers, which ends by requesting the mechanics update that
    // should find this flag cleared.
    MechanicsValid = false;
    FinishReading();
    RefreshControllers();
}

// Plain fields are copied through tables of member pointers, so a new field of the type has to be
// added to one of them or clones will lack it. Parts, light sources and accessories are replaced
// as a whole.
void LightingFixture::CopyDefinitionFrom(const LightingFixture& from) {
    static constexpr float LightingFixture::*Numbers[] = {
        &LightingFixture::PanRange,           &LightingFixture::PanTrim,           &LightingFixture::PanMinTime,
        &LightingFixture::TiltRange,          &LightingFixture::TiltTrim,          &LightingFixture::TiltMinTime,
        &LightingFixture::PitchRange,         &LightingFixture::PitchMinTime,      &LightingFixture::MinStrobeFrequency,
        &LightingFixture::MaxStrobeFrequency, &LightingFixture::MinStrobeDuration, &LightingFixture::MaxStrobeDuration};
    static constexpr bool LightingFixture::*Switches[] = {
        &LightingFixture::PanInverse,          &LightingFixture::TiltInverse,      &LightingFixture::PitchInverse,
        &LightingFixture::HasFilterSlot,       &LightingFixture::HasGoboSlot,      &LightingFixture::AcceptsYoke,
        &LightingFixture::IsManuallyFocusable, &LightingFixture::AcceptsFrontMount};
    static constexpr FilterColor LightingFixture::*Flags[] = {
        &LightingFixture::CyanFlagColor, &LightingFixture::MagentaFlagColor, &LightingFixture::YellowFlagColor,
        &LightingFixture::WarmFlagColor, &LightingFixture::ColdFlagColor};
    for (auto field : Numbers) this->*field = from.*field;
    for (auto field : Switches) this->*field = from.*field;
    for (auto field : Flags) this->*field = from.*field;
    CellCount = from.CellCount;
    FramingShutters = from.FramingShutters;
    PowerConnectorLocation = from.PowerConnectorLocation;

    Parts.Clear();
    // Each part is cloned, as both lamps own theirs and may belong to different projects.
    for (const LightingFixturePart* part : from.Parts) Parts.Add(part->Clone(GetProject()));
    LightSources.Clear();
    for (const LightingFixtureLightSource* source : from.LightSources) LightSources.Add(source->Clone(GetProject()));
    auto copyAccessory = [&](auto& to, const LightingFixture* accessory) {
        // A source without this accessory empties the place here, so that an old one does not stay
        // behind.
        if (!accessory) return to.Set(nullptr, false);
        auto copy = std::make_unique<LightingFixture>(GetProject(), accessory->Type);
        // Copies the accessory in full, whatever flags the lamp itself was copied with. Mount
        // takes ownership of it.
        copy->CopyProperties(*accessory, CopyTypeData | CopyState);
        Mount(to, std::move(copy));
    };
    copyAccessory(FrontMount, from.FrontMount.Get());
    copyAccessory(Yoke, from.Yoke.Get());
}

// Takes over what the user can set on lamps of either type, so it must not assume that both have
// the same definition.
void LightingFixture::CopySettingsFrom(const LightingFixture& from) {
    VideoStream.Set(from.VideoStream, false);
    static constexpr DocumentProperty<bool> LightingFixture::*BoolSettings[] = {
        &LightingFixture::DisplayTestCard, &LightingFixture::InvertPan,     &LightingFixture::InvertTilt,
        &LightingFixture::InvertPitch,     &LightingFixture::InvertZoom,    &LightingFixture::InvertIris,
        &LightingFixture::InvertColorMix,  &LightingFixture::SimulateFocus, &LightingFixture::ThrowsLightOverride,
        &LightingFixture::UsePhotometry};
    for (auto setting : BoolSettings) (this->*setting).Assign(from.*setting);
    IntensityScale.Assign(from.IntensityScale);
    // Degrees at the ends of another range are other places.
    if (PanRange == from.PanRange) {
        // Limits are copied only for equal ranges, and pan and tilt are judged separately. After a
        // copy of the definition the ranges are equal already, so a clone keeps its limits.
        LimitPanStart.Assign(from.LimitPanStart);
        LimitPanEnd.Assign(from.LimitPanEnd);
    }
    if (TiltRange == from.TiltRange) {
        LimitTiltStart.Assign(from.LimitTiltStart);
        LimitTiltEnd.Assign(from.LimitTiltEnd);
    }
    // Copied for other types too, unlike the external accessory, which CopyProperties takes only
    // from the same type.
    InternalAccessory.Assign(from.InternalAccessory);
}

} // namespace Model::Base
