/*
 * Checks how a group with its members is written and read in several stream versions and in the
 * block tree, and how it is copied. Old stream versions store less of the group itself, so some
 * values are taken from the members or keep their defaults. Comparing the record sizes of a group
 * and its only member isolates what the group adds. Streams and trees treat empty groups
 * differently: a stream leaves them out, while a tree keeps them as empty nodes.
 */
#include "Model/Base/Group.h"

#include "Core/IO/StreamWriter.h"
#include "Model/Base/Camera.h"
#include "Model/Base/ObjectFactory.h"
#include "Model/Base/Probe.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

using namespace Core;
using Types::Collections::ValBuffer;
using Types::Composite::Matrix4f;

// Gives every test a project of its own, which the objects need when they are made and read, and
// turns single objects into bytes and back.
class GroupTest : public testing::Test {
  protected:
    // The record of one object in the layout of the given version, empty if the object isn't
    // stored at all.
    std::vector<uint8_t> Write(const Object& object, uint32_t version) {
        ValBuffer<uint8_t> bytes;
        IO::MemoryStreamWriter writer(&bytes);
        ProjectSerializationContext context(version);
        object.WriteRecordStream(context, writer);
        return {bytes.begin(), bytes.end()};
    }

    std::unique_ptr<Object> Read(const std::vector<uint8_t>& bytes, uint32_t version) {
        IO::MemoryStreamReader reader(bytes.data(), uint32_t(bytes.size()));
        ProjectDeserializationContext context;
        context.version = version;
        auto object = ObjectFactory::ReadStream(context, reader, project.get());
        uint8_t rest;
        // Nothing may be left over, or the next object of a project would start at the wrong
        // place. This also applies to the cut records below, where reading fails.
        EXPECT_FALSE(reader.Read(&rest, 1)) << version;
        return object;
    }

    std::unique_ptr<Project> project = Project::Create();
};

TEST_F(GroupTest, EachVersionHasItsRecord) {
    Group group(project.get());
    auto member = std::make_unique<Camera>(project.get());
    const Camera& camera = *member;
    member->IncludeInScenes.Load(true);
    group.Members.Add(std::move(member));
    group.Unit.Load(u"7"_s);
    group.GetLabel()->Visible.Load(false);

    // What the group adds to the record of its only member. Both are written in the same version,
    // so the size of the camera drops out.
    auto own = [&](uint32_t version) { return Write(group, version).size() - Write(camera, version).size(); };
    // Four bytes for the flag and four for the number.
    EXPECT_EQ(own(2022000001), 8u) << "the flag of groups and the number of members";
    // The difference is 197 bytes. Taking it between two neighbouring versions leaves out whatever
    // else the group stores.
    EXPECT_EQ(own(2022000013) - own(2022000012), 1 + 4 + 3 * 64u) << "the label";

    for (uint32_t version : {2022000001u, 2022000002u, 2022000012u, 2022000013u}) {
        std::vector<uint8_t> bytes = Write(group, version);
        std::unique_ptr<Object> read = Read(bytes, version);
        ASSERT_TRUE(read) << version;
        auto& copy = static_cast<Group&>(*read);
        // Equal bytes show that nothing this version stores was lost or changed on the way.
        EXPECT_EQ(Write(copy, version), bytes) << version;
        ASSERT_EQ(copy.Members.GetCount(), 1u);
        EXPECT_EQ(copy.Members[0]->GetIdentifier(), camera.GetIdentifier());
        // Only the camera was given the flag, not the group. The oldest version derives the
        // group's value from it, and later ones read the group's own.
        EXPECT_EQ(copy.IncludeInScenes, version == 2022000001) << "taken from the members";
        EXPECT_EQ(copy.Unit.Get() == u"7", version >= 2022000002);
        // The label was hidden. Older streams don't say so, and their copy has a visible label.
        EXPECT_EQ(copy.GetLabel()->Visible, version < 2022000013);
        // Cuts at every fifth byte, starting with no bytes at all, have to give null and never a
        // group with fewer members.
        for (size_t length = 0; length < bytes.size(); length += 5) {
            EXPECT_FALSE(Read({bytes.begin(), bytes.begin() + length}, version)) << length;
        }
    }
}

