#include "Core/Types/ColourScience.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"

namespace Model::Base {

using namespace Core;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

// Since these versions trees have
constexpr uint32_t OwnPlotPlacements = 20003000;
constexpr uint32_t PlotBlockPlacements = 20007003;
constexpr uint32_t MountedAccessories = 20009002;
// Before this revision of the library's scheme, fixtures had bodies instead of parts.
constexpr uint32_t PartsScheme = 11;

/// Damaged numbers leave the value that was there.
void Number(TreeArchive& archive, const Core::Types::String& key, float& value) {
    const float before = value;
    archive(key, value);
    if (archive.IsReading() && !std::isfinite(value)) value = before;
}
void Number(TreeArchive& archive, const Core::Types::String& key, DocumentProperty<float>& property) {
    WithValue(property, archive.IsReading(), [&](float& value) { Number(archive, key, value); });
}

} // namespace

// --- what old files have instead ---

namespace {

using Apertures = std::vector<LightingFixtureLightSource::Aperture>;

/// One for each cell, row by row, over a body of that size.
Apertures MakeGridApertures(uint32_t apertureType, bool isSquare, uint32_t columns, uint32_t rows, float width,
                            float height, float size) {
    constexpr uint64_t MaximumApertures = 65535;
    const ApertureFamily family = GetApertureFamily(apertureType);
    const bool isRound = family == ApertureFamily::Circle;
    const uint64_t count = std::min(uint64_t(columns) * rows, MaximumApertures);
    const float longer = std::max(width, height);
    if (longer > 0 && (count > 1 || family == ApertureFamily::Rectangle)) {
        // The longer side has the size.
        width = width / longer * size;
        height = height / longer * size;
    } else {
        width = height = size;
    }
    const float stepX = width / float(columns), stepY = height / float(rows);
    const float smaller = std::min(stepX, stepY);
    const bool isEven = isSquare || (isRound && count > 1);
    Apertures apertures;
    for (uint32_t i = 0; i < count; ++i) {
        apertures.push_back({.Cell = i + 1,
                             .Center = {(float(i % columns) + 0.5f) * stepX - width / 2,
                                        (float(i / columns) + 0.5f) * stepY - height / 2},
                             .DimA = isEven ? smaller : stepX,
                             .DimB = isEven ? smaller : stepY});
    }
    return apertures;
}

} // namespace

/// Light sources once were a few fields of the fixture.
void LightingFixture::AddOldLightSource(TreeArchive& archive, const Colors& auxiliaryColors) {
    uint32_t throwsLight = 1, showsVideo = 0, columns = 0, rows = 0;
    float temperature = 0, width = 0.3f, height = 0.3f, apertureWidth = 0.25f;
    auto source = std::make_unique<LightingFixtureLightSource>(GetProject());
    archive(u"ApertureType"_s, source->ApertureType);
    archive(u"CellRows"_s, rows);
    archive(u"CellColumns"_s, columns);
    archive(u"ThrowsLight"_s, throwsLight);
    archive(u"ProjectsVideo"_s, showsVideo);
    archive(u"ColorTemperature"_s, temperature);
    archive(u"LampTechnology"_s, source->LampTechnology);
    if (const BlockTree* body = archive.GetNode().FindChild(u"Body"_s)) {
        TreeArchive fields(archive.GetReadingContext(), *body, GetProject());
        fields(u"BodyWidth"_s, width);
        fields(u"BodyHeight"_s, height);
        fields(u"BodyApertureWidth"_s, apertureWidth);
    }
    using enum LightingFixtureLightSource::Kinds;
    source->Kind = showsVideo ? VideoProjector : throwsLight ? Lamp : None;
    source->HostPartIndex = Type == Types::MovingHead ? 2 : 0;
    source->WhiteColor = Core::Types::ColourScience::TemperatureToChromaticity(temperature);
    source->AuxiliaryColors = auxiliaryColors;
    source->Apertures =
        MakeGridApertures(source->ApertureType, showsVideo != 0, columns, rows, width, height, apertureWidth);
    LightSources.Add(std::move(source));
}

