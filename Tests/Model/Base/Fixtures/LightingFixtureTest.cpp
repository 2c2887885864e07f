/*
 * Tests storing, reading, copying and moving whole lighting fixtures. MakeRecord writes by hand
 * the bytes that a given version would store, and Read turns them into a fixture, so that reading
 * and writing can be checked against a source other than the writer itself. Further tests cover
 * fixtures mounted on others, which must be stored, copied and moved with their host. The last
 * group builds trees in the manner of old files and checks how their bodies and accessories become
 * parts, light sources and mounts.
 */
#include "Model/Base/Fixtures/LightingFixture.h"

#include "Model/Base/Fixtures/LightingFixtureAccessoryBody.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"
#include "Model/Base/Project/Project.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using namespace Core;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;

class LightingFixtureTest : public testing::Test {
  protected:
    // The record itself says which kind of fixture it holds, so reading goes through the base
    // class. The cast is right as long as the record holds a lighting fixture. A failed read gives
    // null, which passes through the cast unchanged and is left for the test to check.
    std::unique_ptr<LightingFixture> Read(uint32_t version, const Record& record) {
        return std::unique_ptr<LightingFixture>(
            static_cast<LightingFixture*>(ReadRecord<Fixture>(project.get(), version, record).release()));
    }
    std::unique_ptr<Project> project = Project::Create();
};

/// A fixture without parts, as a program of the version stores it.
Record MakeRecord(uint32_t version, const Uuid& type, int32_t accessory = 203) {
    Record record(uint8_t(0), int32_t(10), Record::Object());
    // Adds fields that appeared in the version given and are still there in later ones. Comparing
    // plain numbers works because later versions have larger numbers, even where the scheme
    // changes: 240000009 is less than 2019000002.
    auto add = [&](uint32_t since, const Record& fields) {
        if (version >= since) record.Add(fields);
    };
    // The counterpart for fields that were dropped. The end is exclusive, so the version named
    // here no longer has them.
    auto addUntil = [&](uint32_t end, const Record& fields) {
        if (version < end) record.Add(fields);
    };
    record.Add(Record(type, uint32_t(5), uint32_t(21), uint32_t(22), "Make", "Name"));
    add(2022000019, Record(750.0f));
    record.Add(Record(12.5f, int32_t(17)));
    // From this version on the circuit is stored here, and before it behind the slot frames. The
    // same limit in add and addUntil makes sure that it occurs exactly once.
    add(2019000002, Record("C4"));
    add(2019000006, Record("Key"));
    record.Add(uint8_t(0)); // plot symbol
    add(240000009, Record(2.0f));
    record.Add(int32_t(-1));
    add(2019000005, Record("X1"));
    record.Add(uint32_t(0)); // controllers

    record.Add(Record(int32_t(3), 540.0f, 270.0f, 0.0f, 1.0f, 2.0f, true, false, true, 3.0f, 4.0f, 5.0f));
    record.Add(Record(1.5f, 20.0f, 0.01f, 0.1f));
    addUntil(230000009, Record(uint32_t(0)));
    if (version >= 230000015) {
        // The third number tells the five colours apart, and eighths are exact in a float. The
        // last one has 4 / 8 = 0.5, which the test finds in ColdFlagColor.
        for (int i = 0; i < 5; ++i) record.Add(Record(0.3f, 0.4f, float(i) / 8, 6500.0f));
    }
    record.Add(Record(true, false, int32_t(2), false, true, true, int32_t(4)));
    record.Add(Record(uint32_t(0), uint32_t(0), uint32_t(0))); // parts, light sources, wheels
    record.Add(Record(type, type, uint32_t(0), "", "Slot frames", uint32_t(0)));
    // The place of the circuit in versions before 2019000002.
    addUntil(2019000002, Record("C4"));
    add(240000002, Record("Bridge"));
    record.Add(Record(true, 10.0f, 20.0f, false, 30.0f, 40.0f, true));
    add(2019001002, Record(0.5f, true, false));
    record.Add(Record(true, false, int32_t(0), accessory));
    record.Add(Record(int32_t(4), int32_t(2), true, "Table", false, true, true));
    add(220000008, Record(false));
    record.Add(Record("Camera", false, 15.0f));
    add(230000021, Record(25.0f));
    record.Add(Record(0.6f, 0.0f, 0.8f));
    add(240000004, Record(0.1f, 0.2f));
    record.Add(Record(1.1f, 1.2f, 0.3f, 0.4f));
    add(2022000007, Record(0.5f, 0.6f));
    record.Add(Record(0.1f, 0.2f, 0.3f, 0.4f, 1.0f, 2.0f, 3.0f, 4.0f, 45.0f));
    // The three matrices move by 0, 1 and 2, so a mix-up would show. The test finds the last one,
    // a move by 2, in PlotSectionTransformation.
    auto addLabel = [&] {
        add(2020000003, Record(false));
        add(2021000016, Record(uint32_t(1)));
        for (int i = 0; i < 3; ++i) record.Add(Matrix4f::Translation(float(i), 0, 0));
    };
    // From this version on there are two such blocks in a row, before it just one.
    if (version >= 2021000016) addLabel();
    addLabel();
    record.Add(Record(uint8_t(0), uint8_t(0))); // accessories
    return record;
}

