/*
 * Checks smoke as a box that can fit itself around the scene and as a device whose density and
 * variation follow four DMX channels. Universe levels change the stored haze, overrides change
 * only the shown haze until they are taken over, and a value set by hand holds until the levels or
 * overrides for it change. The tests drive these sources in turn and use undo to see which changes
 * were recorded as edits.
 */
#include "Model/Base/Scenery/Smoke.h"

#include "Communication/Base/CommunicationManager.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Probe.h"
#include "Model/RealTime/RealTimeManager.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using Core::operator""_s;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

class SmokeTest : public testing::Test {
  protected:
    Smoke* AddSmoke() {
        auto smoke = Smoke::Create(project.get());
        // The pointer is taken before the move; from then on the project owns the smoke.
        Smoke* added = smoke.get();
        project->Objects.Insert(std::move(smoke));
        return added;
    }
    // Compares the stored numbers and the body built from them, as one could change without the
    // other.
    static void ExpectPlace(const Smoke& smoke, const Vector3f& centre, const Vector3f& size) {
        EXPECT_EQ(smoke.Transformation.Get(), Matrix4f::Translation(centre));
        EXPECT_EQ(Vector3f(smoke.Width, smoke.Height, smoke.Depth), size);
        EXPECT_EQ(smoke.GetExtent({}).GetSize(), size) << "its body";
    }

    std::unique_ptr<Project> project = Project::Create();
};

TEST_F(SmokeTest, BoxesOfOneSizeShareAGridOfCells) {
    Smoke *smoke = AddSmoke(), *other = AddSmoke();
    EXPECT_EQ(smoke->Body->GetModel(), other->Body->GetModel());
    GeometryKey key(0x612E716D);
    key.Add(10.0f).Add(10.0f).Add(10.0f);
    EXPECT_EQ(key.GetHash(), 0xC8385522u);
    EXPECT_TRUE(project->GetBodyModelStore()->Find(key));

    struct Case {
        Vector3f size;
        uint32_t triangles;
    };
    // Each cell has two triangles and opposite faces are alike. With 25 by 10 by 10 cells, three
    // faces have 250 + 250 + 100 = 600 cells, which makes 2 * 2 * 600 = 2400 triangles. The width
    // of 1e9 stops at 100 cells, so that a huge box stays drawable, and NAN gives a model without
    // triangles.
    for (const Case& sample : {Case{{10, 10, 10}, 2 * 6 * 2 * 2},
                               {{1000, 400, 400}, 2 * 2 * (250 + 250 + 100)},
                               {{404, 20, 30}, 2 * 2 * (10 + 10 + 1)},
                               {{1e9, 1, 1}, 2 * 2 * (100 + 100 + 1)},
                               {{NAN, 10, 10}, 0}}) {
        smoke->Width.Set(sample.size.x);
        smoke->Height.Set(sample.size.y);
        smoke->Depth.Set(sample.size.z);
        EXPECT_EQ(smoke->Body->GetModel()->GetPolygonCount(), sample.triangles) << sample.size.x;
    }
}

TEST_F(SmokeTest, KeepsItselfAroundTheScene) {
    Smoke* smoke = AddSmoke();
    smoke->AutoSize.Set(true);
    ExpectPlace(*smoke, {0, 2.5f, 0}, {8, 15, 8});
    // One undo takes back the switch together with the place and size that followed from it.
    project->GetUndo().Undo();
    ExpectPlace(*smoke, {}, {10, 10, 10});
    project->GetUndo().Redo();
    Probe* object = Probe::AddTo(*project, {10, 0, 0});
    ExpectPlace(*smoke, {10, 2.5f, 0}, {10, 17, 10});
    uint32_t steps = project->GetUndo().GetUndoCount();
    object->Transformation.Set(Matrix4f::Translation(0, 0, 0));
    ExpectPlace(*smoke, {0, 2.5f, 0}, {10, 17, 10});
    // The smoke moves along within the step that moved the object, so a single undo is enough for
    // both.
    EXPECT_EQ(project->GetUndo().GetUndoCount(), steps + 1);

    // A width set by hand ends the automatic fit: the object moves to 5, the smoke stays at 0. The
    // two undos below take back the move and then the width, which also turns AutoSize on again.
    smoke->Width.Set(30);
    object->Transformation.Set(Matrix4f::Translation(5, 0, 0));
    ExpectPlace(*smoke, {0, 2.5f, 0}, {30, 17, 10});
    project->GetUndo().Undo();
    project->GetUndo().Undo();
    ExpectPlace(*smoke, {0, 2.5f, 0}, {10, 17, 10});
    EXPECT_TRUE(smoke->AutoSize);
}

