/*
 * Checks the chain from lamp parameters to beam pictures, cone angles, shadow maps and groups of
 * lamps. A test attaches lamps to an object, runs Update and reads textures back or asks the
 * groups for their state. Lamp and object changes show up after the next Update, which first
 * prepares the scene and then the lights with the same time. Time moves just when a test adds to
 * it, so the settling of shadows can be stepped through.
 */
#include "UI/Gx/Lights/LightSources.h"
#include "UI/Gx/Lights/Lamps.h"
#include "UI/Gx/SceneFixture.h"

#include <set>

namespace UI::Gx {
namespace {

using Core::Types::Ref;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::FrameDescription;
using Model::Base::LightBeam;
using Parameters = Model::Base::LightBeamRealTimeParameters;

class LightSourcesTest : public SceneFixture {
  protected:
    uint32_t time = 0;

    LightSources& Update() {
        ProjectRenderer& scene = GetScene();
        Device::Scope scope(renderer->GetDevice());
        // Held through both calls below, so preparing the scene and updating the lights see the
        // same document.
        Model::Base::Document::ReadTransactionLock reading(project.get());
        scene.Prepare(time);
        scene.GetLights().Update(nullptr, true, time);
        return scene.GetLights();
    }
    LightSources& Show(const Ref<LightBeam>& lamp, Prop* object = nullptr) {
        // The cube that carries the lamp sits far above it, out of the light of lamps that shine
        // down from 0 or 5, so it throws no shadow.
        if (!object) object = AddCube({0, 100, 0});
        GetScene().GetLights().SetBeams(*object, std::span(&lamp, 1));
        return Update();
    }