TEST_F(GroupTest, DecidesForItsMembersInOldVersions) {
    // Here the group is one of the project's objects, and it doesn't have the flag that its member
    // gets below.
    project->Objects.Insert(std::make_unique<Group>(project.get()));
    auto& members = static_cast<Group*>(project->Objects[0])->Members;
    members.Add(std::make_unique<Camera>(project.get()));
    members[0]->IncludeInScenes.Set(true);
    for (uint32_t version : {2022000001u, 2022000002u}) {
        // In 2022000001 the member is written with the group's answer, so its own true is lost.
        // From 2022000002 on it keeps its own.
        EXPECT_EQ(Read(Write(*members[0], version), version)->IncludeInScenes, version == 2022000002);
    }
}

TEST_F(GroupTest, WithoutMembersIsNotStored) {
    Group group(project.get());
    // A group that contains nothing but an empty group counts as empty too, so looking at the
    // number of members isn't enough.
    group.Members.Add(std::make_unique<Group>(project.get()));
    EXPECT_FALSE(group.CanWriteStream(ProjectSerializationContext()));
    EXPECT_TRUE(Write(group, SoftwareVersion::Current).empty());
}

TEST_F(GroupTest, NestsOnlySoDeep) {
    // The limit lies somewhere from 60 to 69 levels. Without one, a short stream could drive the
    // recursive reading as deep as it likes, since a level costs only eight bytes.
    for (size_t depth : {60u, 70u}) {
        // Groups of old files: the flag 1 and the number of members.
        std::vector<uint8_t> bytes;
        for (size_t i = 0; i < depth; ++i) {
            // Two numbers of four bytes, lowest byte first. Each group announces one member, the
            // next group, and the innermost announces none. That one is accepted although an empty
            // group isn't written to streams.
            for (uint8_t byte : {1, 0, 0, 0, int(i + 1 < depth), 0, 0, 0}) bytes.push_back(byte);
        }
        IO::MemoryStreamReader reader(bytes.data(), uint32_t(bytes.size()));
        ProjectDeserializationContext context;
        context.version = 2022000001;
        EXPECT_EQ(bool(ObjectFactory::ReadStream(context, reader, project.get())), depth == 60);
    }
}

TEST_F(GroupTest, IsANodeOfNodesInTheBlockTree) {
    project->Objects.Insert(std::make_unique<Group>(project.get()));
    auto& outer = static_cast<Group&>(*project->Objects[0]);
    auto inner = std::make_unique<Group>(project.get());
    inner->Members.Add(std::make_unique<Camera>(project.get()));
    outer.IncludeInScenes.Load(true);
    outer.Members.Add(std::move(inner));
    // Unlike in a stream, this empty group has to come back, and behind the other member, as the
    // order counts.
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
    // Only the outer group was given the flag, so the tree has to carry it through the members and
    // back.
    EXPECT_TRUE(copy.IncludeInScenes) << "stored in the members";

    Types::Ref<IO::BlockTree> unknown = IO::BlockTree::Create(u"Selectable"_s, nullptr);
    IO::BlockTree::Create(u"Unknown"_s, &*unknown);
    // An unknown kind of object gives null without marking the context as failed, so the rest of a
    // project can still be read.
    EXPECT_FALSE(ObjectFactory::ReadTree(context, *unknown, project.get()));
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
    // The copy remembers the identifier of the member it was made from, so a copied member can be
    // traced to its source.
    EXPECT_EQ(members[0]->copiedFrom, group.Members[0]->GetIdentifier());
    EXPECT_EQ(copy->GetLabel()->Style.Get(), Annotation::Styles::Opaque);
}

} // namespace
} // namespace Model::Base