TEST_F(SmokeTest, FollowsItsChannels) {
    project->DmxUniverses.Add(std::make_unique<DmxUniverse>(project.get()));
    DmxUniverse* universe = project->DmxUniverses[0];
    universe->SetLevel(511, 128);
    Smoke* smoke = AddSmoke();
    // Patched at 508, the smoke reads its density from 508 and 509 and its variation from 510 and
    // 511, high byte first. The 128 in channel 511 is a low byte and gives 128 / 65535. The last
    // argument, false, makes the smoke take the levels it finds.
    smoke->Patch.Set(universe, 508, false);
    EXPECT_EQ(smoke->Density, 0);
    EXPECT_EQ(smoke->Variation, 128 / 65535.0f);
    universe->SetLevel(508, 255);
    universe->SetLevel(509, 255);
    EXPECT_EQ(smoke->Density, 1);
    smoke->Patch.Set(universe, 511, false);
    // Channel 511 is the high byte here, 128 * 256 = 32768; the missing low byte counts as 0.
    EXPECT_EQ(smoke->Density, 32768 / 65535.0f) << "the universe ends behind the first channel";
    smoke->Density.Set(0.5f);
    // Channel 0 isn't one of the smoke's, so this change must not overwrite the density set by
    // hand.
    universe->SetLevel(0, 1);
    EXPECT_EQ(smoke->Density, 0.5f) << "the console's levels are the same";
}

TEST_F(SmokeTest, TakesItsHazeToAFreeAddress) {
    project->DmxUniverses.Add(std::make_unique<DmxUniverse>(project.get()));
    DmxUniverse* universe = project->DmxUniverses[0];
    universe->SetLevel(101, 200); // of a device that has gone
    Smoke* smoke = AddSmoke();
    for (uint16_t channel : {0, 100}) {
        // With true the smoke brings its haze along and writes it over what the channels hold. If
        // the old 200 stayed as the low byte at 101, the density would be (38 * 256 + 200) /
        // 65535, about 0.1515. The tolerance allows for rounding to 16 bits.
        smoke->Patch.Set(universe, channel, true);
        EXPECT_NEAR(smoke->Density, 0.15f, 1e-4f);
        EXPECT_NEAR(smoke->Variation, 0.75f, 1e-4f);
    }
    Smoke* other = AddSmoke();
    universe->SetLevels({}, DmxUniverse::ChannelMask().set());
    // Another smoke already uses address 100, so the newcomer must leave the levels alone despite
    // the true.
    other->Patch.Set(universe, 100, true);
    EXPECT_EQ(smoke->Density, 0) << "nothing changes for who is there";
    project->GetUndo().Undo();
    EXPECT_EQ(other->Density, 0.15f);
}

TEST_F(SmokeTest, HazeSetByHandLastsUntilTheConsoleChanges) {
    project->DmxUniverses.Add(std::make_unique<DmxUniverse>(project.get()));
    DmxUniverse* universe = project->DmxUniverses[0];
    Smoke* smoke = AddSmoke();
    smoke->Patch.Set(universe, 0, false);
    smoke->Density.Set(0.5f);
    smoke->Variation.Set(0.25f);
    smoke->Unpatch(true);
    // Undo brings the patch back but must not read the levels again, which are still 0.
    project->GetUndo().Undo();
    EXPECT_EQ(smoke->Density, 0.5f);
    auto read = PassThrough(*smoke, SoftwareVersion::Current);
    Smoke* opened = read.get();
    project->Objects.Add(std::move(read));
    EXPECT_EQ(opened->Density, 0.5f);
    EXPECT_EQ(opened->Variation, 0.25f);
    universe->SetLevel(0, 255);
    // Only the high byte has changed: 255 * 256 = 65280. The variation has channels of its own and
    // keeps its value.
    EXPECT_EQ(opened->Density, 65280 / 65535.0f);
    EXPECT_EQ(opened->Variation, 0.25f);

    project->Objects.Remove(smoke);
    // The smoke is out of the project and doesn't hear of this level; it has to compare with the
    // universe when undo puts it back.
    universe->SetLevel(0, 0);
    project->GetUndo().Undo();
    EXPECT_EQ(smoke->Density, 0) << "what it missed meanwhile";
}

