/*
 * Plays small laser files and checks which frame a source shows while it plays, pauses and
 * rewinds. Each frame carries its number in the red of its first point, and ShowAfter() reads it
 * back through the conduit after a wait. The tests run in real time, so they compare playing
 * frames with bounds and expect exact numbers just while paused.
 */
#include "Model/RealTime/FrameSource.h"

#include "Communication/Base/LaserImage.h"
#include "Communication/Base/MediaStream.h"
#include "Core/IO/TemporaryFolder.h"
#include "Model/RealTime/LaserFrame.h"

#include <gtest/gtest.h>

#include <fstream>
#include <thread>

namespace Model::RealTime {
namespace {

using Communication::Base::LaserImage;
using Communication::Base::MediaConduit;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Uuid;

class FrameSourceTest : public testing::Test {
  protected:
    /// The frame shown after so many milliseconds; -1 for none.
    int ShowAfter(int milliseconds) {
        // The wait comes before the poll, since the conduit gets its image from Poll().
        std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
        source->Poll(*conduit);
        Ref<LaserImage> image = conduit->GetLaserImage();
        return image && !image->GetPoints().empty() ? image->GetPoints()[0].red : -1;
    }

    TemporaryFolder folder;
    Ref<MediaConduit> conduit = new MediaConduit;
    std::unique_ptr<FrameSource> source;
};

TEST_F(FrameSourceTest, LaserShowsStopWhereTheyAre) {
    String path = folder / "Show.ILD";
    std::ofstream file(path.ToNative(), std::ios::binary);
    // Frames are numbered from 1, so a frame can't be taken for a missing point's 0 or the -1 of
    // ShowAfter().
    for (uint8_t i = 1; i <= 200; ++i) file << MakeLaserFrame(i);
    file.close();
    EXPECT_TRUE(FrameSource::IsReadable(path));
    source = FrameSource::OpenFile(path, Uuid(), 8, 8, 10);
    int first = -1;
    // The first frame may take a while to arrive, so this tries for at least ten seconds before it
    // gives up.
    for (int i = 0; i < 1000 && first < 0; ++i) first = ShowAfter(10);
    EXPECT_EQ(first, 1) << "it is paused";
    source->Play();
    int later = ShowAfter(350);
    EXPECT_GE(later, 4);
    source->Pause();
    int paused = ShowAfter(0);
    EXPECT_EQ(ShowAfter(300), paused);
    source->Rewind();
    EXPECT_EQ(ShowAfter(200), 1) << "paused at the beginning";
    source->Play();
    // Playing goes on from the start and not from where the show was paused, which was at frame 4
    // or later.
    EXPECT_LT(ShowAfter(0), paused);
}

TEST_F(FrameSourceTest, AShowWithoutFramesShowsNothing) {
    String path = folder / "Empty.ild";
    // The stream is a temporary, so the file is closed before the source opens it.
    std::ofstream(path.ToNative(), std::ios::binary) << "no show";
    source = FrameSource::OpenFile(path, Uuid(), 8, 8, 10);
    source->Play();
    EXPECT_EQ(ShowAfter(100), -1);
    for (const char* name : {"Empty.ild", "Empty.png", "Empty.mp4"}) {
        std::ofstream((folder / name).ToNative(), std::ios::binary) << "no show";
        EXPECT_FALSE(FrameSource::IsReadable(folder / name)) << name;
    }
}

} // namespace
} // namespace Model::RealTime
