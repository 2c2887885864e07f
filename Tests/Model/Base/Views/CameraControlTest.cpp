/*
 * Drives a camera with DMX levels under a clock that the tests control. Patch ties the camera to
 * the first channel of a universe, Send puts levels there, and Tick moves the time on and applies
 * them, so a level has no effect on the camera before the next Tick. The fixture keeps the
 * project, the manager and the time for all steps of a test. Recalled positions, played snapshots,
 * scene changes and undo are checked against this same path.
 */
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Probe.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Scene.h"
#include "Model/Base/Project/Snapshot.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Base/Views/CameraPosition.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Operations/PlaySnapshotOperation.h"
#include "Model/RealTime/RealTimeManager.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Modes = Camera::PatchModes;

class CameraControlTest : public testing::Test {
  protected:
    void SetUp() override {
        // Patch refers to the first universe, so it has to exist before any test patches the
        // camera.
        project->DmxUniverses.Add(std::make_unique<DmxUniverse>(project.get()));
        project->SimulatorViews.Add(SimulatorView::Create(project.get(), 1, {0, 0, 10}, {0, 0, 0}));
        view = project->SimulatorViews[0];
        camera = view->Camera.Get();
        // Runs one frame while the camera is still unpatched, so the tests start from a manager
        // that has already been updated.
        Tick(1000);
    }
    void Patch(Modes mode) {
        camera->PatchMode.Set(mode, false);
        camera->Patch.Set(project->DmxUniverses[0], 0, false);
    }
    void Tick(uint32_t milliseconds) {
        // A fixed time makes moves that take seconds exact and immediate. It has to be set before
        // Update, and the project is changed only by ApplyLiveData.
        manager.SetFixedTime(now += milliseconds);
        manager.Update();
        manager.ApplyLiveData(*project);
    }
    void Send(std::initializer_list<uint8_t> levels) {
        // Channels that aren't listed are 0, and the full mask has all of them count as received.
        // An empty list therefore clears what was sent before.
        DmxUniverse::Levels all{};
        std::ranges::copy(levels, all.begin());
        project->DmxUniverses[0]->SetLevels(all, DmxUniverse::ChannelMask().set());
    }
    void ExpectEye(Vector3f place, float tolerance = 0.001f) {
        Vector3f eye = camera->Transformation.Get().GetTranslation();
        EXPECT_LT((eye - place).GetLength(), tolerance) << eye.x << " " << eye.y << " " << eye.z;
    }

    RealTime::RealTimeManager manager;
    std::unique_ptr<Project> project = Project::Create();
    SimulatorView* view;
    Camera* camera;
    uint32_t now = 1000;
};

TEST_F(CameraControlTest, ChannelsPlaceIt) {
    Patch(Modes::Legacy16BitStandard);
    // Levels around one half mean the centre: 0x9999 is 0.6 of the full range, and (0.6 - 0.5) *
    // 20 = 2 m.
    camera->PatchPositionRange.Set(20, false);
    // 0.6, 0.5, 0.5, 0.625, 0.5625, 0.5; then the field of view.
    Send({0x99, 0x99, 0x80, 0, 0x80, 0, 0xA0, 0, 0x90, 0, 0x80, 0, 0xFF, 0xFF});
    Tick(20);
    ExpectEye({2, 0, 0});
    // The same rule holds for turns, over 360°: 0.625 gives 45° and 0.5625 gives 22.5°, whose sine
    // and cosine are the 0.3827 and 0.9239 here.
    const Vector3f axes[] = {{0.7071f, 0, 0.7071f}, {-0.2706f, 0.9239f, 0.2706f}, {-0.6533f, -0.3827f, 0.6533f}};
    for (int i = 0; i < 3; ++i) {
        EXPECT_LT((camera->Transformation.Get().GetAxis(i) - axes[i]).GetLength(), 0.001f) << i;
    }
    EXPECT_EQ(camera->VerticalFieldOfView, 90);
    // The channels after the field of view are 0, which stands for the darkest exposure and not
    // for a neutral one.
    EXPECT_EQ(camera->ExposureAdjustment, -3);
}

TEST_F(CameraControlTest, RecallsPositionsOnItsWay) {
    auto catalog = std::make_unique<CameraPositionCatalog>(project.get());
    catalog->Number.Load(3);
    auto position = std::make_unique<CameraPosition>(project.get());
    position->Number.Load(7);
    ViewPlacement target;
    // LookAt fills the placement and returns the distance, so it must run before the placement is
    // read.
    position->FocalDistance.Load(target.LookAt({10, 0, 0}, {0, 0, 0}));
    position->Transformation.Load(target.placement);
    catalog->Positions.Add(std::move(position));
    project->CameraPositionCatalogs.Add(std::move(catalog));

    struct Case {
        uint8_t curvature;
        float halfWay;
    };
    // Half way along the straight line is (5, 0, 5). Full curvature follows the circle of radius
    // 10 around the origin, with 10 * cos 45° = 7.0711, and 0x80 lies about in the middle between
    // them.
    for (const Case& sample : {Case{0, 5}, {0x80, 6.0355f}, {0xFF, 7.0711f}}) {
        ViewPlacement start;
        start.LookAt({0, 0, 10}, {0, 0, 0});
        camera->SetViewPlacement(start);
        // Clears the recall of the last round for one frame, so that the same numbers arrive as a
        // new request.
        Send({});
        Patch(Modes::Extended);
        Tick(20);
        // Catalog 3, position 7, then the time in hundredths of a second as two bytes, high one
        // first: 3 * 256 + 232 = 1000, or 10 s. Hence 5 s is half way, and 11 s is past the end.
        Send({3, 7, 1000 >> 8, 1000 & 255, 0, 0, sample.curvature, sample.curvature});
        Tick(5000);
        ExpectEye({sample.halfWay, 0, sample.halfWay}, 0.01f);
        Tick(6000);
        ExpectEye({10, 0, 0}, 0.01f);
    }
}

