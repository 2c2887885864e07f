/*
 * Exercises a camera from its movements to its storage. The fixture gives each test a fresh
 * project with one DMX universe and a camera that stands outside the project's lists. The first
 * tests move the camera and compare its eye with its target point; later ones patch it, list its
 * channels and pass it through records and block trees of several versions. The storage tests
 * compare what comes back with what went in, including the values and modes that a version cannot
 * hold.
 */
#include "Model/Base/Views/Camera.h"

#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Probe.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using namespace Core;
using Types::Uuid;
using Types::Composite::Matrix4f;
using Types::Composite::Vector3f;

// The project owns the universe, so the plain pointer is valid as long as the project is. The
// camera is declared last and therefore destroyed before the project it was created with.
class CameraTest : public testing::Test {
  protected:
    void SetUp() override {
        project = Project::Create();
        project->DmxUniverses.Add(std::make_unique<DmxUniverse>(project.get()));
        universe = project->DmxUniverses[0];
        camera = std::make_unique<Camera>(project.get());
    }
    static void ExpectNear(const Vector3f& value, const Vector3f& expected) {
        // Compares by distance because rotations leave rounding errors; the components are printed
        // since a failed comparison of lengths would not show them.
        EXPECT_LT((value - expected).GetLength(), 1e-4f) << value.x << ' ' << value.y << ' ' << value.z;
    }
    Vector3f GetEye() const { return camera->Transformation.Get().GetTranslation(); }

    std::unique_ptr<Project> project;
    DmxUniverse* universe;
    std::unique_ptr<Camera> camera;
};

TEST_F(CameraTest, MovesWithinItsLimits) {
    ExpectNear(GetEye(), {0, 0, 20});
    ExpectNear(camera->GetTargetPoint(), {});
    // Dolly changes the distance and leaves the target where it is, whereas MoveForward takes both
    // along: the eye goes from 15 to 10 and the target from 0 to -5, still 15 m apart.
    camera->Dolly(-5);
    ExpectNear(GetEye(), {0, 0, 15});
    ExpectNear(camera->GetTargetPoint(), {});
    camera->MoveForward(-5);
    ExpectNear(GetEye(), {0, 0, 10});
    ExpectNear(camera->GetTargetPoint(), {0, 0, -5});
    // The quarter turn about y swings the camera's backward axis from +z to +x, so 4 m behind the
    // target (1, 2, 3) is (5, 2, 3).
    camera->SetViewpoint(Matrix4f::RotationY(float(M_PI_2)), {1, 2, 3}, 4);
    ExpectNear(GetEye(), {5, 2, 3});
    ExpectNear(camera->GetTargetPoint(), {1, 2, 3});

    // None of these calls may change anything. From a distance of 4, the first would leave 0 and
    // the second 2001. MoveForward keeps the distance, yet it is refused when the step would use
    // up nearly all of it: 4 - 3.95 is 0.05, which SetViewpoint does not accept as a distance
    // either.
    camera->Dolly(-4);
    camera->Dolly(1997);
    camera->MoveForward(-3.95f);
    camera->SetViewpoint(Matrix4f(), {}, 0.05f);
    camera->SetViewpoint(Matrix4f(), {}, NAN);
    ExpectNear(GetEye(), {5, 2, 3});
    EXPECT_EQ(camera->focalDistance, 4);
}

TEST_F(CameraTest, ZoomsTowardsAPointBesideTheTarget) {
    // 25 m to (15, 0, 0), a fifth of which is 3 m aside and 4 m ahead.
    camera->ZoomTowards(5, {15, 0, 0});
    // The eye moves 5 m along its line to the point, and the target only shifts sideways by the
    // same 3 m. It stays in its old plane z = 0, so the focal distance shrinks from 20 to 16.
    ExpectNear(GetEye(), {3, 0, 16});
    ExpectNear(camera->GetTargetPoint(), {3, 0, 0});
}

