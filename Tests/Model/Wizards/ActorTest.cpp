/*
 * Checks the figure in two layers: the bare skeleton, whose limb matrices place the joints, and
 * the whole actor inside a project. The skeleton tests carry each joint through the matrix of its
 * limb and compare places and bends. The actor tests let BuildBody fill the models of the parts,
 * or read a record whose values differ enough to show which field each one reached.
 */
#include "Model/Wizards/Actor.h"

#include "Model/Base/GeometryCheck.h"
#include "Model/Base/Project/Project.h"
#include "Model/Record.h"
#include "Model/Wizards/ActorSkeleton.h"

namespace Model::Wizards {
namespace {

using namespace Core;
using Types::Color;
using Types::Composite::Matrix4f;
using Types::Composite::Vector3f;

// The joint getters know no pose, so a joint's place in a pose comes only from applying the matrix
// of a limb that meets it.
Vector3f Get(const Vector3f& joint, const Matrix4f& limb) {
    return Vector3f::TransformBy(joint, limb);
}

TEST(ActorSkeletonTest, SpreadsItsArmsAndSits) {
    const ActorSkeleton skeleton(1, 2);
    auto expectAt = [](const Vector3f& joint, const Vector3f& place) { EXPECT_LT((joint - place).GetLength(), 0.01f); };
    for (Side side : {Side::Right, Side::Left}) {
        const float x = side == Side::Right ? -1 : 1;
        expectAt(Get(ActorSkeleton::GetElbow(side), skeleton.upperArms[side]), {x * 0.29f, 0.85f, 0});
        expectAt(Get(ActorSkeleton::GetWrist(side), skeleton.forearms[side]), {x * 0.47f, 0.85f, 0});
        expectAt(Get(ActorSkeleton::GetKnee(side), skeleton.thighs[side]), {x * 0.06f, 0.46f, 0.22f});
        const Vector3f ankle = Get(ActorSkeleton::GetAnkle(side), skeleton.shins[side]);
        // The knee is at height 0.46, so about 0.19 of shin hangs straight down from it, with z
        // staying near the knee's 0.22.
        EXPECT_NEAR(ankle.y, 0.27f, 0.01f);
        EXPECT_NEAR(ankle.z, 0.22f, 0.025f);
    }
}

TEST(ActorSkeletonTest, BendsJointsTheWayPeopleDo) {
    // If the two counts differ, one of the arguments runs past its own count, so the constructor
    // has to accept such numbers too.
    for (int32_t pose = 0; pose < std::max(Actor::ArmsPoseCount, Actor::LegsPoseCount); ++pose) {
        SCOPED_TRACE(pose);
        const ActorSkeleton skeleton(pose, pose);
        EXPECT_LT(Get(ActorSkeleton::GetElbow(Side::Right), skeleton.upperArms[Side::Right]).x, -0.11f);
        EXPECT_GT(Get(ActorSkeleton::GetElbow(Side::Left), skeleton.upperArms[Side::Left]).x, 0.11f);
        for (Side side : {Side::Right, Side::Left}) {
            // Seen from the thigh, the shin may only go back; 5 degrees the other way are a stretched leg.
            const Vector3f knee = ActorSkeleton::GetKnee(side), ankle = ActorSkeleton::GetAnkle(side);
            // The inverse takes the posed ankle back to where the thigh is unposed, so its z can
            // be compared with that of the unposed knee.
            Matrix4f toThigh = skeleton.thighs[side];
            ASSERT_TRUE(toThigh.Invert());
            EXPECT_LT(Get(Get(ankle, skeleton.shins[side]), toThigh).z - knee.z, 0.02f);
        }
    }
}

TEST(ActorTest, IsBuiltOfItsParts) {
    auto project = Base::Project::Create();
    std::unique_ptr<Actor> actor = Actor::Create(project.get());
    actor->BuildBody();
    for (const Wizard::Part* part : {&actor->Shirt, &actor->Pants}) {
        Base::GeometryCheck::ExpectSound(*(*part)->Body->GetModel());
    }
    EXPECT_EQ(actor->Hair->Body->GetModel()->GetPolygonCount(), 0u) << "there are no resources here";
    EXPECT_EQ(actor->Hair->Material.Material->BaseColor.Get().ToRgba(), Color(31, 19, 16));
    actor->ArmsPose.Load(1);
    actor->BuildBody();
    const Types::Composite::BoundingBox extent = actor->GetExtent({});
    // 0.47 is the wrist's distance from the middle in arms pose 1, as in the skeleton test; twice
    // that times 1.75 gives 1.645.
    EXPECT_NEAR(extent.GetSize().x, 2 * 0.47f * 1.75f, 0.05f)
        << "arms are as wide as the figure is high, without hands";
}

TEST(ActorTest, ReadsRecords) {
    auto project = Base::Project::Create();
    const Record head(Record::Object(), Matrix4f(), Matrix4f(), Matrix4f());
    auto actor = ReadRecord<Actor>(
        project.get(), 240000017,
        Record(head, 1.8f, 2, true, false, 3, 4, 1, 0xFF000001, 0xFF000002, 0xFF000003, 0xFF000004, 0xFF000005));
    EXPECT_EQ(actor->Height, 1.8f);
    EXPECT_EQ(actor->HairStyle, Actor::LongHair);
    EXPECT_TRUE(actor->Moustache);
    EXPECT_FALSE(actor->Beard);
    EXPECT_EQ(actor->ArmsPose, 3);
    EXPECT_EQ(actor->LegsPose, 4);
    EXPECT_EQ(actor->ShoeType, Actor::HighHeels);
    // The last of the five colours belongs to the shoes. Red is its lowest byte, so 0xFF000005
    // reads as 5, 0, 0.
    EXPECT_EQ(actor->Shoes->Material.Material->BaseColor.Get().ToRgba(), Color(5, 0, 0));
}

} // namespace
} // namespace Model::Wizards
