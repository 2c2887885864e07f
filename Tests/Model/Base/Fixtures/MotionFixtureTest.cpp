/*
 * Moves a probe by linear, rotary and tracked motion fixtures and compares where it ends up. The
 * probe stands at {1, 0, 0}; adding a fixture also ties the probe to it, so changes to the fixture
 * show in the probe's motion transformation. Control values and tracker movements are followed by
 * a tick before the place is checked, while changed origins and placements are checked at once.
 */
#include "Model/Base/Fixtures/MotionFixture.h"

#include "Communication/Base/CommunicationManager.h"
#include "Model/Base/Probe.h"
#include "Model/RealTime/RealTimeManager.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using namespace Core;
using Communication::Base::MotionConstruct;
using Types::String;
using Types::Composite::Matrix4f;
using Types::Composite::Vector3f;
using Kinds = MotionFixture::Types;

// Stands in for a tracking device. The inherited constructor takes whether its transformations are
// absolute, and the stable name is what a fixture refers to.
struct Tracker final : MotionConstruct {
    using MotionConstruct::MotionConstruct;
    String GetDisplayName() const override { return u"Flown piece"_s; }
    String GetStableName() const override { return u"Tracker 1"_s; }
};

class MotionFixtureTest : public testing::Test {
  protected:
    // The placement is loaded before the fixture joins the project and the probe is tied to it. A
    // second call ties the probe to the newer fixture, and the earlier one stays in the project.
    MotionFixture* Add(Kinds type, const Matrix4f& placement = {}) {
        auto added = std::make_unique<MotionFixture>(project.get(), type);
        MotionFixture* fixture = added.get();
        fixture->Transformation.Load(placement);
        project->Objects.Insert(std::move(added));
        follower->MotionFixture.Set(fixture);
        return fixture;
    }
    /// Where the follower is drawn.
    Vector3f GetPlace() const {
        // The probe's own placement acts first and the motion second. With a quarter turn this
        // takes {1, 0, 0} to {0, 0, 1}; the other order would leave the translation at {1, 0, 0}.
        return (follower->Transformation.Get() * follower->MotionTransformation.Get()).GetTranslation();
    }
    void ExpectPlace(Vector3f place) {
        EXPECT_LT((GetPlace() - place).GetLength(), 1e-4f)
            << GetPlace().x << " " << GetPlace().y << " " << GetPlace().z;
    }
    void Tick() {
        // A fixed time keeps the result independent of the clock.
        manager.SetFixedTime(0);
        manager.Tick(project.get());
    }

    Communication::Base::CommunicationManager communication;
    RealTime::RealTimeManager manager;
    std::unique_ptr<Project> project = Project::Create();
    // Must be declared after the project, which its initializer uses.
    Probe* follower = Probe::AddTo(*project, {1, 0, 0});
};

TEST_F(MotionFixtureTest, MovesAlongItsOwnAxes) {
    MotionFixture* fixture = Add(Kinds::Linear, Matrix4f::RotationY(0));
    fixture->XRange.Set(2);
    fixture->ZRange.Set(4);
    fixture->SetControl(FixtureControl::MotionX, 0, 1, false, nullptr);
    // Values are distances that end at the range: 100 becomes 4, while the 1 on x lies within its
    // 2. The probe thus goes from x = 1 to 2 and from z = 0 to 4.
    fixture->SetControl(FixtureControl::MotionZ, 0, 100, false, nullptr);
    Tick();
    ExpectPlace({2, 0, 4});
    EXPECT_EQ(fixture->GetControlValue(FixtureControl::MotionZ, 0), 4);
    EXPECT_FALSE(fixture->GetControlValue(FixtureControl::MotionRotation, 0));
    // The half turn reverses the offset {1, 0, 4}, so x becomes 1 - 1 = 0 and z becomes -4.
    fixture->Transformation.Set(Matrix4f::RotationY(std::numbers::pi_v<float>));
    ExpectPlace({0, 0, -4});
}

TEST_F(MotionFixtureTest, TurnsAboutItself) {
    MotionFixture* fixture = Add(Kinds::Rotary);
    fixture->AlphaOrigin.Set(90);
    ExpectPlace({0, 0, 1});
    // The axis now runs through the probe, so the same turn leaves it where it is.
    fixture->Transformation.Set(Matrix4f::Translation(1, 0, 0));
    ExpectPlace({1, 0, 0});
}

TEST_F(MotionFixtureTest, LeavesWhatComesOntoItInPlaceAtRest) {
    for (Kinds type : {Kinds::Linear, Kinds::Rotary}) {
        MotionFixture* fixture = Add(type);
        fixture->ResetMechanics();
        Tick();
        ExpectPlace({1, 0, 0});
    }
}

TEST_F(MotionFixtureTest, FollowsATracker) {
    for (bool absolute : {true, false}) {
        Tracker tracker(absolute);
        communication.AddMotionConstruct(&tracker);
        tracker.SetTransformation(Matrix4f::Translation(5, 0, 2));
        MotionFixture* fixture = Add(Kinds::Tracked, Matrix4f::Translation(1, 0, 0));
        fixture->XOrigin.Set(1);
        // An absolute tracker is measured from the fixture's place and origin: 5 - 1 - 1 = 3,
        // added to the probe's 1, gives 4. A relative one loses just one of these: 5 - 1 = 4 gives
        // 5.
        fixture->MotionConstruct.Set({.identifier = {}, .name = u"Tracker 1"_s});
        // It stood still all the time.
        ExpectPlace(absolute ? Vector3f{4, 0, 2} : Vector3f{5, 0, 2});
        tracker.SetTransformation(Matrix4f::Translation(6, 0, 2));
        Tick();
        ExpectPlace(absolute ? Vector3f{5, 0, 2} : Vector3f{6, 0, 2});
        // The tracker lives on the stack of this pass, so it has to be taken out before the pass
        // ends. After the next tick the probe is back at its resting place.
        communication.RemoveMotionConstruct(&tracker);
        Tick();
        ExpectPlace({1, 0, 0});
    }
}

TEST_F(MotionFixtureTest, EveryVersionReadsWhatIsWrittenForIt) {
    MotionFixture* fixture = Add(Kinds::Rotary);
    fixture->AlphaOrigin.Set(30);
    fixture->MotionConstruct.Set({.identifier = {}, .name = u"Winch"_s});
    std::unique_ptr<Object> read =
        ReadObject(project.get(), SoftwareVersion::Current, WriteRecord<Object>(*fixture, SoftwareVersion::Current));
    ASSERT_TRUE(read);
    // The class code has to match before the cast below may be made.
    ASSERT_EQ(read->GetClassCode(), MotionFixture::ClassCode);
    auto& copy = static_cast<MotionFixture&>(*read);
    EXPECT_EQ(copy.Type, Kinds::Rotary);
    EXPECT_EQ(copy.AlphaOrigin, 30);
    EXPECT_TRUE(copy.MotionConstruct.Get().name == u"Winch");
    // For the older version the bytes of original and copy are compared, which shows that the
    // round trip lost nothing that this version writes.
    EXPECT_EQ(WriteRecord<Object>(copy, 2020000001).bytes, WriteRecord<Object>(*fixture, 2020000001).bytes);
}

} // namespace
} // namespace Model::Base
