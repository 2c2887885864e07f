/*
 * Drives fixtures with levels, controls and operations and checks their beams, control values and
 * plot symbols. Most tests hand a fixture to Add, which patches it at the start of the one
 * universe, send levels with Set, call Tick and then read the first beam. Tick finishes the
 * mechanical moves before the manager derives the beams, so changes are checked after it; tests
 * that want a move under way tick the manager directly. Further tests cover aiming, undo,
 * patching, hanging on trusses and drawing on plots. The last two damage definitions and records
 * and expect finite numbers. Project, manager and universe are new for each test.
 */
#include "Core/Types/Random.h"
#include "Library/ExampleFixtures.h"
#include "Model/Base/Fixtures/DmxUniverseFeedbackBuffer.h"
#include "Model/Base/Fixtures/FrameList.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Geometry/BodyModelBuilder.h"
#include "Model/Base/Geometry/GeometryKey.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Operations/FocusOperation.h"
#include "Model/Operations/InsertFixtureOperation.h"
#include "Model/Operations/InsertTrussOperation.h"
#include "Model/Operations/ReplaceWithFixtureOperation.h"
#include "Model/Operations/Selection.h"
#include "Model/Operations/TransformOperation.h"
#include "Model/Operations/TrussLocator.h"
#include "Model/RealTime/RealTimeManager.h"
#include "Model/Record.h"
#include "Support/DmxChase.h"

#include <random>

// From the levels of a universe to the beams that the renderer draws.

namespace Library {
namespace {

using namespace Core;
using namespace Model::Base;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Types = LightingFixture::Types;

struct LiveFixturesTest : testing::Test {
    LiveFixturesTest() {
        // The plain pointer is taken before the project becomes the owner, and stays valid as long
        // as the universe is in the project.
        auto added = std::make_unique<DmxUniverse>(project.get());
        universe = added.get();
        project->DmxUniverses.Insert(std::move(added));
    }

    // The reference outlives the move of the pointer, as the project then owns the fixture. All
    // fixtures added this way share address 0 and follow the same levels, and one without
    // controllers is added unpatched.
    LightingFixture& Add(std::unique_ptr<LightingFixture> fixture) {
        LightingFixture& added = *fixture;
        if (!added.Controllers.IsEmpty()) added.Controllers[0]->Patch.Set(universe, 0, false);
        project->Objects.Insert(std::move(fixture));
        return added;
    }
    // The levels count from channel 0, and the full mask sends the zeros behind them too, so
    // nothing of an earlier call remains. There must not be more levels than a universe has
    // channels.
    void Set(const std::vector<uint8_t>& levels) {
        DmxUniverse::Levels all{};
        std::ranges::copy(levels, all.begin());
        universe->SetLevels(all, DmxUniverse::ChannelMask().set());
    }
    /// With all moves done.
    void Tick() {
        // Reaches only fixtures that are objects of the project themselves. The scroller test
        // advances its mounted accessory on its own.
        for (Object* object : project->Objects)
            if (auto* fixture = dynamic_cast<LightingFixture*>(object)) fixture->GetMechanical().Advance(0, -1);
        manager.Tick(project.get());
    }

    struct Ray {
        Vector3f origin, direction;
        // Distance from a half-line, for which the direction must have length 1. From the origin
        // downwards, the point (3, -4, 0) is 3 away, but (3, 4, 0) lies behind and counts its full
        // 5. A lamp that aims exactly away from a target therefore does not hit it.
        float GetDistance(const Vector3f& point) const {
            const Vector3f way = point - origin;
            return Dot(way, direction) > 0 ? Cross(way, direction).GetLength() : way.GetLength();
        }
    };
    // Asks with revision 0, as one who has seen no state yet, and expects to be given one. The
    // position is turned and moved by the matrix, the direction only turned, since moving it would
    // bend it.
    static Ray GetRay(const LightingFixture& fixture) {
        LightBeam::State state;
        uint32_t revision = 0;
        EXPECT_TRUE(fixture.Beams[0]->GetNewState(state, revision));
        const Matrix4f& matrix = state.Parameters.Transformation;
        return {Vector3f::TransformBy(state.Position, matrix), Vector3f::RotateBy(state.Direction, matrix)};
    }
    // Black is an exact zero vector, which the tests compare without a tolerance.
    static Vector3f GetColor(const LightingFixture& fixture, uint16_t cell = 1) {
        return fixture.Beams[0]->GetRealTimeParameters().GetCellColor(cell);
    }

