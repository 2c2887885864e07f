#include "Library/ExampleFixtures.h"

#include "Core/Types/ColourScience.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"
#include "Model/Base/Fixtures/ModeBuilder.h"
#include "Model/Base/Project/Project.h"

#include <numbers>

namespace Library::ExampleFixtures {

using namespace Core;
using namespace Model::Base;
using Core::Types::Color;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Type = ModeBuilder::Type;
using LightSource = LightingFixtureLightSource;
namespace ColorMode = Model::RealTime::ColorMode;
namespace Shutter = Model::RealTime::Shutter;
namespace Motion = Model::RealTime::Motion;

namespace {

constexpr Uuid Namespace = Uuid::Literal("6b0a3f0e-95d1-4f5c-8f2e-30c1d7a4be11");
constexpr uint32_t FixtureScheme = 22;

std::unique_ptr<LightingFixture> Begin(Project* project, LightingFixture::Types type, const char16_t* make,
                                       const char16_t* name, uint32_t number) {
    auto fixture = std::make_unique<LightingFixture>(project, type);
    fixture->Make.Load(String::FromLiteral(make));
    fixture->Name.Load(String::FromLiteral(name));
    fixture->library = {.identifier = Uuid::CreateFromName(Namespace, number),
                        .revision = 1,
                        .schemeRevision = FixtureScheme,
                        .schemeRevisionRecognizedAtSave = FixtureScheme};
    fixture->Revision.Load(1);
    return fixture;
}

/// Sizes in metres, the aperture's diameter last.
struct Housing {
    uint32_t kind;
    float width, height, length, aperture = 0;
};

LightingFixturePart& AddPart(LightingFixture& fixture, const Housing& housing) {
    auto part = std::make_unique<LightingFixturePart>(fixture.GetProject());
    part->Body->Kind = housing.kind;
    part->Body->Width = housing.width;
    part->Body->Height = housing.height;
    part->Body->Length = housing.length;
    part->Body->ApertureWidth = housing.aperture;
    fixture.Parts.Add(std::move(part));
    return *fixture.Parts[fixture.Parts.GetCount() - 1];
}

/// A base, a yoke that pans on it and a head that tilts in that.
void AddMovingHead(LightingFixture& fixture, const Housing& head) {
    fixture.PanRange = 540;
    fixture.TiltRange = 270;
    fixture.PanMinTime = 2.4f;
    fixture.TiltMinTime = 1.2f;
    AddPart(fixture, {200, 0.35f, 0.25f, 0.12f});
    LightingFixturePart& yoke = AddPart(fixture, {220, 0.06f, 0.15f, 0.4f, 0.3f});
    yoke.HostPartIndex = 0;
    yoke.HostAxis = LightingFixturePart::Axes::Pan;
    yoke.HostAxisIndex = 1;
    yoke.HostAxisOrigin = {0, -0.12f, 0};
    yoke.HostAxisDirection = {0, -1, 0};
    yoke.HostAxisRange = fixture.PanRange;
    yoke.HostAxisMinTime = fixture.PanMinTime;
    LightingFixturePart& moving = AddPart(fixture, head);
    moving.HostPartIndex = 1;
    moving.HostAxis = LightingFixturePart::Axes::Tilt;
    moving.HostAxisIndex = 1;
    moving.HostAxisOrigin = {0, -0.445f, 0};
    moving.HostAxisDirection = {1, 0, 0};
    moving.HostAxisRange = fixture.TiltRange;
    moving.HostAxisMinTime = fixture.TiltMinTime;
}

/// A light source on the fixture's last part.
LightSource& AddSource(LightingFixture& fixture, uint32_t apertureType, float kelvins) {
    auto source = std::make_unique<LightSource>(fixture.GetProject());
    source->Kind = LightSource::Kinds::Lamp;
    source->ApertureType = apertureType;
    source->HostPartIndex = int32_t(fixture.Parts.GetCount()) - 1;
    source->WhiteColor = Types::ColourScience::TemperatureToChromaticity(kelvins);
    fixture.LightSources.Add(std::move(source));
    return *fixture.LightSources[0];
}

struct Field {
    float horizontal, vertical;
};

/// With one lens after another; the first is in use.
void AddOptics(LightSource& source, const char16_t* name, Field narrow, Field wide, float lumen) {
    auto optics = std::make_unique<LightingFixtureOptics>(source.GetProject());
    optics->Name = String::FromLiteral(name);
    auto set = [&](LightingFixtureOptics::Field& end, const Field& angles) {
        end.HorizontalAngle = angles.horizontal;
        end.VerticalAngle = angles.vertical;
        end.Lumen = lumen;
    };
    set(optics->MinField, narrow);
    set(optics->MaxField, wide);
    source.Optics.Add(std::move(optics));
    source.ActiveOptics.Load(0);
    source.UpdateOpticsDistinctNames();
}

std::unique_ptr<LightingFixture> Finish(std::unique_ptr<LightingFixture> fixture) {
    fixture->FinishReading();
    return fixture;
}

// --- plot symbols; metres, with the light leaving downwards ---

using Points = std::vector<Vector2f>;

Points MakeCircle(float radius) {
    constexpr int32_t Corners = 24;
    Points points;
    for (int32_t i = 0; i < Corners; ++i) {
        const float angle = float(i) * 2 * std::numbers::pi_v<float> / Corners;
        points.push_back(Vector2f{std::cos(angle), std::sin(angle)} * radius);
    }
    return points;
}

/// Its upper and its lower edge.
Points MakeTrapezium(float top, float topWidth, float bottom, float bottomWidth) {
    return {{-topWidth / 2, top}, {topWidth / 2, top}, {bottomWidth / 2, bottom}, {-bottomWidth / 2, bottom}};
}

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
        for (const Vector2f& point : area) shape.Vectors.Append(point);
        shapes.push_back(shape);
        // Areas have no outline of their own.
        shape.Type = PlotSymbol::Shape::Types::Polyline;
        shape.Vectors.Append(area.front());
        shapes.push_back(std::move(shape));
    }
    symbol->SetShapes(std::move(shapes));
    return symbol;
}

