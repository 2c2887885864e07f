/*
 * Tests how a lighting fixture places its parts from pan and tilt values and how its beams are
 * derived from light sources, apertures and slot frames. The fixture builds a chain of three parts
 * with one lamp at its end and lets FinishReading create the beams. The tests then change the
 * axes, the source or the slots, bring the fixture up to date with PlaceParts, RebuildBeams or
 * UpdateSlotFrames, and read the beam's state. Two further tests cover very long or circular part
 * chains and the area of aperture shapes.
 */
#include "Model/Base/Fixtures/FrameList.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"
#include "Model/Base/Project/Project.h"
#include "Model/ChangeCounter.h"
#include "Model/Record.h"

#include <numbers>

namespace Model::Base {
namespace {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Source = LightingFixtureLightSource;

void ExpectNear(const Vector3f& a, const Vector3f& b) {
    EXPECT_LT((a - b).GetLength(), 1e-5f) << a.x << " " << a.y << " " << a.z;
}

/// A moving head: base, yoke and head, the lamp in the head.
class LightingFixtureBeamsTest : public testing::Test {
  protected:
    LightingFixtureBeamsTest() {
        // The project takes ownership here, while the reference member goes on pointing at the
        // same object. The fixture must therefore not be deleted by the test.
        project->Objects.Insert(std::unique_ptr<LightingFixture>(&fixture));
        fixture.PanRange = 540;
        fixture.TiltRange = 270;
        using Axes = LightingFixturePart::Axes;
        AddPart(-1, Axes::None, {}, {}, 0);
        AddPart(0, Axes::Pan, {0, -0.12f, 0}, {0, -1, 0}, 540);
        AddPart(1, Axes::Tilt, {0, -0.445f, 0}, {1, 0, 0}, 270);
        auto source = std::make_unique<Source>(project.get());
        source->Kind = Source::Kinds::Lamp;
        source->HostPartIndex = 2;
        // The second aperture has a size of 0 and must not lead to a configuration of the beam.
        source->Apertures = {{1, {}, 0.15f}, {2, {}, 0}};
        fixture.LightSources.Add(std::move(source));
        // Comes after the parts and sources are added, since the tests expect Beams to be filled
        // without a call of their own.
        fixture.FinishReading();
    }

    void AddPart(int32_t host, LightingFixturePart::Axes axis, const Vector3f& origin, const Vector3f& direction,
                 float range) {
        auto part = std::make_unique<LightingFixturePart>(project.get());
        part->HostPartIndex = host;
        part->HostAxis = axis;
        // Parts that turn get index 1 and follow the single entry that the tests push into the
        // state's axes. Parts without an axis get 0.
        part->HostAxisIndex = axis == LightingFixturePart::Axes::None ? 0 : 1;
        part->HostAxisOrigin = origin;
        part->HostAxisDirection = direction;
        part->HostAxisRange = range;
        fixture.Parts.Add(std::move(part));
    }
    LightBeam::State GetBeam() const {
        LightBeam::State state;
        uint32_t revision = 0;
        fixture.Beams[0]->GetNewState(state, revision);
        return state;
    }
    /// Where the light goes in the fixture's frame. Degrees.
    Vector3f Aim(float pan, float tilt) {
        RealTime::MechanicalState state;
        // Axis values are fractions of half the range, from -1 to 1. With a pan range of 540, 90
        // degrees become 90 / 270 = 1/3, and 45 degrees of tilt become 45 / 135 = 1/3.
        state.axes.push_back({.pan = pan / 270, .tilt = tilt / 135});
        fixture.PlaceParts(&state);
        // The beam's direction is given in the frame of the head, part 2, so it is turned by the
        // head's pose. A direction has no place, hence a rotation without the translation.
        return Vector3f::RotateBy(GetBeam().Direction, fixture.Parts[2]->PoseTransformation);
    }

