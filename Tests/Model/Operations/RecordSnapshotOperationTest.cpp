/*
 * Records frames from a live project and checks what the finished snapshot keeps, in part by
 * playing it back. RecordFrame takes the time of each frame, and Finish hands over the snapshot
 * with frames, duration and the choice whether cameras are used. The fixture supplies a universe,
 * a smoke object patched at 10 and the default views, and the last test records on a second thread
 * while the project is edited.
 */
#include "Model/Operations/RecordSnapshotOperation.h"

#include "Communication/Base/LaserImage.h"
#include "Core/Imaging/Image.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Surfaces/Material.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Operations/PlaySnapshotOperation.h"

#include <gtest/gtest.h>
#include <thread>

namespace Model::Operations {
namespace {

using namespace Base;
using namespace Core;

class RecordSnapshotOperationTest : public testing::Test {
  protected:
    void SetUp() override {
        project->DmxUniverses.Add(std::make_unique<DmxUniverse>(project.get()));
        universe = project->DmxUniverses[0];
        auto smoke = std::make_unique<Smoke>(project.get());
        smoke->Patch.Set(universe, 10, false);
        project->Objects.Insert(std::move(smoke));
        project->AddDefaultSimulatorViews();
    }

    std::unique_ptr<Project> project = Project::Create();
    DmxUniverse* universe;
};

TEST_F(RecordSnapshotOperationTest, KeepsWhatChanges) {
    auto material = std::make_unique<Material>(project.get());
    Material* wall = material.get();
    project->Materials.Insert(std::move(material));
    wall->VideoStream.Set({{}, u"Server/Show"_s, {}});
    auto show = [&](uint8_t red) {
        // A new image each time, so the change arrives as another picture and not as altered
        // pixels of the old one.
        auto picture = Imaging::Image::CreateWithNewId(8, 8, false);
        std::ranges::fill(picture->GetPixels(), Types::Color(red, 0, 0));
        wall->GetVideoBroker().SetStaticContent(picture, nullptr);
    };
    show(200);
    universe->SetLevel(10, 50);
    RecordSnapshotOperation recording(*project);
    EXPECT_TRUE(recording.RecordFrame(0));
    recording.RecordFrame(40);
    universe->SetLevel(10, 60);
    recording.RecordFrame(80);
    show(100);
    recording.RecordFrame(120);
    recording.RecordFrame(160);
    std::unique_ptr<Snapshot> snapshot = recording.Finish();
    // Five frames were recorded, but those at 40 and 160 brought nothing new. The ones at 0, 80
    // and 120 remain, while 160 still counts for the duration.
    ASSERT_EQ(snapshot->Frames.size(), 3u);
    EXPECT_EQ(snapshot->Duration, 160u);
    EXPECT_FALSE(snapshot->UseCameraRecords);

    // Clears the live values, so that what is seen below can only come from the snapshot.
    universe->SetLevel(10, 0);
    wall->GetVideoBroker().ClearStaticContent();
    PlaySnapshotOperationContext context{*project};
    auto expect = [&](uint32_t frame, int level, int red) {
        PlaySnapshotOperation::ApplyFrame(context, *snapshot, frame);
        EXPECT_EQ(universe->GetLevels()[10], level);
        ASSERT_TRUE(wall->GetVideoBroker().GetImage());
        EXPECT_NEAR(wall->GetVideoBroker().GetImage()->GetPixels()[0].red, red, 3);
    };
    expect(0, 50, 200);
    // Only the level changed in this frame, yet it must show the earlier picture too.
    expect(1, 60, 200);
    expect(2, 60, 100);
    PlaySnapshotOperation::Release(context);
}

TEST_F(RecordSnapshotOperationTest, KeepsHazeThatWasSetByHand) {
    auto& smoke = static_cast<Smoke&>(*project->Objects[0]);
    smoke.Density.Set(0.5f);
    RecordSnapshotOperation recording(*project);
    recording.RecordFrame(0);
    const std::unique_ptr<Snapshot> look = recording.Finish();
    smoke.Density.Set(0.1f);
    PlaySnapshotOperationContext context{*project};
    PlaySnapshotOperation::ApplyFrame(context, *look, 0);
    EXPECT_NEAR(smoke.GetShownHaze().density, 0.5f, 1e-4f);
    PlaySnapshotOperation::Release(context);
    // Exact, because this is the value set by hand and not a recorded one.
    EXPECT_EQ(smoke.GetShownHaze().density, 0.1f);
}

TEST_F(RecordSnapshotOperationTest, CamerasFollowOnlyWhoMovedThem) {
    RecordSnapshotOperation recording(*project);
    recording.RecordFrame(0);
    project->SimulatorViews[0]->Camera->Dolly(3);
    recording.RecordFrame(40);
    std::unique_ptr<Snapshot> snapshot = recording.Finish();
    EXPECT_TRUE(snapshot->UseCameraRecords);
    ASSERT_EQ(snapshot->Frames.size(), 2u);
    // That this camera moves shows only at 40, so the choice of cameras has to reach back to the
    // first frame.
    EXPECT_EQ(snapshot->Frames[0].CameraRecords.size(), 1u) << "other views may look around";
    EXPECT_EQ(snapshot->Frames[1].CameraRecords.size(), 1u);

    RecordSnapshotOperation look(*project);
    look.RecordFrame(0);
    EXPECT_FALSE(look.Finish()->UseCameraRecords);
}

TEST_F(RecordSnapshotOperationTest, RecordsWhileTheProjectChanges) {
    RecordSnapshotOperation recording(*project);
    std::thread recorder([&] {
        for (uint32_t i = 0; i < 200; ++i) recording.RecordFrame(i);
    });
    for (uint8_t level = 0; level < 200; ++level) {
        // Edits levels, camera and object list while the other thread records. How they fall
        // between the frames depends on timing, so only the duration is checked.
        universe->SetLevel(10, level);
        project->SimulatorViews[0]->Camera->Dolly(level % 2 ? 1 : -1);
        auto smoke = std::make_unique<Smoke>(project.get());
        smoke->Patch.Set(universe, level, false);
        project->Objects.Insert(std::move(smoke));
        // The list goes from one object to two and back, so index 1 exists each time.
        project->Objects.Remove(project->Objects[1]);
    }
    // Finish may only be called once the recording thread has ended.
    recorder.join();
    EXPECT_EQ(recording.Finish()->Duration, 199u);
}

} // namespace
} // namespace Model::Operations