/// Numbered behind the library's own symbols.
void SetSymbol(LightingFixture& fixture, uint32_t number, const std::vector<Points>& areas) {
    const float aperture = fixture.LightSources[0]->Apertures[0].DimA;
    fixture.PlotSymbol.Set(MakeSymbol(fixture.GetProject(), fixture.Name, 90000 + number, areas, aperture), false);
}

// --- wheels ---

using Painter = bool (*)(Vector2f point);

/// Light passes where the painter says so, in a square from -1 to 1.
std::unique_ptr<Gobo> MakeGobo(Project* project, const char16_t* name, uint32_t number, Painter isOpen) {
    constexpr int32_t Size = 256;
    Types::Ref<Imaging::Image> image =
        Imaging::Image::Create(Uuid::CreateFromName(Namespace, number), Size, Size, false);
    for (int32_t y = 0; y < Size; ++y) {
        for (int32_t x = 0; x < Size; ++x) {
            const Vector2f point{(float(x) + 0.5f) * 2 / Size - 1, (float(y) + 0.5f) * 2 / Size - 1};
            const bool isInside = point.x * point.x + point.y * point.y < 1;
            image->GetRow(y)[x] = isInside && isOpen(point) ? Color::White() : Color::Black();
        }
    }
    auto gobo = std::make_unique<Gobo>(project);
    gobo->SetIdentifier(Uuid::CreateFromName(Namespace, number + 1));
    gobo->Make.Load(u"Fennmark"_s);
    gobo->Name.Load(String::FromLiteral(name));
    gobo->Image.Load(ImageStoredImage::Create(image, project ? project->GetImageStore() : nullptr));
    return gobo;
}

bool IsDots(Vector2f point) {
    const float x = std::fmod(point.x + 2, 0.4f) - 0.2f, y = std::fmod(point.y + 2, 0.4f) - 0.2f;
    return x * x + y * y < 0.012f;
}
bool IsBars(Vector2f point) {
    return std::fmod(point.x + 2, 0.5f) < 0.25f;
}
bool IsStar(Vector2f point) {
    const float radius = std::hypot(point.x, point.y), angle = std::atan2(point.y, point.x);
    return radius < 0.6f + 0.35f * std::cos(5 * angle);
}
bool IsRing(Vector2f point) {
    const float radius = std::hypot(point.x, point.y);
    return radius > 0.55f && radius < 0.8f;
}

