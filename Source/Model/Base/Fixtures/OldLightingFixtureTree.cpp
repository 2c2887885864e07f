/*
 * Builds the light source, parts, plot symbol, shutter depths and accessories of a LightingFixture
 * from the fields of older tree records. Nothing is kept between calls; the functions work on the
 * archive's node and on the fixture they are given. The fixture's type, ranges and times must be
 * loaded first, since the parts and the light source are chosen by them. ConvertBarnDoors needs
 * the light source in place, and the source of a moving head refers by index to the third part
 * that AddParts makes.
 */
#include "Model/Base/Fixtures/OldLightingFixtureTree.h"

#include "Core/Types/ColourScience.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"

namespace Model::Base::OldLightingFixtureTree {

using namespace Core;
using Core::IO::BlockTree;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Types = LightingFixture::Types;

namespace {

using Apertures = std::vector<LightingFixtureLightSource::Aperture>;

/// One for each cell, row by row, over a body of that size.
Apertures MakeGridApertures(uint32_t apertureType, bool isSquare, uint32_t columns, uint32_t rows, float width,
                            float height, float size) {
    constexpr uint64_t MaximumApertures = 65535;
    const ApertureFamily family = GetApertureFamily(apertureType);
    const bool isRound = family == ApertureFamily::Circle;
    // Multiplied in 64 bits, so that large counts from a file cannot wrap around before the cap
    // applies.
    const uint64_t count = std::min(uint64_t(columns) * rows, MaximumApertures);
    const float longer = std::max(width, height);
    // A body of 0.6 by 0.3 with size 0.5 becomes 0.5 by 0.25. The longer side is taken beforehand,
    // because width changes before height is scaled.
    if (longer > 0 && (count > 1 || family == ApertureFamily::Rectangle)) {
        // The longer side has the size.
        width = width / longer * size;
        height = height / longer * size;
    } else {
        width = height = size;
    }
    // Without columns or rows the count is 0 and the loop does not run, so the quotients by zero
    // go nowhere and the list stays empty.
    const float stepX = width / float(columns), stepY = height / float(rows);
    const float smaller = std::min(stepX, stepY);
    const bool isEven = isSquare || (isRound && count > 1);
    Apertures apertures;
    for (uint32_t i = 0; i < count; ++i) {
        // Cells count from 1. Centres are relative to the middle of the grid: with four columns
        // over 0.5 the step is 0.125, and the first centre lies at 0.0625 - 0.25 = -0.1875.
        apertures.push_back({.Cell = i + 1,
                             .Center = {(float(i % columns) + 0.5f) * stepX - width / 2,
                                        (float(i / columns) + 0.5f) * stepY - height / 2},
                             .DimA = isEven ? smaller : stepX,
                             .DimB = isEven ? smaller : stepY});
    }
    return apertures;
}

} // namespace

void AddLightSource(TreeArchive& archive, LightingFixture& fixture,
                    const LightingFixtureLightSource::Colors& auxiliaryColors) {
    // These starting values hold where the record has no body block: a lamp that throws light,
    // over a square of 0.3.
    uint32_t throwsLight = 1, showsVideo = 0, columns = 0, rows = 0;
    float temperature = 0, width = 0.3f, height = 0.3f, apertureWidth = 0.25f;
    auto source = std::make_unique<LightingFixtureLightSource>(fixture.GetProject());
    archive(u"ApertureType"_s, source->ApertureType);
    archive(u"CellRows"_s, rows);
    archive(u"CellColumns"_s, columns);
    archive(u"ThrowsLight"_s, throwsLight);
    archive(u"ProjectsVideo"_s, showsVideo);
    archive(u"ColorTemperature"_s, temperature);
    archive(u"LampTechnology"_s, source->LampTechnology);
    if (const BlockTree* body = archive.GetNode().FindChild(u"Body"_s)) {
        TreeArchive fields(archive.GetReadingContext(), *body, fixture.GetProject());
        fields(u"BodyWidth"_s, width);
        fields(u"BodyHeight"_s, height);
        fields(u"BodyApertureWidth"_s, apertureWidth);
    }
    using enum LightingFixtureLightSource::Kinds;
    // Video wins over light, so a record with both flags becomes a projector.
    source->Kind = showsVideo ? VideoProjector : throwsLight ? Lamp : None;
    // Index 2 is the head: AddParts adds the base, the yoke and then the body of a moving head.
    // For the other types the source sits on the first part.
    source->HostPartIndex = fixture.Type == Types::MovingHead ? 2 : 0;
    source->WhiteColor = Core::Types::ColourScience::TemperatureToChromaticity(temperature);
    source->AuxiliaryColors = auxiliaryColors;
    // Has to come before the move below, which leaves source empty.
    source->Apertures =
        MakeGridApertures(source->ApertureType, showsVideo != 0, columns, rows, width, height, apertureWidth);
    fixture.LightSources.Add(std::move(source));
}

void AddParts(TreeArchive& archive, LightingFixture& fixture) {
    // A body that cannot be read marks the archive as failed, but its part is added all the same.
    // So the indices stay right and callers get a part they can use. The fixture owns it.
    auto add = [&](const char16_t* key) {
        auto part = std::make_unique<LightingFixturePart>(fixture.GetProject());
        if (!archive(String::FromLiteral(key), *part->Body.Get())) archive.SetFailed();
        fixture.Parts.Add(std::move(part));
        return fixture.Parts[fixture.Parts.GetCount() - 1];
    };
    // Hangs a part on an earlier one, given by its index; the axis lies at the distance below the
    // host's origin.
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
        fixture.Transformation.Load(Matrix4f::Translation(offset) * fixture.Transformation.Get());
    };
    using enum LightingFixturePart::Axes;
    switch (fixture.Type) {
    case Types::Simple:
    case Types::Conventional:
    case Types::OldConventional:
    case Types::FrontMount:
        add(u"Body");
        break;
    case Types::Mirror: {
        // A body 0.2 high and 0.6 long shifts the fixture by 0.1 in y and 0.3 in z.
        const LightingFixtureBody& body = *add(u"Body")->Body.Get();
        move({0, body.Height / 2, body.Length / 2});
        break;
    }
    case Types::MovingHead:
    case Types::Yoke: {
        // The connector's place was stored inside the base's block, though it belongs to the
        // fixture, so that block is opened once more for it.
        if (const BlockTree* base = archive.GetNode().FindChild(u"YokeBaseBody"_s)) {
            TreeArchive(archive.GetReadingContext(), *base, fixture.GetProject())(u"PowerConnectorLocation"_s,
                                                                                  fixture.PowerConnectorLocation);
        }
        const float baseLength = add(u"YokeBaseBody")->Body->Length;
        LightingFixturePart* yoke = add(u"YokeBody");
        // Only a moving head with a pitch range swings its yoke about z; otherwise the yoke pans
        // about y.
        const bool pitches = fixture.Type == Types::MovingHead && fixture.PitchRange > 0;
        turn(yoke, 0, pitches ? Pitch : Pan, baseLength, pitches ? Vector3f{0, 0, -1} : Vector3f{0, -1, 0},
             fixture.PanRange, fixture.PanMinTime);
        if (fixture.Type == Types::Yoke) break;
        // With a base of 0.2 and a yoke 0.4 long and 0.1 high, the tilt axis lies 0.4 + 0.2 - 0.05
        // = 0.55 below the base's origin. The fixture is then moved up by the same 0.55.
        const float distance = yoke->Body->Length + baseLength - yoke->Body->Height / 2;
        turn(add(u"Body"), 1, Tilt, distance, {1, 0, 0}, fixture.TiltRange, fixture.TiltMinTime);
        move({0, distance, 0});
        break;
    }
    }
}

