/*
 * Plays a snapshot of four frames into a DMX universe and reads the level back to tell which frame
 * is showing. One test steps a player by hand with made-up times. The others start the real
 * playback, wait for its first level and check what remains after it stops or is over.
 */
#include "UI/Support/SnapshotPlayback.h"

#include "Model/Base/Live/TextureGenerator.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Snapshot.h"

#include <gtest/gtest.h>

namespace UI::Support {
namespace {

using namespace Model::Base;

// One generator patched at the start of one universe, and frames at 0, 100, 200 and 400.
class SnapshotPlaybackTest : public testing::Test {
  protected:
    void SetUp() override {
        project->DmxUniverses.Add(std::make_unique<DmxUniverse>(project.get()));
        project->TextureGenerators.Add(std::make_unique<TextureGenerator>(project.get()));
        TextureGenerator* generator = project->TextureGenerators[0];
        generator->Patch.Set(project->DmxUniverses[0], 0, false);
        // The level tells the frame.
        for (uint32_t time : {0, 100, 200, 400}) {
            Snapshot::DmxLevelsRecord record{generator->GetIdentifier(), generator->GetPersonalityIdentifier(), {}};
            // Counted before the frame is added, so the levels run from 1 to 4 and 0 is left to
            // mean that nothing plays.
            record.Levels.Append(uint8_t(snapshot.Frames.size() + 1));
            Snapshot::Frame frame;
            frame.TimeOffset = time;
            frame.DmxLevelsRecords.push_back(record);
            snapshot.Frames.push_back(frame);
        }
    }
    int GetFrame() const { return project->DmxUniverses[0]->GetLevels()[0]; }

    // Declared first and so destroyed last, as the snapshot and the context are both built on it.
    std::unique_ptr<Project> project = Project::Create();
    Snapshot snapshot{project.get()};
    Model::Operations::PlaySnapshotOperationContext context{*project};
};

TEST_F(SnapshotPlaybackTest, ShowsEachFrameAtItsTime) {
    SnapshotPlayback::Player player(context, snapshot);
    snapshot.Duration = 500;
    // The first step sets the start, and offsets wrap at the duration of 500. Time 1601 is offset
    // 601, which wraps to 101 and shows frame 2. Time 9650 is offset 8650, or 17 whole passes and
    // 150, again frame 2.
    const std::pair<uint32_t, int> steps[] = {{1000, 1}, {1050, 1}, {1110, 2}, {1300, 3},
                                              {1410, 4}, {1501, 1}, {1601, 2}, // a pass later
                                              {9650, 2}}; // after a long sleep, in the middle of a pass
    for (auto [time, frame] : steps) {
        player.Step(time);
        EXPECT_EQ(GetFrame(), frame) << time;
    }
}

TEST_F(SnapshotPlaybackTest, StopsWithoutATrace) {
    SnapshotPlayback playback(*project);
    playback.Start(snapshot);
    // The level arrives while this thread sleeps, so it is polled, for about five seconds at most.
    for (int i = 0; i < 1000 && !GetFrame(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(5));
    EXPECT_GT(GetFrame(), 0);
    playback.Stop();
    EXPECT_EQ(GetFrame(), 0);
}

TEST_F(SnapshotPlaybackTest, StillLooksGiveWayToTheUser) {
    DmxUniverse& universe = *project->DmxUniverses[0];
    auto play = [&](SnapshotPlayback& playback) {
        // Clears the level of an earlier run, or the wait below would end before the new playback
        // has written anything.
        universe.SetLevel(0, 0);
        playback.Start(snapshot);
        for (int i = 0; i < 1000 && GetFrame() != 1; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(5));
        // A level set by hand beside the played one, to see whether the end of playback leaves it
        // alone.
        universe.SetLevel(1, 50);
    };
    SnapshotPlayback playback(*project);
    snapshot.Frames.resize(1);
    play(playback);
    // A single frame without a duration set here is over once shown, so it isn't kept as the
    // played snapshot and its level stays.
    EXPECT_FALSE(project->PlayedSnapshot);
    playback.StopIfOver();
    EXPECT_EQ(GetFrame(), 1);
    EXPECT_EQ(universe.GetLevels()[1], 50);

    // With a long duration the same single frame counts as playing, and Stop takes its level back.
    snapshot.Duration = 100000;
    play(playback);
    EXPECT_EQ(project->PlayedSnapshot.Get(), &snapshot);
    playback.Stop();
    EXPECT_EQ(GetFrame(), 0);
}

} // namespace
} // namespace UI::Support
