/*
 * Plays movies written by WriteMovie, and a generated pattern, through a VideoReader, polling for
 * its pictures from the test's own thread. The grey of a picture gives its number, so the tests
 * can follow the order, the return to the start and the effect of Pause and Rewind. Paths that
 * lead to something other than a plain movie or a camera must give no picture at all.
 */
#include "Core/Imaging/VideoReader.h"

#include "Core/IO/TemporaryFolder.h"
#include "Core/Imaging/Movie.h"

#include <gtest/gtest.h>

#include <fstream>
#include <thread>

#include <sys/stat.h>

namespace Core::Imaging {
namespace {

using Types::Ref;
using Types::String;
using Types::Uuid;

class VideoReaderTest : public testing::Test {
  protected:
    std::unique_ptr<VideoReader> Open(const std::string& path,
                                      VideoReader::Source source = VideoReader::Source::Movie) {
        return std::make_unique<VideoReader>(source, String::FromNative(path), identifier, 8, 4);
    }
    /// Waits for the next picture, up to some seconds where one is due.
    static Ref<Image> WaitForPicture(VideoReader& reader, int milliseconds = 20000) {
        // Counts only the time slept, so the real wait may be somewhat longer. A short limit
        // serves the tests that expect nothing to come.
        for (int i = 0; i < milliseconds; i += 2) {
            if (Ref<Image> picture = reader.TakePicture()) return picture;
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        return nullptr;
    }
    // Inverts 10 + 10 * number with room for small errors of conversion: a green of 25 to 34 gives
    // 2, as the exact 30 does.
    static int NumberOf(const Image& picture) { return (picture.GetRow(1)[3].green + 5) / 10 - 1; }

    TemporaryFolder folder;
    Uuid identifier = Uuid::Create();
};

TEST_F(VideoReaderTest, PlaysAMovieRoundAndRound) {
    std::string path = (folder.GetPath() / "Ten frames: movie?.mkv").native(); // no address of anything else
    ASSERT_TRUE(WriteMovie(path, 10, 10, 32, 16));
    auto reader = Open(path);
    Ref<Image> first = WaitForPicture(*reader);
    ASSERT_TRUE(first) << "a paused one shows its beginning";
    EXPECT_EQ(NumberOf(*first), 0);
    EXPECT_EQ(first->GetIdentifier(), identifier);
    EXPECT_EQ(first->GetWidth(), 8u);
    EXPECT_EQ(first->GetRow(0)->alpha, 255);
    // The first picture has been taken, and while paused no second one may follow.
    EXPECT_FALSE(WaitForPicture(*reader, 300));

    reader->Play();
    std::vector<int> numbers;
    uint32_t revision = first->GetRevision();
    bool startsAgain = false;
    while (!startsAgain) {
        Ref<Image> picture = WaitForPicture(*reader);
        ASSERT_TRUE(picture);
        // The pictures share one identifier, so the revision is what tells them apart. It must
        // grow even where the movie starts again.
        EXPECT_GT(picture->GetRevision(), revision);
        revision = picture->GetRevision();
        // A number below the last one means that the movie has begun its next round.
        startsAgain = !numbers.empty() && NumberOf(*picture) < numbers.back();
        numbers.push_back(NumberOf(*picture));
    }
    // Pictures may be skipped when the test is slow, so not all ten are demanded.
    EXPECT_GE(numbers.size(), 3u);
    EXPECT_EQ(NumberOf(*first), 0) << "what somebody holds is never written again";

    reader->Pause();
    // Gives a picture already under way time to arrive. It is then taken and dropped, so that the
    // next one can only come from Rewind.
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    reader->TakePicture();
    reader->Rewind();
    Ref<Image> beginning = WaitForPicture(*reader);
    ASSERT_TRUE(beginning);
    EXPECT_EQ(NumberOf(*beginning), 0);
}

TEST_F(VideoReaderTest, NothingElseIsOpened) {
    std::string movie = (folder.GetPath() / "Movie.mkv").native();
    ASSERT_TRUE(WriteMovie(movie, 3, 25, 32, 16));
    std::string playlist = (folder.GetPath() / "List.m3u8").native();
    // This list and the next name the real movie beside them, so a reader that followed either
    // would find a picture to show.
    std::ofstream(playlist) << "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\nMovie.mkv\n#EXT-X-ENDLIST\n";
    std::string concat = (folder.GetPath() / "List.txt").native();
    std::ofstream(concat) << "ffconcat version 1.0\nfile Movie.mkv\n";
    std::string pipe = (folder.GetPath() / "Pipe.mkv").native();
    // Nobody writes to this pipe, and an ordinary open for reading would wait for a writer without
    // end.
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    std::string broken = (folder.GetPath() / "Broken.mkv").native();
    std::ofstream(broken) << "no movie";
    for (const std::string& path :
         {playlist, concat, pipe, broken, "concat:" + movie, (folder.GetPath() / "None").native()}) {
        EXPECT_FALSE(WaitForPicture(*Open(path), 300)) << path;
    }
    // What a project calls a camera is one.
    EXPECT_FALSE(WaitForPicture(*Open("/dev/v4l/by-id/../../zero", VideoReader::Source::Camera), 100));
}

TEST_F(VideoReaderTest, ACameraShowsWhatItSees) {
    auto reader = Open("color=c=white:s=64x48:r=50", VideoReader::Source::Pattern);
    // Takes the picture shown while paused, so that the next one must come from playing.
    ASSERT_TRUE(WaitForPicture(*reader));
    reader->Play();
    Ref<Image> picture = WaitForPicture(*reader);
    ASSERT_TRUE(picture);
    // The last pixel of the 8 by 4 picture shows that it is filled to its corner; 250 leaves room
    // for conversion.
    EXPECT_GE(picture->GetRow(3)[7].red, 250);
}

} // namespace
} // namespace Core::Imaging
