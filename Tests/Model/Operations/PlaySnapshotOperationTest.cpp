/*
 * Plays a recorded frame over a live project and checks that the recorded levels and camera values
 * show, and that releasing the context gives the old levels back. The fixture ties one universe, a
 * texture generator, a camera and a one-frame snapshot together. The tests apply that frame
 * through one context, which links each ApplyFrame to the Release that ends the playing.
 */
#include "Model/Operations/PlaySnapshotOperation.h"

#include "Model/Base/Live/TextureGenerator.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Snapshot.h"
#include "Model/Base/Views/SimulatorView.h"

#include <gtest/gtest.h>

namespace Model::Operations {
namespace {

using namespace Base;
using Core::Types::Composite::Matrix4f;

class PlaySnapshotOperationTest : public testing::Test {
  protected:
    void SetUp() override {
        project->DmxUniverses.Add(std::make_unique<DmxUniverse>(project.get()));
        universe = project->DmxUniverses[0];
        project->TextureGenerators.Add(std::make_unique<TextureGenerator>(project.get()));
        generator = project->TextureGenerators[0];
        // Address 510 leaves room for two of the four recorded levels: counted from zero, 100 and
        // 110 land on 510 and 511, while 120 and 130 fall off the end.
        generator->Patch.Set(universe, 510, false);
        project->SimulatorViews.Add(SimulatorView::Create(project.get(), 1, {0, 0, 10}, {0, 0, 0}));
        camera = project->SimulatorViews[0]->Camera.Get();

        Snapshot::Frame frame;
        Snapshot::DmxLevelsRecord levels{generator->GetIdentifier(), generator->GetPersonalityIdentifier(), {}};
        for (uint8_t level : {100, 110, 120, 130}) levels.Levels.Append(level);
        frame.DmxLevelsRecords.push_back(levels);
        frame.CameraRecords.push_back({.CameraIdentifier = camera->GetIdentifier(),
                                       .Transformation = Matrix4f::Translation(1, 2, 3),
                                       .VerticalFieldOfView = 33});
        snapshot.Frames.push_back(frame);
        snapshot.UseCameraRecords = true;
    }

    // Must stay the first member, because the snapshot and the context are initialised from it and
    // have to be destroyed before it.
    std::unique_ptr<Project> project = Project::Create();
    DmxUniverse* universe;
    TextureGenerator* generator;
    Camera* camera;
    Snapshot snapshot{project.get()};
    PlaySnapshotOperationContext context{*project};
};

TEST_F(PlaySnapshotOperationTest, ShowsWhatWasRecordedAndGivesItBack) {
    universe->SetLevel(510, 7);
    float exposure = camera->ExposureAdjustment;
    PlaySnapshotOperation::ApplyFrame(context, snapshot, 0);
    EXPECT_EQ(universe->GetLevels()[510], 100);
    EXPECT_EQ(universe->GetLevels()[511], 110) << "up to the end of the universe";
    EXPECT_EQ(universe->GetLevels()[0], 0);
    EXPECT_EQ(camera->Transformation.Get().GetTranslation().y, 2);
    EXPECT_EQ(camera->VerticalFieldOfView, 33);
    EXPECT_EQ(camera->ExposureAdjustment, exposure) << "it was not recorded";
    EXPECT_EQ(project->GetUndo().GetUndoCount(), 0u);

    // The device gets another address and then goes, while the snapshot plays.
    generator->Patch.Set(universe, 20, false);
    // The record names the device and not its address, so the same frame now lands on 20.
    PlaySnapshotOperation::ApplyFrame(context, snapshot, 0);
    EXPECT_EQ(universe->GetLevels()[20], 100);
    project->TextureGenerators.Remove(generator);
    project->DmxUniverses.Remove(universe);
    PlaySnapshotOperation::Release(context);
    project->GetUndo().Undo();
    // The universe was out of the project when the context was released, yet it must come back
    // with the 7 set by hand and without the played levels.
    EXPECT_EQ(universe->GetLevels()[510], 7);
    EXPECT_EQ(universe->GetLevels()[511], 0);
    EXPECT_EQ(universe->GetLevels()[20], 0);
}

TEST_F(PlaySnapshotOperationTest, KnowsTheOldNamesOfTexturesModes) {
    auto& levels = snapshot.Frames[0].DmxLevelsRecords[0];
    levels.PersonalityIdentifier = Core::Types::Uuid::Literal("402EAC60-BF26-4F5E-AEAD-B827D49FB127");
    PlaySnapshotOperation::ApplyFrame(context, snapshot, 0);
    EXPECT_EQ(universe->GetLevels()[511], 110);
    generator->PatchMode.Set(TextureGenerator::PatchModes::RGBW);
    // Without the release, the 110 of the first pass could still stand at 511 and hide whether the
    // frame was refused.
    PlaySnapshotOperation::Release(context);
    PlaySnapshotOperation::ApplyFrame(context, snapshot, 0);
    EXPECT_EQ(universe->GetLevels()[511], 0) << "it was recorded in another mode";
}

} // namespace
} // namespace Model::Operations