    template<class T = float>
    static T ReadTexel(const Ref<Texture>& texture, float x, float y, uint32_t slice = 0) {
        // Places are fractions of the texture and must stay below 1, as 1 would lie one texel past
        // the end.
        T value = {};
        EXPECT_TRUE(texture->Read(std::as_writable_bytes(std::span(&value, 1)),
                                  uint32_t(x * float(texture->GetWidth())), uint32_t(y * float(texture->GetHeight())),
                                  1, 1, slice));
        return value;
    }
    /// Of the beam's picture, in eighths; the blue has one bit less.
    static Vector3f ReadColor(const LightSources& lights, float x, float y) {
        // Looks at the first slice of the first group, so it suits tests with a single lamp.
        const uint32_t packed = ReadTexel<uint32_t>(lights.GetGroups().front()->GetBuffer()->beamImages, x, y);
        auto unpack = [&](uint32_t shift, int mantissaBits) {
            uint32_t bits = packed >> shift, mantissa = bits & ((1u << mantissaBits) - 1);
            // The mask drops the channels packed above this one, which the shift leaves in place.
            int exponent = int(bits >> mantissaBits & 31);
            float fraction = float(mantissa) / float(1u << mantissaBits);
            // Small floats with 5 exponent bits and a bias of 15: exponent 15 with mantissa 0 is
            // 1. Exponent 0 has no hidden leading 1.
            float value = exponent ? std::ldexp(1 + fraction, exponent - 15) : std::ldexp(fraction, -14);
            // Rounding to eighths absorbs errors below a sixteenth, so the tests can compare
            // colors exactly.
            return std::round(value * 8) / 8;
        };
        return {unpack(0, 6), unpack(11, 6), unpack(22, 5)};
    }
};

FrameDescription MakeFilter(const Vector3f& color) {
    return {.kind = FrameDescription::Kind::Filter, .color = color};
}

TEST_F(LightSourcesTest, ShowsTheWheelOnItsWay) {
    // Red is on its way out to the left, half of blue has come; a blade covers the upper quarter.
    Ref<LightBeam> lamp = MakeLamp({.change = [](Parameters& p) {
        p.WheelFrames[0] = MakeFilter({1, 0, 0});
        p.NextWheelFrames[0] = MakeFilter({0, 0, 1});
        p.WheelFractions[0] = 0.5f;
        // An insertion of 1 covers half of the picture, so 0.5 ends at a quarter: 0.2 from the top
        // is dark and 0.3 is lit.
        p.BladeInsertions[0] = 0.5f;
    }});
    const LightSources& lights = Show(lamp);
    EXPECT_EQ(ReadColor(lights, 0.4f, 0.5f), (Vector3f{1, 0, 0}));
    EXPECT_EQ(ReadColor(lights, 0.6f, 0.5f), (Vector3f{0, 0, 1}));
    EXPECT_EQ(ReadColor(lights, 0.6f, 0.2f), Vector3f());
    EXPECT_EQ(ReadColor(lights, 0.6f, 0.3f), (Vector3f{0, 0, 1}));
}

/// One or all, as the control pane draws them and as barn doors turn.
TEST_F(LightSourcesTest, BladesTurnClockwise) {
    Ref<LightBeam> lamp = MakeLamp();
    Show(lamp);
    // Both ways of turning by 60 degrees must give the same picture.
    for (const auto& [one, all] : {std::pair(60.0f, 0.0f), {0.0f, 60.0f}}) {
        lamp->ChangeState([&](LightBeam::State& state) {
            state.Parameters.BladeInsertions[0] = 1; // the upper half
            state.Parameters.BladeAngles[0] = one;
            state.Parameters.AccessoryValue = all;
        });
        const LightSources& lights = Update();
        // Clockwise, the covered upper half swings to the right, so the left point is lit. The
        // other way round the two would swap.
        EXPECT_EQ(ReadColor(lights, 0.2f, 0.5f), (Vector3f{1, 1, 1}));
        EXPECT_EQ(ReadColor(lights, 0.8f, 0.5f), Vector3f());
    }
}

TEST_F(LightSourcesTest, PrismsShareTheLight) {
    Ref<LightBeam> lamp = MakeLamp({.change = [](Parameters& p) {
        p.SlotFrames[0] = {.kind = FrameDescription::Kind::Gobo,
                           .goboType = 12,
                           .facets =
                               new Model::Base::GoboFacets({{.offset = 1}, {.offset = 1, .direction = 3.14159265f}})};
    }});
    // An offset of 1 moves a copy by one picture width, and the second direction is the opposite
    // one. The whole is then three wide, with the copies centred at 1/6 and 5/6, and each holds
    // half the light.
    const LightSources& lights = Show(lamp);
    // Three pictures fit side by side; the one in the middle stays dark.
    EXPECT_EQ(ReadColor(lights, 1 / 6.0f, 0.5f), (Vector3f{0.5f, 0.5f, 0.5f}));
    EXPECT_EQ(ReadColor(lights, 0.5f, 0.5f), Vector3f());
    EXPECT_EQ(ReadColor(lights, 5 / 6.0f, 0.5f), (Vector3f{0.5f, 0.5f, 0.5f}));
}

TEST_F(LightSourcesTest, PrismsRepeatWidePicturesInTheirSize) {
    Ref<LightBeam> lamp = MakeLamp({.angle = 50});
    Show(lamp);
    auto getWidth = [&] {
        // Widths are compared as tangents of half the angle, since the size on a screen follows
        // those and not the angle.
        return std::tan(Update().GetGroups().front()->GetBeams().front()->GetCone().angle * Core::Types::Degree / 2);
    };
    const float width = getWidth();
    lamp->ChangeState([](LightBeam::State& state) {
        state.Parameters.SlotFrames[0] = {.kind = FrameDescription::Kind::Gobo,
                                          .goboType = 22,
                                          .facets = new Model::Base::GoboFacets({{.offset = 1.4f}, {}})};
    });
    // A copy 1.4 widths off centre needs 1 + 2 * 1.4 = 3.8 widths. For a cone of 50 degrees the
    // tangent goes from 0.466 to 1.772, which is about 121 degrees.
    EXPECT_NEAR(getWidth(), 3.8f * width, 0.01f);
}

/// A wider one would be as bright all over, and so be many times as much light.
TEST_F(LightSourcesTest, PrismsOnTheirWayOutLeaveThePictureItsSize) {
    Ref<LightBeam> lamp = MakeLamp();
    // Updates on each call, so a state changed in between is seen.
    auto getAngle = [&] { return Update().GetGroups().front()->GetBeams().front()->GetCone().angle; };
    Show(lamp);
    const float angle = getAngle();
    lamp->ChangeState([](LightBeam::State& state) {
        state.Parameters.WheelFrames[0] = {.kind = FrameDescription::Kind::Gobo,
                                           .goboType = 22,
                                           .facets = new Model::Base::GoboFacets({{.offset = 1.4f}, {}})};
        // Part of the way to the next frame, unlike the slot in the test before, which is fully in
        // place.
        state.Parameters.WheelFractions[0] = 0.6f;
    });
    EXPECT_NEAR(getAngle(), angle, 0.01f);
}

TEST_F(LightSourcesTest, FrostSoftensTheEdgeOfARoundBeam) {
    const LightSources& lights = Show(MakeLamp({.change = [](Parameters& p) { p.Frost = 1; }}));
    EXPECT_EQ(ReadColor(lights, 0.5f, 0.5f).x, 1);
    // Three directions at 98 percent of the radius, about 0, 46 and 92 degrees, to show that the
    // softening follows the circle.
    for (float angle : {0.0f, 0.8f, 1.6f}) {
        const float edge = ReadColor(lights, 0.5f + 0.49f * std::cos(angle), 0.5f + 0.49f * std::sin(angle)).x;
        EXPECT_LT(edge, 0.3f) << angle;
    }
}

TEST_F(LightSourcesTest, LasersDrawFlatFiguresAsLines) {
    Ref<LightBeam> lamp = MakeLamp({.source = {.apertureType = 0,
                                               .configurations = {{.DimA = 0.01f, .Cell = 1}},
                                               .emission = LightBeam::Emission::Laser},
                                    .change = [](Parameters& p) { p.Scale.y = 0; }});
    // Its points lie at one height and the scale of 0 flattens it as well, so it would vanish if
    // it were drawn by its area.
    auto line = Communication::Base::LaserImage::Create(2);
    line->SetPoints(std::to_array<Communication::Base::LaserImage::RawVertex>(
        {{0.2f, 0.5f, 0, 0, 0}, {0.8f, 0.5f, 255, 255, 255}}));
    lamp->SetPictures(nullptr, line);
    // The first point is black and the second white, yet the middle is fully white: a stretch
    // takes the color of the point it leads to, without blending.
    EXPECT_EQ(ReadColor(Show(lamp), 0.5f, 0.5f), (Vector3f{1, 1, 1}));
}

TEST_F(LightSourcesTest, ProjectorsShowTheirPictureThroughAnyLens) {
    Ref<LightBeam> lamp = MakeLamp({.source = {.apertureType = 1,
                                               .configurations = {{.DimA = 0.16f, .DimB = 0.09f, .Cell = 1}},
                                               .emission = LightBeam::Emission::Projector,
                                               .pictureAspect = 2}});
    auto video = Core::Imaging::Image::CreateWithNewId(2, 1, false);
    // Left pixel white and right one black, so a mirrored picture would fail too.
    video->GetPixels()[0] = Core::Types::Color::White();
    video->GetPixels()[1] = Core::Types::Color(0, 0, 0);
    lamp->SetPictures(video, nullptr);
    const LightSources& lights = Show(lamp);
    EXPECT_EQ(ReadColor(lights, 0.25f, 0.5f), (Vector3f{1, 1, 1}));
    EXPECT_EQ(ReadColor(lights, 0.75f, 0.5f), Vector3f());
    // The picture is wider than high and doesn't fill the beam's picture, so near the top it is
    // dark.
    EXPECT_EQ(ReadColor(lights, 0.25f, 0.1f), Vector3f());
}

TEST_F(LightSourcesTest, BodiesThrowShadows) {
    // Its near side is at x = 0, so the cube fills half of the beam and leaves the other half
    // empty.
    Prop* cube = AddCube({0.5f, 0, 0});
    Ref<LightBeam> lamp = MakeLamp({.transformation = Matrix4f::Translation(0, 5, 0)});
    auto readDistance = [&](float x) {
        return ReadTexel<Core::Types::Composite::Vector2f>(Update().GetGroups().front()->GetBuffer()->shadowMaps, x,
                                                           0.5f)
            .x;
    };
    Show(lamp);
    // The cone's tip is as far behind the lens as its angle says.
    const float tip = 0.1f / std::tan(3.14159265f / 18);
    // Distances count from the tip to the cube's top: 5 + 0.567 - 0.5 = 5.067.
    const float toCube = 5 + tip - 0.5f;
    const float left = readDistance(0.1f), right = readDistance(0.9f);
    // The smaller of the two is taken, so it doesn't matter on which side of the map the cube
    // appears.
    EXPECT_NEAR(std::min(left, right), toCube, 0.1f);
    // The empty half is as far away as the cube's farthest corner may be, or the blur would mix in so much of it that
    // no shadow was left near the edge.
    EXPECT_NEAR(std::max(left, right), std::hypot(5 + tip, 0.5f) + std::sqrt(0.75f), 0.1f);

    // Now above the lamp, so the beam is empty and both halves must hold the same distance.
    cube->Transformation.Set(Matrix4f::Translation(0, 50, 0));
    EXPECT_NEAR(readDistance(0.1f), readDistance(0.9f), 0.001f);
}

/// While anything moves they are drawn quickly, and once more after it.
TEST_F(LightSourcesTest, ShadowsLoseTheirTeethAtRest) {
    Prop* cube = AddCube();
    auto turn = [&](float angle) { cube->Transformation.Set(Matrix4f::RotationY(angle)); };
    turn(0.2f);
    const LightSources& lights = Show(MakeLamp({.transformation = Matrix4f::Translation(0, 5, 0)}));
    // How much the cube's edge, which crosses the middle of the map's upper half, differs from a straight line.
    auto measureTeeth = [&] {
        constexpr uint32_t Size = 128;
        std::vector<Core::Types::Composite::Vector2f> map(Size * Size);
        EXPECT_TRUE(lights.GetGroups().front()->GetBuffer()->shadowMaps->Read(std::as_writable_bytes(std::span(map)), 0,
                                                                              0, Size, Size));
        // Halfway between a corner, which is empty, and the centre, which is the cube's top.
        // Crossing it marks the edge.
        const float middle = (map[0].x + map[Size * Size / 2 + Size / 2].x) / 2;
        std::vector<float> edge;
        // The middle 32 columns, 48 to 79, stay clear of the cube's corners.
        for (uint32_t x = Size * 3 / 8; x < Size * 5 / 8; ++x) {
            uint32_t y = 0;
            while (y < Size / 2 && map[(y + 1) * Size + x].x > middle) ++y;
            const float above = map[y * Size + x].x, below = map[(y + 1) * Size + x].x;
            // Finds the crossing between two rows: with 6 above, 5 below and a middle of 5.8 it is
            // 0.2 past the upper one.
            edge.push_back(float(y) + (above - middle) / (above - below));
        }
        float teeth = 0;
        // Second differences are 0 for a straight line of any slope, so the cube's turn doesn't
        // count: 10, 11, 12 adds 0, while 10, 10, 11 adds 1.
        for (size_t i = 1; i + 1 < edge.size(); ++i) teeth += std::abs(edge[i - 1] - 2 * edge[i] + edge[i + 1]);
        return teeth;
    };
    const float teeth = measureTeeth();
    // Counts the maps drawn so far; the checks below rely on how it changes, not on its value.
    const uint32_t count = lights.GetShadowMapCount();
    time += 200;
    Update();
    // After 200 at rest it is still too early: nothing is drawn and the quick map stays.
    EXPECT_EQ(lights.GetShadowMapCount(), count);
    EXPECT_TRUE(lights.AreShadowsRough());
    time += 300;
    Update();
    // After 500 in all, the smooth map has replaced it.
    EXPECT_FALSE(lights.AreShadowsRough());
    EXPECT_LT(measureTeeth(), teeth / 3);
    time += 1000;
    Update();
    // One more map in the whole rest, so a settled shadow isn't drawn again however long it waits.
    EXPECT_EQ(lights.GetShadowMapCount(), count + 1);

    turn(0);
    // Moved and moved back before an update. What counts is the state that the update finds, not
    // that something was set.
    turn(0.2f);
    Update(); // as it was
    EXPECT_FALSE(lights.AreShadowsRough());
    turn(0.21f);
    Update();
    EXPECT_TRUE(lights.AreShadowsRough());
    // The new movement brings the quick map back, with teeth much like the first ones.
    EXPECT_GT(measureTeeth(), teeth / 2);
}

TEST_F(LightSourcesTest, ShadowsStayWhatElseMayComeOrGo) {
    for (int i = 0; i < 60; ++i) AddCube({0.02f * float(i), 0, 0});
    const LightSources& lights = Show(MakeLamp({.transformation = Matrix4f::Translation(0, 5, 0)}));
    const uint32_t count = lights.GetShadowMapCount();
    // Far outside the beam, so neither its coming nor its hiding may cost a new map.
    Prop* other = AddCube({0, 0, 200});
    Update();
    other->Hidden.Set(true);
    Update();
    EXPECT_EQ(lights.GetShadowMapCount(), count);
}

TEST_F(LightSourcesTest, LampsComeAndGo) {
    Ref<LightBeam> lamps[] = {MakeLamp(), MakeLamp({.angle = 100}), MakeLamp()};
    Prop* first = AddCube();
    Prop* second = AddCube();
    LightSources& lights = GetScene().GetLights();
    lights.SetBeams(*first, std::span(lamps, 2));
    lights.SetBeams(*second, std::span(lamps + 2, 1));
    Update();
    // The two lamps of 20 degrees share one group and the one of 100 has its own, though the first
    // object carries one of each kind.
    ASSERT_EQ(lights.GetGroups().size(), 2u); // a wide light has finer shadows
    EXPECT_EQ(lights.GetGroups()[0]->CountLitMembers() + lights.GetGroups()[1]->CountLitMembers(), 3u);
    second->Hidden.Set(true);
    Update();
    // Hiding an object puts out its lamp, but the lamp keeps its place.
    EXPECT_EQ(lights.GetGroups()[0]->CountLitMembers() + lights.GetGroups()[1]->CountLitMembers(), 2u);
    project->Objects.Remove(first);
    Update();
    // Removing the object drops both of its lamps, and with them the wide group. What is left is
    // the hidden lamp, still an instance though it isn't lit.
    EXPECT_EQ(lights.GetGroups().size(), 1u);
    EXPECT_EQ(lights.GetInstances().size(), 1u);
}

/// A zoom that crosses the bound between fine and coarse shadows must not stop the show.
TEST_F(LightSourcesTest, LampsChangeTheirGroupWithoutTheOthers) {
    std::vector<Ref<LightBeam>> lamps;
    for (int i = 0; i < 12; ++i) lamps.push_back(MakeLamp({.angle = i < 6 ? 20.0f : 100.0f}));
    LightSources& lights = GetScene().GetLights();
    lights.SetBeams(*AddCube(), lamps);
    Update();
    auto widen = [&](LightBeam& lamp) {
        Parameters parameters = lamp.GetRealTimeParameters();
        // Both angles grow, since the outer part of the beam has to reach as far as its edge.
        parameters.MaxZoomPhotometry.OuterAngle = parameters.MaxZoomPhotometry.EdgeAngle = 100;
        lamp.SetRealTimeParameters(parameters);
        const uint32_t count = lights.GetShadowMapCount();
        Update();
        // The maps drawn by this one update, which tells whether other lamps were drawn again
        // along with the changed one.
        return lights.GetShadowMapCount() - count;
    };
    widen(*lamps[0]); // makes room for more
    // There is room now, so just the lamp that moved over gets a new map and the others keep
    // theirs.
    EXPECT_EQ(widen(*lamps[1]), 1u);
    const LightSourceGroup& wide = *lights.GetGroups()[1];
    // Six were wide from the start and two came over, which leaves 6 - 2 = 4 in the narrow group.
    EXPECT_EQ(wide.CountLitMembers(), 8u);
    EXPECT_EQ(lights.GetGroups()[0]->CountLitMembers(), 4u);
    std::set<int32_t> slots;
    for (const LightBeamInstance* beam : wide.GetBeams()) slots.insert(beam->slot);
    // A set drops duplicates, so eight entries mean that no two lamps share a slot after the
    // moves.
    EXPECT_EQ(slots.size(), 8u);
}

} // namespace
} // namespace UI::Gx
