/*
 * Builds sixteen example fixtures and the symbols of five accessories in code, with the helpers of
 * ExampleKit. The usual path is that Begin makes the fixture, then come housing, light source with
 * its apertures, optics, plot symbol, wheels and modes, and Finish hands it over. Wheels have to
 * be added before the modes, whose channels name them by number, counted from 1 in the order of
 * adding. The number given to Begin is given to SetSymbol too and differs for each fixture.
 * MakeAll calls the sixteen; the accessory symbols are asked for separately.
 */
#include "Library/ExampleFixtures.h"

#include "Library/ExampleKit.h"
#include "Model/Base/Project/Project.h"

// Definitions read like the makers' manuals: what a fixture is built of, how much light it gives and what its channels
// do.

namespace Library::ExampleFixtures {

using namespace Core;
using namespace ExampleKit;
using Core::Types::Pi;
using Model::Base::Fixture;
using Model::Base::Gobo;
using Model::Base::LightingFixtureWheel;
using Model::Base::LightingShape;
using Model::Base::PlotSymbol;
using Types = LightingFixture::Types;

namespace {

// --- pictures of gobos ---

bool IsDots(Vector2f point) {
    // A grid of cells 0.4 wide with a dot in the middle of each. fmod keeps the sign of its first
    // argument, so adding 2 keeps the cells alike on both sides of zero as long as coordinates
    // stay above -2. Taking away 0.2 measures from the cell's centre: x = 0.2 gives 2.2 mod 0.4,
    // which is 0.2, and so 0.
    const float x = std::fmod(point.x + 2, 0.4f) - 0.2f, y = std::fmod(point.y + 2, 0.4f) - 0.2f;
    // Compares squares and needs no root: the dot's radius is about 0.11.
    return x * x + y * y < 0.012f;
}
bool IsBars(Vector2f point) {
    // Bars and gaps are 0.25 each: x = 0.1 gives 2.1 mod 0.5 = 0.1 and is in a bar, x = -0.1 gives
    // 1.9 mod 0.5 = 0.4 and isn't.
    return std::fmod(point.x + 2, 0.5f) < 0.25f;
}
bool IsStar(Vector2f point) {
    const float radius = std::hypot(point.x, point.y), angle = std::atan2(point.y, point.x);
    // The edge swings five times in a turn between 0.95 at the points, the first of them along +x,
    // and 0.25 in the notches, 36 degrees on.
    return radius < 0.6f + 0.35f * std::cos(5 * angle);
}
bool IsRing(Vector2f point) {
    const float radius = std::hypot(point.x, point.y);
    return radius > 0.55f && radius < 0.8f;
}
bool IsWindow(Vector2f point) {
    const float x = std::abs(point.x), y = std::abs(point.y);
    // Taking absolute values mirrors one quarter into four. The post in the middle is 0.08 wide;
    // above and below the centre the panes run from 0.03 to 0.35 and from 0.38 to 0.7, which makes
    // eight in all.
    return x > 0.04f && x < 0.5f && y < 0.7f && std::fmod(y, 0.35f) > 0.03f;
}
/// Patches of light as they fall through trees.
bool IsLeaves(Vector2f point) {
    const float x = point.x, y = point.y;
    // Three waves in different directions, each bent by a further sine so that the patches get
    // uneven edges. The sum lies between -3 and 3, and a threshold above 0 favours shade. Nothing
    // is random, so the picture comes out the same each time.
    const float waves = std::sin(9 * x + 2 * std::sin(5 * y)) + std::sin(11 * y + 2 * std::cos(7 * x)) +
                        std::sin(7 * (x + y) + 1.5f * std::sin(6 * x - 4 * y));
    return waves > 0.35f;
}
bool IsSpiral(Vector2f point) {
    // Three arms: a full turn adds 3, a step of 0.4 in radius adds 1. The factor 3 must be whole,
    // as atan2 jumps from pi to -pi on the negative x axis; the jump then changes turns by 3,
    // which the fraction below doesn't see.
    const float turns = 2.5f * std::hypot(point.x, point.y) + 3 * std::atan2(point.y, point.x) / (2 * Pi);
    // floor rather than a cast to an integer, since turns goes below zero: -0.3 leaves 0.7, not
    // -0.3.
    return turns - std::floor(turns) < 0.5f;
}
bool IsSpokes(Vector2f point) {
    // Twelve spokes around a dark hub of radius 0.15. A threshold of 0.2 rather than 0 makes the
    // spokes a little narrower than the gaps.
    return std::hypot(point.x, point.y) > 0.15f && std::cos(12 * std::atan2(point.y, point.x)) > 0.2f;
}
/// A disc that turns in the beam with its rim.
bool IsFlames(Vector2f point) {
    const float radius = std::hypot(point.x, point.y), angle = std::atan2(point.y, point.x);
    // The factors 18 and 7 are whole numbers, so the pattern closes where the angle jumps from pi
    // to -pi. The threshold below zero favours light.
    return std::sin(18 * angle + 6 * std::sin(9 * radius)) + std::sin(25 * radius + 3 * std::sin(7 * angle)) > -0.3f;
}

/// Of lamps that hang on a dimmer.
void AddDimmerMode(Fixture& fixture) {
    // Takes the base type, since MakeGlobe's LightingShape needs this mode as well as the fixtures
    // do.
    ModeBuilder mode(fixture, u"Standard");
    AddDimmer(mode);
}

} // namespace

// --- what moves ---

std::unique_ptr<LightingFixture> MakeSpot(Project* project) {
    auto fixture = Begin(project, Types::MovingHead, u"Fennmark", u"Spot 7", 1);
    fixture->Weight.Load(24);
    fixture->Rating.Load(550);
    AddMovingHead(*fixture, {Housings::RoundHead, 0.26f, 0.26f, 0.45f, 0.15f});
    LightSource& source = AddSource(*fixture, Apertures::Sharp, 7000);
    // DimA repeats the 0.15 of the head's housing, and the symbol ends with it as well; change the
    // three together.
    source.Apertures.push_back({.Cell = 1, .Center = {}, .DimA = 0.15f});
    AddOptics(*fixture, {8, 8, 12000}, {40, 40, 12000});
    SetSymbol(*fixture, 1, {MakeCircle(0.17f), MakeTrapezium(0.12f, 0.18f, -0.24f, 0.14f)}, 0.15f);

    AddColorWheel(*fixture);
    FrameList& gobos = AddWheel(*fixture, u"Gobos");
    // The numbers go with the pictures throughout: Dots is 1010 in the profile and the scanner
    // too. A new picture needs a number that isn't taken.
    AddGobo(gobos, u"Dots", 1010, &IsDots);
    AddGobo(gobos, u"Bars", 1020, &IsBars);
    AddGobo(gobos, u"Star", 1030, &IsStar);
    AddGobo(gobos, u"Ring", 1040, &IsRing);
    {
        // The block ends the builder before Finish takes the fixture.
        ModeBuilder mode(*fixture, u"Standard");
        AddPanAndTilt(mode);
        AddDimmer(mode);
        AddShutter(mode);
        AddColorFlags(mode);
        AddWheelChannel(mode, u"Colour wheel", *fixture, 1);
        AddWheelChannel(mode, u"Gobo wheel", *fixture, 2);
        // Built by hand: 0 to 255 on the channel turns the gobos of wheel 2 from 0 to 360, with no
        // other range beside it.
        mode.Channel(u"Gobo rotation").Do(Type::WheelRotation, Motion::Positioned, 0, 255, 0, 360, 2);
        AddLinear(mode, {{u"Zoom", Type::Zoom}});
        AddFocus(mode);
        AddLinear(mode, {{u"Iris", Type::Iris}, {u"Frost", Type::Frost}});
    }
    return Finish(std::move(fixture));
}

std::unique_ptr<LightingFixture> MakeWash(Project* project) {
    constexpr uint16_t Cells = 7;
    auto fixture = Begin(project, Types::MovingHead, u"Fennmark", u"Wash 7C", 2);
    fixture->Weight.Load(15);
    fixture->Rating.Load(350);
    fixture->CellCount = Cells;
    AddMovingHead(*fixture, {Housings::Tube, 0.28f, 0.28f, 0.3f, 0.26f});
    LightSource& source = AddSource(*fixture, Apertures::Fresnel, 6500);
    // The middle cell is number 1; the loop adds the ring around it.
    source.Apertures.push_back({.Cell = 1, .Center = {}, .DimA = 0.08f});
    for (uint32_t i = 0; i < Cells - 1; ++i) {
        // Six cells, 60 degrees apart, numbered from 2: i = 1 is cell 3 at about (0.0425, 0.0736).
        // On a ring of six the neighbours are as far apart as the radius, so their centres are
        // 0.085 apart, a little more than the DimA of 0.08.
        const float angle = float(i) * 2 * Pi / (Cells - 1);
        const Vector2f center{0.085f * std::cos(angle), 0.085f * std::sin(angle)};
        source.Apertures.push_back({.Cell = i + 2, .Center = center, .DimA = 0.08f});
    }
    AddOptics(*fixture, {10, 10, 6000}, {60, 60, 6000});
    SetSymbol(*fixture, 2, {MakeCircle(0.17f), MakeTrapezium(0.08f, 0.18f, -0.18f, 0.28f)}, 0.08f);

    // Both modes are alike but for the emitters, which the cells share in one and have for
    // themselves in the other.
    for (bool isPerCell : {false, true}) {
        ModeBuilder mode(*fixture, isPerCell ? u"Cells" : u"Standard");
        AddPanAndTilt(mode);
        mode.Channel(u"Dimmer").Do(Type::Intensity, 0, 0, 255, 0, 1, 1, Cells);
        AddShutter(mode, Cells);
        AddEmitters(mode, Cells, isPerCell);
        AddLinear(mode, {{u"Zoom", Type::Zoom}});
    }
    return Finish(std::move(fixture));
}

std::unique_ptr<LightingFixture> MakeProfile(Project* project) {
    auto fixture = Begin(project, Types::MovingHead, u"Fennmark", u"Profile 12", 5);
    fixture->Weight.Load(39);
    fixture->Rating.Load(1200);
    fixture->FramingShutters = 3; // each blade is set by its two ends
    fixture->WarmFlagColor = Model::Base::FilterColor::FromSrgb({1, 0.7f, 0.42f}, 6500);
    AddMovingHead(*fixture, {Housings::RoundHead, 0.36f, 0.36f, 0.66f, 0.17f}, 0.52f);
    LightSource& source = AddSource(*fixture, Apertures::Sharp, 6800);
    source.Apertures.push_back({.Cell = 1, .Center = {}, .DimA = 0.17f});
    AddOptics(*fixture, {6, 6, 21000}, {50, 50, 25000});
    SetSymbol(*fixture, 5, {MakeCircle(0.2f), MakeTrapezium(0.16f, 0.2f, -0.32f, 0.17f)}, 0.17f);

    AddColorWheel(*fixture);
    // The mode below relies on this order: colours are wheel 1, then come the turning gobos as 2,
    // the fixed ones as 3, the prisms as 4 and the animation as 5. Only 2, 4 and 5 have a rotation
    // channel.
    FrameList& turning = AddWheel(*fixture, u"Gobos 1");
    AddGobo(turning, u"Window", 1050, &IsWindow);
    AddGobo(turning, u"Leaves", 1060, &IsLeaves);
    AddGobo(turning, u"Spokes", 1070, &IsSpokes);
    FrameList& fixed = AddWheel(*fixture, u"Gobos 2");
    AddGobo(fixed, u"Spiral", 1080, &IsSpiral);
    AddGobo(fixed, u"Dots", 1010, &IsDots);
    AddGobo(fixed, u"Ring", 1040, &IsRing);
    FrameList& prisms = AddWheel(*fixture, u"Prisms");
    AddPrism(prisms, u"Three facets", 1090, Gobo::Types(13));
    AddPrism(prisms, u"Five in a row", 1100, Gobo::Types(22));
    FrameList& animation = AddWheel(*fixture, u"Animation");
    AddGobo(animation, u"Flames", 1110, &IsFlames).Type.Load(Gobo::Types::ScrollingPicture);
    {
        ModeBuilder mode(*fixture, u"Standard");
        AddPanAndTilt(mode);
        AddDimmer(mode);
        AddShutter(mode);
        AddColorFlags(mode);
        AddLinear(mode, {{u"CTO", Type::Warm}});
        AddWheelChannel(mode, u"Colour wheel", *fixture, 1);
        AddWheelChannel(mode, u"Gobo wheel 1", *fixture, 2);
        AddRotationChannel(mode, u"Gobo rotation", 2);
        AddWheelChannel(mode, u"Gobo wheel 2", *fixture, 3);
        AddWheelChannel(mode, u"Prism", *fixture, 4);
        AddRotationChannel(mode, u"Prism rotation", 4);
        AddWheelChannel(mode, u"Animation wheel", *fixture, 5);
        AddRotationChannel(mode, u"Animation rotation", 5);
        // Four blades with two ends each make eight channels, "Blade 1A" to "Blade 4B".
        for (uint16_t blade = 1; blade <= 4; ++blade) {
            const String name = u"Blade {0}"_s.Arg(blade);
            mode.Channel(name + u"A").Do(Type::BladeEndA, 0, 0, 255, 0, 1, blade);
            mode.Channel(name + u"B").Do(Type::BladeEndB, 0, 0, 255, 0, 1, blade);
        }
        mode.Channel(u"Blades rotation").Do(Type::BladesRotation, 0, 0, 255, -45, 45);
        AddLinear(mode, {{u"Zoom", Type::Zoom}});
        AddFocus(mode);
        AddLinear(mode, {{u"Iris", Type::Iris}, {u"Frost", Type::Frost}});
    }
    return Finish(std::move(fixture));
}

std::unique_ptr<LightingFixture> MakeTungstenHead(Project* project) {
    auto fixture = Begin(project, Types::MovingHead, u"Orlith", u"Silent 1200", 6);
    fixture->Weight.Load(19);
    fixture->Rating.Load(1200);
    AddMovingHead(*fixture, {Housings::Tube, 0.3f, 0.3f, 0.46f, 0.2f}, 0.44f);
    LightSource& source = AddSource(*fixture, Apertures::Fresnel, 3200);
    source.LampTechnology = 1;
    source.Apertures.push_back({.Cell = 1, .Center = {}, .DimA = 0.2f});
    AddOptics(*fixture, {15, 15, 13000}, {55, 55, 17000});
    SetSymbol(*fixture, 6, {MakeCircle(0.18f), MakeTrapezium(0.12f, 0.2f, -0.22f, 0.22f)}, 0.2f);
    {
        // Lamp and Head get a mode each: the head's channels move, colour and zoom the light but
        // don't dim it.
        ModeBuilder lamp(*fixture, u"Dimmer", u"Lamp");
        AddDimmer(lamp);
    }
    {
        ModeBuilder head(*fixture, u"Standard", u"Head");
        AddPanAndTilt(head);
        AddColorFlags(head);
        AddLinear(head, {{u"Zoom", Type::Zoom}});
    }
    return Finish(std::move(fixture));
}

std::unique_ptr<LightingFixture> MakeScanner(Project* project) {
    auto fixture = Begin(project, Types::Mirror, u"Fennmark", u"Mirror 5", 7);
    fixture->Weight.Load(21);
    fixture->Rating.Load(700);
    fixture->PanRange = 170;
    fixture->TiltRange = 90;
    fixture->PanMinTime = 0.5f;
    fixture->TiltMinTime = 0.35f;
    AddPart(*fixture, {Housings::Scanner, 0.24f, 0.3f, 0.8f, 0.1f});
    LightSource& source = AddSource(*fixture, Apertures::Sharp, 6000);
    source.Apertures.push_back({.Cell = 1, .Center = {}, .DimA = 0.1f});
    AddOptics(*fixture, {14, 14, 7500}, {14, 14, 7500});
    // A trapezium is given as y and width at one end, then at the other. The two share the edge at
    // y = -0.25, and from 0.4 down to -0.4 they are as long as the housing, 0.8.
    SetSymbol(*fixture, 7, {MakeTrapezium(0.4f, 0.24f, -0.25f, 0.24f), MakeTrapezium(-0.25f, 0.12f, -0.4f, 0.24f)},
              0.1f);

    AddColorWheel(*fixture);
    FrameList& gobos = AddWheel(*fixture, u"Gobos");
    AddGobo(gobos, u"Star", 1030, &IsStar);
    AddGobo(gobos, u"Spiral", 1080, &IsSpiral);
    AddGobo(gobos, u"Dots", 1010, &IsDots);
    {
        ModeBuilder mode(*fixture, u"Standard");
        AddPanAndTilt(mode);
        AddDimmer(mode);
        AddShutter(mode);
        AddWheelChannel(mode, u"Colour wheel", *fixture, 1);
        AddWheelChannel(mode, u"Gobo wheel", *fixture, 2);
        AddRotationChannel(mode, u"Gobo rotation", 2);
        AddFocus(mode);
        AddLinear(mode, {{u"Iris", Type::Iris}});
    }
    return Finish(std::move(fixture));
}

// --- what hangs still ---

std::unique_ptr<LightingFixture> MakePar(Project* project) {
    auto fixture = Begin(project, Types::Conventional, u"Orlith", u"PAR 750", 3);
    fixture->Weight.Load(3.5f);
    fixture->Rating.Load(750);
    fixture->HasFilterSlot = true;
    // The counterparts are MakeScroller, a FrontMount, and MakeYoke.
    fixture->AcceptsFrontMount = fixture->AcceptsYoke = true;
    AddPart(*fixture, {Housings::Can, 0.22f, 0.22f, 0.35f, 0.18f});
    LightSource& source = AddSource(*fixture, Apertures::Par, 3200);
    source.LampTechnology = 1;
    source.Apertures.push_back({.Cell = 1, .Center = {}, .DimA = 0.18f});
    // Three fixed choices, not a zoom: both ends of each are equal. Medium is oval, 24 by 12.
    AddOptics(*fixture, {12, 12, 9000}, {12, 12, 9000}, u"Narrow");
    AddOptics(*fixture, {24, 12, 9000}, {24, 12, 9000}, u"Medium");
    AddOptics(*fixture, {40, 40, 9000}, {40, 40, 9000}, u"Wide");
    SetSymbol(*fixture, 3, {MakeTrapezium(0.17f, 0.14f, -0.17f, 0.22f)}, 0.18f);
    AddDimmerMode(*fixture);
    return Finish(std::move(fixture));
}

std::unique_ptr<LightingFixture> MakeEllipse(Project* project) {
    auto fixture = Begin(project, Types::Conventional, u"Orlith", u"Ellipse 750", 8);
    fixture->Weight.Load(7.5f);
    fixture->Rating.Load(750);
    fixture->HasFilterSlot = fixture->HasGoboSlot = true;
    fixture->IsManuallyFocusable = true;
    fixture->FramingShutters = 1; // pushed and turned by hand
    fixture->AcceptsFrontMount = fixture->AcceptsYoke = true;
    AddPart(*fixture, {Housings::LensTube, 0.25f, 0.25f, 0.5f, 0.15f});
    LightSource& source = AddSource(*fixture, Apertures::Sharp, 3200);
    source.LampTechnology = 1;
    source.Apertures.push_back({.Cell = 1, .Center = {}, .DimA = 0.15f});
    // Each choice is a fixed, round beam, hence one angle in all four places.
    for (const float angle : {19.0f, 26.0f, 36.0f}) {
        AddOptics(*fixture, {angle, angle, 11000}, {angle, angle, 11000});
    }
    source.ActiveOptics.Load(1);
    SetSymbol(*fixture, 8, {MakeTrapezium(0.14f, 0.25f, -0.1f, 0.25f), MakeTrapezium(-0.1f, 0.17f, -0.37f, 0.17f)},
              0.15f);
    AddDimmerMode(*fixture);
    return Finish(std::move(fixture));
}

std::unique_ptr<LightingFixture> MakeFresnel(Project* project) {
    auto fixture = Begin(project, Types::Conventional, u"Orlith", u"Fresnel 2000", 9);
    fixture->Weight.Load(9);
    fixture->Rating.Load(2000);
    fixture->HasFilterSlot = true;
    fixture->AcceptsFrontMount = fixture->AcceptsYoke = true;
    fixture->ExternalAccessory.Load(LightingFixture::BarnDoors);
    AddPart(*fixture, {Housings::BoxedTube, 0.28f, 0.36f, 0.45f, 0.2f});
    LightSource& source = AddSource(*fixture, Apertures::Fresnel, 3200);
    source.LampTechnology = 1;
    source.Apertures.push_back({.Cell = 1, .Center = {}, .DimA = 0.2f});
    // The beam goes from 12 to 58, but the only mode has nothing but a dimmer, so no channel sets
    // it.
    AddOptics(*fixture, {12, 12, 11000}, {58, 58, 26000});
    SetSymbol(*fixture, 9, {MakeTrapezium(0.28f, 0.28f, -0.17f, 0.28f)}, 0.2f);
    AddDimmerMode(*fixture);
    return Finish(std::move(fixture));
}

std::unique_ptr<LightingFixture> MakeFlash(Project* project) {
    auto fixture = Begin(project, Types::Conventional, u"Orlith", u"Flash X", 4);
    fixture->Weight.Load(6);
    fixture->Rating.Load(800);
    fixture->MinStrobeFrequency = 1;
    fixture->MaxStrobeFrequency = 25;
    fixture->MinStrobeDuration = 0.005f;
    fixture->MaxStrobeDuration = 0.1f;
    AddPart(*fixture, {Housings::Box, 0.4f, 0.2f, 0.12f, 0.35f});
    LightSource& source = AddSource(*fixture, Apertures::Rectangle, 6000);
    source.Apertures.push_back({.Cell = 1, .Center = {}, .DimA = 0.35f, .DimB = 0.08f});
    AddOptics(*fixture, {110, 110, 20000}, {110, 110, 20000});
    SetSymbol(*fixture, 4, {MakeTrapezium(0.06f, 0.4f, -0.06f, 0.4f)}, 0.35f);
    fixture->PlotSymbol->FixtureWattageY.Load(0.1f); // below it runs the line to the label
    {
        ModeBuilder mode(*fixture, u"Standard");
        AddDimmer(mode);
        // At 0 the shutter stands open. From 1 on two functions share the same values: the shutter
        // strobes while the rate goes from 0 at value 1 to 1 at value 255.
        mode.Channel(u"Rate")
            .Do(Type::Shutter, Shutter::Open, 0, 0, 0, 0)
            .Do(Type::Shutter, Shutter::Strobe, 1, 255, 0, 0)
            .Do(Type::StrobeRate, 0, 1, 255, 0, 1);
        mode.Channel(u"Flash length").Do(Type::FlashLength, 0, 0, 255, 0, 1);
    }
    return Finish(std::move(fixture));
}

std::unique_ptr<LightingFixture> MakeBatten(Project* project) {
    constexpr uint16_t Cells = 12;
    constexpr float Length = 1, Pitch = Length / Cells;
    auto fixture = Begin(project, Types::Conventional, u"Fennmark", u"Batten 12", 10);
    fixture->Weight.Load(8);
    fixture->Rating.Load(200);
    fixture->CellCount = Cells;
    AddPart(*fixture, {Housings::Box, Length, 0.11f, 0.14f, 0.07f});
    LightSource& source = AddSource(*fixture, Apertures::LedStrip, 6500);
    for (uint32_t i = 0; i < Cells; ++i) {
        // The half step and the shift centre the row on 0: the first cell is at -0.458, the last
        // at 0.458. The pitch, about 0.083, stays above DimA.
        source.Apertures.push_back(
            {.Cell = i + 1, .Center = {(float(i) + 0.5f) * Pitch - Length / 2, 0}, .DimA = 0.07f});
    }
    AddOptics(*fixture, {25, 25, 4200}, {25, 25, 4200});
    SetSymbol(*fixture, 10, {MakeTrapezium(0.07f, Length, -0.07f, Length)}, 0.07f);
    // It lies 0.04 beyond half the symbol's depth, as in MakeFlash: 0.07 + 0.04 here, 0.06 + 0.04
    // there.
    fixture->PlotSymbol->FixtureWattageY.Load(0.11f); // below it runs the line to the label
    for (bool isPerCell : {false, true}) {
        ModeBuilder mode(*fixture, isPerCell ? u"Cells" : u"Standard");
        mode.Channel(u"Dimmer").Do(Type::Intensity, 0, 0, 255, 0, 1, 1, Cells);
        AddShutter(mode, Cells);
        AddEmitters(mode, Cells, isPerCell);
    }
    return Finish(std::move(fixture));
}

std::unique_ptr<LightingShape> MakeGlobe(Project* project) {
    // A LightingShape goes without Begin and Finish: SetOrigin gives it make, name and number, and
    // ResetMechanics comes last.
    auto globe = std::make_unique<LightingShape>(project);
    SetOrigin(*globe, u"Orlith", u"Globe 25", 11);
    globe->Weight.Load(1);
    globe->Rating.Load(60);
    globe->UserEditable = true;
    globe->Diameter.Load(0.25f);
    globe->Lumen.Load(800);
    globe->ColorTemperature.Load(2700);
    SetSymbol(*globe, 11, {MakeCircle(0.125f)}, 0.25f);
    AddDimmerMode(*globe);
    globe->ResetMechanics();
    return globe;
}

// --- what hangs on other lamps ---

std::unique_ptr<LightingFixture> MakeScroller(Project* project) {
    auto fixture = Begin(project, Types::FrontMount, u"Ulmbrook", u"Scroller 8", 12);
    fixture->Weight.Load(2.5f);
    fixture->Rating.Load(40);
    AddPart(*fixture, {Housings::Frame, 0.26f, 0.34f, 0.07f, 0.2f});
    FrameList& colors = AddColorWheel(*fixture);
    // The filters must come before the mode, whose last slot is the number of frames.
    AddFilter(colors, u"Turquoise", {30, 190, 180});
    AddFilter(colors, u"Amber", {255, 180, 60});
    LightingFixtureWheel& roll = *fixture->Wheels[0];
    roll.Type.Load(2); // has two ends
    roll.MinTime.Load(2.5f);
    SetSymbol(*fixture, 12, {MakeTrapezium(0.035f, 0.26f, -0.035f, 0.26f)}, 0.2f);
    ModeBuilder(*fixture, u"Standard")
        .Channel(u"Colour")
        .Do(Type::Slot, Motion::Positioned, 0, 255, 1, float(colors.Frames.GetCount()));
    return Finish(std::move(fixture));
}

std::unique_ptr<LightingFixture> MakeYoke(Project* project) {
    // Goes both to the base and to AddYoke, so that the two keep fitting when it changes.
    constexpr float BaseLength = 0.1f;
    auto fixture = Begin(project, Types::Yoke, u"Ulmbrook", u"Yoke 25", 13);
    fixture->Weight.Load(12);
    fixture->Rating.Load(100);
    fixture->PanRange = 360;
    fixture->TiltRange = 240;
    fixture->PanMinTime = 5;
    fixture->TiltMinTime = 3.5f;
    AddPart(*fixture, {Housings::Base, 0.25f, 0.25f, BaseLength});
    AddYoke(*fixture, BaseLength, 0.45f, 0.32f);
    SetSymbol(*fixture, 13, {MakeCircle(0.125f)}, 0.32f);
    {
        ModeBuilder mode(*fixture, u"Standard");
        AddPanAndTilt(mode);
    }
    return Finish(std::move(fixture));
}

// --- what shows pictures ---

std::unique_ptr<LightingFixture> MakeProjector(Project* project) {
    auto fixture = Begin(project, Types::Conventional, u"Tervane", u"Projector 20", 14);
    fixture->Weight.Load(48);
    fixture->Rating.Load(2000);
    AddPart(*fixture, {Housings::Box, 0.55f, 0.24f, 0.6f});
    // The tube joins onto the box: the box ends at y = -0.3, and 0.15 of tube centred on -0.375
    // runs from there to -0.45.
    AddPart(*fixture, {Housings::Tube, 0.14f, 0.14f, 0.15f, 0.12f}, {0, -0.375f, 0});
    LightSource& source = AddSource(*fixture, Apertures::Rectangle, 6500, LightSource::Kinds::VideoProjector);
    source.Apertures.push_back({.Cell = 1, .Center = {}, .DimA = 0.12f, .DimB = 0.12f});
    // 1.4 to 2.4 times as far from the screen as that is wide.
    auto& optics = AddOptics(*fixture, {23.5f, 23.5f, 20000}, {39.3f, 39.3f, 20000});
    optics.XShiftRange = 0.2f;
    optics.YShiftRange = 0.6f;
    SetSymbol(*fixture, 14, {MakeTrapezium(0.3f, 0.55f, -0.3f, 0.55f), MakeTrapezium(-0.3f, 0.14f, -0.45f, 0.14f)},
              0.12f);
    {
        ModeBuilder mode(*fixture, u"Standard");
        AddDimmer(mode);
        AddShutter(mode);
        AddLinear(mode, {{u"Zoom", Type::Zoom}});
    }
    return Finish(std::move(fixture));
}

std::unique_ptr<LightingFixture> MakeLaser(Project* project) {
    auto fixture = Begin(project, Types::Conventional, u"Ulmbrook", u"Laser 9", 15);
    fixture->Weight.Load(16);
    fixture->Rating.Load(250);
    AddPart(*fixture, {Housings::Box, 0.3f, 0.2f, 0.4f, 0.02f});
    LightSource& source = AddSource(*fixture, Apertures::Rectangle, 6500, LightSource::Kinds::Laser);
    source.Apertures.push_back({.Cell = 1, .Center = {}, .DimA = 0.01f, .DimB = 0.01f});
    AddOptics(*fixture, {50, 50, 2300}, {50, 50, 2300});
    SetSymbol(*fixture, 15, {MakeTrapezium(0.2f, 0.3f, -0.2f, 0.3f)}, 0.02f);
    {
        ModeBuilder mode(*fixture, u"Standard");
        AddDimmer(mode);
        AddLinear(mode, {{u"Width", Type::ScaleX}, {u"Height", Type::ScaleY}});
    }
    return Finish(std::move(fixture));
}

std::unique_ptr<LightingFixture> MakeScreen(Project* project) {
    constexpr uint32_t Columns = 768, Rows = 432;
    // Size follows from the pixel counts: 768 by 432 at 0.0039 make about 2.995 by 1.685. Changing
    // the resolution resizes housing, aperture and symbol with it.
    constexpr float Pitch = 0.0039f, Width = Columns * Pitch, Height = Rows * Pitch;
    auto fixture = Begin(project, Types::Conventional, u"Tervane", u"Screen 3", 16);
    fixture->Weight.Load(140);
    fixture->Rating.Load(2200);
    AddPart(*fixture, {Housings::Box, Width, Height, 0.08f, Width});
    // It has no address: what is played on it is all that it shows.
    LightSource& source = AddSource(*fixture, Apertures::Panel, 6500, LightSource::Kinds::VideoSurface);
    source.VideoResolutionWidth = Columns;
    source.VideoResolutionHeight = Rows;
    source.Apertures.push_back(
        {.Cell = 1, .Center = {}, .DimA = Width, .DimB = Height, .DimC = Pitch, .DimD = Pitch / 2});
    AddOptics(*fixture, {140, 140, 16000}, {140, 140, 16000});
    SetSymbol(*fixture, 16, {MakeTrapezium(0.04f, Width, -0.04f, Width)}, Width);
    return Finish(std::move(fixture));
}

// --- all of them ---

std::vector<std::unique_ptr<Fixture>> MakeAll(Project* project) {
    std::vector<std::unique_ptr<Fixture>> fixtures;
    // The list needs functions of one type, here those that return a LightingFixture; MakeGlobe
    // returns a LightingShape and is therefore added afterwards.
    for (auto make :
         {&MakeSpot, &MakeWash, &MakePar, &MakeFlash, &MakeProfile, &MakeTungstenHead, &MakeScanner, &MakeEllipse,
          &MakeFresnel, &MakeBatten, &MakeScroller, &MakeYoke, &MakeProjector, &MakeLaser, &MakeScreen}) {
        fixtures.push_back(make(project));
    }
    fixtures.push_back(MakeGlobe(project));
    return fixtures;
}

std::vector<std::unique_ptr<PlotSymbol>> MakeAccessorySymbols() {
    constexpr float Width = 0.2f;
    // A strip about 0.014 thick that slants outwards from x = -0.1; the right leaf is its mirror
    // image.
    const Points leftLeaf{{-0.1f, 0.065f}, {-0.2f, -0.055f}, {-0.19f, -0.065f}, {-0.09f, 0.055f}};
    const Points rightLeaf{{0.1f, 0.065f}, {0.2f, -0.055f}, {0.19f, -0.065f}, {0.09f, 0.055f}};
    std::vector<std::unique_ptr<PlotSymbol>> symbols;
    auto add = [&](const String& name, uint32_t number, const std::vector<Points>& areas) {
        symbols.push_back(MakeSymbol(nullptr, name, number, areas, Width));
    };
    // The accessories' numbers stay clear of the fixtures' 1 to 16.
    add(u"Barn doors"_s, 26000, {leftLeaf, rightLeaf});
    add(u"Top hat"_s, 26010, {MakeTrapezium(0.075f, Width, -0.075f, Width)});
    // The top hat's rectangle without its corner at (-0.1, -0.075): half of it, cut along the
    // diagonal.
    add(u"Half top hat"_s, 26011, {{{-0.1f, 0.075f}, {0.1f, 0.075f}, {0.1f, -0.075f}}});
    add(u"Short top hat"_s, 26020, {MakeTrapezium(0.035f, Width, -0.035f, Width)});
    // Widens from 0.2 to 0.26 towards negative y, the side on which the projector has its tube.
    add(u"Hood"_s, 26030, {MakeTrapezium(0.05f, Width, -0.05f, 0.26f)});
    return symbols;
}

} // namespace Library::ExampleFixtures
