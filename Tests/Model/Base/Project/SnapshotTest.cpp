/*
 * Decodes hand-built binary records into snapshots and checks what old versions leave out, what
 * survives rewriting and what is refused. The fixture holds one project and one complete record;
 * the first test reads that record, writes it in later versions and finally passes it through a
 * tree, while the second builds short records of its own.
 */
#include "Model/Base/Project/Snapshot.h"

#include "Model/Base/Project/Project.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using namespace Core;
using Types::Uuid;
using Types::Composite::Matrix4f;

constexpr Uuid Device = Uuid::Literal("11111111-2222-3333-4444-555555555555");
constexpr Uuid Mode = Uuid::Literal("66666666-2222-3333-4444-555555555555");

class SnapshotTest : public testing::Test {
  protected:
    std::unique_ptr<Project> project = Project::Create();
    /// Two frames; the second one without the numbers that came later.
    Record body{
        "Look", false,  2u,   0u, 0u,         0u,         0u, 40u,    1u, Device, Matrix4f::Translation(1, 2, 3),
        1u,     Device, Mode, 2u, uint8_t(9), uint8_t(8), 1u, "Wall", 0u, 0u,     5000u};
};

TEST_F(SnapshotTest, ReadsOldRecords) {
    auto snapshot = ReadRecord<Snapshot>(project.get(), 2021000007, body);
    ASSERT_TRUE(snapshot);
    // The record contains neither 25 nor the exposure -1 checked below; both are filled in on
    // reading because this version doesn't store them.
    EXPECT_EQ(snapshot->FrameRate, 25u);
    EXPECT_TRUE(snapshot->UseCameraRecords);
    EXPECT_EQ(snapshot->Duration, 5000u);
    ASSERT_EQ(snapshot->Frames.size(), 2u);
    const Snapshot::Frame& frame = snapshot->Frames[1];
    EXPECT_EQ(frame.TimeOffset, 40u);
    EXPECT_EQ(frame.CameraRecords[0].Transformation.GetTranslation().z, 3);
    EXPECT_EQ(frame.CameraRecords[0].Exposure, -1);
    ASSERT_EQ(frame.DmxLevelsRecords.size(), 1u);
    EXPECT_EQ(frame.DmxLevelsRecords[0].PersonalityIdentifier, Mode);
    EXPECT_EQ(frame.DmxLevelsRecords[0].Levels[1], 8);
    EXPECT_TRUE(frame.FindMediaStreamRecord(u"Wall"_s));
    EXPECT_FALSE(frame.FindMediaStreamRecord(u""_s));
    ExpectStable(*snapshot, {2021000008, 2021000019, 2022000015});

    auto tree = PassThroughTree(*snapshot);
    ASSERT_TRUE(tree);
    // Equal bytes prove that the tree carries every field which this version's record has.
    EXPECT_EQ(WriteRecord(*tree, 2021000007).bytes, body.bytes);
}

TEST_F(SnapshotTest, RefusesCountsBeyondTheData) {
    EXPECT_FALSE(ReadRecord<Snapshot>(project.get(), 2021000007, Record("Look", false, 0xFFFFFFFFu, 0u)));
    // One frame is plausible here; the impossible count sits deeper, before the DMX levels, of
    // which a single byte follows.
    EXPECT_FALSE(ReadRecord<Snapshot>(project.get(), 2021000007,
                                      Record("Look", false, 1u, 0u, 0u, 1u, Device, Mode, 0xFFFFFFFFu, uint8_t(1))));
}

} // namespace
} // namespace Model::Base