TEST_F(CameraTest, KnowsWhenItLooksAlongAnAxis) {
    EXPECT_EQ(camera->GetAlignment(), PlotView::Front);
    // The camera already looks from the front, so Front comes last; that way each swing has to
    // turn the camera. The target must stay at the origin throughout.
    for (PlotView view : {PlotView::Section, PlotView::Top, PlotView::Front}) {
        camera->SwingTo(view);
        EXPECT_EQ(camera->GetAlignment(), view);
        ExpectNear(camera->GetTargetPoint(), {});
    }
    constexpr float Degree = float(M_PI / 180);
    // The tolerance lies between these two cases: 0.4 degrees off the vertical still counts as
    // Top, 0.6 degrees does not.
    camera->SetViewpoint(Matrix4f::RotationX(-90.4f * Degree), {}, 5);
    EXPECT_EQ(camera->GetAlignment(), PlotView::Top);
    camera->SetViewpoint(Matrix4f::RotationX(-90.6f * Degree), {}, 5);
    EXPECT_EQ(camera->GetAlignment(), PlotView::Free);
    // The tilt is exactly 90 degrees here, yet the half turn about y makes the view Free, so a
    // right-angled tilt alone is not enough for Top.
    camera->SetViewpoint(Matrix4f::RotationX(-90 * Degree) * Matrix4f::RotationY(180 * Degree), {}, 5);
    EXPECT_EQ(camera->GetAlignment(), PlotView::Free) << "upside down";
}

TEST_F(CameraTest, AllCamerasShareOneBody) {
    const BodyModel& model = *camera->Body->GetModel();
    // Compares addresses, not contents. The second camera lives only for this statement, and it
    // must hand out the very same model.
    EXPECT_EQ(&model, Camera(project.get()).Body->GetModel());
    // From the hood to the back, and up to the reels.
    auto box = camera->GetExtent({.matrix = Matrix4f::Translation(0, 0, -20)});
    ExpectNear(box.minimum, {-0.1f, -0.15f, -0.31f});
    ExpectNear(box.maximum, {0.1f, 0.374f, 0.25f});
}

TEST_F(CameraTest, IsPatchedLikeAnyObject) {
    // Called through the base class, to show that code which knows only objects reaches the
    // camera's own patch.
    static_cast<Object&>(*camera).SetChannelAndPatch(7, universe, 20, false);
    EXPECT_EQ(camera->Patch.Universe.Get(), universe);
    EXPECT_EQ(camera->Patch.Channel, 20);
}

TEST_F(CameraTest, DescribesItsChannels) {
    // Indexed by the numeric value of the mode. Each odd mode has two channels more than the even
    // one before it, and the list of names must be as long as the count.
    constexpr uint32_t Counts[] = {16, 18, 18, 20, 12, 14};
    for (uint32_t mode = 0; mode < 6; ++mode) {
        camera->PatchMode.Set(Camera::PatchModes(mode));
        EXPECT_EQ(camera->GetChannelCount(), Counts[mode]);
        EXPECT_EQ(camera->GetChannelNames().size(), Counts[mode]);
        EXPECT_TRUE(camera->GetChannelNames().back().name == (mode % 2    ? u"Scene"
                                                              : mode == 0 ? u"-"
                                                                          : u"Exposure Fine"));
    }
    // The loop has left mode 5 set. Channel 3, counted from 0, is the low byte of a 16-bit value
    // and refers to channel 2 as its other half.
    auto tilt = camera->GetChannelNames()[3];
    EXPECT_TRUE(tilt.name == u"Time Fine");
    EXPECT_EQ(tilt.role, UniversePatchable::ByteRole::Low);
    EXPECT_EQ(tilt.partner, 2);
    EXPECT_EQ(tilt.kind, UniversePatchable::ChannelKind::Speed);
}

/// What all objects begin with, at this distance from the origin.
Record ObjectPart(float distance) {
    return Record::Object(Matrix4f::Translation(0, 0, distance));
}