TEST_F(LightingFixtureTest, EveryVersionHasItsFields) {
    const Uuid type = Uuid::Create();
    // Many of these versions are the first with a new layout, and some come with the one right
    // before, such as 230000014 and 230000015, to check both sides of a limit. A new limit in
    // MakeRecord should get its version here.
    for (uint32_t version : {220000007u, 220000008u, 230000008u, 230000009u, 230000014u, 230000015u, 230000021u,
                             240000002u, 240000004u, 240000009u, 2019000002u, 2019000005u, 2019000006u, 2019001002u,
                             2020000003u, 2021000016u, 2022000002u, 2022000007u, 2022000019u}) {
        const Record record = MakeRecord(version, type);
        auto fixture = Read(version, record);
        ASSERT_TRUE(fixture) << version;
        EXPECT_EQ(fixture->Circuit.Get(), u"C4") << version;
        EXPECT_EQ(fixture->Controls.FramingShuttersAngle, 45) << version;
        // Older records have no such field and are read as true. Newer ones store false, which
        // MakeRecord writes from 220000008 on.
        EXPECT_EQ(fixture->UsePhotometry, version < 220000008) << version;
        // The object's kind comes first, in older files behind a number that marks groups.
        std::vector<uint8_t> written = WriteRecord(*fixture, version).bytes;
        // MakeRecord leaves these leading numbers out, so they are cut before comparing: one
        // number of 4 bytes, or two with 8 bytes in versions before 2022000002.
        written.erase(written.begin(), written.begin() + (version < 2022000002 ? 8 : 4));
        // Comparing all bytes finds any field that is lost or misplaced, including those without a
        // check of their own.
        EXPECT_EQ(written, record.bytes) << version;
    }
    auto fixture = Read(2022000019, MakeRecord(2022000019, type));
    EXPECT_EQ(fixture->library.identifier, type);
    EXPECT_EQ(fixture->Revision, 5);
    EXPECT_EQ(fixture->Location.Get(), u"Bridge");
    EXPECT_EQ(fixture->TiltMinTime, 4);
    EXPECT_EQ(fixture->ColdFlagColor.color.Y, 0.5f);
    EXPECT_EQ(fixture->VideoStream.Get().name, u"Camera");
    EXPECT_EQ(fixture->PlotBlock->PlotSectionTransformation.Get(), Matrix4f::Translation(2, 0, 0));
}

TEST_F(LightingFixtureTest, OlderProgramsGetWhatTheyKnow) {
    // Accessory 206 exists from 240000012 on. For the version right before, the writer has to
    // store 0 instead of a number that program would not know.
    auto fixture = Read(240000012, MakeRecord(240000012, Uuid(), 206));
    EXPECT_EQ(PassThrough(*fixture, 240000012)->ExternalAccessory, 206);
    EXPECT_EQ(PassThrough(*fixture, 240000011)->ExternalAccessory, 0);
}

