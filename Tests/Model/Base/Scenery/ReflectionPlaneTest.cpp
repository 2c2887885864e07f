/*
 * Checks the mesh of a reflection plane, its place in the project's model store and the first
 * version that stores it. The model is found by a key made of width and depth; changing the width
 * must give the plane another one, and a clone must have the same size.
 */
#include "Model/Base/Scenery/ReflectionPlane.h"

#include "Model/Base/GeometryCheck.h"
#include "Model/Base/Project/Project.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using Core::Types::Composite::Vector3f;

TEST(ReflectionPlaneTest, IsARectangleWithFourEdges) {
    auto project = Project::Create();
    auto created = ReflectionPlane::Create(project.get());
    ReflectionPlane* plane = created.get();
    project->Objects.Add(std::move(created));
    GeometryKey key(0xD1ACE8DB);
    key.Add(12.0f).Add(8.0f);
    EXPECT_EQ(key.GetHash(), 0x97050291u);
    EXPECT_TRUE(project->GetBodyModelStore()->Find(key));
    const BodyModel& model = *plane->Body->GetModel();
    GeometryCheck::ExpectSound(model);
    EXPECT_EQ(model.GetPolygonCount(), 2u);
    // Two triangles have six sides. The four outer ones are flagged as edges, the diagonal that
    // both share is not.
    EXPECT_EQ(std::ranges::count(model.EdgeFlags, true), 4);
    EXPECT_EQ(model.Normals[0], Vector3f(0, -1, 0));
    plane->Width.Set(2);
    EXPECT_EQ(plane->GetExtent({}).GetSize(), Vector3f(2, 0, 8));
    // A clone that fell back to the defaults would measure 12 by 8 instead.
    EXPECT_EQ(plane->Clone(project.get())->GetExtent({}).GetSize(), Vector3f(2, 0, 8));
}

TEST(ReflectionPlaneTest, OnlyNewerVersionsHaveIt) {
    auto project = Project::Create();
    auto plane = ReadRecord<ReflectionPlane>(project.get(), 2020000013, Record(Record::Object(), 3.f, 4.f));
    ASSERT_TRUE(plane);
    EXPECT_EQ(plane->GetExtent({}).GetSize(), Vector3f(3, 0, 4));
    ExpectStable(*plane, {2020000014, 2022000019});
    // The writer's limit is exact: 2020000012 leaves the plane out, 2020000013 takes it.
    EXPECT_FALSE(plane->CanWriteStream(ProjectSerializationContext(2020000012)));
    EXPECT_TRUE(plane->CanWriteStream(ProjectSerializationContext(2020000013)));
}

} // namespace
} // namespace Model::Base