TEST_F(CameraTest, ReadsRecordsOfManyVersions) {
    const Uuid stage = universe->GetIdentifier();
    // One dead byte behind the aspect ratio, one behind it from the next version on, then neither white balance.
    auto read = [&](uint32_t version, const Record& record) {
        return ReadRecord<Camera>(project.get(), version, record);
    };
    // The order of the values is the format, so none can be moved. The colour 255u is unpacked
    // from its lowest byte, which gives (255, 0, 0, 0). The last two numbers are the mode and a
    // code for the position range, where 1 means 6553.5; version 2022000019 stores the range
    // itself, as 50.f.
    auto old = read(230000022, Record(ObjectPart(3), 3.f, 60.f, 2u, uint8_t(1), 0.5f, false, true, 2.f, 0.25f, 255u,
                                      false, -1.f, uint16_t(7), stage, 1u, 1u));
    ASSERT_TRUE(old);
    EXPECT_EQ(old->focalDistance, 3);
    EXPECT_EQ(old->VerticalFieldOfView, 60);
    EXPECT_EQ(old->AspectRatio.Get(), Camera::AspectRatios::Aspect16x9);
    EXPECT_EQ(old->BloomAmount, 0.5f);
    EXPECT_FALSE(old->LaserFlickerEffect);
    EXPECT_TRUE(old->FillLighting);
    EXPECT_EQ(old->AmbientLighting, 0.25f);
    EXPECT_EQ(old->AmbientLightingColor.Get(), Types::Color(255, 0, 0, 0));
    EXPECT_EQ(old->ExposureAdjustment, -1);
    EXPECT_EQ(old->Patch.Universe.Get(), universe);
    EXPECT_EQ(old->Patch.Channel, 7);
    EXPECT_EQ(old->PatchMode.Get(), Camera::PatchModes::Legacy8BitExtended);
    EXPECT_EQ(old->PatchPositionRange, 6553.5f);

    // Unusable values are replaced one by one instead of failing the whole record: a field of view
    // of 0 becomes 45, aspect ratio 9 becomes ViewControlled and mode 77 gives way to one with 12
    // channels. With the position 200000 m out, the stored focal distance of 5000 is dropped as
    // well, in favour of 20.
    auto newer = read(2022000019, Record(ObjectPart(200000), 5000.f, 0.f, 9u, uint8_t(0), 3200.f, 0.5f, 0.f, true, true,
                                         1.f, 0.f, 0u, true, 0.f, uint16_t(0), Uuid(), 77u, 50.f, 180.f, 1.f, 2.f));
    ASSERT_TRUE(newer);
    EXPECT_EQ(newer->focalDistance, 20) << "its transformation was out of this world";
    EXPECT_EQ(newer->VerticalFieldOfView, 45);
    EXPECT_EQ(newer->AspectRatio.Get(), Camera::AspectRatios::ViewControlled);
    EXPECT_EQ(newer->WhiteBalance, 3200);
    EXPECT_EQ(newer->HueClamp, 0.5f);
    EXPECT_EQ(newer->GetChannelCount(), 12u) << "an unknown mode";
    EXPECT_EQ(newer->PatchPositionRange, 50);
    EXPECT_EQ(newer->PatchMaxVerticalFoV, 2);

    // With a usable position the same focal distance of 5000 is cut to the limit of 2000. The 0.5f
    // that a newer version reads as HueClamp must not be taken for it here.
    auto between = read(2021000005, Record(ObjectPart(0), 5000.f, 45.f, 0u, uint8_t(0), 3200.f, 0.5f, 0.f, true, true,
                                           1.f, 0.f, 0u, true, 0.f, uint16_t(0), Uuid(), 3u, 0u));
    ASSERT_TRUE(between);
    EXPECT_EQ(between->focalDistance, 2000);
    EXPECT_EQ(between->HueClamp, 0);
}