TEST_F(LightingFixtureTest, CarriesItsAccessories) {
    auto host = std::make_unique<LightingFixture>(project.get());
    auto mount = std::make_unique<LightingFixture>(project.get(), LightingFixture::Types::FrontMount);
    mount->Name.Load(u"Scroller"_s);
    host->library.schemeRevision = mount->library.schemeRevision = Fixture::LibraryScheme;
    host->FrontMount.Set(std::move(mount), false);
    auto check = [](const std::unique_ptr<LightingFixture>& read) {
        ASSERT_TRUE(read);
        ASSERT_TRUE(read->FrontMount);
        EXPECT_EQ(read->FrontMount->Name.Get(), u"Scroller");
        // The mount has to point to the host that was read with it, not to the original from which
        // the record was written.
        EXPECT_EQ(read->FrontMount->HostFixture.Get(), read.get());
        EXPECT_FALSE(read->Yoke);
    };
    // Runs the same check on a record and then on a tree, as each format has its own code for
    // nested accessories.
    check(PassThrough(*host, SoftwareVersion::Current));
    Types::Ref<IO::BlockTree> tree = IO::BlockTree::Create(u"Selectable"_s, nullptr);
    ProjectSerializationContext writing;
    ASSERT_TRUE(host->WriteRecordTree(writing, *tree));
    ProjectDeserializationContext reading;
    reading.version = SoftwareVersion::TreeWriter;
    check(std::unique_ptr<LightingFixture>(
        static_cast<LightingFixture*>(ObjectFactory::ReadTree(reading, *tree, project.get()).release())));

    // A truss in its place is damage.
    std::vector<uint8_t> bytes = WriteRecord(*host, SoftwareVersion::Current).bytes;
    // The bytes are 1 as a 32-bit number, 0 as a single byte and 40 as a 32-bit number, each with
    // its lowest byte first. This is the same pair of uint8 and int32 with which MakeRecord
    // begins.
    const std::vector<uint8_t> kinds{1, 0, 0, 0, 0, 40, 0, 0, 0}; // fixture, lighting, front mount
    auto at = std::search(bytes.begin(), bytes.end(), kinds.begin(), kinds.end());
    // Stops here if the pattern is not found, since the next write would otherwise go past the end
    // of the bytes.
    ASSERT_NE(at, bytes.end());
    *at = 6;
    Record damaged;
    damaged.bytes = bytes;
    ProjectDeserializationContext context;
    context.version = SoftwareVersion::Current;
    IO::MemoryStreamReader reader(bytes.data(), uint32_t(bytes.size()));
    // The whole fixture must be refused. Taking the host and dropping its mount is not enough, nor
    // may an object of the wrong kind end up in the mount's place.
    EXPECT_FALSE(ObjectFactory::ReadStream(context, reader, project.get()));
}

TEST_F(LightingFixtureTest, CopiesAreBuiltWhole) {
    LightingFixture lamp(project.get());
    auto addPart = [this](LightingFixture& to) {
        to.Parts.Add(std::make_unique<LightingFixturePart>(project.get()));
        to.Parts[0]->Body->Length = 0.5f;
        to.Parts[0]->Body->ApertureWidth = 0.2f;
    };
    addPart(lamp);
    // Without an accessory the body has no valid bounds, so the check below shows that the copy
    // really built the geometry.
    lamp.ExternalAccessory.Load(LightingFixture::BarnDoors);
    lamp.AcceptsFrontMount = true;
    lamp.LightSources.Add(std::make_unique<LightingFixtureLightSource>(project.get()));
    lamp.LightSources[0]->Kind = LightingFixtureLightSource::Kinds::Lamp;
    lamp.LightSources[0]->HostPartIndex = 0;
    auto mount = std::make_unique<LightingFixture>(project.get(), LightingFixture::Types::FrontMount);
    addPart(*mount);
    lamp.FrontMount.Set(std::move(mount), false);
    lamp.PlotBlock->PlotTopTransformation.Load(Matrix4f::Translation(1, 2, 3));

    // Cloning and reading take different ways, and both must leave derived things such as geometry
    // and mount places ready for use. Nothing is rebuilt by hand before the checks.
    std::unique_ptr<Object> clone = lamp.Clone(project.get());
    std::unique_ptr<LightingFixture> read = PassThrough(lamp, SoftwareVersion::Current);
    // Both owners outlive the loop. A failed clone or read gives a null pointer, which the first
    // line of the loop catches.
    for (const LightingFixture* copy : {static_cast<LightingFixture*>(clone.get()), read.get()}) {
        ASSERT_TRUE(copy && copy->FrontMount);
        EXPECT_TRUE(copy->AccessoryBody->GetBounds({}).valid);
        // The mount belongs in front of the lamp's housing, which has a length of 0.5. A place
        // that was never worked out would stay at 0 and fail this.
        EXPECT_LT(copy->FrontMount->Parts[0]->MountTransformation.Get().GetTranslation().y, -0.1f);
        EXPECT_EQ(copy->PlotBlock->PlotTopTransformation.Get(), Matrix4f::Translation(1, 2, 3));
    }
}