TEST_F(SmokeTest, PlayedHazeIsOnlyShown) {
    project->DmxUniverses.Add(std::make_unique<DmxUniverse>(project.get()));
    DmxUniverse* universe = project->DmxUniverses[0];
    Smoke* smoke = AddSmoke();
    smoke->Patch.Set(universe, 0, true);
    smoke->Density.Set(0.5f);
    // Mask 15 has its lowest four bits set and so covers channels 0 to 3, all that this smoke
    // reads. The two levels given are the bytes of the density.
    auto play = [&](uint8_t level) { universe->SetOverrides({level, level}, DmxUniverse::ChannelMask(15)); };
    play(255);
    EXPECT_EQ(smoke->GetShownHaze().density, 1);
    EXPECT_EQ(smoke->Density, 0.5f) << "which is stored";
    // An edit during playback wins over the override already in force, until another level is
    // played.
    smoke->Density.Set(0.25f);
    EXPECT_EQ(smoke->GetShownHaze().density, 0.25f) << "the user's last word";
    play(0);
    EXPECT_EQ(smoke->GetShownHaze().density, 0);
    universe->SetOverrides({}, {});
    EXPECT_EQ(smoke->GetShownHaze().density, 0.25f);
    auto takeOver = [&] {
        // Taking over changes stored values and therefore runs in a write transaction, which the
        // undo below takes back as a whole.
        Document::WriteTransactionLock lock(project.get());
        universe->TakeOverOverrides();
    };
    play(255);
    takeOver();
    EXPECT_EQ(smoke->Density, 1);
    project->GetUndo().Undo();
    EXPECT_EQ(smoke->Density, 0.25f);
    play(0);
    // Set after the override, this value is newer, so taking over must not replace it with the
    // played 0.
    smoke->Density.Set(0.75f);
    takeOver();
    EXPECT_EQ(smoke->Density, 0.75f) << "the user's last word";
}

TEST_F(SmokeTest, AConsoleThatSendsTheHazeOfALookMakesNoEdit) {
    Communication::Base::CommunicationManager communication;
    RealTime::RealTimeManager manager;
    project->DmxUniverses.Add(std::make_unique<DmxUniverse>(project.get()));
    DmxUniverse* universe = project->DmxUniverses[0];
    auto desk = std::make_unique<Communication::Base::Universe>(u"Desk"_s, uint8_t(0));
    Communication::Base::Universe& console = *desk;
    communication.AddUniverse(std::move(desk));
    universe->SetExternalUniverse(console.GetIdentifier(), u"Desk"_s);
    Smoke* smoke = AddSmoke();
    smoke->Patch.Set(universe, 0, true);
    // Patching has left undo steps; clearing them lets the count below show only what the console
    // causes.
    project->GetUndo().Clear();
    universe->SetOverrides({255, 255}, DmxUniverse::ChannelMask(15));
    console.SetLiveLevels(DmxUniverse::Levels{255, 255});
    // The tick brings the console's levels into the project. They equal the played ones, so the
    // density becomes 1 without an undo step.
    manager.Tick(project.get());
    universe->SetOverrides({}, {});
    EXPECT_EQ(smoke->Density, 1);
    EXPECT_EQ(project->GetUndo().GetUndoCount(), 0u);
    // The project belongs to the fixture and outlives the local communication manager, so the link
    // is cut while both still exist.
    universe->SetExternalUniverse({}, {});
}

TEST_F(SmokeTest, IsStoredAndCopied) {
    auto old = ReadRecord<Smoke>(project.get(), 230000021,
                                 Record(Record::Object(), true, 1.f, 2.f, 3.f, 0.4f, 0.5f, uint16_t(7), Uuid()));
    ASSERT_TRUE(old);
    EXPECT_TRUE(old->AutoSize);
    // AutoSize is on, but the smoke isn't among the project's objects yet and keeps the size it
    // was read with.
    EXPECT_EQ(old->GetExtent({}).GetSize(), Vector3f(1, 2, 3));
    EXPECT_EQ(old->Density, 0.4f);
    EXPECT_EQ(old->Variation, 0.5f);
    // The record has no softness; 0.3 is the default for versions before 230000022.
    EXPECT_EQ(old->EdgeSoftness, 0.3f);
    EXPECT_EQ(old->Patch.Channel, 7);
    // A value other than the default, so that losing it on the way would show.
    old->EdgeSoftness.Load(0.9f);
    ExpectStable(*old, {230000022, 2022000002, 2022000019});
    EXPECT_EQ(PassThrough(*old, 230000022)->EdgeSoftness, 0.9f);

    auto other = Project::Create();
    auto copy = old->Clone(other.get());
    EXPECT_EQ(copy->GetExtent({}).GetSize(), Vector3f(1, 2, 3));
    EXPECT_EQ(static_cast<Smoke&>(*copy).EdgeSoftness, 0.9f);
}

} // namespace
} // namespace Model::Base
