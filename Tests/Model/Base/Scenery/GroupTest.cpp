/*
 * Checks how a group and its members travel through versioned records, block trees and clones.
 * Records written before 2022000002 keep the flag for scenes with the group, later ones with each
 * member, so reading and writing have to convert between the two. Other tests cover cut records,
 * groups without content and the limit of nesting.
 */
#include "Model/Base/Scenery/Group.h"

#include "Model/Base/Probe.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Record.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

using namespace Core;

class GroupTest : public testing::Test {
  protected:
    std::unique_ptr<Project> project = Project::Create();
};

TEST_F(GroupTest, EachVersionHasItsRecord) {
    Group group(project.get());
    auto member = std::make_unique<Camera>(project.get());
    const Camera& camera = *member;
    // Only the member gets the flag. The group's own stays off, so a copy whose flag is on can
    // only have it from the member.
    member->IncludeInScenes.Load(true);
    group.Members.Add(std::move(member));
    group.Unit.Load(u"7"_s);
    group.GetLabel()->Visible.Load(false);

    // Subtracting the camera's record leaves the bytes which the group itself adds, whatever size
    // a camera has in that version.
    auto own = [&](uint32_t version) {
        return WriteRecord(group, version).bytes.size() - WriteRecord(camera, version).bytes.size();
    };
    EXPECT_EQ(own(2022000001), 8u) << "the flag of groups and the number of members";
    // From 2022000013 on the label adds 197 bytes: one for a flag, four for a number and 64 for
    // each of three matrices.
    EXPECT_EQ(own(2022000013) - own(2022000012), 1 + 4 + 3 * 64u) << "the label";

    for (uint32_t version : {2022000001u, 2022000002u, 2022000012u, 2022000013u}) {
        std::unique_ptr<Group> read = PassThrough(group, version);
        ASSERT_TRUE(read) << version;
        const Group& copy = *read;
        ASSERT_EQ(copy.Members.GetCount(), 1u);
        EXPECT_EQ(copy.Members[0]->GetIdentifier(), camera.GetIdentifier());
        EXPECT_EQ(copy.IncludeInScenes, version == 2022000001) << "taken from the members";
        EXPECT_EQ(copy.Unit.Get() == u"7", version >= 2022000002);
        EXPECT_EQ(copy.GetLabel()->Visible, version < 2022000013);
        const Record whole = WriteRecord(group, version);
        // Every fifth length from 0 up to the whole record is tried; a record that ends early must
        // give null, not a group with some of its members.
        for (size_t length = 0; length < whole.bytes.size(); length += 5) {
            Record cut;
            cut.bytes.assign(whole.bytes.begin(), whole.bytes.begin() + length);
            EXPECT_FALSE(ReadObject(project.get(), version, cut)) << length;
        }
    }
    ExpectStable(group, {2022000002, 2022000013});
}

TEST_F(GroupTest, DecidesForItsMembersInOldVersions) {
    project->Objects.Insert(std::make_unique<Group>(project.get()));
    auto& members = static_cast<Group*>(project->Objects[0])->Members;
    members.Add(std::make_unique<Camera>(project.get()));
    // The member says yes while its group's flag is off. Version 2022000001 writes the group's
    // answer, so the camera comes back without the flag; 2022000002 writes the member's own.
    members[0]->IncludeInScenes.Set(true);
    for (uint32_t version : {2022000001u, 2022000002u}) {
        EXPECT_EQ(PassThrough(*members[0], version)->IncludeInScenes, version == 2022000002);
    }
}

TEST_F(GroupTest, WithoutMembersIsNotStored) {
    Group group(project.get());
    // The only member is itself an empty group, so there is a member but nothing to store below
    // it. The writer then leaves no bytes at all.
    group.Members.Add(std::make_unique<Group>(project.get()));
    EXPECT_FALSE(group.CanWriteStream(ProjectSerializationContext()));
    EXPECT_TRUE(WriteRecord(group, SoftwareVersion::Current).bytes.empty());
}

TEST_F(GroupTest, NestsOnlySoDeep) {
    for (size_t depth : {60u, 70u}) {
        // Groups of old files: the flag 1 and the number of members.
        Record record;
        // Each group announces one member, except the innermost, which announces 0. Reading
        // follows the nesting, and its limit must lie between 60 and 70 levels.
        for (size_t i = 0; i < depth; ++i) record.Add(1u).Add(uint32_t(i + 1 < depth));
        EXPECT_EQ(bool(ReadObject(project.get(), 2022000001, record)), depth == 60);
    }
}

TEST_F(GroupTest, IsANodeOfNodesInTheBlockTree) {
    project->Objects.Insert(std::make_unique<Group>(project.get()));
    auto& outer = static_cast<Group&>(*project->Objects[0]);
    auto inner = std::make_unique<Group>(project.get());
    inner->Members.Add(std::make_unique<Camera>(project.get()));
    outer.IncludeInScenes.Load(true);
    outer.Members.Add(std::move(inner));
    // Unlike in a record, an empty group keeps its place in the tree, so the copy must have two
    // members.
    outer.Members.Add(std::make_unique<Group>(project.get()));

    Types::Ref<IO::BlockTree> list = IO::BlockTree::Create(u"Project"_s, nullptr);
    ProjectSerializationContext writing(SoftwareVersion::TreeWriter);
    ASSERT_TRUE(outer.WriteSelectableTree(writing, *list));
    ProjectDeserializationContext context;
    std::unique_ptr<Object> read = ObjectFactory::ReadTree(context, *list->GetChildren().GetFirst(), project.get());
    ASSERT_TRUE(read);
    auto& copy = static_cast<Group&>(*read);
    ASSERT_EQ(copy.Members.GetCount(), 2u);
    EXPECT_EQ(static_cast<Group*>(copy.Members[0])->Members[0]->GetObjectType(), ObjectType::Camera);
    EXPECT_EQ(copy.Members[1]->GetObjectType(), ObjectType::Group) << "an empty node";
    EXPECT_TRUE(copy.IncludeInScenes) << "stored in the members";

    Types::Ref<IO::BlockTree> unknown = IO::BlockTree::Create(u"Selectable"_s, nullptr);
    IO::BlockTree::Create(u"Unknown"_s, &*unknown);
    EXPECT_FALSE(ObjectFactory::ReadTree(context, *unknown, project.get()));
    // An unknown kind gives null without marking the context as failed, so callers can't take null
    // alone for a broken file.
    EXPECT_FALSE(context.HasFailed());
}

TEST_F(GroupTest, CopiesItsMembers) {
    Group group(project.get());
    group.Members.Add(std::make_unique<Probe>(project.get()));
    group.Members.Add(std::make_unique<Camera>(project.get()));
    group.GetLabel()->Style.Load(Annotation::Styles::Opaque);
    std::unique_ptr<Object> copy = group.Clone(project.get());
    auto& members = static_cast<Group&>(*copy).Members;
    ASSERT_GE(members.GetCount(), 1u);
    // The probe notes which object it was copied from, which shows that members are cloned through
    // their own type.
    EXPECT_EQ(members[0]->copiedFrom, group.Members[0]->GetIdentifier());
    EXPECT_EQ(copy->GetLabel()->Style.Get(), Annotation::Styles::Opaque);
}

} // namespace
} // namespace Model::Base