/// An empty wheel with its open place.
FrameList& AddWheel(LightingFixture& fixture, const char16_t* name) {
    auto wheel = std::make_unique<LightingFixtureWheel>(fixture.GetProject());
    auto frames = std::make_unique<FrameList>(fixture.GetProject());
    FrameList& added = *frames;
    added.SetIdentifier(Uuid::CreateFromName(fixture.library.identifier, 100 + fixture.Wheels.GetCount()));
    added.originalIdentifier = added.GetIdentifier();
    added.Name.Load(String::FromLiteral(name));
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
    filter->SetIdentifier(Uuid::CreateFromName(frames.GetIdentifier(), frames.Frames.GetCount()));
    filter->Make.Load(u"Fennmark"_s);
    filter->Name.Load(String::FromLiteral(name));
    filter->Color.Load(FilterColor::FromSrgb(color));
    frames.Add(std::move(filter));
}

/// Levels below 200 place a frame of the wheel in the beam, those above scroll it.
void AddWheelChannel(ModeBuilder& mode, const char16_t* name, uint16_t wheel, uint16_t frames) {
    constexpr uint16_t FirstScrolling = 200;
    mode.Channel(name);
    mode.Do(Type::SlotMode, Motion::Positioned, 0, FirstScrolling - 1, 0, 0, wheel);
    for (uint16_t frame = 0; frame < frames; ++frame) {
        const uint16_t from = uint16_t(frame * FirstScrolling / frames);
        const uint16_t to = uint16_t((frame + 1) * FirstScrolling / frames - 1);
        mode.Do(Type::Slot, Motion::Positioned, from, to, float(frame + 1), float(frame + 1), wheel);
    }
    mode.Do(Type::SlotMode, Motion::Continuous, FirstScrolling, 255, 0, 0, wheel);
    mode.Do(Type::SlotSpeed, Motion::Continuous, FirstScrolling, 255, 0, 1, wheel);
}

// --- channels that several fixtures have ---

void AddPanAndTilt(ModeBuilder& mode) {
    mode.Channel(u"Pan").Fine().Do(Type::Pan, Motion::Positioned, 0, 65535, 0, 1);
    mode.Channel(u"Tilt").Fine().Do(Type::Tilt, Motion::Positioned, 0, 65535, 0, 1);
}

void AddShutter(ModeBuilder& mode, uint16_t cells) {
    mode.Channel(u"Shutter")
        .Do(Type::Shutter, Shutter::Closed, 0, 31, 0, 0, 1, cells)
        .Do(Type::Shutter, Shutter::Open, 32, 63, 0, 0, 1, cells)
        .Do(Type::Shutter, Shutter::Strobe, 64, 95, 0, 0, 1, cells)
        .Do(Type::StrobeRate, 0, 64, 95, 0, 1, 1, cells)
        .Do(Type::Shutter, Shutter::Open, 96, 255, 0, 0, 1, cells);
}

} // namespace