TEST_F(LightingFixtureTest, AccessoriesStayOnTheirHost) {
    project->Objects.Insert(std::make_unique<LightingFixture>(project.get()));
    auto* lamp = static_cast<LightingFixture*>(project->Objects[0]);
    lamp->FrontMount.Set(std::make_unique<LightingFixture>(project.get(), LightingFixture::Types::FrontMount), false);
    LightingFixture* mount = lamp->FrontMount.Get();
    // The link back to the host is set by hand here, as moving the host must reach the mount and
    // moving the mount must be able to find its host.
    mount->HostFixture.Set(lamp, false);
    const Matrix4f step = Matrix4f::Translation(1, 0, 0);
    auto move = [&](Object* object) { object->Transform(Placement::Scene, step, TransformMode::AboutOrigin, true); };
    DocumentUndo& undo = project->GetUndo();
    // Both moves go into one group, as when host and mount are selected together, so a single Undo
    // has to take back both.
    undo.OpenGroup(false);
    move(lamp);
    EXPECT_EQ(mount->Transformation.Get(), step);
    // The mount has already moved along with the lamp in this group. Moving it again must not add
    // a second step, so it stays at x = 1 and does not reach 2.
    move(mount);
    undo.CommitGroup();
    EXPECT_EQ(mount->Transformation.Get(), step);
    undo.Undo();
    EXPECT_EQ(lamp->Transformation.Get(), Matrix4f());
    EXPECT_EQ(mount->Transformation.Get(), Matrix4f());
    undo.Redo();
    // Redo must repeat the combined result, one step for the mount as well.
    EXPECT_EQ(mount->Transformation.Get(), step);
    // Motion is passed on to the mount too, here without any undo group.
    lamp->MotionTransformation.Assign(step);
    EXPECT_EQ(mount->MotionTransformation.Get(), step);
}

// --- trees ---

class LightingFixtureTreeTest : public LightingFixtureTest {
  protected:
    // Reads the node as a program of the version given would have written it. The default is one
    // version after the one in which accessories followed their fixture, so tests about that have
    // to pass the older number.
    std::unique_ptr<LightingFixture> ReadTree(uint32_t version = 20009002) {
        ProjectDeserializationContext reading;
        reading.version = version;
        return std::unique_ptr<LightingFixture>(
            static_cast<LightingFixture*>(Fixture::ReadTree(reading, *node, project.get()).release()));
    }
    // The new tree hangs below the node, so the returned pointer can be used to add more values
    // without owning anything.
    IO::BlockTree* AddBody(const char16_t* name, float height, float length) {
        IO::BlockTree* body = IO::BlockTree::Create(Types::String::FromLiteral(name), node);
        body->PutFloat(nullptr, u"BodyHeight"_s, height);
        body->PutFloat(nullptr, u"BodyLength"_s, length);
        return body;
    }

    // Must be declared before the node, which is created inside it. The list is held by reference
    // while the node is a plain pointer into it.
    Types::Ref<IO::BlockTree> list = IO::BlockTree::Create(u"Selectable"_s, nullptr);
    IO::BlockTree* node = IO::BlockTree::Create(u"LightingFixture"_s, list.Get());
};

