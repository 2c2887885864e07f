/*
 * Reads objects from hand-made records and checks what the factory makes of them. A record starts
 * with the kind, preceded by a group flag in versions up to 2022000001, and goes on with the part
 * that objects share and the data of the kind. References to a motion fixture arrive as
 * identifiers and are resolved in a second step through the context.
 */
#include "Model/Base/Project/ObjectFactory.h"

#include "Model/Base/Probe.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Record.h"

#include <gtest/gtest.h>

#include <limits>

namespace Model::Base {
namespace {

using namespace Core;
using Types::Uuid;
using Types::Composite::Matrix4f;

// ReadsTheSharedPart casts what is read for this kind to ReflectionPlane, so the two must agree.
constexpr uint32_t Mirror = 12;

class ObjectFactoryTest : public testing::Test {
  protected:
    // The mirror record names this layer by its identifier, so it has to exist before anything is
    // read.
    void SetUp() override { project->Layers.Add(std::make_unique<Layer>(project.get())); }

    /// What follows the kind of a mirror of 3 by 4 m.
    Record MirrorRecord(const Matrix4f& placement) {
        // The three plot placements differ in x, as 1, 2 and 3, so that a mix-up of their order
        // shows.
        return Record(Record::Item(identifier), placement, Matrix4f::Translation(1, 0, 0),
                      Matrix4f::Translation(2, 0, 0), Matrix4f::Translation(3, 0, 0),
                      project->Layers[0]->GetIdentifier(), fixture, true, false, true, "12", "note", 3.0f, 4.0f);
    }

    std::unique_ptr<Object> Read(uint32_t version, const Record& record) {
        return ReadObject(project.get(), version, record);
    }

    std::unique_ptr<Project> project = Project::Create();
    const Uuid identifier = Uuid::Create(), fixture = Uuid::Create();
};

TEST_F(ObjectFactoryTest, ReadsTheSharedPart) {
    const Matrix4f placement = Matrix4f::Translation(0, 5, 0);
    for (bool old : {true, false}) {
        // The older version has a leading 0, meaning no group, in front of the kind.
        Record record = old ? Record(uint32_t(0), Mirror) : Record(Mirror);
        auto object = Read(old ? 2022000001 : 2022000002, record.Add(MirrorRecord(placement)));
        ASSERT_TRUE(object);
        EXPECT_EQ(object->GetIdentifier(), identifier);
        EXPECT_EQ(object->Transformation.Get(), placement);
        // Element 12 of a matrix is its shift along x.
        EXPECT_EQ(object->PlotTopTransformation.Get()[12], 1);
        EXPECT_EQ(object->PlotFrontTransformation.Get()[12], 2);
        EXPECT_EQ(object->PlotSectionTransformation.Get()[12], 3);
        EXPECT_EQ(object->Layer.Get(), project->Layers[0]);
        EXPECT_TRUE(object->IncludeInScenes && !object->Hidden && object->AffectsLight);
        EXPECT_TRUE(object->Unit.Get() == u"12" && object->Note.Get() == u"note");
        EXPECT_EQ(static_cast<ReflectionPlane&>(*object).Depth, 4.0f);

        // The record holds just the identifier of the fixture; the context maps it to this object,
        // and ResolveReferences then sets the node.
        Probe tracker(project.get(), ObjectType::Fixture, 0x3C0000);
        ProjectDeserializationContext context;
        context.AddMotionFixtureRef(fixture, &tracker);
        EXPECT_TRUE(object->ResolveReferences(context));
        EXPECT_EQ(object->MotionFixture.GetNode(), &tracker);
    }
}

TEST_F(ObjectFactoryTest, RefusesPlacementsOutOfThisWorld) {
    // A placement with a number that is undefined or too large is replaced by the default matrix,
    // while the object itself is still read. The limit belongs to the allowed range: 100000 is
    // kept, 100001 is not.
    Matrix4f undefined;
    undefined[5] = std::numeric_limits<float>::quiet_NaN();
    for (const Matrix4f& placement : {Matrix4f::Translation(100001, 0, 0), undefined}) {
        EXPECT_EQ(Read(2022000019, Record(Mirror, MirrorRecord(placement)))->Transformation.Get(), Matrix4f());
    }
    const Matrix4f farthest = Matrix4f::Translation(100000, 0, 0);
    EXPECT_EQ(Read(2022000019, Record(Mirror, MirrorRecord(farthest)))->Transformation.Get(), farthest);
}

TEST_F(ObjectFactoryTest, RefusesKindsThatNobodyKnows) {
    for (uint32_t kind : {3u, 14u, 15u, 99u}) EXPECT_FALSE(Read(2022000019, Record(kind)));
}

// An old group: the flag 1, the number of members, the members.
TEST_F(ObjectFactoryTest, OldGroupsTakeTheirPlaceFromTheirMembers) {
    // Each member has a flag of its own, 0 here. The group's record holds no placement, so it
    // comes to lie halfway between the members: x is (8 + 2) / 2 = 5 and y is (0 + 2) / 2 = 1.
    auto group = Read(2022000001, Record(1u, 2u, 0u, Mirror, MirrorRecord(Matrix4f::Translation(8, 0, 0)), 0u, Mirror,
                                         MirrorRecord(Matrix4f::Translation(2, 2, 0))));
    ASSERT_TRUE(group);
    project->Objects.Insert(std::move(group));
    EXPECT_EQ(project->Objects[0]->Transformation.Get(), Matrix4f::Translation(5, 1, 0));
    EXPECT_TRUE(project->Objects[0]->IncludeInScenes);
}

} // namespace
} // namespace Model::Base
