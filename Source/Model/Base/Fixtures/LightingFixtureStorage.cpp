/*
 * Stores a fixture as a stream and makes it usable again after reading. One routine serves both
 * directions, and nothing but position tells the fields apart, so reading and writing must take
 * the same path for the same version. Old records keep auxiliary colours with the fixture, newer
 * ones with each light source, and StreamFields carries them across. FinishReading then builds
 * bodies, beams and mechanics from the fields, in an order where each step uses the ones before.
 */
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"
#include "Model/Base/Project/ObjectFactory.h"

namespace Model::Base {

using namespace Core;

namespace {

// Since these versions records have
constexpr uint32_t SourceColors = 230000009; // auxiliary colours with each light source, not with the fixture
// an external accessory that earlier ones don't know; records written for those get 0 in its place
constexpr uint32_t LatestAccessorySince = 240000012;

/// Numbers from files end in beams and matrices.
void Number(StreamArchive& archive, float& value) {
    archive.Finite(value, -1e6f, 1e6f, value);
}
void Number(StreamArchive& archive, DocumentProperty<float>& property) {
    archive.Finite(property, -1e6f, 1e6f, property);
}

} // namespace

LightingFixture::StoredColors LightingFixture::ToStoredColors(const Colors& colors) {
    StoredColors stored;
    for (const XyyColor& color : colors) stored.Append(FilterColor{.color = color}.GetUnadaptedColor());
    return stored;
}

LightingFixture::Colors LightingFixture::FromStoredColors(const StoredColors& stored) {
    Colors colors;
    for (Core::Types::Color color : stored) colors.Append(FilterColor::FromSrgb(color).color);
    return colors;
}

// A flag comes first and tells whether an accessory's record follows, so an empty slot takes up no
// more than the flag.
void LightingFixture::AccessoryField(StreamArchive& archive, DocumentNodeProperty<LightingFixture>& slot) {
    bool isMounted = bool(slot);
    archive(isMounted);
    // After a failed read the flag means nothing, so nothing more is taken from the stream.
    if (!isMounted || archive.HasFailed()) return;
    if (!archive.IsReading()) {
        slot->WriteRecordStream(archive.GetWritingContext(), archive.GetWriter());
        return;
    }
    std::unique_ptr<Object> object =
        ObjectFactory::ReadStream(archive.GetReadingContext(), archive.GetReader(), GetProject());
    // The factory makes whatever class the record names. Anything but a lighting fixture fails the
    // archive and is freed with the pointer.
    if (auto* fixture = dynamic_cast<LightingFixture*>(object.get())) {
        // Ownership is given up before the new pointer takes it, so the object never has two
        // owners.
        object.release();
        Mount(slot, std::unique_ptr<LightingFixture>(fixture));
    } else {
        archive.SetFailed();
    }
}

void LightingFixture::Mount(DocumentNodeProperty<LightingFixture>& slot, std::unique_ptr<LightingFixture> accessory) {
    // The host is set first, so the accessory already knows it when the slot takes it over.
    accessory->HostFixture.Set(this, false);
    slot.Set(std::move(accessory), false);
}

void LightingFixture::CountCells(ProjectDeserializationContext& context) const {
    // Charges the context for the cells that the mechanics will need. The count is clamped here as
    // well, because FinishReading clamps the field itself only later.
    context.TakeMemory(uint64_t(std::clamp(CellCount, 0, MaximumCells)) * sizeof(RealTime::MechanicalComponents::Cell));
}

// New fields must be tied to a version at the place where they stand; a field added or moved
// without that shifts everything behind it in existing records.
void LightingFixture::StreamFields(StreamArchive& archive) {
    auto number = [&](auto&... fields) { (Number(archive, fields), ...); };
    auto fields = [&](auto&... fields) { (archive(fields), ...); };

    fields(Type);
    FixtureFields(archive);
    fields(CellCount);
    if (archive.IsReading()) CountCells(archive.GetReadingContext());
    number(PanRange, TiltRange, PitchRange, PanTrim, TiltTrim);
    fields(PanInverse, TiltInverse, PitchInverse);
    number(PanMinTime, TiltMinTime, PitchMinTime);
    number(MinStrobeFrequency, MaxStrobeFrequency, MinStrobeDuration, MaxStrobeDuration);
    StoredColors auxiliaryColors;
    // In old records the list stands ahead of the light sources, so on reading it waits in a local
    // until the end. On writing the first source speaks for all, and a fixture without sources
    // still writes an empty list to keep the layout.
    if (!archive.Since(SourceColors)) {
        if (!archive.IsReading() && !LightSources.IsEmpty()) {
            auxiliaryColors = ToStoredColors(LightSources[0]->AuxiliaryColors);
        }
        fields(auxiliaryColors);
    }
    if (archive.Since(230000015))
        fields(CyanFlagColor, MagentaFlagColor, YellowFlagColor, WarmFlagColor, ColdFlagColor);
    fields(HasFilterSlot, HasGoboSlot, FramingShutters, IsManuallyFocusable, AcceptsFrontMount, AcceptsYoke);
    fields(PowerConnectorLocation);

    archive.Items(Parts);
    archive.Items(LightSources);
    archive.Items(Wheels);
    // If the frames can't be read, the fixture keeps those it has.
    if (!archive.IsReading()) {
        SlotFrames->WriteStream(archive.GetWritingContext(), archive.GetWriter());
    } else if (auto frames = FrameList::ReadStream(archive.GetReadingContext(), archive.GetReader(), GetProject())) {
        SetSlotFrames(std::move(frames));
    }

    if (!archive.Since(2019000002)) fields(Circuit);
    archive.Since(240000002, Location);
    fields(InvertPan);
    number(LimitPanStart, LimitPanEnd);
    fields(InvertTilt);
    number(LimitTiltStart, LimitTiltEnd);
    fields(InvertPitch);
    if (archive.Since(2019001002)) {
        number(IntensityScale);
        fields(InvertZoom, InvertIris);
    }
    fields(InvertColorMix, SimulateFocus, InternalAccessory);
    int32_t accessory = ExternalAccessory;
    // Changes the local copy alone; the fixture keeps its accessory when it is written for an
    // older version.
    if (!archive.IsReading() && !archive.Since(LatestAccessorySince) && accessory == LatestAccessory) accessory = 0;
    fields(accessory);
    if (archive.IsReading()) ExternalAccessory.Load(accessory);
    fields(PlotSymbolSnap, PlotSymbolUse, PlotSymbolColorByFilter, PlotSymbolFocus, PlotSymbolShowOptics);
    fields(PlotSymbolShowWattage, ThrowsLightOverride);
    archive.Since(220000008, UsePhotometry);
    WithValue(VideoStream, archive.IsReading(), [&](MediaStreamBinding& binding) { fields(binding.name); });
    fields(DisplayTestCard);

    number(Controls.SlotFramesAngle);
    if (archive.Since(230000021)) number(Controls.FilamentAngle);
    number(Controls.Zoom, Controls.Iris, Controls.Focus);
    if (archive.Since(240000004)) number(Controls.XSegment, Controls.YSegment);
    number(Controls.XScale, Controls.YScale, Controls.XKeystone, Controls.YKeystone);
    if (archive.Since(2022000007)) number(Controls.XShift, Controls.YShift);
    for (float& depth : Controls.FramingShutterDepths) number(depth);
    for (float& angle : Controls.FramingShutterAngles) number(angle);
    number(Controls.FramingShuttersAngle);

    if (archive.Since(2021000016)) fields(*Annotation.Get());
    fields(*PlotBlock.Get());
    AccessoryField(archive, FrontMount);
    AccessoryField(archive, Yoke);
    if (!archive.IsReading() || archive.Since(SourceColors)) return;
    // Old records have one set for the whole fixture, so each light source gets the same colours.
    for (LightingFixtureLightSource* source : LightSources) source->AuxiliaryColors = FromStoredColors(auxiliaryColors);
}

// Has to run after all fields and children are there, whether they came from a stream or a tree.
void LightingFixture::FinishReading() {
    // What draws the fixture follows parts that may be gone now.
    DropExtensions();
    // Comes before the mechanics are rebuilt, as they make one entry for each cell.
    CellCount = std::clamp(CellCount, 0, MaximumCells);
    RemoveUnfitAccessories();
    // Bodies are built once unfit accessories are gone, and before the parts are put in order and
    // placed.
    for (LightingFixturePart* part : Parts) part->BuildBody(PowerConnectorLocation);
    UpdateAccessoryBody();
    OrderParts();
    RebuildBeams();
    PlaceParts();
    // Accessories follow once the parts of this fixture, which carry them, have been placed.
    for (LightingFixture* accessory : {FrontMount.Get(), Yoke.Get()})
        if (accessory) accessory->PlaceOnHost();
    // Comes last because it reads the cell count, parts, wheels and light sources as they finally
    // are.
    ResetMechanics();
}

bool LightingFixture::TakesIris() const {
    return Type == Types::Conventional && !LightSources.IsEmpty() &&
           LightSources[0]->Kind == LightingFixtureLightSource::Kinds::Lamp;
}

bool LightingFixture::HasIris() const {
    return InternalAccessory == IrisAccessory || HasCommand(Command::Type::Iris);
}

void LightingFixture::RemoveUnfitAccessories() {
    // The order matters: with the unfit iris taken out, HasIris can still be true through a
    // command. If it isn't, the stored value goes to 0, so PlaceAtRest doesn't close an iris that
    // isn't there.
    if (InternalAccessory == IrisAccessory && !TakesIris()) InternalAccessory.Load(0);
    if (!HasIris()) Controls.Iris = 0;
}

} // namespace Model::Base