    // Members are destroyed in reverse order, so the project goes before the manager that has
    // ticked it.
    Model::RealTime::RealTimeManager manager;
    std::unique_ptr<Project> project = Project::Create();
    DmxUniverse* universe;
};

// Compares the length of the difference, not each component. A NaN fails too, as it is not less
// than the tolerance.
void ExpectNear(const Vector3f& value, const Vector3f& expected, float tolerance) {
    EXPECT_LT((value - expected).GetLength(), tolerance) << value.x << ", " << value.y << ", " << value.z;
}

TEST_F(LiveFixturesTest, LevelsTurnBeams) {
    // Two levels make one 16 bit value, first pan and then tilt. 127 and 255 give 32767, the
    // middle, where the head points straight down. 170 and 170 give 43690, two thirds of 65535 and
    // so a sixth of the range past the middle, which tilts by 45 degrees and pans by 90.
    const struct {
        std::vector<uint8_t> levels;
        Vector3f direction;
    } cases[] = {{{170, 170, 170, 170}, {0.70711f, -0.70711f, 0}},
                 {{127, 255, 127, 255}, {0, -1, 0}},
                 {{127, 255, 170, 170}, {0, -0.70711f, -0.70711f}}};
    for (auto make : {&ExampleFixtures::MakeSpot, &ExampleFixtures::MakeWash}) {
        LightingFixture& head = Add(make(project.get()));
        for (const auto& [levels, direction] : cases) {
            Set(levels);
            Tick();
            ExpectNear(GetRay(head).direction, direction, 1e-4f);
        }
        // Each head plays alone, as the next one is patched to the same address.
        project->Objects.Remove(&head);
    }
}

TEST_F(LiveFixturesTest, HeadsTakeTheirTime) {
    LightingFixture& spot = Add(ExampleFixtures::MakeSpot(project.get()));
    Set({127, 255, 127, 255});
    Tick();
    Set({127, 255, 170, 170});
    // Ticks the manager without finishing the moves, so the head has had only the time between two
    // calls. A finished move would end about 0.77 away from straight down, far beyond the
    // tolerance of 0.1.
    manager.Tick(project.get());
    ExpectNear(GetRay(spot).direction, {0, -1, 0}, 0.1f);
}

TEST_F(LiveFixturesTest, LevelsLightEveryFixture) {
    // Both heads are dark with level 4 at full, because level 5 holds the shutter closed at 10 and
    // open at 40. The other two have only their first level to go by.
    const struct {
        decltype(&ExampleFixtures::MakeSpot) make;
        std::vector<uint8_t> dark, lit;
    } cases[] = {
        {&ExampleFixtures::MakeSpot, {0, 0, 0, 0, 255, 10}, {0, 0, 0, 0, 255, 40}},
        {&ExampleFixtures::MakeWash, {0, 0, 0, 0, 255, 10, 255, 255, 255}, {0, 0, 0, 0, 255, 40, 255, 255, 255}},
        {&ExampleFixtures::MakePar, {0}, {255}},
        {&ExampleFixtures::MakeFlash, {0}, {255}},
    };
    for (const auto& [make, dark, lit] : cases) {
        LightingFixture& fixture = Add(make(project.get()));
        // The second round goes from lit to dark, which shows that no light is left over from the
        // levels before.
        for (int round = 0; round < 2; ++round) {
            Set(dark);
            Tick();
            EXPECT_EQ(GetColor(fixture), Vector3f()) << fixture.Name.Get().ToNative();
            Set(lit);
            Tick();
            EXPECT_GT(GetColor(fixture).x, 0.4f) << fixture.Name.Get().ToNative();
        }
        project->Objects.Remove(&fixture);
    }
}

TEST_F(LiveFixturesTest, ColorsFlagsAndWheels) {
    LightingFixture& spot = Add(ExampleFixtures::MakeSpot(project.get()));
    // Level 6 drives the colour mix, level 9 the first wheel and level 10 the second. 70 must
    // select frame 2 of the first wheel and 130 frame 3 of the second.
    Set({0, 0, 0, 0, 255, 40, 255, 0, 0, 70, 130});
    Tick();
    const Vector3f cyan = GetColor(spot);
    // Cyan is a lack of red, so red must fall well below green.
    EXPECT_LT(cyan.x, 0.6f * cyan.y);
    LightBeamRealTimeParameters parameters = spot.Beams[0]->GetRealTimeParameters();
    EXPECT_EQ(parameters.WheelFrames[0], spot.Wheels[0]->FrameList->Frames[2]->GetDescription());
    EXPECT_EQ(parameters.WheelFrames[1], spot.Wheels[1]->FrameList->Frames[3]->GetDescription());
    // The next frame is named even while the wheel rests. The fraction of 0 says that nothing of
    // it is in the beam yet.
    EXPECT_EQ(parameters.NextWheelFrames[1], spot.Wheels[1]->FrameList->Frames[4]->GetDescription());
    EXPECT_EQ(parameters.WheelFractions[1], 0);
    EXPECT_FLOAT_EQ(parameters.MinZoomPhotometry.Lumen, 12000);

    LightingFixture& wash = Add(ExampleFixtures::MakeWash(project.get()));
    // The mode is switched before the levels are sent. In this mode levels 6 and 11 colour
    // different cells, while the third gets nothing and stays black.
    wash.Controllers[0]->ActiveMode.Set(1, false);
    Set({0, 0, 0, 0, 255, 40, 255, 0, 0, 0, 0, 255});
    Tick();
    EXPECT_GT(GetColor(wash, 1).x, 2 * GetColor(wash, 1).y);
    EXPECT_GT(GetColor(wash, 2).y, 2 * GetColor(wash, 2).x);
    EXPECT_EQ(GetColor(wash, 3), Vector3f());
}

TEST_F(LiveFixturesTest, ControlsWorkWithoutConsole) {
    auto prototype = ExampleFixtures::MakeSpot(nullptr);
    // The prototype belongs to no project, the clone to this one. Clone returns an Object, so its
    // pointer is released and cast to pass the ownership on to Add.
    LightingFixture& spot =
        Add(std::unique_ptr<LightingFixture>(static_cast<LightingFixture*>(prototype->Clone(project.get()).release())));
    // Takes back the address that Add has given, so that the controls act on the lamp and not
    // through the universe.
    spot.Unpatch(false);
    // Passes no feedback buffer and ticks after each change, so the checks below see the result in
    // the beam at once.
    auto set = [&](FixtureControl control, float value, uint32_t index = 0) {
        EXPECT_TRUE(spot.SetControl(control, index, value, false, nullptr));
        Tick();
    };
    set(FixtureControl::White, 1);
    set(FixtureControl::Strobe, -1);
    // For the strobe, -1 means open and -2 closed. A positive value such as 6 is read back as it
    // was set.
    EXPECT_GT(GetColor(spot).x, 0.5f);
    EXPECT_EQ(spot.GetControlValue(FixtureControl::Strobe, 0), -1);
    set(FixtureControl::Strobe, -2);
    EXPECT_EQ(GetColor(spot), Vector3f());
    EXPECT_EQ(spot.GetControlValue(FixtureControl::Strobe, 0), -2);
    set(FixtureControl::Strobe, 6);
    EXPECT_EQ(spot.GetControlValue(FixtureControl::Strobe, 0), 6);
    set(FixtureControl::BeamAngle, 16);
    // An angle of 16 belongs to zoom 0.75, and in a later test 24 belongs to 0.5. Both fit 40 - 32
    // * zoom, so a narrower beam means a higher zoom.
    EXPECT_FLOAT_EQ(spot.GetControlValue(FixtureControl::BeamAngle, 0).value_or(0), 16);
    EXPECT_FLOAT_EQ(spot.Controls.Zoom, 0.75f);
    set(FixtureControl::WheelSlot, 3, 1);
    // Slots count from 0 like the frames, and the index 1 stands for the second wheel.
    EXPECT_EQ(spot.Beams[0]->GetRealTimeParameters().WheelFrames[1],
              spot.Wheels[1]->FrameList->Frames[3]->GetDescription());
    // What was set by hand survives a reset.
    spot.ResetMechanics();
    Tick();
    // The 0.75 comes from the beam angle set above, not from a call for zoom.
    EXPECT_FLOAT_EQ(spot.Beams[0]->GetRealTimeParameters().Zoom, 0.75f);
}

TEST_F(LiveFixturesTest, ClosedIrisesLetNothingOut) {
    LightingFixture& spot = Add(ExampleFixtures::MakeSpot(project.get()));
    for (bool isInverted : {false, true}) {
        spot.InvertIris.Set(isInverted);
        for (uint8_t level : {0, 255}) {
            // The iris is the fifteenth level, at index 14. Levels 4 and 5 keep the lamp lit and
            // its shutter open, so only the iris can make it dark.
            Set({127, 255, 127, 255, 255, 40, 0, 0, 0, 0, 0, 0, 0, 0, level});
            Tick();
            // Without inversion level 0 is open and 255 closed; inversion swaps them. For level 0
            // and no inversion, false == false gives open.
            const bool isOpen = (level == 255) == isInverted;
            EXPECT_EQ(GetColor(spot).x > 0, isOpen) << isInverted << int(level);
            // The control gives 1 for a closed iris whichever level has closed it, so inversion is
            // already taken into account.
            EXPECT_EQ(spot.GetControlValue(FixtureControl::Iris, 0), isOpen ? 0 : 1) << "controls speak of the light";
        }
    }
}

TEST_F(LiveFixturesTest, OnlyWhatALampHasIsInverted) {
    LightingFixture& spot = Add(ExampleFixtures::MakeSpot(project.get()));
    Set({127, 255, 127, 255, 255, 40, 255, 0, 0});
    Tick();
    const Vector3f cyan = GetColor(spot);
    spot.InvertColorMix.Set(true);
    // With the mix inverted, 0, 255, 255 must give the colour that 255, 0, 0 gave before.
    Set({127, 255, 127, 255, 255, 40, 0, 255, 255});
    Tick();
    ExpectNear(GetColor(spot), cyan, 1e-5f);

    // The par is patched to the same address and is lit by the 127 that still stands at level 0.
    LightingFixture& par = Add(ExampleFixtures::MakePar(project.get()));
    Tick();
    const Vector3f plain = GetColor(par);
    ASSERT_GT(plain.x, 0);
    // The par has neither a colour mix nor an iris. If the inversion applied all the same, an iris
    // at 0 would count as closed and the lamp would go dark.
    par.InvertColorMix.Set(true);
    par.InvertIris.Set(true);
    Tick();
    ExpectNear(GetColor(par), plain, 1e-5f);
    // With an iris fitted the inversion set above takes effect, and its resting value closes it.
    // Taking the accessory out again brings the light back.
    for (int32_t accessory : {LightingFixture::IrisAccessory, 0}) {
        par.InternalAccessory.Set(accessory);
        Tick();
        EXPECT_EQ(GetColor(par).x > 0, accessory == 0);
    }
}

TEST_F(LiveFixturesTest, SettingsReachTheBeam) {
    LightingFixture& spot = Add(ExampleFixtures::MakeSpot(project.get()));
    // The stored 0.25 must reach the beam as 0.75 once the zoom is inverted, and the beam angle
    // must follow the light: 16, not the angle for 0.25.
    spot.SetControl(FixtureControl::Zoom, 0, 0.25f, true, nullptr);
    spot.InvertZoom.Set(true);
    spot.IntensityScale.Set(0.4f);
    Tick();
    EXPECT_FLOAT_EQ(spot.Beams[0]->GetRealTimeParameters().Zoom, 0.75f);
    EXPECT_FLOAT_EQ(spot.Beams[0]->GetRealTimeParameters().IntensityScale, 0.4f);
    EXPECT_FLOAT_EQ(spot.GetControlValue(FixtureControl::BeamAngle, 0).value_or(0), 16);
    // An angle asks for what the light shall show, so the inversion has to be reckoned back. 24
    // means zoom 0.5, which stays the same when inverted.
    spot.SetControl(FixtureControl::BeamAngle, 0, 24, true, nullptr);
    Tick();
    EXPECT_FLOAT_EQ(spot.Beams[0]->GetRealTimeParameters().Zoom, 0.5f);
}

TEST_F(LiveFixturesTest, ScrollersShareTheirLevelsOutAmongTheColours) {
    Add(ExampleFixtures::MakeFresnel(project.get()));
    // The prototype has no project and is only lent to the operation. It lands on the fresnel, the
    // one object there is.
    Model::Operations::AttachLightingFixtureOperation::Run(*project, StateFilter::Unmarked,
                                                           *ExampleFixtures::MakeScroller(nullptr));
    // Also that of a copy which undo has taken away for a while.
    project->Objects.Insert(project->Objects[0]->Clone(project.get()));
    // Takes the inserted copy out and puts it back, so that the copy tested below has been through
    // undo with its scroller on.
    project->GetUndo().Undo();
    project->GetUndo().Redo();
    auto& lamp = static_cast<LightingFixture&>(*project->Objects[1]);
    Tick();
    // Patches the scroller itself at address 1, apart from the lamp that carries it.
    lamp.FrontMount->Controllers[0]->Patch.Set(universe, 1, true);
    const auto& frames = lamp.FrontMount->Wheels[0]->FrameList->Frames;
    for (uint32_t i = 0; i < frames.GetCount(); ++i) {
        // Spreads the frames evenly over 0 to 255. With five frames they lie at 0, 64, 128, 191
        // and 255. There must be at least two frames, or the division would be by zero.
        universe->SetLevel(1, uint8_t(std::lround(255.0 * i / (frames.GetCount() - 1))));
        lamp.FrontMount->GetMechanical().Advance(0, -1);
        manager.Tick(project.get());
        const LightBeamRealTimeParameters beam = lamp.Beams[0]->GetRealTimeParameters();
        // The wheel of the accessory stands among those of the lamp in the beam, and
        // FrontMountWheel gives its index.
        EXPECT_EQ(beam.WheelFrames[beam.FrontMountWheel], frames[i]->GetDescription()) << i;
        // A fraction near 0 means that the frame itself is in the beam, not the edge between two
        // colours.
        EXPECT_NEAR(beam.WheelFractions[beam.FrontMountWheel], 0, 1e-4f) << i;
    }
}

TEST_F(LiveFixturesTest, ControlsAskTheConsole) {
    LightingFixture& spot = Add(ExampleFixtures::MakeSpot(project.get()));
    // Each row names the level that the console should be asked for. Pan 0 is the middle, 32767 in
    // 16 bits, whose upper byte is 127. Zoom 0.5 is 127.5 of 255 and is rounded to 128.
    const struct {
        FixtureControl control;
        uint32_t index;
        float value;
        uint16_t channel;
        uint8_t level;
    } cases[] = {{FixtureControl::Pan, 0, 0, 0, 127},      {FixtureControl::White, 0, 1, 4, 255},
                 {FixtureControl::Strobe, 0, -1, 5, 32},   {FixtureControl::Strobe, 0, -2, 5, 0},
                 {FixtureControl::Zoom, 0, 0.5f, 12, 128}, {FixtureControl::WheelSlot, 1, 2, 10, 80}};
    for (const auto& [control, index, value, channel, level] : cases) {
        // A new buffer for each control, so that only its own channels are marked as written.
        DmxUniverseFeedbackBuffer buffer;
        EXPECT_TRUE(spot.SetControl(control, index, value, false, &buffer));
        // Stops here if the universe is absent, since the next checks index it.
        ASSERT_EQ(buffer.universes.size(), 1u) << int(control);
        EXPECT_TRUE(buffer.universes[0].written[channel]) << int(control);
        EXPECT_EQ(buffer.universes[0].levels[channel], level) << int(control);
    }
    // The wishes went to the buffer only and no levels were sent to the universe, so the lamp must
    // not have changed.
    Tick();
    EXPECT_EQ(GetColor(spot), Vector3f()) << "the console has not answered";
}

/// The same lamp with whatever moves it.
std::unique_ptr<LightingFixture> MakeMoving(Project* project, Types type) {
    if (type == Types::MovingHead) return ExampleFixtures::MakeSpot(project);
    auto lamp = ExampleFixtures::MakePar(project);
    if (type == Types::Conventional) return lamp;
    // The mirror is a new fixture that takes its type data from the par. Its ranges are set after
    // the copy, which might overwrite them, and before FinishReading. They are narrow, so it
    // cannot reach every target.
    if (type == Types::Mirror) {
        auto mirror = std::make_unique<LightingFixture>(project, type);
        mirror->CopyProperties(*lamp, Object::CopyTypeData);
        mirror->PanRange = 160;
        mirror->TiltRange = 100;
        mirror->FinishReading();
        return mirror;
    }
    auto accessory = std::make_unique<LightingFixture>(project, type);
    accessory->PanRange = 540;
    accessory->TiltRange = 270;
    // Appends one part. A host of -1 makes it the root, while host 0 hangs it on the first part
    // and lets it pan by 540 about an axis that points down.
    auto addPart = [&](int32_t host) {
        auto part = std::make_unique<LightingFixturePart>(project);
        part->HostPartIndex = host;
        if (host == 0) {
            part->HostAxis = LightingFixturePart::Axes::Pan;
            part->HostAxisIndex = 1;
            part->HostAxisDirection = {0, -1, 0};
            part->HostAxisRange = 540;
        }
        accessory->Parts.Add(std::move(part));
    };
    // The yoke gets a root and a panning part, the front mount only the root.
    addPart(-1);
    if (type == Types::Yoke) addPart(0);
    // Runs once all parts are in place, and before the lamp takes the accessory over.
    accessory->FinishReading();
    lamp->AcceptsFrontMount = lamp->AcceptsYoke = true;
    // The accessory points back to its lamp, which becomes its owner in the next step. The lamp
    // finishes reading last, when the accessory is already on it.
    accessory->HostFixture.Set(lamp.get(), false);
    (type == Types::Yoke ? lamp->Yoke : lamp->FrontMount).Set(std::move(accessory), false);
    lamp->FinishReading();
    return lamp;
}

TEST_F(LiveFixturesTest, AimHitsWhereTheRangesReach) {
    // A fixed seed, so the number of the aim in a failure message leads back to the same
    // placement.
    Core::Types::Random random(11);
    // Draws one of 10001 even steps, so both ends of the range can occur.
    auto get = [&](float from, float to) { return from + (to - from) * float(random.Next() % 10001) / 10000; };
    for (Types type : {Types::Conventional, Types::Mirror, Types::MovingHead, Types::FrontMount, Types::Yoke}) {
        LightingFixture& fixture = Add(MakeMoving(project.get(), type));
        fixture.Unpatch(false);
        // Trims, inversions and limits belong to whatever carries the motors: the yoke, the front
        // mount or else the fixture itself.
        LightingFixture& moving = type == Types::Yoke         ? *fixture.Yoke.Get()
                                  : type == Types::FrontMount ? *fixture.FrontMount.Get()
                                                              : fixture;
        int hits = 0;
        for (int i = 0; i < 200; ++i) {
            // Turns first and moves afterwards, so the lamp stays where the translation puts it.
            // It hangs 5 to 7 high and the targets lie at 2 or lower, so each aim goes at least 3
            // downwards.
            fixture.Transformation.Set(Matrix4f::RotationX(get(-0.3f, 0.3f)) * Matrix4f::RotationY(get(-3, 3)) *
                                       Matrix4f::Translation(get(-5, 5), get(5, 7), get(-5, 5)));
            // Each of these changes the way from an angle to the light, and FocusOn has to reckon
            // with all of them to hit.
            moving.PanTrim = get(-20, 20);
            moving.TiltTrim = get(-5, 5);
            moving.PanInverse = random.Next() % 2;
            moving.TiltInverse = random.Next() % 2;
            moving.InvertPan.Set(random.Next() % 2);
            moving.InvertTilt.Set(random.Next() % 2);
            moving.LimitPanStart.Set(get(0, 20));
            const Vector3f target{get(-5, 5), get(0, 2), get(-5, 5)};
            fixture.FocusOn(target, nullptr, false);
            Tick();
            const float distance = GetRay(fixture).GetDistance(target);
            // These types must hit each time. A mirror or front mount cannot turn to every target,
            // so for them only the number of hits is checked.
            const bool isWide = type == Types::Conventional || type == Types::MovingHead || type == Types::Yoke;
            if (isWide) {
                EXPECT_LT(distance, 0.001f) << "type " << int(type) << ", aim " << i;
            }
            hits += distance < 0.001f;
        }
        // More than 60 of the 200 aims, which shows that the types with less reach do hit when
        // they can.
        EXPECT_GT(hits, 60) << "type " << int(type);
        project->Objects.Remove(&fixture);
    }
}

TEST_F(LiveFixturesTest, UndoBringsAccessoriesBackAsTheyStood) {
    LightingFixture& lamp = Add(ExampleFixtures::MakeFresnel(project.get()));
    lamp.Unpatch(false);
    // The fresnel is given an iris as well, so that an inner and an outer accessory can be taken
    // off in turn.
    lamp.InternalAccessory.Set(LightingFixture::IrisAccessory);
    // Holds references to the lamp's own properties, so setting one through the table changes the
    // lamp.
    const struct {
        DocumentProperty<int32_t>& accessory;
        FixtureControl control;
        uint32_t index;
    } accessories[] = {{lamp.ExternalAccessory, FixtureControl::BladeInsertion, 2},
                       {lamp.InternalAccessory, FixtureControl::Iris, 0}};
    for (const auto& [accessory, control, index] : accessories) {
        // Ticks before it reads, so that the value is that of the lamp after the latest undo or
        // redo.
        auto get = [&] {
            Tick();
            return *lamp.GetControlValue(control, index);
        };
        lamp.SetControl(control, index, 0.75f, true, nullptr);
        // Without the accessory its control reads 0. Undo must bring back the accessory together
        // with its 0.75, not with a resting value.
        accessory.Set(0);
        EXPECT_EQ(get(), 0);
        // The second round shows that a redo has not lost the value for the undo after it.
        for (int round = 0; round < 2; ++round) {
            project->GetUndo().Undo();
            EXPECT_EQ(get(), 0.75f);
            project->GetUndo().Redo();
            EXPECT_EQ(get(), 0);
        }
    }
}

/// The light of what stands on the floor must not go into it.
TEST_F(LiveFixturesTest, OnlyAddressesKeepLight) {
    // Inserted directly and not through Add, so all three start without an address.
    std::unique_ptr<Fixture> lamps[] = {ExampleFixtures::MakePar(project.get()),
                                        ExampleFixtures::MakeGlobe(project.get()),
                                        ExampleFixtures::MakeTungstenHead(project.get())};
    for (std::unique_ptr<Fixture>& made : lamps) {
        Fixture& lamp = *made;
        SCOPED_TRACE(lamp.Name.Get().ToNative());
        project->Objects.Insert(std::move(made));
        Tick();
        EXPECT_FALSE(lamp.IsLitWithoutAddress());
        lamp.SetControl(FixtureControl::White, 0, 1, false, nullptr);
        Tick();
        // The check comes before each patch: as long as one controller has no address, the lamp
        // counts as lit without one. After the last patch it no longer does.
        for (FixtureController* controller : lamp.Controllers) {
            EXPECT_TRUE(lamp.IsLitWithoutAddress());
            controller->Patch.Set(universe, 100, true);
        }
        EXPECT_FALSE(lamp.IsLitWithoutAddress());
    }
}

TEST_F(LiveFixturesTest, DarkLampsStayDarkWhereOthersWereLit) {
    LightingFixture& lit = Add(ExampleFixtures::MakePar(project.get()));
    auto made = ExampleFixtures::MakePar(project.get());
    LightingFixture& dark = *made;
    // This one has no address yet, so the levels below light only the first lamp.
    project->Objects.Insert(std::move(made));
    Set({255, 255, 255});
    Tick();
    ASSERT_TRUE(lit.IsLit());

    // The reference to the removed lamp is used again below. It stays valid because the undo step
    // keeps the lamp.
    project->Objects.Remove(static_cast<Object*>(&lit));
    // The universe last had 255 at this address, but the lamp was dark before the patch and must
    // remain so.
    dark.Controllers[0]->Patch.Set(universe, 0, true);
    Tick();
    EXPECT_FALSE(dark.IsLit());
    // The first undo takes back the patch, the second the removal, and the other lamp must then be
    // lit again.
    for (int i = 0; i < 2; ++i) project->GetUndo().Undo();
    Tick();
    EXPECT_TRUE(lit.IsLit());
    // Beside others it does what they do.
    dark.Controllers[0]->Patch.Set(universe, 0, true);
    Tick();
    EXPECT_TRUE(dark.IsLit());
}

TEST_F(LiveFixturesTest, LampsLeaveTheHazeAtTheirAddressAlone) {
    auto haze = std::make_unique<Smoke>(project.get());
    // The haze machine has channel 2 and the lamp is patched from channel 0, so patching must not
    // write over the 200 that the machine relies on.
    haze->Patch.Set(universe, 2, false);
    project->Objects.Insert(std::move(haze));
    Set({0, 0, 200});
    auto made = ExampleFixtures::MakePar(project.get());
    LightingFixture& lamp = *made;
    project->Objects.Insert(std::move(made));
    lamp.Controllers[0]->Patch.Set(universe, 0, true);
    // Starts at 0, so the check fails if no level is copied.
    uint8_t density = 0;
    universe->CopyLevels(2, {&density, 1});
    EXPECT_EQ(density, 200);
}

TEST_F(LiveFixturesTest, DarkLampsKeepTheirAimWhenPatchedAgain) {
    LightingFixture& spot = Add(ExampleFixtures::MakeSpot(project.get()));
    // The levels behind pan and tilt are 0, so the spot is dark while it aims away from the
    // middle.
    Set({200, 0, 60, 0}); // pan and tilt
    Tick();
    const Vector3f direction = GetRay(spot).direction;
    // Patching to the same address twice must leave the head where it is, each time within the
    // tolerance.
    for (int i = 0; i < 2; ++i) {
        spot.Controllers[0]->Patch.Set(universe, 0, true);
        Tick();
        ExpectNear(GetRay(spot).direction, direction, 1e-3f);
    }
}

TEST_F(LiveFixturesTest, NewFixturesShineWhereTheyAreSeen) {
    const struct {
        // The prototypes belong to no project; the operation adds a fixture made after them. Heads
        // and fresnels on the floor shine up, while a projector and a screen face along z in
        // opposite directions.
        std::unique_ptr<LightingFixture> prototype;
        Vector3f direction;
    } cases[] = {{ExampleFixtures::MakeSpot(nullptr), {0, 1, 0}},
                 {ExampleFixtures::MakeFresnel(nullptr), {0, 1, 0}},
                 {ExampleFixtures::MakeProjector(nullptr), {0, 0, -1}},
                 {ExampleFixtures::MakeScreen(nullptr), {0, 0, 1}}};
    for (const auto& [prototype, direction] : cases) {
        Model::Operations::InsertFixtureOperation::Run(*project, *prototype, {1, 0, 2});
        // The latest fixture is the last object. Those of the earlier rounds stay in the project.
        auto& added = static_cast<LightingFixture&>(*project->Objects[project->Objects.GetCount() - 1]);
        Tick();
        ExpectNear(GetRay(added).direction, direction, 1e-4f);
        EXPECT_NEAR(added.GetExtent({}).minimum.y, 0, 1e-4f) << "stands on the floor";
    }
}

TEST_F(LiveFixturesTest, NewLampsHangOnTheSelectedTruss) {
    Model::Operations::InsertTrussOperation::Run(*project, Model::Base::TrussType::GetAll()[0], {1, 6, 0});
    // Taken before the lamp is there, as the measure for the height at which it has to hang.
    const float bottom = project->Objects[0]->GetExtent({}).minimum.y;
    // The plain pointer is kept for the checks below, while the project becomes the owner on the
    // next line.
    auto* carrier = new Model::Base::MotionFixture(project.get());
    project->Objects.Insert(std::unique_ptr<Object>(carrier));
    project->Objects[0]->MotionFixture.Set(carrier, false);
    const Matrix4f arrangement = Matrix4f::RotationY(0.5f) * Matrix4f::Translation(3, 0, -2);
    // Moves the truss on the top plot before the lamp exists, so the lamp can have this
    // arrangement only from the truss.
    Model::Operations::TransformOperation::Run(*project, Placement::PlotTop, arrangement);
    Model::Operations::InsertFixtureOperation::Run(*project, *ExampleFixtures::MakeSpot(nullptr), {0, 0, 2});
    // Truss and carrier are objects 0 and 1, so the lamp is the third.
    auto& added = static_cast<LightingFixture&>(*project->Objects[2]);
    Tick();
    ExpectNear(GetRay(added).direction, {0, -1, 0}, 1e-4f);
    const Core::Types::Composite::BoundingBox extent = added.GetExtent({});
    // The top of the lamp may reach 0.05 into the truss and hang up to 0.1 below its lower edge.
    EXPECT_LT(extent.maximum.y, bottom + 0.05f);
    EXPECT_GT(extent.maximum.y, bottom - 0.1f);
    EXPECT_EQ(Model::Operations::TrussLocator(*project).FindTruss(added), project->Objects[0]);
    EXPECT_EQ(added.MotionFixture.Get(), carrier) << "and goes where it does";
    // With the plot adjustments on, the place on paper must be the real place turned and moved by
    // the same matrix as the truss.
    const ExtentView plot{.view = PlotView::Top, .space = ModelSpace::Plot, .plotAdjustments = true};
    const Vector3f onPaper = added.GetViewTransformation(plot).GetTranslation();
    ExpectNear(onPaper, Vector3f::TransformBy(added.Transformation.Get().GetTranslation(), arrangement), 1e-4f);
}

TEST_F(LiveFixturesTest, NewLampsHangBesideEachOther) {
    using Shapes = TrussShape::Types;
    for (Shapes type : {Shapes::BarSection, Shapes::RectangularSection, Shapes::TriangularSectionIn}) {
        SCOPED_TRACE(int(type));
        Object* truss = Model::Operations::InsertTrussOperation::Run(*project, *TrussType::Find(type), {1, 6, 0});
        // A bar is full after five.
        Object* next = Model::Operations::InsertTrussOperation::Run(*project, *TrussType::Find(type), {3, 6, 0});
        // Seven lamps overfill the bar, so the last two must go to the other one. Four fit on the
        // first truss of the other shapes.
        const int count = type == Shapes::BarSection ? 7 : 4;
        std::vector<Vector3f> places;
        for (int i = 0; i < count; ++i) {
            // The first truss is selected anew for each lamp, even when it is full, so the
            // operation has to find the neighbour by itself.
            Selection::Clear(*project);
            truss->SetSelected(true);
            Model::Operations::InsertFixtureOperation::Run(*project, *ExampleFixtures::MakeSpot(nullptr), {});
            const Object& added = *project->Objects[project->Objects.GetCount() - 1];
            EXPECT_EQ(Model::Operations::TrussLocator(*project).FindTruss(added), i < 5 ? truss : next);
            const Vector3f place = added.Transformation.Get().GetTranslation();
            // Compares with all lamps hung before, also those on the other truss, which hangs at
            // the same height.
            for (const Vector3f& other : places) {
                EXPECT_GT((place - other).GetLength(), 0.26f) << "the size of a head";
                EXPECT_NEAR(place.y, other.y, 0.002f);
            }
            places.push_back(place);
        }
        while (!project->Objects.IsEmpty()) project->Objects.Remove(project->Objects[0]);
    }
}

TEST_F(LiveFixturesTest, ALampHangsFromTheTopOfTheModelThatItReplaces) {
    auto model = std::make_unique<Static>(project.get());
    // The box is 2 high around its origin. At height 5 its top lies at 6, and the top of the new
    // lamp must lie there too.
    ShareGeometry(*model->Body.Get(), GeometryKey(1), [](auto& builder) { builder.AddBox({1, 2, 1}); });
    model->Transformation.Load(Matrix4f::Translation(3, 5, 0));
    project->Objects.Insert(std::move(model));
    Model::Operations::ReplaceWithFixtureOperation::Run(*project, StateFilter::Unmarked,
                                                        *ExampleFixtures::MakeSpot(nullptr));
    // Stops unless the model has been replaced by a fixture, whose extent is then measured.
    ASSERT_EQ(project->Objects[0]->GetObjectType(), ObjectType::Fixture);
    EXPECT_NEAR(project->Objects[0]->GetExtent({}).maximum.y, 6, 1e-4f);
}

TEST_F(LiveFixturesTest, SelectedLampsAimTogether) {
    const Vector3f target{1, 0, 2};
    std::vector<LightingFixture*> lamps;
    for (auto make : {&ExampleFixtures::MakeSpot, &ExampleFixtures::MakePar, &ExampleFixtures::MakeSpot}) {
        LightingFixture& lamp = Add(make(project.get()));
        lamp.Unpatch(false);
        // Puts the lamps at x = -3, -1 and 1, all 6 high, so that each needs a direction of its
        // own for the common target.
        lamp.Transformation.Load(Matrix4f::Translation(float(lamps.size()) * 2 - 3, 6, 0));
        lamps.push_back(&lamp);
    }
    lamps[0]->SetSelected(true);
    lamps[1]->SetSelected(true);
    Model::Operations::FocusOperation::Run(*project, StateFilter::Selected, target, nullptr, false);
    Tick();
    EXPECT_LT(GetRay(*lamps[0]).GetDistance(target), 0.001f);
    EXPECT_LT(GetRay(*lamps[1]).GetDistance(target), 0.001f);
    // The third lamp was not selected and must not have been aimed.
    EXPECT_GT(GetRay(*lamps[2]).GetDistance(target), 0.5f);
    // One undo takes back the whole operation.
    project->GetUndo().Undo();
    Tick();
    EXPECT_GT(GetRay(*lamps[1]).GetDistance(target), 0.5f);

    auto locked = std::make_unique<Layer>(project.get());
    locked->Locked.Load(true);
    // The lamps point to the layer before the project owns it. The pointer stays valid, as the
    // move hands over only the ownership.
    for (LightingFixture* lamp : lamps) lamp->Layer.Set(locked.get(), false);
    project->Layers.Add(std::move(locked));
    // On a locked layer nothing may be moved. The spot can still aim by pan and tilt, but the par
    // could do so only by turning as a whole.
    Model::Operations::FocusOperation::Run(*project, StateFilter::Selected, target, nullptr, false);
    Tick();
    EXPECT_LT(GetRay(*lamps[0]).GetDistance(target), 0.001f) << "it hangs as it did";
    EXPECT_GT(GetRay(*lamps[1]).GetDistance(target), 0.5f) << "this one would have to be turned";
}

TEST_F(LiveFixturesTest, PlotsShowWhereALampAims) {
    const Vector3f place{1, 5, -2};
    // Each direction has a clear part in the plane of its view, so the symbol can be seen to lean
    // that way.
    for (const auto& [view, way] : {std::pair(PlotView::Top, Vector3f{2, -3, -3}),
                                    {PlotView::Front, {-2, -3, 0}},
                                    {PlotView::Section, {0, -3, 2}}}) {
        LightingFixture& ellipse = Add(ExampleFixtures::MakeEllipse(project.get()));
        ellipse.Transformation.Load(Matrix4f::Translation(place));
        ellipse.PlotSymbolUse.Load(LightingFixture::PlotSymbolUses::Always);
        Model::Operations::FocusOperation::Run(*project, StateFilter::Unmarked, place + way, nullptr, false);
        // Aimed at its place plus the direction, the symbol must have its centre on that side of
        // the place where the lamp hangs.
        const auto symbol = ellipse.GetExtent({.view = view, .space = ModelSpace::Plot});
        ASSERT_TRUE(symbol.valid);
        EXPECT_GT(Dot(symbol.GetCentre() - place, way), 0.1f) << int(view) << ": the lens tube is the longer end";
        // The operation above aims every unmarked fixture, so none may be left for the next view.
        project->Objects.Remove(&ellipse);
    }
}

void ExpectFinite(const LightingFixture& fixture) {
    for (const auto& beam : fixture.Beams) {
        const LightBeamRealTimeParameters parameters = beam->GetRealTimeParameters();
        EXPECT_TRUE(parameters.Transformation.IsFinite());
        // An assertion leaves the function at the first bad colour, so one broken beam does not
        // report each of its cells.
        for (const Vector3f& color : parameters.CellColors) ASSERT_TRUE(color.IsFinite());
        // A sum is finite only if each of its terms is, so one check covers the three values.
        for (const BeamPhotometry& end : {parameters.MinZoomPhotometry, parameters.MaxZoomPhotometry})
            EXPECT_TRUE(std::isfinite(end.EdgeAngle + end.OuterAngle + end.Lumen));
        const float values[] = {parameters.Zoom,          parameters.Iris,           parameters.Focus,
                                parameters.Frost,         parameters.IntensityScale, parameters.EffectScale,
                                parameters.AccessoryValue};
        for (float value : values) EXPECT_TRUE(std::isfinite(value));
        // The lists are checked only up to WheelCount, the part that is in use.
        for (const auto& list :
             {parameters.WheelFractions, parameters.WheelRotations, parameters.WheelScrolls, parameters.WheelAngles})
            for (uint32_t i = 0; i < parameters.WheelCount; ++i) EXPECT_TRUE(std::isfinite(list[i]));
        for (const auto& value : {parameters.Segment, parameters.Scale, parameters.Keystone, parameters.LensShift}) {
            EXPECT_TRUE(std::isfinite(value.x) && std::isfinite(value.y));
        }
        for (float value : parameters.BladeInsertions) EXPECT_TRUE(std::isfinite(value));
        for (float value : parameters.BladeAngles) EXPECT_TRUE(std::isfinite(value));
    }
}

TEST_F(LiveFixturesTest, DamagedDefinitionsShowNothingAbsurd) {
    const float nan = std::nanf("");
    // Each entry breaks one thing: cell counts that are zero, huge or negative, wheels without
    // frames or list, hosts that are no valid part, empty lists, and numbers that are enormous or
    // NaN.
    const std::vector<std::function<void(LightingFixture&)>> damages = {
        [](LightingFixture& fixture) { fixture.CellCount = 0; },
        [](LightingFixture& fixture) { fixture.CellCount = INT32_MAX; },
        [](LightingFixture& fixture) { fixture.CellCount = -5; },
        [](LightingFixture& fixture) { fixture.Wheels[0]->FrameList->Frames.Clear(); },
        [](LightingFixture& fixture) { fixture.Wheels[0]->FrameList.Set(nullptr, false); },
        [](LightingFixture& fixture) { fixture.Parts[0]->HostPartIndex = 2; },
        [](LightingFixture& fixture) { fixture.Parts[2]->HostPartIndex = 77; },
        [](LightingFixture& fixture) { fixture.LightSources[0]->HostPartIndex = -9; },
        [](LightingFixture& fixture) { fixture.Parts.Clear(); },
        [](LightingFixture& fixture) { fixture.LightSources[0]->Optics.Clear(); },
        [](LightingFixture& fixture) { fixture.MinStrobeFrequency = fixture.MaxStrobeFrequency = 1e30f; },
        [=](LightingFixture& fixture) { fixture.PanRange = fixture.MinStrobeFrequency = nan; },
        [](LightingFixture& fixture) {
            // More parts than 16 bits can count. They are added behind the existing ones, so each
            // names an earlier part as its host and the chains grow many thousands long.
            for (int i = 0; i < 70000; ++i) {
                auto part = std::make_unique<LightingFixturePart>(fixture.GetProject());
                part->HostPartIndex = i;
                fixture.Parts.AddNode(part.release(), false);
            }
        },
    };
    for (size_t i = 0; i < damages.size(); ++i) {
        auto made = ExampleFixtures::MakeSpot(project.get());
        damages[i](*made);
        // Comes after the damage, so that the fixture is prepared from the broken values just as
        // if they had been read.
        made->FinishReading();
        LightingFixture& fixture = Add(std::move(made));
        // Ten steps from 0 to 225 on 16 channels, with level 4 held at 255 so that the dimmer does
        // not hide the rest.
        for (uint8_t level = 0; level < 250; level += 25) {
            std::vector<uint8_t> levels(16, level);
            levels[4] = 255;
            Set(levels);
            // The moves are not finished first, so values halfway through a move are checked as
            // well.
            manager.Tick(project.get());
            SCOPED_TRACE(i);
            ExpectFinite(fixture);
        }
        project->Objects.Remove(&fixture);
    }
}

/// Records that a fixture can be read from, however damaged, give it beams that can be drawn.
TEST_F(LiveFixturesTest, DamagedRecordsShowNothingAbsurd) {
    // The standard fixes the output of this generator, so a seed gives the same numbers on every
    // platform.
    std::mt19937 random(5);
    DmxChase chase;
    // As signed numbers, the third to fifth are the largest, the smallest and -1.
    const uint32_t values[] = {0, 1, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF, /*infinity*/ 0x7F800000, /*NaN*/ 0x7FC00000};
    uint32_t played = 0;
    for (const auto& whole : ExampleFixtures::MakeAll(project.get())) {
        const Model::Record record = Model::WriteRecord(*whole, SoftwareVersion::Current);
        for (int round = 0; round < 60; ++round) {
            // A new copy for each round, so the damage of earlier rounds does not add up.
            std::vector<uint8_t> bytes = record.bytes;
            // Near one of the ends, for the rest is pictures.
            for (int i = 0; i < 3; ++i) {
                // Keeps all four bytes inside the record. For 1000 bytes the distance is at most
                // 995, which from the front ends at byte 998; a distance of 0 from the back starts
                // at 996. The record must be longer than four bytes.
                const size_t distance = random() % std::min<size_t>(bytes.size() - 4, 6000);
                const uint32_t value = values[random() % std::size(values)];
                std::memcpy(bytes.data() + (random() % 2 ? distance : bytes.size() - 4 - distance), &value, 4);
            }
            IO::MemoryStreamReader reader(bytes.data(), uint32_t(bytes.size()));
            ProjectDeserializationContext context;
            // The bytes hold a single object, so the version they were written in is set by hand.
            context.version = SoftwareVersion::Current;
            auto object = ObjectFactory::ReadStream(context, reader, project.get());
            // Skips what could not be read, for which the cast gives null, and what was read as
            // another kind of object.
            if (!dynamic_cast<LightingFixture*>(object.get())) continue;
            LightingFixture& fixture =
                Add(std::unique_ptr<LightingFixture>(static_cast<LightingFixture*>(object.release())));
            // A hundred frames of changing levels, ticked without finishing the moves, before the
            // last state is checked.
            for (uint32_t frame = 0; frame < 100; ++frame) {
                chase.Send(frame, *universe);
                manager.Tick(project.get());
            }
            ExpectFinite(fixture);
            project->Objects.Delete(&fixture);
            ++played;
        }
    }
    // Without this the test would also pass if none of the damaged records could be read.
    EXPECT_GT(played, 20u);
}

} // namespace
} // namespace Library
