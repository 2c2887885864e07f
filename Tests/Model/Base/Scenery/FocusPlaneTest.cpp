/*
 * Checks that a focus plane's body model depends on its width and depth but not on its grid, and
 * from which version on it is stored. The first test adds a plane to a project and looks its model
 * up in the project's store, the second reads a record.
 */
#include "Model/Base/Scenery/FocusPlane.h"

#include "Model/Base/GeometryCheck.h"
#include "Model/Base/Project/Project.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using Core::Types::Composite::Vector3f;

TEST(FocusPlaneTest, OnlyItsSizeMakesItsShape) {
    auto project = Project::Create();
    auto created = FocusPlane::Create(project.get());
    FocusPlane* plane = created.get();
    project->Objects.Add(std::move(created));
    GeometryKey key(0x048042B1);
    key.Add(12.0f).Add(8.0f);
    EXPECT_EQ(key.GetHash(), 0x5CA9E212u);
    EXPECT_TRUE(project->GetBodyModelStore()->Find(key));
    GeometryCheck::ExpectSound(*plane->Body->GetModel());
    // The plane lies centred on the origin at height 0: 12 / 2 = 6 and 8 / 2 = 4.
    EXPECT_EQ(plane->GetExtent({}).minimum, Vector3f(-6, 0, -4));
    EXPECT_EQ(plane->GetExtent({}).maximum, Vector3f(6, 0, 4));

    const BodyModel* model = plane->Body->GetModel();
    plane->GridWidth.Set(2);
    EXPECT_EQ(plane->Body->GetModel(), model);
    plane->Width.Set(2);
    EXPECT_EQ(plane->GetExtent({}).GetSize(), Vector3f(2, 0, 8));
    auto copy = plane->Clone(project.get());
    EXPECT_EQ(static_cast<FocusPlane&>(*copy).Body->GetModel(), plane->Body->GetModel());
    EXPECT_EQ(static_cast<FocusPlane&>(*copy).GridWidth, 2);
}

TEST(FocusPlaneTest, OnlyNewerVersionsHaveIt) {
    auto project = Project::Create();
    auto plane = ReadRecord<FocusPlane>(project.get(), 2020000009, Record(Record::Object(), 3.f, 4.f, 0.5f, NAN));
    ASSERT_TRUE(plane);
    EXPECT_EQ(plane->GetExtent({}).GetSize(), Vector3f(3, 0, 4));
    EXPECT_EQ(plane->GridWidth, 0.5f);
    // The record holds NAN here, which is replaced by 1 on reading, while the valid 0.5 is kept.
    EXPECT_EQ(plane->GridDepth, 1) << "a grid without a width";
    ExpectStable(*plane, {2020000010, 2022000002, 2022000019});
    EXPECT_FALSE(plane->CanWriteStream(ProjectSerializationContext(2020000008)));
    EXPECT_TRUE(WriteRecord(*plane, 2020000008).bytes.empty());
}

} // namespace
} // namespace Model::Base