TEST_F(CameraTest, CopiesAllThatItStores) {
    // No field has the value that cameras begin with.
    auto unusual =
        ReadRecord<Camera>(project.get(), SoftwareVersion::Current,
                           Record(ObjectPart(3), 7.f, 60.f, 2u, uint8_t(0), 3200.f, 0.5f, 0.25f, false, false, 0.75f,
                                  0.125f, 255u, false, -1.f, uint16_t(0), Uuid(), 1u, 50.f, 180.f, 1.f, 2.f));
    ASSERT_TRUE(unusual);
    camera->CopyProperties(*unusual, Object::CopyIdentifier | Object::CopyTypeData | Object::CopyState);
    // Comparing the written bytes covers whatever the current version stores, so a stored field
    // that copying forgets shows up without being named here.
    EXPECT_EQ(WriteRecord(*camera, SoftwareVersion::Current).bytes,
              WriteRecord(*unusual, SoftwareVersion::Current).bytes);
}

TEST_F(CameraTest, OldVersionsGetAModeThatTheyKnow) {
    using enum Camera::PatchModes;
    camera->Patch.Set(universe, 7, false);
    camera->AmbientLightingColor.Set(Types::Color(1, 2, 3, 4));
    // The patch survives only where the mode does. Version 2020000018 gets Legacy8BitExtended for
    // Legacy16BitExtended, so the universe is dropped, because the channels would no longer match;
    // one version later the mode is known and the patch stays.
    struct {
        Camera::PatchModes mode;
        uint32_t version;
        Camera::PatchModes expected;
        bool isPatched;
    } cases[] = {{Legacy8BitStandard, 2020000018, Legacy8BitStandard, true},
                 {Legacy16BitExtended, 2020000018, Legacy8BitExtended, false},
                 {Legacy16BitExtended, 2020000019, Legacy16BitExtended, true},
                 {Standard, 2022000015, Legacy16BitExtended, false},
                 {Extended, 2022000016, Extended, true}};
    for (auto& [mode, version, expected, isPatched] : cases) {
        camera->PatchMode.Set(mode);
        auto read = PassThrough(*camera, version);
        ASSERT_TRUE(read);
        EXPECT_EQ(read->PatchMode.Get(), expected) << version;
        EXPECT_EQ(bool(read->Patch.Universe), isPatched) << version;
        EXPECT_EQ(read->AmbientLightingColor.Get(), Types::Color(1, 2, 3, 4));
    }
}

TEST_F(CameraTest, BlockTreeKeepsWhatItKnows) {
    camera->Patch.Set(universe, 7, false);
    camera->ExposureAdjustment.Set(2);
    camera->focalDistance = 8;
    // The tree does not bring back the mode, so the camera returns as Legacy8BitExtended and
    // without its universe, while the focal distance and the exposure survive.
    auto read = PassThroughTree(*camera);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->focalDistance, 8);
    EXPECT_EQ(read->ExposureAdjustment, 2);
    EXPECT_EQ(read->PatchMode.Get(), Camera::PatchModes::Legacy8BitExtended);
    EXPECT_FALSE(read->Patch.Universe) << "the channels mean something else";
    EXPECT_EQ(read->PatchPositionRange, 655.35f);
    EXPECT_FALSE(read->FillLighting);

    Types::Ref<IO::BlockTree> node = IO::BlockTree::Create(u"Camera"_s, nullptr);
    ProjectDeserializationContext context;
    // BloomEffect alone acts as a switch, and 0 turns the amount to 0. Once BloomAmount is in the
    // node it wins, although BloomEffect is still there with its 0.
    node->PutUInt32(&context, u"BloomEffect"_s, 0);
    EXPECT_EQ(Camera::ReadTree(context, *node, project.get())->BloomAmount, 0);
    node->PutFloat(&context, u"BloomAmount"_s, 0.75f);
    EXPECT_EQ(Camera::ReadTree(context, *node, project.get())->BloomAmount, 0.75f);
}

} // namespace
} // namespace Model::Base
