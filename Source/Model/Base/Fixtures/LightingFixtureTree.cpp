/*
 * Stores a fixture as a tree of named keys and reads trees of many earlier layouts. TreeFields
 * runs in both directions and leaves the child objects to ReadChildren and WriteChildren. On
 * reading, the type and the auxiliary colours must be known before the children, and fields that
 * refer to light sources come after them. Where a key is missing or the version is old, earlier
 * keys are tried or OldLightingFixtureTree converts what was found.
 */
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"
#include "Model/Base/Fixtures/OldLightingFixtureTree.h"

namespace Model::Base {

using namespace Core;

namespace {

// Since these versions trees have
constexpr uint32_t OwnPlotPlacements = 20003000;
// placements of the plot block that can be kept; those of older trees are reset after reading
constexpr uint32_t PlotBlockPlacements = 20007003;
// accessories inside the node of their fixture, under a key for each slot
constexpr uint32_t MountedAccessories = 20009002;
// Before this revision of the library's scheme, fixtures had bodies instead of parts.
constexpr uint32_t PartsScheme = 11;

} // namespace

// Offers each child node to one class after another until one accepts it. Nodes that none of them
// accepts are passed over without failing the archive.
void LightingFixture::ReadChildren(TreeArchive& archive, const Colors& auxiliaryColors) {
    ProjectDeserializationContext& context = archive.GetReadingContext();
    for (const BlockTree* node : archive.GetNode().GetChildren()) {
        if (archive.HasFailed()) return;
        if (auto optics = LightingFixtureOptics::ReadTree(context, *node, GetProject())) {
            // A lens directly under the fixture has no light source of its own. The first one
            // causes a source to be made if there is none yet, and later ones join the same
            // source.
            if (LightSources.IsEmpty()) OldLightingFixtureTree::AddLightSource(archive, *this, auxiliaryColors);
            LightSources[0]->Optics.Add(std::move(optics));
            // Repeated after each lens, since the source has to take account of its longer list.
            LightSources[0]->FinishReading();
        } else if (auto part = LightingFixturePart::ReadTree(context, *node, GetProject())) {
            Parts.Add(std::move(part));
        } else if (auto source = LightingFixtureLightSource::ReadTree(
                       context, *node, GetProject(), Type == Types::MovingHead ? 2 : 0, auxiliaryColors)) {
            LightSources.Add(std::move(source));
        } else if (auto wheel = LightingFixtureWheel::ReadTree(context, *node, GetProject())) {
            Wheels.Add(std::move(wheel));
        } else if (auto frames = FrameList::ReadTree(context, *node, GetProject())) {
            SetSlotFrames(std::move(frames));
        }
    }
}

void LightingFixture::WriteChildren(TreeArchive& archive) const {
    ProjectSerializationContext& context = archive.GetWritingContext();
    BlockTree& node = archive.GetWritableNode();
    // The results are joined without a short cut, so the remaining children are still written
    // after one has failed. The failure is reported once at the end.
    bool done = true;
    for (const LightingFixturePart* part : Parts) done &= part->WriteTree(context, node);
    for (const LightingFixtureLightSource* source : LightSources) done &= source->WriteTree(context, node);
    for (const LightingFixtureWheel* wheel : Wheels) done &= wheel->WriteTree(context, node);
    done &= SlotFrames->WriteTree(context, node);
    if (!done) archive.SetFailed();
}

void LightingFixture::AccessoryField(TreeArchive& archive, const String& key,
                                     DocumentNodeProperty<LightingFixture>& slot) {
    if (!archive.IsReading()) {
        // An empty slot writes no node, and on reading a missing node leaves the slot as it is.
        if (!slot) return;
        BlockTree* node = BlockTree::Create(key, &archive.GetWritableNode());
        if (!slot->WriteRecordTree(archive.GetWritingContext(), *node)) archive.SetFailed();
        return;
    }
    const BlockTree* node = archive.GetNode().FindChild(key);
    // The key names the slot, and the accessory's own record is a child of that node, under the
    // name that fixtures have in trees.
    const BlockTree* record = node ? node->FindChild(String::FromLiteral(TreeName)) : nullptr;
    ProjectDeserializationContext& context = archive.GetReadingContext();
    // Entering can be refused, and then nothing is read. Once entered, the context has to be left
    // again whether or not the accessory could be read, so that happens before the result is
    // looked at.
    if (!record || !context.EnterObject()) return;
    std::unique_ptr<Fixture> accessory = ReadTree(context, *record, GetProject());
    context.LeaveObject();
    // The pointer comes back as the base class and is cast without a check, which relies on
    // ReadTree making lighting fixtures here. Ownership passes straight on to the new pointer.
    if (accessory) Mount(slot, std::unique_ptr<LightingFixture>(static_cast<LightingFixture*>(accessory.release())));
}

// Keys are looked up by name on reading, so the order here matters for what the steps need from
// one another, not for where the keys stand in the tree.
void LightingFixture::TreeFields(TreeArchive& archive) {
    const bool isReading = archive.IsReading();
    auto flag = [&](const String& key, auto& field) { archive.Bool32(key, field); };

    if (isReading) {
        // Read ahead of everything else, because ReadChildren passes on to light sources whether
        // this is a moving head. On writing the type follows the base class's fields.
        archive(u"Type"_s, Type);
        // From here on there is one conventional type, the one that TakesIris and others compare
        // with.
        if (Type == Types::OldConventional) Type = Types::Conventional;
        AffectsLight.Load(Type != Types::MovingHead);
    }
    FixtureFields(archive);
    // Comes after the base class's fields, so what an old tree held for these three placements is
    // discarded.
    if (isReading && GetProject() && !archive.Since(OwnPlotPlacements)) {
        for (auto* plot : {&PlotTopTransformation, &PlotFrontTransformation, &PlotSectionTransformation})
            plot->Load({});
    }
    if (!isReading) archive(u"Type"_s, Type);
    // Trees without a cell count give rows and columns: 4 by 8 makes 32 cells. The product is
    // formed in 64 bits, since 100000 by 100000 wouldn't fit into 32, and is clamped before it is
    // narrowed.
    if (!archive(u"CellCount"_s, CellCount) && isReading) {
        int32_t rows = 0, columns = 0;
        archive(u"CellRows"_s, rows);
        archive(u"CellColumns"_s, columns);
        CellCount = int32_t(std::clamp<int64_t>(int64_t(rows) * columns, 0, MaximumCells));
    }
    // The memory is charged before the children are read.
    if (isReading) CountCells(archive.GetReadingContext());
    archive(u"PanRange"_s, PanRange);
    archive(u"TiltRange"_s, TiltRange);
    archive(u"PitchRange"_s, PitchRange);
    archive(u"PanTrim"_s, PanTrim);
    archive(u"TiltTrim"_s, TiltTrim);
    flag(u"PanInverse"_s, PanInverse);
    flag(u"TiltInverse"_s, TiltInverse);
    flag(u"PitchInverse"_s, PitchInverse);
    archive(u"PanMinTime"_s, PanMinTime);
    archive(u"TiltMinTime"_s, TiltMinTime);
    archive(u"PitchMinTime"_s, PitchMinTime);
    archive(u"MinStrobeFrequency"_s, MinStrobeFrequency);
    archive(u"MaxStrobeFrequency"_s, MaxStrobeFrequency);
    archive(u"MinStrobeDuration"_s, MinStrobeDuration);
    archive(u"MaxStrobeDuration"_s, MaxStrobeDuration);

    StoredColors auxiliaryColors;
    if (isReading) {
        // Amber, of which files without the key know nothing.
        if (!archive(u"AuxiliaryLightColors"_s, auxiliaryColors)) auxiliaryColors.Append({250, 217, 148});
        const std::pair<const char16_t*, FilterColor*> flags[] = {{u"CyanFlagColor", &CyanFlagColor},
                                                                  {u"MagentaFlagColor", &MagentaFlagColor},
                                                                  {u"YellowFlagColor", &YellowFlagColor},
                                                                  {u"WarmFlagColor", &WarmFlagColor},
                                                                  {u"ColdFlagColor", &ColdFlagColor}};
        // Copied as raw bytes over the colour, so the layout of FilterColor in memory is part of
        // the file format.
        for (const auto& [key, color] : flags) archive.Bytes(String::FromLiteral(key), color, sizeof *color);
    } else if (!LightSources.IsEmpty()) {
        // The key holds one list for the whole fixture, so the first light source speaks for all.
        auxiliaryColors = ToStoredColors(LightSources[0]->AuxiliaryColors);
        archive(u"AuxiliaryLightColors"_s, auxiliaryColors);
    }
    flag(u"HasFilterSlot"_s, HasFilterSlot);
    flag(u"HasGoboSlot"_s, HasGoboSlot);
    // Trees without this key can have an older one, which is read into the same field.
    if (!archive(u"FramingShutters"_s, FramingShutters) && isReading) {
        archive(u"HasFramingShutters"_s, FramingShutters);
    }
    flag(u"IsManuallyFocusable"_s, IsManuallyFocusable);
    flag(u"AcceptsFrontMount"_s, AcceptsFrontMount);
    flag(u"AcceptsYoke"_s, AcceptsYoke);
    archive(u"PowerConnectorLocation"_s, PowerConnectorLocation);
    if (isReading) {
        // The colours have to be read by now, since light sources take them over as they are made.
        ReadChildren(archive, FromStoredColors(auxiliaryColors));
        // Checked after the children, as only then is it known that the tree brought no parts. A
        // library scheme of 10 without parts gets them made here; one of 11 stays as it is.
        if (library.schemeRevision < PartsScheme && Parts.IsEmpty()) OldLightingFixtureTree::AddParts(archive, *this);
    } else {
        WriteChildren(archive);
    }

    archive(u"Circuit"_s, Circuit);
    flag(u"InvertPan"_s, InvertPan);
    archive(u"LimitPanStart"_s, LimitPanStart);
    archive(u"LimitPanEnd"_s, LimitPanEnd);
    flag(u"InvertTilt"_s, InvertTilt);
    archive(u"LimitTiltStart"_s, LimitTiltStart);
    archive(u"LimitTiltEnd"_s, LimitTiltEnd);
    flag(u"InvertPitch"_s, InvertPitch);
    flag(u"InvertColorMix"_s, InvertColorMix);
    flag(u"SimulateFocus"_s, SimulateFocus);
    archive(u"InternalAccessory"_s, InternalAccessory);
    // The versions that read trees don't know the latest one.
    int32_t accessory = !isReading && ExternalAccessory == LatestAccessory ? 0 : ExternalAccessory;
    archive(u"ExternalAccessory"_s, accessory);
    if (isReading) {
        ExternalAccessory.Load(accessory);
        // Reading leaves the symbol to the helper, while writing below uses one fixed key for the
        // symbol and one for its snap.
        OldLightingFixtureTree::ReadPlotSymbol(archive, *this);
    } else {
        if (PlotSymbol) archive(u"PlotSymbol_v4"_s, *PlotSymbol.Get());
        archive(u"PlotSymbolSnap_v2"_s, PlotSymbolSnap);
    }
    archive(u"PlotSymbolUse"_s, PlotSymbolUse);
    flag(u"PlotSymbolColorByFilter"_s, PlotSymbolColorByFilter);
    archive(u"PlotSymbolFocus"_s, PlotSymbolFocus);
    flag(u"PlotSymbolShowOptics"_s, PlotSymbolShowOptics);
    flag(u"PlotSymbolShowWattage"_s, PlotSymbolShowWattage);
    flag(u"ThrowsLightOverride"_s, ThrowsLightOverride);
    // Has to wait for the children, because the choice of lens belongs to the first light source.
    if (isReading && !LightSources.IsEmpty()) archive(u"ActiveOptics"_s, LightSources[0]->ActiveOptics);
    WithValue(VideoStream, isReading, [&](MediaStreamBinding& binding) { archive(u"VideoStream"_s, binding.name); });
    archive(u"DisplayTestCard"_s, DisplayTestCard);

    archive(u"SlotFramesAngle"_s, Controls.SlotFramesAngle);
    archive(u"Zoom"_s, Controls.Zoom);
    archive(u"Iris"_s, Controls.Iris);
    archive(u"Focus"_s, Controls.Focus);
    archive(u"XScale"_s, Controls.XScale);
    archive(u"YScale"_s, Controls.YScale);
    archive(u"XKeystone"_s, Controls.XKeystone);
    archive(u"YKeystone"_s, Controls.YKeystone);
    // Stored as one block, so the number and type of the array's elements belong to the format;
    // the same goes for the angles.
    archive.Bytes(u"FramingShutterDepths"_s, Controls.FramingShutterDepths, sizeof Controls.FramingShutterDepths);
    archive.Bytes(u"FramingShutterAngles"_s, Controls.FramingShutterAngles, sizeof Controls.FramingShutterAngles);
    archive(u"FramingShuttersAngle"_s, Controls.FramingShuttersAngle);
    // Runs once the shutters and their angles are read, so that the conversion sees the complete
    // controls.
    if (isReading) OldLightingFixtureTree::ConvertBarnDoors(*this);

    PlotBlock->TreeFields(archive, u"PlotBlock"_s);
    AccessoryField(archive, u"FrontMount"_s, FrontMount);
    AccessoryField(archive, u"Yoke"_s, Yoke);
    // Trees from before this version have no accessories under the slot keys, so they are looked
    // for behind the fixture.
    if (isReading && GetProject() && !archive.Since(MountedAccessories)) {
        for (auto& accessory : OldLightingFixtureTree::ReadFollowingAccessories(archive)) {
            // Yokes go to the yoke's slot, everything else to the front. If several share a slot,
            // the last one mounted takes it.
            auto& slot = accessory->Type == Types::Yoke ? Yoke : FrontMount;
            Mount(slot, std::move(accessory));
        }
    }
    // Has to follow the plot block's own fields, which would otherwise bring the old placements
    // back.
    if (isReading && GetProject() && !archive.Since(PlotBlockPlacements)) {
        for (Placement plot : PlotPlacements) {
            PlotBlock->ResetPlotTransformation(plot, false);
        }
    }
}

} // namespace Model::Base