TEST_F(LightingFixtureTreeTest, OldMovingHeadsGetPartsAndALightSource) {
    // Old files describe a moving head by its type and three separate bodies, without any list of
    // parts. Reading has to make three parts from them: the base, a yoke that pans on it and a
    // head that tilts on the yoke.
    node->PutInt32(nullptr, u"Type"_s, 30);
    node->PutInt32(nullptr, u"CellRows"_s, 2);
    node->PutInt32(nullptr, u"CellColumns"_s, 3);
    node->PutFloat(nullptr, u"PanRange"_s, 540);
    AddBody(u"YokeBaseBody", 0.2f, 0.1f);
    AddBody(u"YokeBody", 0.2f, 0.4f);
    AddBody(u"Body", 1, 0.5f)->PutFloat(nullptr, u"BodyWidth"_s, 1);
    IO::BlockTree* optics = IO::BlockTree::Create(u"Optics"_s, node);
    optics->PutFloat(nullptr, u"MaxFieldAngle"_s, 30);
    node->PutInt32(nullptr, u"ExternalAccessory"_s, 203);
    const float depths[4] = {0.5f, 0, 1, 0.5f};
    node->PutData(nullptr, u"FramingShutterDepths"_s, depths, sizeof depths);
    node->PutFloat(nullptr, u"PlotSymbolSnap"_s, 45);

    auto fixture = ReadTree();
    ASSERT_TRUE(fixture);
    EXPECT_FALSE(fixture->AffectsLight);
    EXPECT_EQ(fixture->CellCount, 6);
    ASSERT_EQ(fixture->Parts.GetCount(), 3u);
    EXPECT_EQ(fixture->Parts[1]->HostAxis, LightingFixturePart::Axes::Pan);
    EXPECT_EQ(fixture->Parts[1]->HostAxisRange, 540);
    EXPECT_EQ(fixture->Parts[2]->HostPartIndex, 1);
    // The yoke body is 0.4 long, so the head's axis lies 0.4 below the place where the yoke is
    // fixed.
    EXPECT_NEAR(fixture->Parts[2]->HostAxisOrigin.y, -0.4f, 1e-6f);
    // The old place was that of the head, while now the first part is the base. The fixture moves
    // up by the yoke's 0.4, so that the head stays where it was.
    EXPECT_NEAR(fixture->Transformation.Get().GetTranslation().y, 0.4f, 1e-6f) << "placed by the head";
    ASSERT_EQ(fixture->LightSources.GetCount(), 1u);
    const LightingFixtureLightSource& source = *fixture->LightSources[0];
    EXPECT_EQ(source.Kind, LightingFixtureLightSource::Kinds::Lamp);
    EXPECT_EQ(source.HostPartIndex, 2);
    EXPECT_EQ(source.ActiveOptics, 0);
    ASSERT_EQ(source.Apertures.size(), 6u);
    // Two rows of three cells share an aperture of 0.25, which the test leaves at its default. The
    // last cell's centre lies one column right of the middle, 0.25 / 3, and half a row from it,
    // 0.25 / 4. Its size is the smaller of the two spacings, 0.25 / 3 against 0.25 / 2.
    EXPECT_NEAR(source.Apertures[5].Center.x, 0.25f / 3, 1e-6f);
    EXPECT_NEAR(source.Apertures[5].Center.y, 0.25f / 4, 1e-6f);
    EXPECT_NEAR(source.Apertures[5].DimA, 0.25f / 3, 1e-6f);
    EXPECT_NEAR(fixture->Controls.FramingShutterDepths[0], 0.9167f, 1e-4f);
    EXPECT_EQ(fixture->PlotSymbolSnap, 2);
}

TEST_F(LightingFixtureTreeTest, ABodyMayNotBeMissing) {
    // The node has no Body here, and without one there is nothing to build a part from, so reading
    // gives null and not an empty fixture.
    EXPECT_FALSE(ReadTree());
}

TEST_F(LightingFixtureTreeTest, AccessoriesOnceFollowedTheirFixture) {
    AddBody(u"Body", 1, 1);
    auto follow = [&](int32_t type) {
        // Each accessory becomes a tree of its own in the list, behind the fixture's node and not
        // inside it. Reading the fixture therefore has to look at what follows the node.
        IO::BlockTree* accessory =
            IO::BlockTree::Create(u"LightingFixture"_s, IO::BlockTree::Create(u"Accessory"_s, list.Get()));
        accessory->PutInt32(nullptr, u"Type"_s, type);
        accessory->PutInt32(nullptr, u"LibrarySchemeRevision"_s, 11);
    };
    follow(50);
    follow(40);
    auto fixture = ReadTree(20009001);
    ASSERT_TRUE(fixture);
    EXPECT_TRUE(fixture->FrontMount && fixture->Yoke);
    // The same tree read as one version later gives no yoke, since from then on what follows a
    // fixture in the list no longer belongs to it.
    EXPECT_FALSE(ReadTree()->Yoke);
}

} // namespace
} // namespace Model::Base