/// And parts were three bodies, in an order that followed from the type.
void LightingFixture::AddOldParts(TreeArchive& archive) {
    auto add = [&](const char16_t* key) {
        auto part = std::make_unique<LightingFixturePart>(GetProject());
        if (!archive(String::FromLiteral(key), *part->Body.Get())) archive.SetFailed();
        Parts.Add(std::move(part));
        return Parts[Parts.GetCount() - 1];
    };
    auto turn = [](LightingFixturePart* part, int32_t host, LightingFixturePart::Axes axis, float distance,
                   const Vector3f& direction, float range, float time) {
        part->HostPartIndex = host;
        part->HostAxis = axis;
        part->HostAxisIndex = 1;
        part->HostAxisOrigin = {0, -distance, 0};
        part->HostAxisDirection = direction;
        part->HostAxisRange = range;
        part->HostAxisMinTime = time;
    };
    auto move = [&](const Vector3f& offset) {
        Transformation.Load(Matrix4f::Translation(offset) * Transformation.Get());
    };
    using enum LightingFixturePart::Axes;
    switch (Type) {
    case Types::Simple:
    case Types::Conventional:
    case Types::OldConventional:
    case Types::FrontMount:
        add(u"Body");
        break;
    case Types::Mirror: {
        const LightingFixtureBody& body = *add(u"Body")->Body.Get();
        move({0, body.Height / 2, body.Length / 2});
        break;
    }
    case Types::MovingHead:
    case Types::Yoke: {
        if (const BlockTree* base = archive.GetNode().FindChild(u"YokeBaseBody"_s)) {
            TreeArchive(archive.GetReadingContext(), *base, GetProject())(u"PowerConnectorLocation"_s,
                                                                          PowerConnectorLocation);
        }
        const float baseLength = add(u"YokeBaseBody")->Body->Length;
        LightingFixturePart* yoke = add(u"YokeBody");
        const bool pitches = Type == Types::MovingHead && PitchRange > 0;
        turn(yoke, 0, pitches ? Pitch : Pan, baseLength, pitches ? Vector3f{0, 0, -1} : Vector3f{0, -1, 0}, PanRange,
             PanMinTime);
        if (Type == Types::Yoke) break;
        const float distance = yoke->Body->Length + baseLength - yoke->Body->Height / 2;
        turn(add(u"Body"), 1, Tilt, distance, {1, 0, 0}, TiltRange, TiltMinTime);
        move({0, distance, 0});
        break;
    }
    }
}

void LightingFixture::ReadPlotSymbol(TreeArchive& archive) {
    auto symbol = std::make_unique<Base::PlotSymbol>(GetProject());
    bool found = archive(u"PlotSymbol_v4"_s, *symbol);
    const BlockTree* older = archive.GetNode().FindChild(u"PlotSymbol_v3"_s);
    if (!found && older) {
        found = TreeArchive(archive.GetReadingContext(), *older, GetProject())(u"PlotSymbol"_s, *symbol);
    } else if (!found) {
        found = archive(u"PlotSymbol_v2"_s, *symbol);
    }
    if (found) PlotSymbol.Set(std::move(symbol), false);
}

/// Old files give the steps' angle.
void LightingFixture::ReadPlotSymbolSnap(TreeArchive& archive) {
    float angle = 0;
    if (archive(u"PlotSymbolSnap_v2"_s, PlotSymbolSnap) || !archive(u"PlotSymbolSnap"_s, angle)) return;
    PlotSymbolSnap.Load(angle < 15 ? 0 : angle < 37 ? 1 : angle < 67 ? 2 : angle < 135 ? 3 : 0);
}

/// Barn doors once were told how far they open, as part of the widest beam.
void LightingFixture::ConvertBarnDoors() {
    const LightingFixtureOptics* optics = LightSources.IsEmpty() ? nullptr : LightSources[0]->GetActiveOptics();
    if (ExternalAccessory != BarnDoors || !optics) return;
    const float part = optics->MaxField.GetMeanAngle() / 180;
    for (float& depth : Controls.FramingShutterDepths) depth = 1 - part * (1 - depth);
}

/// Accessories once followed their fixture as nodes of their own.
void LightingFixture::MountFollowing(TreeArchive& archive) {
    const BlockTree* parent = archive.GetNode().GetParent();
    if (!parent) return;
    constexpr uint32_t MaximumFollowing = 2;
    uint32_t following = 0;
    bool passed = false;
    for (const BlockTree* node : parent->GetChildren()) {
        if (passed && following++ < MaximumFollowing) {
            const BlockTree* record = node->FindChild(String::FromLiteral(TreeName));
            std::unique_ptr<Fixture> read =
                record ? ReadTree(archive.GetReadingContext(), *record, GetProject()) : nullptr;
            std::unique_ptr<LightingFixture> accessory(static_cast<LightingFixture*>(read.release()));
            if (accessory && accessory->Type == Types::FrontMount) {
                Mount(FrontMount, std::move(accessory));
            } else if (accessory && accessory->Type == Types::Yoke) {
                Mount(Yoke, std::move(accessory));
            }
        }
        passed |= node == &archive.GetNode();
    }
}

