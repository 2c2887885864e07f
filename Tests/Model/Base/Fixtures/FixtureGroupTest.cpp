/*
 * Checks that fixture groups follow the fixtures of their project, and that they are stored as
 * lists of fixture identifiers. Two groups hold the same three fixtures, so removing one has to
 * reach both groups, and undo has to restore both.
 */
#include "Model/Base/Fixtures/FixtureGroup.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using Core::Types::Uuid;

class FixtureGroupTest : public testing::Test {
  protected:
    // The fixtures are added first, because the entries of each group point at them.
    FixtureGroupTest() {
        for (int i = 0; i < 3; ++i) project->Objects.Add(std::make_unique<LightingFixture>(project.get()));
        for (int i = 0; i < 2; ++i) {
            auto group = std::make_unique<FixtureGroup>(project.get());
            for (Object* object : project->Objects) {
                auto entry = std::make_unique<FixtureGroup::FixtureEntry>(project.get());
                entry->Fixture.Set(static_cast<Fixture*>(object), false);
                group->Entries.Add(std::move(entry));
            }
            project->FixtureGroups.Add(std::move(group));
        }
    }
    std::unique_ptr<Project> project = Project::Create();
};

TEST_F(FixtureGroupTest, DeletedFixturesLeaveAndComeBack) {
    Object* fixture = project->Objects[1];
    project->Objects.Remove(fixture);
    for (const FixtureGroup* group : project->FixtureGroups) EXPECT_EQ(group->Entries.GetCount(), 2u);
    project->GetUndo().Undo();
    for (const FixtureGroup* group : project->FixtureGroups) {
        ASSERT_EQ(group->Entries.GetCount(), 3u);
        // The entry returns to its old position and refers to the same object, not to a copy.
        EXPECT_EQ(group->Entries[1]->Fixture.Get(), fixture);
    }
    project->GetUndo().Redo();
    EXPECT_EQ(project->FixtureGroups[0]->Entries.GetCount(), 2u);

    project->Objects.Delete(project->Objects[0]);
    EXPECT_EQ(project->FixtureGroups[0]->Entries.GetCount(), 2u);
    EXPECT_FALSE(project->FixtureGroups[0]->Entries[0]->Fixture) << "that can't be undone, so its place stays";
    // The entry left empty by the deletion is not kept through storage, so of two entries one
    // comes back.
    EXPECT_EQ(PassThrough(*project->FixtureGroups[0], SoftwareVersion::Current)->Entries.GetCount(), 1u);
}

TEST_F(FixtureGroupTest, StoresItsFixturesByIdentifier) {
    const Uuid group = Uuid::Create(), fixture = project->Objects[2]->GetIdentifier();
    // The order is identifier, number, name, count and then one identifier for each fixture.
    const Record record(group, int32_t(7), "Front", uint32_t(1), fixture);
    auto read = ReadRecord<FixtureGroup>(project.get(), 2020000001, record);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->GetIdentifier(), group);
    EXPECT_EQ(read->Number, 7);
    EXPECT_EQ(read->Entries[0]->Fixture->GetIdentifier(), fixture);
    EXPECT_EQ(WriteRecord(*read, 2020000001).bytes, record.bytes);
    // The second identifier belongs to no fixture in the project, and that fails the whole group
    // instead of dropping the entry.
    EXPECT_FALSE(ReadRecord<FixtureGroup>(project.get(), 2020000001,
                                          Record(group, int32_t(7), "", uint32_t(2), fixture, Uuid::Create())));
}

} // namespace
} // namespace Model::Base