    // Must be declared before the fixture, whose constructor is given the project.
    std::unique_ptr<Project> project = Project::Create();
    LightingFixture& fixture = *new LightingFixture(project.get(), LightingFixture::Types::MovingHead);
};

TEST_F(LightingFixtureBeamsTest, TheHeadTurnsWithItsAxes) {
    ExpectNear(Aim(0, 0), {0, -1, 0});
    const float half = std::sqrt(0.5f);
    ExpectNear(Aim(0, 45), {0, -half, -half});
    ExpectNear(Aim(90, 45), {half, -half, 0});
    // The head stays on its yoke, wherever that turns.
    ExpectNear(Vector3f::TransformBy({0, -0.445f, 0}, fixture.Parts[2]->PoseTransformation), {0, -0.445f, 0});

    fixture.InvertPan.Load(true);
    ExpectNear(Aim(90, 45), {-half, -half, 0});
    fixture.InvertPan.Load(false);
    // The limit counts from the start of the range. The tilt range begins at -135 degrees, so a
    // limit of 90 lets the head go no further than -135 + 90 = -45, although -135 is asked for
    // below.
    fixture.LimitTiltStart.Load(90);
    ExpectNear(Aim(0, -135), {0, -half, half}); // as far as it may

    // Counts changes of the head's pose from here on. Placing the parts a second time with equal
    // axes must not report a change.
    ChangeCounter changes(*fixture.Parts[2], fixture.Parts[2]->PoseTransformation.GetIdentifier());
    Aim(90, 0);
    EXPECT_EQ(changes.Take(), 1);
    Aim(90, 0);
    EXPECT_EQ(changes.Take(), 0);
}

TEST_F(LightingFixtureBeamsTest, BeamsFollowTheirSources) {
    ASSERT_EQ(fixture.Beams.size(), 1u);
    EXPECT_EQ(fixture.Beams[0]->Configurations.size(), 1u) << "without the opening of no size";
    LightBeam::State state = GetBeam();
    EXPECT_TRUE(state.ThrowsLight);
    // The beam starts 0.002 in front of the aperture, along its direction. The video surface
    // further down shows the same offset along x.
    ExpectNear(state.Position, fixture.Parts[2]->Body->GetAperturePoint() - Vector3f{0, 0.002f, 0});

    Source& source = *fixture.LightSources[0];
    source.Kind = Source::Kinds::VideoSurface;
    // No aspect can be formed with a height of 0, and 1 is expected in its place.
    source.VideoResolutionHeight = 0;
    source.Location = Source::Locations::Custom;
    source.CustomLocationDirection = {1, 0, 0};
    fixture.RebuildBeams();
    state = GetBeam();
    EXPECT_FALSE(state.ThrowsLight);
    EXPECT_EQ(fixture.Beams[0]->PictureAspect, 1);
    EXPECT_EQ(fixture.Beams[0]->EmissionKind, LightBeam::Emission::VideoSurface);
    ExpectNear(state.Position, {0.002f, 0, 0});

    // The first aperture loses its size, the centre is infinite and the host index lies far beyond
    // the three parts. Rebuilding must get through all of this and end without configurations.
    source.Apertures[0].DimA = NAN;
    source.CustomLocationCenter.x = INFINITY;
    source.HostPartIndex = 70000;
    fixture.RebuildBeams();
    EXPECT_TRUE(fixture.Beams[0]->Configurations.empty());
}

TEST_F(LightingFixtureBeamsTest, WhatIsInTheSlotsReachesTheBeam) {
    auto filter = std::make_unique<Filter>(project.get());
    filter->HorizontalFrost.Load(0.5f);
    fixture.SlotFrames->AddOpenFrame();
    fixture.SlotFrames->Add(std::move(filter));
    fixture.UpdateSlotFrames();
    LightBeam::State state = GetBeam();
    EXPECT_EQ(state.Parameters.SlotFrames[0].kind, FrameDescription::Kind::Empty);
    EXPECT_EQ(state.Parameters.SlotFrames[1].horizontalFrost, 0.5f);
}

TEST_F(LightingFixtureBeamsTest, LongChainsAndCirclesOfPartsEnd) {
    // The last stands in the fixture, each of the others on the one behind it.
    fixture.Parts.Clear();
    constexpr int32_t count = 5000;
    for (int32_t i = 0; i < count; ++i) {
        // Each part stands on the next one in the list, so hosts come after the parts they carry
        // and the placing cannot rely on list order.
        AddPart(i + 1 < count ? i + 1 : -1, LightingFixturePart::Axes::Tilt, {}, {1, 0, 0}, 10);
    }
    // This part gets index 5000 and names 5001 as its host, while the next gets 5001 and names
    // 5000. Neither leads back to the fixture, so following hosts without a stop would never end.
    AddPart(count + 1, LightingFixturePart::Axes::None, {}, {}, 0);
    AddPart(count, LightingFixturePart::Axes::None, {}, {}, 0);
    fixture.FinishReading();
    RealTime::MechanicalState state;
    state.axes.push_back({.tilt = 0.01f});
    fixture.PlaceParts(&state);
    EXPECT_TRUE(fixture.Parts[0]->PoseTransformation.Get().IsFinite());
    // An identity matrix would mean that the first part was never reached through its 4999 hosts.
    EXPECT_FALSE(fixture.Parts[0]->PoseTransformation.Get() == Matrix4f());
}

TEST(LightBeamTest, LensesHaveTheAreaOfTheirShape) {
    // A rectangle has 0.4 * 0.1 = 0.04. A circle takes DimA as its diameter and ignores DimB,
    // which gives pi * 0.2 * 0.2 = 0.12566.
    const LightBeam::ApertureConfiguration lens{.DimA = 0.4f, .DimB = 0.1f};
    for (uint32_t type = 0; type < 16; ++type) {
        if (GetApertureFamily(type) == ApertureFamily::Rectangle) {
            EXPECT_FLOAT_EQ(lens.GetArea(type), 0.04f);
        } else if (GetApertureFamily(type) == ApertureFamily::Circle) {
            EXPECT_NEAR(lens.GetArea(type), 0.12566f, 1e-5f);
        }
    }
}

} // namespace
} // namespace Model::Base