TEST_F(CameraControlTest, PlayedShowsMoveItFirst) {
    auto catalog = std::make_unique<CameraPositionCatalog>(project.get());
    catalog->Number.Load(1);
    catalog->Positions.Add(std::make_unique<CameraPosition>(project.get()));
    project->CameraPositionCatalogs.Add(std::move(catalog));
    Patch(Modes::Standard);
    Send({1});
    Tick(20);
    // The position was left at its defaults, so the distance of 20 instead of the view's 10 shows
    // that it was recalled.
    ExpectEye({0, 0, 20});

    project->Snapshots.Add(std::make_unique<Snapshot>(project.get()));
    project->Snapshots[0]->UseCameraRecords = true;
    project->Snapshots[0]->Frames.resize(1);
    project->Snapshots[0]->Frames[0].CameraRecords = {
        {.CameraIdentifier = camera->GetIdentifier(), .Transformation = Matrix4f::Translation(1, 2, 3)}};
    project->PlayedSnapshot.Set(project->Snapshots[0], false);
    Operations::PlaySnapshotOperationContext context(*project);
    Operations::PlaySnapshotOperation::ApplyFrame(context, *project->Snapshots[0], 0);
    Tick(20);
    // The levels still ask for the position, but the played snapshot wins.
    ExpectEye({1, 2, 3});
    project->PlayedSnapshot.Set(nullptr, false);
    Operations::PlaySnapshotOperation::Release(context);
    Tick(20);
    // Nothing was sent again: once the snapshot is released, the levels still present take over at
    // the next frame.
    ExpectEye({0, 0, 20});
}

TEST_F(CameraControlTest, SwitchesScenesAndLayerSetsWithTheFrame) {
    for (int32_t slot : {5, 6}) {
        auto set = std::make_unique<FilterSet>(project.get());
        set->DMXControlSlot.Load(slot);
        project->FilterSets.Add(std::move(set));
        auto scene = std::make_unique<Scene>(project.get());
        scene->DMXControlSlot.Load(uint32_t(slot));
        project->Scenes.Add(std::move(scene));
    }
    Probe* probe = Probe::AddTo(*project);
    // Without this the scenes wouldn't hold the place of the probe, and switching couldn't bring
    // it back.
    probe->IncludeInScenes.Set(true);
    project->CurrentScene.Set(project->Scenes[0], false);
    Patch(Modes::Extended);
    // The last two levels choose the layer set and the scene by their slot, not by their index: 6
    // is the second of each.
    Send({0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 6, 6});
    EXPECT_FALSE(view->LayerSet) << "not where the levels arrive";
    Tick(20);
    EXPECT_EQ(view->LayerSet.Get(), project->FilterSets[1]);
    EXPECT_EQ(project->CurrentScene.Get(), project->Scenes[1]);
    probe->Transformation.Set(Matrix4f::Translation(4, 0, 0));
    Send({0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 5, 5});
    Tick(20);
    EXPECT_EQ(probe->Transformation.Get().GetTranslation().x, 0) << "as the first scene has it";

    // While the user drags something.
    project->BeginWrite(Document::BeginMode::NewGroup);
    probe->Transformation.Set(Matrix4f::Translation(1, 0, 0));
    // Leaves the undo group open, as between two movements of the mouse. The scene must not change
    // in that state, or the switch would get mixed up with the user's step.
    project->EndWrite(Document::EndMode::KeepGroupOpen);
    Send({0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 6, 6});
    Tick(20);
    EXPECT_EQ(project->CurrentScene.Get(), project->Scenes[0]);
    project->BeginWrite(Document::BeginMode::ContinueGroup);
    project->EndWrite(Document::EndMode::Commit);
    // The request wasn't lost: the unchanged levels take effect in the first frame after the group
    // is closed.
    Tick(20);
    EXPECT_EQ(project->CurrentScene.Get(), project->Scenes[1]);
    project->GetUndo().Undo();
    EXPECT_EQ(probe->Transformation.Get().GetTranslation().x, 4) << "undo changes the first scene alone";
}

TEST_F(CameraControlTest, AnUnpatchedCameraKeepsItsPlace) {
    Matrix4f before = camera->Transformation;
    Tick(20);
    EXPECT_EQ(camera->Transformation.Get(), before);
    // A patched camera with all levels at 0 would go to -3 instead.
    EXPECT_EQ(camera->ExposureAdjustment, 0);
}

TEST_F(CameraControlTest, PicturesStayBrightWithoutAConsole) {
    camera->AmbientLighting.Set(0.3f, false);
    for (Modes mode : {Modes::Legacy8BitStandard, Modes::Standard, Modes::Extended}) {
        camera->PatchMode.Set(mode, false);
        // The change is made undoable here, unlike in Patch. No levels are sent before the frame,
        // so the patching itself has to keep the picture from turning dark. The tolerances allow
        // for levels being whole numbers.
        camera->Patch.Set(project->DmxUniverses[0], 100, true);
        Tick(20);
        EXPECT_NEAR(camera->AmbientLighting, 0.3f, 0.01f);
        EXPECT_NEAR(camera->ExposureAdjustment, 0, 0.02f);
        // A single step brings back both values exactly, without the rounding of the levels.
        project->GetUndo().Undo();
        EXPECT_EQ(camera->AmbientLighting, 0.3f);
        EXPECT_EQ(camera->ExposureAdjustment, 0);
    }
}

} // namespace
} // namespace Model::Base