std::unique_ptr<LightingFixture> MakeSpot(Project* project) {
    auto fixture = Begin(project, LightingFixture::Types::MovingHead, u"Fennmark", u"Spot 7", 1);
    fixture->Weight.Load(24);
    AddMovingHead(*fixture, {100, 0.26f, 0.26f, 0.45f, 0.15f});
    LightSource& source = AddSource(*fixture, 0, 7000);
    source.Apertures.push_back({.Cell = 1, .Center = {}, .DimA = 0.15f});
    AddOptics(source, u"Zoom", {8, 8}, {40, 40}, 12000);
    SetSymbol(*fixture, 1, {MakeCircle(0.17f), MakeTrapezium(0.12f, 0.18f, -0.24f, 0.14f)});

    FrameList& colors = AddWheel(*fixture, u"Colours");
    AddFilter(colors, u"Red", {230, 20, 20});
    AddFilter(colors, u"Orange", {255, 140, 20});
    AddFilter(colors, u"Green", {30, 190, 50});
    AddFilter(colors, u"Blue", {30, 50, 220});
    AddFilter(colors, u"Pink", {250, 120, 190});
    FrameList& gobos = AddWheel(*fixture, u"Gobos");
    gobos.Add(MakeGobo(project, u"Dots", 1010, &IsDots));
    gobos.Add(MakeGobo(project, u"Bars", 1020, &IsBars));
    gobos.Add(MakeGobo(project, u"Star", 1030, &IsStar));
    gobos.Add(MakeGobo(project, u"Ring", 1040, &IsRing));
    for (FrameList* frames : {&colors, &gobos}) frames->originalFrameCount = frames->Frames.GetCount();

    {
        ModeBuilder mode(*fixture, u"Standard");
        AddPanAndTilt(mode);
        mode.Channel(u"Dimmer").Do(Type::White, ColorMode::Emitters, 0, 255, 0, 1);
        AddShutter(mode, 1);
        mode.Channel(u"Cyan").Do(Type::Cyan, 0, 0, 255, 0, 1);
        mode.Channel(u"Magenta").Do(Type::Magenta, 0, 0, 255, 0, 1);
        mode.Channel(u"Yellow").Do(Type::Yellow, 0, 0, 255, 0, 1);
        AddWheelChannel(mode, u"Colour wheel", 1, uint16_t(colors.Frames.GetCount()));
        AddWheelChannel(mode, u"Gobo wheel", 2, uint16_t(gobos.Frames.GetCount()));
        mode.Channel(u"Gobo rotation").Do(Type::WheelRotation, Motion::Positioned, 0, 255, 0, 360, 2);
        mode.Channel(u"Zoom").Do(Type::Zoom, 0, 0, 255, 0, 1);
        mode.Channel(u"Focus").Do(Type::Focus, 0, 0, 255, 0, 1);
        mode.Channel(u"Iris").Do(Type::Iris, 0, 0, 255, 0, 1);
        mode.Channel(u"Frost").Do(Type::Frost, 0, 0, 255, 0, 1);
    }
    return Finish(std::move(fixture));
}

std::unique_ptr<LightingFixture> MakeWash(Project* project) {
    constexpr uint16_t Cells = 7;
    auto fixture = Begin(project, LightingFixture::Types::MovingHead, u"Fennmark", u"Wash 7C", 2);
    fixture->Weight.Load(15);
    fixture->CellCount = Cells;
    AddMovingHead(*fixture, {1, 0.28f, 0.28f, 0.3f, 0.26f});
    LightSource& source = AddSource(*fixture, 3, 6500);
    source.Apertures.push_back({.Cell = 1, .Center = {}, .DimA = 0.08f});
    for (uint32_t i = 0; i < Cells - 1; ++i) {
        const float angle = float(i) * 2 * std::numbers::pi_v<float> / (Cells - 1);
        const Vector2f center{0.085f * std::cos(angle), 0.085f * std::sin(angle)};
        source.Apertures.push_back({.Cell = i + 2, .Center = center, .DimA = 0.08f});
    }
    AddOptics(source, u"Zoom", {10, 10}, {60, 60}, 6000);
    SetSymbol(*fixture, 2, {MakeCircle(0.17f), MakeTrapezium(0.08f, 0.18f, -0.18f, 0.28f)});

    const struct {
        const char16_t* name;
        Type type;
    } emitters[] = {{u"Red", Type::Red}, {u"Green", Type::Green}, {u"Blue", Type::Blue}, {u"White", Type::White}};
    for (bool isPerCell : {false, true}) {
        ModeBuilder mode(*fixture, isPerCell ? u"Cells" : u"Standard");
        AddPanAndTilt(mode);
        mode.Channel(u"Dimmer").Do(Type::Intensity, 0, 0, 255, 0, 1, 1, Cells);
        AddShutter(mode, Cells);
        for (uint16_t cell = 1; cell <= (isPerCell ? Cells : 1); ++cell) {
            for (const auto& emitter : emitters) {
                String name = String::FromLiteral(emitter.name);
                if (isPerCell) name = name + u" " + String::FromInteger(cell);
                mode.Channel(name).Do(emitter.type, ColorMode::Emitters, 0, 255, 0, 1, cell, isPerCell ? cell : Cells);
            }
        }
        mode.Channel(u"Zoom").Do(Type::Zoom, 0, 0, 255, 0, 1);
    }
    return Finish(std::move(fixture));
}