void ReadPlotSymbol(TreeArchive& archive, LightingFixture& fixture) {
    auto symbol = std::make_unique<PlotSymbol>(fixture.GetProject());
    bool found = archive(u"PlotSymbol_v4"_s, *symbol);
    const BlockTree* older = archive.GetNode().FindChild(u"PlotSymbol_v3"_s);
    // The third version wraps the symbol in a block of its own. Where that block exists but cannot
    // be read, the second version is not tried.
    if (!found && older) {
        found = TreeArchive(archive.GetReadingContext(), *older, fixture.GetProject())(u"PlotSymbol"_s, *symbol);
    } else if (!found) {
        found = archive(u"PlotSymbol_v2"_s, *symbol);
    }
    // Without a readable symbol the fixture keeps the one it has.
    if (found) fixture.PlotSymbol.Set(std::move(symbol), false);

    // Old files give the angle of the steps in which it turns.
    float angle = 0;
    if (archive(u"PlotSymbolSnap_v2"_s, fixture.PlotSymbolSnap) || !archive(u"PlotSymbolSnap"_s, angle)) return;
    // Limits between the usual steps turn the angle into an index: 30 gives 1, 45 gives 2, 90
    // gives 3. Below 15 and from 135 on it is 0.
    fixture.PlotSymbolSnap.Load(angle < 15 ? 0 : angle < 37 ? 1 : angle < 67 ? 2 : angle < 135 ? 3 : 0);
}

void ConvertBarnDoors(LightingFixture& fixture) {
    const LightingFixtureOptics* optics =
        fixture.LightSources.IsEmpty() ? nullptr : fixture.LightSources[0]->GetActiveOptics();
    if (fixture.ExternalAccessory != LightingFixture::BarnDoors || !optics) return;
    // Scales the opening, 1 - depth, and not the depth. With a mean angle of 45 the part is 0.25,
    // and a depth of 0.2 becomes 1 - 0.25 * 0.8 = 0.8; a closed door stays at 1. A second call
    // would scale again.
    const float part = optics->MaxField.GetMeanAngle() / 180;
    for (float& depth : fixture.Controls.FramingShutterDepths) depth = 1 - part * (1 - depth);
}

std::vector<std::unique_ptr<LightingFixture>> ReadFollowingAccessories(TreeArchive& archive) {
    constexpr uint32_t MaximumFollowing = 2;
    std::vector<std::unique_ptr<LightingFixture>> accessories;
    const BlockTree* parent = archive.GetNode().GetParent();
    if (!parent) return accessories;
    uint32_t following = 0;
    bool passed = false;
    for (const BlockTree* node : parent->GetChildren()) {
        // Counts the nodes after this one whether or not they hold an accessory, so another kind
        // of node uses up one of the two places.
        if (passed && following++ < MaximumFollowing) {
            const BlockTree* record = node->FindChild(String::FromLiteral(LightingFixture::TreeName));
            std::unique_ptr<Fixture> read =
                record ? Fixture::ReadTree(archive.GetReadingContext(), *record, archive.GetProject()) : nullptr;
            std::unique_ptr<LightingFixture> accessory(static_cast<LightingFixture*>(read.release()));
            // What is not an accessory is dropped here and freed with its pointer.
            if (accessory && accessory->IsAccessory()) accessories.push_back(std::move(accessory));
        }
        // Set at the end of the round, so that the fixture's own node is not taken for a follower.
        passed |= node == &archive.GetNode();
    }
    return accessories;
}

} // namespace Model::Base::OldLightingFixtureTree