// --- the fields ---

void LightingFixture::ReadChildren(TreeArchive& archive, const Colors& auxiliaryColors) {
    ProjectDeserializationContext& context = archive.GetReadingContext();
    for (const BlockTree* node : archive.GetNode().GetChildren()) {
        if (archive.HasFailed()) return;
        if (auto optics = LightingFixtureOptics::ReadTree(context, *node, GetProject())) {
            if (LightSources.IsEmpty()) AddOldLightSource(archive, auxiliaryColors);
            LightSources[0]->Optics.Add(std::move(optics));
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
        if (!slot) return;
        BlockTree* node = BlockTree::Create(key, &archive.GetWritableNode());
        if (!slot->WriteRecordTree(archive.GetWritingContext(), *node)) archive.SetFailed();
        return;
    }
    const BlockTree* node = archive.GetNode().FindChild(key);
    const BlockTree* record = node ? node->FindChild(String::FromLiteral(TreeName)) : nullptr;
    ProjectDeserializationContext& context = archive.GetReadingContext();
    if (!record || !context.EnterObject()) return;
    std::unique_ptr<Fixture> accessory = ReadTree(context, *record, GetProject());
    context.LeaveObject();
    if (accessory) Mount(slot, std::unique_ptr<LightingFixture>(static_cast<LightingFixture*>(accessory.release())));
}

void LightingFixture::TreeFields(TreeArchive& archive) {
    const bool isReading = archive.IsReading();
    auto number = [&](const String& key, auto& field) { Number(archive, key, field); };
    auto flag = [&](const String& key, auto& field) { archive.Bool32(key, field); };

    if (isReading) {
        archive(u"Type"_s, Type);
        if (Type == Types::OldConventional) Type = Types::Conventional;
        AffectsLight.Load(Type != Types::MovingHead);
    }
    FixtureFields(archive);
    if (isReading && GetProject() && archive.GetVersion() < OwnPlotPlacements) {
        for (auto* plot : {&PlotTopTransformation, &PlotFrontTransformation, &PlotSectionTransformation})
            plot->Load({});
    }
    if (!isReading) archive(u"Type"_s, Type);
    if (!archive(u"CellCount"_s, CellCount) && isReading) {
        int32_t rows = 0, columns = 0;
        archive(u"CellRows"_s, rows);
        archive(u"CellColumns"_s, columns);
        CellCount = int32_t(std::clamp<int64_t>(int64_t(rows) * columns, 0, MaximumCells));
    }
    number(u"PanRange"_s, PanRange);
    number(u"TiltRange"_s, TiltRange);
    number(u"PitchRange"_s, PitchRange);
    number(u"PanTrim"_s, PanTrim);
    number(u"TiltTrim"_s, TiltTrim);
    flag(u"PanInverse"_s, PanInverse);
    flag(u"TiltInverse"_s, TiltInverse);
    flag(u"PitchInverse"_s, PitchInverse);
    number(u"PanMinTime"_s, PanMinTime);
    number(u"TiltMinTime"_s, TiltMinTime);
    number(u"PitchMinTime"_s, PitchMinTime);
    number(u"MinStrobeFrequency"_s, MinStrobeFrequency);
    number(u"MaxStrobeFrequency"_s, MaxStrobeFrequency);
    number(u"MinStrobeDuration"_s, MinStrobeDuration);
    number(u"MaxStrobeDuration"_s, MaxStrobeDuration);

    StoredColors auxiliaryColors;
    if (isReading) {
        // Amber, of which files without the key know nothing.
        if (!archive(u"AuxiliaryLightColors"_s, auxiliaryColors)) auxiliaryColors.Append({250, 217, 148});
        const std::pair<const char16_t*, FilterColor*> flags[] = {{u"CyanFlagColor", &CyanFlagColor},
                                                                  {u"MagentaFlagColor", &MagentaFlagColor},
                                                                  {u"YellowFlagColor", &YellowFlagColor},
                                                                  {u"WarmFlagColor", &WarmFlagColor},
                                                                  {u"ColdFlagColor", &ColdFlagColor}};
        for (const auto& [key, color] : flags) archive.Bytes(String::FromLiteral(key), color, sizeof *color);
    } else if (!LightSources.IsEmpty()) {
        auxiliaryColors = ToStoredColors(LightSources[0]->AuxiliaryColors);
        archive(u"AuxiliaryLightColors"_s, auxiliaryColors);
    }
    flag(u"HasFilterSlot"_s, HasFilterSlot);
    flag(u"HasGoboSlot"_s, HasGoboSlot);
    if (!archive(u"FramingShutters"_s, FramingShutters) && isReading) {
        archive(u"HasFramingShutters"_s, FramingShutters);
    }
    flag(u"IsManuallyFocusable"_s, IsManuallyFocusable);
    flag(u"AcceptsFrontMount"_s, AcceptsFrontMount);
    flag(u"AcceptsYoke"_s, AcceptsYoke);
    archive(u"PowerConnectorLocation"_s, PowerConnectorLocation);
    if (isReading) {
        ReadChildren(archive, FromStoredColors(auxiliaryColors));
        if (library.schemeRevision < PartsScheme && Parts.IsEmpty()) AddOldParts(archive);
    } else {
        WriteChildren(archive);
    }

    archive(u"Circuit"_s, Circuit);
    flag(u"InvertPan"_s, InvertPan);
    number(u"LimitPanStart"_s, LimitPanStart);
    number(u"LimitPanEnd"_s, LimitPanEnd);
    flag(u"InvertTilt"_s, InvertTilt);
    number(u"LimitTiltStart"_s, LimitTiltStart);
    number(u"LimitTiltEnd"_s, LimitTiltEnd);
    flag(u"InvertPitch"_s, InvertPitch);
    flag(u"InvertColorMix"_s, InvertColorMix);
    flag(u"SimulateFocus"_s, SimulateFocus);
    archive(u"InternalAccessory"_s, InternalAccessory);
    // The versions that read trees don't know the latest one.
    int32_t accessory = !isReading && ExternalAccessory == LatestAccessory ? 0 : ExternalAccessory;
    archive(u"ExternalAccessory"_s, accessory);
    if (isReading) {
        ExternalAccessory.Load(accessory);
        ReadPlotSymbol(archive);
        ReadPlotSymbolSnap(archive);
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
    if (isReading && !LightSources.IsEmpty()) archive(u"ActiveOptics"_s, LightSources[0]->ActiveOptics);
    WithValue(VideoStream, isReading, [&](MediaStreamBinding& binding) { archive(u"VideoStream"_s, binding.name); });
    archive(u"DisplayTestCard"_s, DisplayTestCard);

    number(u"SlotFramesAngle"_s, Controls.SlotFramesAngle);
    number(u"Zoom"_s, Controls.Zoom);
    number(u"Iris"_s, Controls.Iris);
    number(u"Focus"_s, Controls.Focus);
    number(u"XScale"_s, Controls.XScale);
    number(u"YScale"_s, Controls.YScale);
    number(u"XKeystone"_s, Controls.XKeystone);
    number(u"YKeystone"_s, Controls.YKeystone);
    archive.Bytes(u"FramingShutterDepths"_s, Controls.FramingShutterDepths, sizeof Controls.FramingShutterDepths);
    archive.Bytes(u"FramingShutterAngles"_s, Controls.FramingShutterAngles, sizeof Controls.FramingShutterAngles);
    number(u"FramingShuttersAngle"_s, Controls.FramingShuttersAngle);
    if (isReading) ConvertBarnDoors();

    PlotBlock->TreeFields(archive, u"PlotBlock"_s);
    AccessoryField(archive, u"FrontMount"_s, FrontMount);
    AccessoryField(archive, u"Yoke"_s, Yoke);
    if (isReading && GetProject() && archive.GetVersion() < MountedAccessories) MountFollowing(archive);
    if (isReading && GetProject() && archive.GetVersion() < PlotBlockPlacements) {
        for (Placement plot : {Placement::PlotTop, Placement::PlotFront, Placement::PlotSection}) {
            PlotBlock->ResetPlotTransformation(plot, false);
        }
    }
}

} // namespace Model::Base