std::unique_ptr<LightingFixture> MakePar(Project* project) {
    auto fixture = Begin(project, LightingFixture::Types::Conventional, u"Orlith", u"PAR 750", 3);
    fixture->Weight.Load(3.5f);
    fixture->Rating.Load(750);
    fixture->HasFilterSlot = true;
    AddPart(*fixture, {102, 0.22f, 0.22f, 0.35f, 0.18f});
    LightSource& source = AddSource(*fixture, 4, 3200);
    source.LampTechnology = 1;
    source.Apertures.push_back({.Cell = 1, .Center = {}, .DimA = 0.18f});
    AddOptics(source, u"Narrow", {12, 12}, {12, 12}, 9000);
    AddOptics(source, u"Medium", {24, 12}, {24, 12}, 9000);
    AddOptics(source, u"Wide", {40, 40}, {40, 40}, 9000);
    SetSymbol(*fixture, 3, {MakeTrapezium(0.17f, 0.14f, -0.17f, 0.22f)});
    ModeBuilder(*fixture, u"Standard").Channel(u"Dimmer").Do(Type::White, ColorMode::Emitters, 0, 255, 0, 1);
    return Finish(std::move(fixture));
}

std::unique_ptr<LightingFixture> MakeFlash(Project* project) {
    auto fixture = Begin(project, LightingFixture::Types::Conventional, u"Orlith", u"Flash X", 4);
    fixture->Weight.Load(6);
    fixture->MinStrobeFrequency = 1;
    fixture->MaxStrobeFrequency = 25;
    fixture->MinStrobeDuration = 0.005f;
    fixture->MaxStrobeDuration = 0.1f;
    AddPart(*fixture, {0, 0.4f, 0.2f, 0.12f, 0.35f});
    LightSource& source = AddSource(*fixture, 1, 6000);
    source.Apertures.push_back({.Cell = 1, .Center = {}, .DimA = 0.35f, .DimB = 0.08f});
    AddOptics(source, u"Reflector", {110, 110}, {110, 110}, 20000);
    SetSymbol(*fixture, 4, {MakeTrapezium(0.06f, 0.4f, -0.06f, 0.4f)});
    {
        ModeBuilder mode(*fixture, u"Standard");
        mode.Channel(u"Dimmer").Do(Type::White, ColorMode::Emitters, 0, 255, 0, 1);
        mode.Channel(u"Rate")
            .Do(Type::Shutter, Shutter::Open, 0, 0, 0, 0)
            .Do(Type::Shutter, Shutter::Strobe, 1, 255, 0, 0)
            .Do(Type::StrobeRate, 0, 1, 255, 0, 1);
        mode.Channel(u"Flash length").Do(Type::FlashLength, 0, 0, 255, 0, 1);
    }
    return Finish(std::move(fixture));
}

std::vector<std::unique_ptr<LightingFixture>> MakeAll(Project* project) {
    std::vector<std::unique_ptr<LightingFixture>> fixtures;
    for (auto make : {&MakeSpot, &MakeWash, &MakePar, &MakeFlash}) fixtures.push_back(make(project));
    return fixtures;
}

std::vector<std::unique_ptr<PlotSymbol>> MakeAccessorySymbols() {
    constexpr float Width = 0.2f;
    const Points leftLeaf{{-0.1f, 0}, {-0.2f, -0.12f}, {-0.19f, -0.13f}, {-0.09f, -0.01f}};
    const Points rightLeaf{{0.1f, 0}, {0.2f, -0.12f}, {0.19f, -0.13f}, {0.09f, -0.01f}};
    std::vector<std::unique_ptr<PlotSymbol>> symbols;
    auto add = [&](const String& name, uint32_t number, const std::vector<Points>& areas) {
        symbols.push_back(MakeSymbol(nullptr, name, number, areas, Width));
    };
    add(u"Barn doors"_s, 26000, {leftLeaf, rightLeaf});
    add(u"Top hat"_s, 26010, {MakeTrapezium(0, Width, -0.15f, Width)});
    add(u"Half top hat"_s, 26011, {{{-0.1f, 0}, {0.1f, 0}, {0.1f, -0.15f}}});
    add(u"Short top hat"_s, 26020, {MakeTrapezium(0, Width, -0.07f, Width)});
    add(u"Hood"_s, 26030, {MakeTrapezium(0, Width, -0.1f, 0.26f)});
    return symbols;
}

} // namespace Library::ExampleFixtures
