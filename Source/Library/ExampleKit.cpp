/*
 * Builds example fixtures in steps: Begin makes one with a stable identity, the Add functions hang
 * parts, light sources, optics and wheels on it, and Finish closes it. Later steps lean on earlier
 * ones: a source goes on the part added last, optics go to the source added last, and wheels and
 * optics derive their identifiers from the fixture's. Callers get references to what was added and
 * can change it further. Other functions draw gobos and plot symbols, or write the channels of a
 * mode through a ModeBuilder.
 */
#include "Library/ExampleKit.h"

#include "Core/Types/ColourScience.h"
#include "Model/Base/Project/Project.h"

namespace Library::ExampleKit {

using namespace Core;
using namespace Model::Base;
using Core::Types::Uuid;
using Core::Types::Composite::Vector3f;

namespace {
// Root of the identifiers made from plain numbers. Fixtures, gobos, their images and plot symbols
// share it, so a number taken by one must not be given to another. Another value here would change
// them all, and projects would no longer find what they refer to.
constexpr Uuid Namespace = Uuid::Literal("6b0a3f0e-95d1-4f5c-8f2e-30c1d7a4be11");
constexpr uint32_t FixtureScheme = 22;
/// Fixtures' symbols are numbered behind the library's own.
constexpr uint32_t FirstFixtureSymbol = 90000;
} // namespace

// Must run before AddWheel, AddOptics and SetSymbol, which take the identifier or the name set
// here. The same number gives the same identifier in every run.
void SetOrigin(Fixture& fixture, const char16_t* make, const char16_t* name, uint32_t number) {
    fixture.Make.Load(String::FromLiteral(make));
    fixture.Name.Load(String::FromLiteral(name));
    fixture.library = {.identifier = Uuid::CreateFromName(Namespace, number),
                       .revision = 1,
                       .schemeRevision = FixtureScheme,
                       .schemeRevisionRecognizedAtSave = FixtureScheme};
    fixture.Revision.Load(1);
}

std::unique_ptr<LightingFixture> Begin(Project* project, LightingFixture::Types type, const char16_t* make,
                                       const char16_t* name, uint32_t number) {
    auto fixture = std::make_unique<LightingFixture>(project, type);
    SetOrigin(*fixture, make, name, number);
    return fixture;
}

std::unique_ptr<LightingFixture> Finish(std::unique_ptr<LightingFixture> fixture) {
    // Callers add frames after AddWheel has returned, so the count is right only now, with the
    // wheels full.
    for (LightingFixtureWheel* wheel : fixture->Wheels) {
        wheel->FrameList->originalFrameCount = wheel->FrameList->Frames.GetCount();
    }
    fixture->FinishReading();
    return fixture;
}

// --- housings ---

LightingFixturePart& AddPart(LightingFixture& fixture, const Housing& housing, const Vector3f& origin) {
    auto part = std::make_unique<LightingFixturePart>(fixture.GetProject());
    part->Body->Kind = housing.kind;
    part->Body->Width = housing.width;
    part->Body->Height = housing.height;
    part->Body->Length = housing.length;
    part->Body->ApertureWidth = housing.aperture;
    part->HostAxisOrigin = origin;
    fixture.Parts.Add(std::move(part));
    return *fixture.Parts[fixture.Parts.GetCount() - 1];
}

// Expects the base as part 0, and PanRange and PanMinTime already set, since it copies them. The
// arms start at the far end of the base, and the opening between them is stored as the housing's
// aperture.
LightingFixturePart& AddYoke(LightingFixture& fixture, float baseLength, float armLength, float opening) {
    constexpr float ArmWidth = 0.06f, ArmDepth = 0.15f;
    LightingFixturePart& yoke =
        AddPart(fixture, {Housings::Yoke, ArmWidth, ArmDepth, armLength, opening}, {0, -baseLength, 0});
    yoke.HostPartIndex = 0;
    yoke.HostAxis = LightingFixturePart::Axes::Pan;
    yoke.HostAxisIndex = 1;
    yoke.HostAxisDirection = {0, -1, 0};
    yoke.HostAxisRange = fixture.PanRange;
    yoke.HostAxisMinTime = fixture.PanMinTime;
    return yoke;
}

// Expects a fixture without parts, for the host indices are fixed: base 0, yoke 1, head 2. The
// head comes last, so that a source added next sits on it.
void AddMovingHead(LightingFixture& fixture, const Housing& head, float armLength) {
    constexpr float BaseLength = 0.12f, Gap = 0.02f;
    fixture.PanRange = 540;
    fixture.TiltRange = 270;
    fixture.PanMinTime = 2.4f;
    fixture.TiltMinTime = 1.2f;
    AddPart(fixture, {Housings::Base, 0.35f, 0.25f, BaseLength});
    // The opening is 0.3 or more: a head of 0.4 by 0.35 gets 0.42, one of 0.2 by 0.2 gets 0.3.
    const LightingFixturePart& yoke =
        AddYoke(fixture, BaseLength, armLength, std::max(0.3f, std::max(head.width, head.height) + Gap));
    // In the middle of the arms' round ends.
    const float axis = BaseLength + armLength - yoke.Body->Height / 2;
    // Measured from the fixture's origin, not from the yoke: arms of 0.5 put the axis at 0.12 +
    // 0.5 - 0.15 / 2 = 0.545.
    LightingFixturePart& moving = AddPart(fixture, head, {0, -axis, 0});
    moving.HostPartIndex = 1;
    moving.HostAxis = LightingFixturePart::Axes::Tilt;
    moving.HostAxisIndex = 1;
    moving.HostAxisDirection = {1, 0, 0};
    moving.HostAxisRange = fixture.TiltRange;
    moving.HostAxisMinTime = fixture.TiltMinTime;
}

// --- light ---

LightSource& AddSource(LightingFixture& fixture, uint32_t apertureType, float kelvins, LightSource::Kinds kind) {
    auto source = std::make_unique<LightSource>(fixture.GetProject());
    source->Kind = kind;
    source->ApertureType = apertureType;
    // The cast comes before the subtraction, so a fixture without parts gives -1 and not a huge
    // unsigned number.
    source->HostPartIndex = int32_t(fixture.Parts.GetCount()) - 1;
    source->WhiteColor = Types::ColourScience::TemperatureToChromaticity(kelvins);
    fixture.LightSources.Add(std::move(source));
    return *fixture.LightSources[fixture.LightSources.GetCount() - 1];
}

LightingFixtureOptics& AddOptics(LightingFixture& fixture, const Field& narrow, const Field& wide,
                                 const char16_t* name) {
    // Needs an earlier AddSource; without a source this index lies outside the list.
    LightSource& source = *fixture.LightSources[fixture.LightSources.GetCount() - 1];
    auto optics = std::make_unique<LightingFixtureOptics>(fixture.GetProject());
    LightingFixtureOptics& added = *optics;
    // Counted before the optics joins the list: a source's first gets 200, its second 201. Wheels
    // count from 100 under the same identifier, hence the distance.
    added.LibraryIdentifier = Uuid::CreateFromName(fixture.library.identifier, 200 + source.Optics.GetCount());
    added.Name = String::FromLiteral(name);
    auto set = [](LightingFixtureOptics::Field& end, const Field& field) {
        end.HorizontalAngle = field.horizontal;
        end.VerticalAngle = field.vertical;
        end.Lumen = field.lumen;
    };
    set(added.MinField, narrow);
    set(added.MaxField, wide);
    source.Optics.Add(std::move(optics));
    // Set again at each call, so the first optics stays the active one however many follow.
    source.ActiveOptics.Load(0);
    source.UpdateOpticsDistinctNames();
    return added;
}

// --- wheels ---

FrameList& AddWheel(LightingFixture& fixture, const char16_t* name) {
    auto wheel = std::make_unique<LightingFixtureWheel>(fixture.GetProject());
    auto frames = std::make_unique<FrameList>(fixture.GetProject());
    FrameList& added = *frames;
    // The order of the wheels is part of their identity: the first gets 100, the next 101.
    // Swapping two AddWheel calls swaps their identifiers.
    added.SetIdentifier(Uuid::CreateFromName(fixture.library.identifier, 100 + fixture.Wheels.GetCount()));
    added.originalIdentifier = added.GetIdentifier();
    added.Name.Load(String::FromLiteral(name));
    // Comes before the frames that callers add, so AddWheelChannel gives it the lowest values and
    // a channel at 0 leaves the beam open.
    added.AddOpenFrame();
    wheel->FrameList.Set(std::move(frames), false);
    wheel->MinTime.Load(0.6f);
    wheel->MaxTime.Load(60);
    wheel->MinFrameTime.Load(0.5f);
    wheel->MaxFrameTime.Load(60);
    fixture.Wheels.Add(std::move(wheel));
    return added;
}

void AddFilter(FrameList& frames, const char16_t* name, Color color) {
    auto filter = std::make_unique<Filter>(frames.GetProject());
    // Derived from the position in the list. A filter inserted between others shifts the
    // identifiers of those behind it, so new ones belong at the end.
    filter->SetIdentifier(Uuid::CreateFromName(frames.GetIdentifier(), frames.Frames.GetCount()));
    filter->Make.Load(u"Fennmark"_s);
    filter->Name.Load(String::FromLiteral(name));
    filter->Color.Load(FilterColor::FromSrgb(color));
    frames.Add(std::move(filter));
}

namespace {
Gobo& AddGobo(FrameList& frames, const char16_t* name, uint32_t number) {
    auto gobo = std::make_unique<Gobo>(frames.GetProject());
    Gobo& added = *gobo;
    // The number itself names the image, the next one the gobo. A gobo numbered 10 thus takes 10
    // and 11, and another may start at 12.
    added.SetIdentifier(Uuid::CreateFromName(Namespace, number + 1));
    added.Make.Load(u"Fennmark"_s);
    added.Name.Load(String::FromLiteral(name));
    frames.Add(std::move(gobo));
    return added;
}
} // namespace

// Draws the image by asking isOpen about points from -1 to 1 on both axes, with y growing down the
// rows. Outside the unit circle the image stays dark and isOpen isn't asked.
Gobo& AddGobo(FrameList& frames, const char16_t* name, uint32_t number, Painter isOpen) {
    constexpr int32_t Size = 256;
    Types::Ref<Imaging::Image> image =
        Imaging::Image::Create(Uuid::CreateFromName(Namespace, number), Size, Size, false);
    // Share of open points in one pixel, taken at the centres of a grid of samples by samples
    // cells. With 2, three open points of four give 0.75.
    auto getOpenShare = [=](int32_t x, int32_t y, int32_t samples) {
        int32_t count = 0;
        for (int32_t i = 0; i < samples * samples; ++i) {
            const Vector2f point{(float(x) + (float(i % samples) + 0.5f) / float(samples)) * 2 / Size - 1,
                                 (float(y) + (float(i / samples) + 0.5f) / float(samples)) * 2 / Size - 1};
            count += point.x * point.x + point.y * point.y < 1 && isOpen(point);
        }
        return float(count) / float(samples * samples);
    };
    for (int32_t y = 0; y < Size; ++y) {
        for (int32_t x = 0; x < Size; ++x) {
            // Four samples settle the pixels that are evenly lit or dark; only mixed ones pay for
            // 64. Detail that slips between the four is lost.
            float light = getOpenShare(x, y, 2);
            // Edges in grey, for a lamp throws them metres wide.
            if (light > 0 && light < 1) light = getOpenShare(x, y, 8);
            // The share is linear light, while the image holds sRGB values: half open becomes 188,
            // not 128.
            const uint8_t grey = uint8_t(Types::ColourScience::SrgbEncode({light, 0, 0}).x * 255 + 0.5f);
            image->GetRow(y)[x] = {grey, grey, grey};
        }
    }
    Gobo& gobo = AddGobo(frames, name, number);
    // Prototypes of the library have no project and therefore no image store.
    Project* project = frames.GetProject();
    gobo.Image.Load(ImageStoredImage::Create(image, project ? project->GetImageStore() : nullptr));
    return gobo;
}

void AddPrism(FrameList& frames, const char16_t* name, uint32_t number, Gobo::Types type) {
    // Draws no image, so the number itself stays unused and number + 1 names the prism.
    Gobo& prism = AddGobo(frames, name, number);
    prism.Type.Load(type);
    prism.Facets.Load(Gobo::GetFacets(type));
}

FrameList& AddColorWheel(LightingFixture& fixture) {
    FrameList& colors = AddWheel(fixture, u"Colours");
    AddFilter(colors, u"Red", {230, 20, 20});
    AddFilter(colors, u"Orange", {255, 140, 20});
    AddFilter(colors, u"Green", {30, 190, 50});
    AddFilter(colors, u"Blue", {30, 50, 220});
    AddFilter(colors, u"Pink", {250, 120, 190});
    return colors;
}

// --- plot symbols ---

Points MakeCircle(float radius) {
    constexpr int32_t Corners = 24;
    Points points;
    // Corners lie 15 degrees apart, starting at (radius, 0). The first isn't repeated at the end,
    // as MakeSymbol closes the outline.
    for (int32_t i = 0; i < Corners; ++i) {
        const float angle = float(i) * 2 * Core::Types::Pi / Corners;
        points.push_back(Vector2f{std::cos(angle), std::sin(angle)} * radius);
    }
    return points;
}

// Top and bottom are y positions, and the widths are centred on x = 0. The corners run around the
// shape, so that its sides don't cross.
Points MakeTrapezium(float top, float topWidth, float bottom, float bottomWidth) {
    return {{-topWidth / 2, top}, {topWidth / 2, top}, {bottomWidth / 2, bottom}, {-bottomWidth / 2, bottom}};
}

// Turns each area into two shapes, the area itself and a line around it. An area needs at least
// one point, because its first is read to close the line.
std::unique_ptr<PlotSymbol> MakeSymbol(Project* project, const String& name, uint32_t number,
                                       const std::vector<Points>& areas, float apertureWidth) {
    auto symbol = std::make_unique<PlotSymbol>(project, number);
    symbol->libraryIdentifier = Uuid::CreateFromName(Namespace, number);
    symbol->SetIdentifier(symbol->libraryIdentifier);
    symbol->Name.Load(name);
    symbol->FixtureApertureWidth.Load(apertureWidth);
    PlotSymbol::Shapes shapes;
    for (const Points& area : areas) {
        PlotSymbol::Shape shape;
        // Plots have the front at +y.
        for (const Vector2f& point : area) shape.Vectors.Append({point.x, -point.y});
        // Stores a copy, so that the same points can serve for the outline below.
        shapes.push_back(shape);
        // Areas have no outline of their own.
        shape.Type = PlotSymbol::Shape::Types::Polyline;
        shape.Vectors.Append({area.front().x, -area.front().y});
        shapes.push_back(std::move(shape));
    }
    symbol->SetShapes(std::move(shapes));
    return symbol;
}

void SetSymbol(Fixture& fixture, uint32_t number, const std::vector<Points>& areas, float apertureWidth) {
    // The symbol takes the fixture's name as it is now, so SetOrigin has to come first.
    auto symbol = MakeSymbol(fixture.GetProject(), fixture.Name, FirstFixtureSymbol + number, areas, apertureWidth);
    // Each lamp has switches of its own for these. An accessory's power would lie on that of its lamp.
    symbol->FixtureShowOptics.Load(true);
    symbol->FixtureShowWattage.Load(!fixture.IsAccessory());
    // Below an accessory stand its lamp and what is written there.
    if (fixture.IsAccessory()) symbol->FixtureTailPosition.Load(PlotSymbol::AnnotationPositions::Right);
    fixture.PlotSymbol.Set(std::move(symbol), false);
}

// --- channels ---

void AddPanAndTilt(ModeBuilder& mode) {
    // Fine gives the channel 16 bits, hence values up to 65535 where the other channels end at
    // 255.
    mode.Channel(u"Pan").Fine().Do(Type::Pan, Motion::Positioned, 0, 65535, 0, 1);
    mode.Channel(u"Tilt").Fine().Do(Type::Tilt, Motion::Positioned, 0, 65535, 0, 1);
}

void AddDimmer(ModeBuilder& mode) {
    mode.Channel(u"Dimmer").Do(Type::White, ColorMode::Emitters, 0, 255, 0, 1);
}

void AddShutter(ModeBuilder& mode, uint16_t cells) {
    // Strobe and its rate share 64 to 95: one function picks the state, the other scales across
    // the range, so 64 is the slowest and 95 the fastest. The last two arguments are the first and
    // last cell.
    mode.Channel(u"Shutter")
        .Do(Type::Shutter, Shutter::Closed, 0, 31, 0, 0, 1, cells)
        .Do(Type::Shutter, Shutter::Open, 32, 63, 0, 0, 1, cells)
        .Do(Type::Shutter, Shutter::Strobe, 64, 95, 0, 0, 1, cells)
        .Do(Type::StrobeRate, 0, 64, 95, 0, 1, 1, cells)
        .Do(Type::Shutter, Shutter::Open, 96, 255, 0, 0, 1, cells);
}

void AddColorFlags(ModeBuilder& mode) {
    AddLinear(mode, {{u"Cyan", Type::Cyan}, {u"Magenta", Type::Magenta}, {u"Yellow", Type::Yellow}});
}

// Wheels count from 1 here, as do slots. Call it once the wheel has its frames, because the values
// are divided among those present.
void AddWheelChannel(ModeBuilder& mode, const char16_t* name, const LightingFixture& fixture, uint16_t wheel) {
    constexpr uint16_t FirstScrolling = 200;
    const auto frames = uint16_t(fixture.Wheels[wheel - 1u]->FrameList->Frames.GetCount());
    mode.Channel(name);
    mode.Do(Type::SlotMode, Motion::Positioned, 0, FirstScrolling - 1, 0, 0, wheel);
    for (uint16_t frame = 0; frame < frames; ++frame) {
        // Each range ends right before the next begins, even where the division leaves a
        // remainder: six frames get 0 to 32, 33 to 65 and so on, the last 166 to 199. More than
        // 200 frames would leave some without a value.
        const uint16_t from = uint16_t(frame * FirstScrolling / frames);
        const uint16_t to = uint16_t((frame + 1) * FirstScrolling / frames - 1);
        mode.Do(Type::Slot, Motion::Positioned, from, to, float(frame + 1), float(frame + 1), wheel);
    }
    mode.Do(Type::SlotMode, Motion::Continuous, FirstScrolling, 255, 0, 0, wheel);
    mode.Do(Type::SlotSpeed, Motion::Continuous, FirstScrolling, 255, 0, 1, wheel);
}

// The lower half sets an angle, the upper half a speed, each paired with the function that selects
// its mode. 64 turns the wheel to about 181 degrees; 128 is speed 0.
void AddRotationChannel(ModeBuilder& mode, const char16_t* name, uint16_t wheel) {
    mode.Channel(name)
        .Do(Type::WheelRotationMode, Motion::Positioned, 0, 127, 0, 0, wheel)
        .Do(Type::WheelRotation, Motion::Positioned, 0, 127, 0, 360, wheel)
        .Do(Type::WheelRotationMode, Motion::Continuous, 128, 255, 0, 0, wheel)
        .Do(Type::WheelRotationSpeed, Motion::Continuous, 128, 255, 0, 1, wheel);
}

void AddLinear(ModeBuilder& mode, std::initializer_list<std::pair<const char16_t*, Type>> channels) {
    // The order of the list is the order of the channels in the mode.
    for (const auto& [name, type] : channels) mode.Channel(name).Do(type, 0, 0, 255, 0, 1);
}

void AddFocus(ModeBuilder& mode) {
    // Runs backwards: 0 gives 1 and 255 gives 0.
    mode.Channel(u"Focus").Do(Type::Focus, 0, 0, 255, 1, 0);
}

// Per cell, seven cells take 28 channels, from "Red 1" to "White 7", with the four colours of a
// cell side by side. Otherwise four channels drive cells 1 to 7 together.
void AddEmitters(ModeBuilder& mode, uint16_t cells, bool isPerCell) {
    const std::pair<const char16_t*, Type> emitters[] = {
        {u"Red", Type::Red}, {u"Green", Type::Green}, {u"Blue", Type::Blue}, {u"White", Type::White}};
    for (uint16_t cell = 1; cell <= (isPerCell ? cells : 1); ++cell) {
        for (const auto& [emitter, type] : emitters) {
            String name = String::FromLiteral(emitter);
            if (isPerCell) name = name + u" " + String::FromInteger(cell);
            // First and last cell of the range: a single one per cell, or 1 to cells when they are
            // driven together.
            mode.Channel(name).Do(type, ColorMode::Emitters, 0, 255, 0, 1, cell, isPerCell ? cell : cells);
        }
    }
}

} // namespace Library::ExampleKit
