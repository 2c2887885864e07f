/*
 * Exercises a playlist player that is steered by DMX levels or by direct calls, and checks the
 * picture that reaches a stream broker bound to the player's name. The fixture builds a project
 * with one universe and one player, patched at channel 0, whose entries are a red and a green
 * picture. Tests change levels, files, patch or name and then call the manager's Update in a loop
 * until the broker shows another colour, since a new picture may take several updates to arrive.
 * Levels of a simulated desk get into the project through the manager's Tick instead. Several
 * tests clear the undo stack first, so that one Undo reverts one known edit.
 */
#include "Model/Base/Live/MediaPlayer.h"

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/LaserImage.h"
#include "Core/IO/TemporaryFolder.h"
#include "Core/Imaging/Image.h"
#include "Core/Process.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Live/MediaStreamBroker.h"
#include "Model/Base/Live/StreamNames.h"
#include "Model/Base/Project/ProjectFile.h"
#include "Model/Base/Surfaces/Material.h"
#include "Model/RealTime/LaserFrame.h"
#include "Model/RealTime/RealTimeManager.h"
#include "Model/Record.h"

#include <filesystem>
#include <fstream>
#include <thread>

namespace Model::Base {
namespace {

using namespace Core;
using Core::Imaging::Image;
using Types::Color;
using Types::Ref;
using Types::String;

class MediaPlayerTest : public testing::Test {
  protected:
    // The universe has to exist before the player can be patched to it, and the player is filled
    // before the project takes ownership of it.
    void SetUp() override {
        project->DmxUniverses.Add(std::make_unique<DmxUniverse>(project.get()));
        auto added = std::make_unique<MediaPlayer>(project.get());
        player = added.get();
        player->Name.Load(u"Wall"_s);
        player->OutputResolution.Load(4);
        player->Patch.Set(project->DmxUniverses[0], 0, false);
        // The order fixes the numbering the tests rely on: red becomes entry 0 and green entry 1.
        // Only the first colour has a non-zero red part, which is what picks the file name.
        for (Color color : {Color(200, 0, 0), Color(0, 200, 0)}) {
            Ref<Image> image = Image::CreateWithNewId(2, 2, false);
            std::ranges::fill(image->GetPixels(), color);
            String path = folder / (color.red ? "Red.png" : "Green.png");
            ASSERT_TRUE(image->SaveToFile(path));
            ASSERT_TRUE(player->AddFile(path));
        }
        project->MediaPlayers.Insert(std::move(added));
        // The identifier is left empty, so the stream has to be found by its name, which is built
        // from the player's name.
        broker.SetBinding({.identifier = {}, .name = u"VideoPlayers/Wall"_s});
    }
    // The player's first channel starts or pauses it and the second chooses the file in steps of
    // 32: level 0 is entry 0, and 40 / 32 gives entry 1. The mask 3 has bits 0 and 1 set, so the
    // levels apply to these two channels only.
    void Send(uint8_t control, uint8_t index) {
        DmxUniverse::Levels levels{control, index};
        project->DmxUniverses[0]->SetLevels(levels, DmxUniverse::ChannelMask(3));
    }
    // The desk is owned by the communication manager, and the returned reference lets a test
    // change the live levels later. The project's universe is tied to it by identifier, and a Tick
    // is needed before new desk levels count.
    Communication::Base::Universe& ConnectDesk() {
        auto desk = std::make_unique<Communication::Base::Universe>(u"Desk"_s, uint8_t(0));
        Communication::Base::Universe& added = *desk;
        communication.AddUniverse(std::move(desk));
        project->DmxUniverses[0]->SetExternalUniverse(added.GetIdentifier(), u"Desk"_s);
        return added;
    }
    /// Black when none comes.
    Color WaitForOtherColor(Color before) {
        // Gives up after 10000 rounds of 2 ms, at least 20 seconds. Update has to run in each
        // round, before the image is fetched, or no new picture would arrive.
        for (int i = 0; i < 10000; ++i) {
            manager.Update();
            Ref<Image> image = broker.GetImage();
            // A missing image and one that still has the old colour both mean waiting on. Passing
            // black as the old colour therefore waits for the first picture that is not black.
            if (image && !(*image->GetRow(179) == before)) return *image->GetRow(179);
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        // Black differs from the colours the tests expect, so a timeout shows up as a failed
        // comparison in the caller.
        return Color::Black();
    }

    // Members are destroyed in reverse order, so the folder with the media files outlives the
    // project and the broker.
    TemporaryFolder folder;
    Communication::Base::CommunicationManager communication;
    RealTime::RealTimeManager manager;
    std::unique_ptr<Project> project = Project::Create();
    // Owned by the project. It must be fetched again when a test replaces the project.
    MediaPlayer* player;
    MediaStreamBroker broker;
};

TEST_F(MediaPlayerTest, AConsoleChoosesTheFile) {
    EXPECT_EQ(player->GetBinding().name, u"VideoPlayers/Wall");
    Send(10, 0);
    EXPECT_EQ(WaitForOtherColor(Color::Black()), Color(200, 0, 0));
    Send(10, 40);
    EXPECT_EQ(WaitForOtherColor(Color(200, 0, 0)), Color(0, 200, 0));
    // 255 / 32 gives entry 7, which does not exist in a list of two, so green has to stay.
    Send(10, 255);
    manager.Update();
    EXPECT_EQ(*broker.GetImage()->GetRow(0), Color(0, 200, 0)) << "there is no eighth file";

    // Its pictures go with it, and come back.
    project->GetUndo().Clear();
    // With the stack cleared just before, the Undo below reverts this removal and nothing else.
    project->MediaPlayers.Remove(player);
    EXPECT_FALSE(broker.GetImage());
    project->GetUndo().Undo();
    broker.Subscribe();
    EXPECT_EQ(WaitForOtherColor(Color::Black()), Color(0, 200, 0));
}

TEST_F(MediaPlayerTest, PlayNowShowsAFileThatWasReplaced) {
    Send(10, 0);
    EXPECT_EQ(WaitForOtherColor(Color::Black()), Color(200, 0, 0));
    // The path in the playlist stays the same and only the content behind it changes, so the
    // player cannot notice the change from its entry. PlayNow has to open the file again even
    // though entry 0 is already the chosen one.
    std::filesystem::copy_file((folder / "Green.png").ToNative(), (folder / "Red.png").ToNative(),
                               std::filesystem::copy_options::overwrite_existing);
    player->PlayNow(0);
    EXPECT_EQ(WaitForOtherColor(Color(200, 0, 0)), Color(0, 200, 0));
}

TEST_F(MediaPlayerTest, PlaysOnWhenItsFilesComeAndGo) {
    // The path is taken now because the entry is removed further down and added again from this
    // text.
    const String green = player->Playlist[1]->MediaFile;
    Send(10, 40);
    EXPECT_EQ(WaitForOtherColor(Color::Black()), Color(0, 200, 0));
    Send(10, 0);
    EXPECT_EQ(WaitForOtherColor(Color(0, 200, 0)), Color(200, 0, 0));
    player->Playlist.Remove(player->Playlist[1]);
    // Level 40 asks for entry 1 while only entry 0 is left. The request has to stay in force, so
    // that green is shown as soon as it is added as entry 1 again.
    Send(10, 40);
    player->AddFile(green);
    EXPECT_EQ(WaitForOtherColor(Color(200, 0, 0)), Color(0, 200, 0)) << "the console asks for it";

    // From here no level chooses a file, so the player has to find a remaining entry by itself
    // when the list changes.
    player->Patch.Set(nullptr, 0, false);
    player->Playlist.Remove(player->Playlist[0]);
    broker.Unsubscribe();
    broker.Subscribe();
    EXPECT_EQ(WaitForOtherColor(Color::Black()), Color(0, 200, 0));
    player->AddFile(folder / "Red.png");
    // Entry 0 is green at this point and is the file being played. Red moves up from entry 1 to 0
    // and has to take over.
    player->Playlist.Remove(player->Playlist[0]);
    EXPECT_EQ(WaitForOtherColor(Color(0, 200, 0)), Color(200, 0, 0)) << "the only one left";
}

TEST_F(MediaPlayerTest, GoesOnWhenItGetsAnAddress) {
    // Without an address the selection lives in the player alone. On getting one, it has to write
    // its own state into the new channels rather than take over the zeros there, which would pause
    // it and select entry 0.
    player->Patch.Set(nullptr, 0, true);
    player->SelectPlaylistEntry(1);
    player->Patch.Set(project->DmxUniverses[0], 5, true);
    EXPECT_EQ(player->GetSelectedPlaylistEntry(), 1);
    EXPECT_EQ(project->DmxUniverses[0]->GetLevels()[5], 8) << "plays";
}

TEST_F(MediaPlayerTest, LevelsKeepWhatTheUserPlays) {
    player->PlayNow(1);
    // Entry 1 is written as 1 * 32.
    EXPECT_EQ(project->DmxUniverses[0]->GetLevels()[1], 32);
    EXPECT_EQ(WaitForOtherColor(Color::Black()), Color(0, 200, 0));
    // Green moves from entry 1 to 0, so the index level has to follow from 32 to 0 for the same
    // file to go on.
    player->RemoveFile(0);
    EXPECT_EQ(project->DmxUniverses[0]->GetLevels()[1], 0);
    // The first Undo brings back the file together with its number, the second takes back PlayNow
    // itself.
    project->GetUndo().Undo();
    EXPECT_EQ(player->GetSelectedPlaylistEntry(), 1);
    project->GetUndo().Undo();
    EXPECT_EQ(player->GetSelectedPlaylistEntry(), 0);
}

TEST_F(MediaPlayerTest, PlayNowEndsAPauseWhereverItCan) {
    // Two files plus seven make nine, so entry 8 exists. Its level would be 8 * 32 = 256, which
    // does not fit into a byte.
    for (int i = 0; i < 7; ++i) player->AddFile(u"/more"_s);
    const struct {
        uint16_t channel;
        // In the last case the control channel is 511, the end of the universe, and no channel is
        // left for the index. There, as with entry 8, the selection cannot be read back from the
        // levels and has to be kept by the player.
        int32_t file;
    } cases[] = {{0, 1}, {0, 8}, {511, 1}};
    for (auto [channel, file] : cases) {
        player->Patch.Set(project->DmxUniverses[0], channel, false);
        player->PlayNow(file);
        // Level 0 pauses the player. The second PlayNow names the file that is already selected
        // and still has to put the control level back to 8.
        project->DmxUniverses[0]->SetLevel(channel, 0);
        player->PlayNow(file);
        EXPECT_EQ(project->DmxUniverses[0]->GetLevels()[channel], 8) << channel << " " << file;
        EXPECT_EQ(player->GetSelectedPlaylistEntry(), file);
    }
}

TEST_F(MediaPlayerTest, FilesThatAreDeletedLeaveTheNumberToOthers) {
    player->PlayNow(1);
    auto added = std::make_unique<MediaPlayer>(project.get());
    MediaPlayer& other = *added;
    // Both players get the same files and the same address, so one index level of 32 stands for
    // entry 1 in both.
    for (const MediaPlayer::PlaylistEntry* entry : player->Playlist) other.AddFile(entry->MediaFile);
    project->MediaPlayers.Insert(std::move(added));
    other.Patch.Set(project->DmxUniverses[0], 0, true);
    // Lowering the shared level to 0 would keep the first player on green but switch the other one
    // to red, so the level has to stay.
    player->RemoveFile(0);
    EXPECT_EQ(other.GetSelectedPlaylistEntry(), 1) << "it has the same address";
    project->MediaPlayers.Remove(player);
    ConnectDesk().SetLiveLevels(DmxUniverse::Levels{8, 32});
    manager.Tick(project.get());
    // One entry remains, yet the selected number stays 1: a number the desk asks for is kept even
    // when the list has become too short for it.
    other.RemoveFile(0);
    EXPECT_EQ(other.GetSelectedPlaylistEntry(), 1) << "the console asks for the second";
}

TEST_F(MediaPlayerTest, PlaysOnWhenAFileBeforeItIsDeleted) {
    // Without a patch there is no level to correct, so the selected number itself has to go from 1
    // to 0 with the removal and back with Undo.
    player->Patch.Set(nullptr, 0, true);
    player->PlayNow(1);
    player->RemoveFile(0);
    EXPECT_EQ(player->GetSelectedPlaylistEntry(), 0);
    project->GetUndo().Undo();
    EXPECT_EQ(player->GetSelectedPlaylistEntry(), 1);
}

TEST_F(MediaPlayerTest, AConsoleThatFadesLampsLeavesWhatTheUserPlays) {
    Communication::Base::Universe& desk = ConnectDesk();
    player->PlayNow(1);
    // The desk's index level is 0, which would select entry 0 if it were taken over. Only the
    // third channel, which the player does not use, carries anything new for the user.
    desk.SetLiveLevels(DmxUniverse::Levels{8, 0, 99});
    manager.Tick(project.get());
    EXPECT_EQ(player->GetSelectedPlaylistEntry(), 1);
}

TEST_F(MediaPlayerTest, UndoLeavesWhatTheConsoleChoseSince) {
    Communication::Base::Universe& desk = ConnectDesk();
    player->AddFile(u"/more"_s);
    for (const bool isRepatched : {false, true}) {
        // Level 32 selects entry 1. The 8 on channel 2 is the control level the player finds once
        // it is patched there.
        desk.SetLiveLevels(DmxUniverse::Levels{8, 32, 8});
        manager.Tick(project.get());
        project->GetUndo().Clear();
        isRepatched ? player->Patch.Set(project->DmxUniverses[0], 2, true) : player->RemoveFile(2);
        // The desk moves on to entry 0 between the edit and its Undo. Undo has to bring back the
        // file or the address, but not the entry 1 that was selected when the edit was made.
        desk.SetLiveLevels(DmxUniverse::Levels{8, 0, 8});
        manager.Tick(project.get());
        project->GetUndo().Undo();
        EXPECT_EQ(player->GetSelectedPlaylistEntry(), 0) << isRepatched;
    }
}

TEST_F(MediaPlayerTest, APausedPlayerWaitsUntilAnotherFileTakesItsPlace) {
    // The red value of a frame's first point tells the frames apart, so a standing show can be
    // distinguished from a running one.
    const String path = folder / "Show.ild";
    std::ofstream file(path.ToNative(), std::ios::binary);
    for (uint8_t i = 1; i <= 200; ++i) file << RealTime::MakeLaserFrame(i);
    // Closing writes out what is still buffered, so the player finds the whole show when it opens
    // the file.
    file.close();
    player->Playlist[0]->MediaFile.Set(path);
    // Waits 10 ms before each update, so 20 updates cover at least 200 ms. Returns -1 as long as
    // there is no laser image or it has no points.
    auto getFrameAfter = [&](int updates) {
        for (int i = 0; i < updates; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            manager.Update();
        }
        const auto image = broker.GetLaserImage();
        return image && !image->GetPoints().empty() ? int(image->GetPoints()[0].red) : -1;
    };
    Send(10, 0);
    Send(0, 0);
    int paused = -1;
    // A paused player still has to deliver one frame. This waits for it, for at least 10 seconds
    // before giving up.
    for (int i = 0; i < 1000 && paused < 0; ++i) paused = getFrameAfter(1);
    ASSERT_GT(paused, 0);
    // Adding a file changes the list but not the entry that is shown, so it must neither restart
    // the show nor end the pause.
    player->AddFile(folder / "Red.png");
    EXPECT_EQ(getFrameAfter(20), paused);
    player->Patch.Set(nullptr, 0, false);
    EXPECT_NE(getFrameAfter(20), paused) << "without a console it goes on by itself";
    // The list is now the show, green and red. Removing the show moves green to entry 0.
    player->Playlist.Remove(player->Playlist[0]);
    EXPECT_EQ(WaitForOtherColor(Color::Black()), Color(0, 200, 0));
}

TEST_F(MediaPlayerTest, OnlyLaserShowsHearOfTheirRate) {
    Send(10, 0);
    WaitForOtherColor(Color::Black());
    // Keeps a reference to the image itself, so the comparison at the end is about the same object
    // and not just about equal pixels.
    const Ref<Image> shown = broker.GetImage();
    player->ILDAFrameRate.Set(50);
    for (int i = 0; i < 50; ++i) {
        manager.Update();
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    EXPECT_EQ(broker.GetImage(), shown) << "it was opened anew";
}

TEST_F(MediaPlayerTest, WhateverShowsItGoesOnUnderANewName) {
    project->Materials.Add(std::make_unique<Material>(project.get()));
    Material& wall = *project->Materials[0];
    // Just the name is set, so the link to the player hangs on that text and a rename has to
    // update it.
    wall.VideoStream.Set({.identifier = {}, .name = player->GetBinding().name}, false); // as it was stored
    Send(10, 0);
    project->GetUndo().Clear();
    player->Name.Set(u"Left wall"_s);
    EXPECT_EQ(wall.VideoStream.Get().name, player->GetBinding().name);
    // The new name is already taken by the player, so the next free one gets a number.
    EXPECT_EQ(StreamNames::MakeFree(*project, u"Left wall"_s), u"Left wall 2");
    project->GetUndo().Undo();
    EXPECT_EQ(player->Name, u"Wall");
    EXPECT_EQ(wall.VideoStream.Get().name, player->GetBinding().name);
    // The result is not needed. The call keeps the manager updating until the stream carries a
    // picture under its old name, to which the fixture's broker is still bound.
    WaitForOtherColor(Color::Black());
    EXPECT_TRUE(wall.GetVideoBroker().GetImage());
}

TEST_F(MediaPlayerTest, FindsItsFilesBesideTheProject) {
    // Neither the path itself nor a file of that name beside it exists, so the result is null.
    EXPECT_TRUE(MediaPlayer::ResolveMediaPath(project.get(), u"/gone/Red.png"_s).IsNull());
    {
        // The block limits the application directory to this check, so that the checks below
        // depend on the project's own folder.
        Process process;
        process.SetApplicationDirectory(folder / "");
        EXPECT_TRUE(MediaPlayer::ResolveMediaPath(project.get(), u"/gone/Red.png"_s) == folder / "Red.png");
    }
    project->file = new IO::File(folder / "Show.q7p");
    // Both notations have to be cut down to the file name, with slashes as well as with a drive
    // letter and backslashes.
    for (const String& path : {u"/gone/Red.png"_s, u"D:\\Shows\\Red.png"_s}) {
        EXPECT_TRUE(MediaPlayer::ResolveMediaPath(project.get(), path) == folder / "Red.png");
    }
    // Also after the project was saved elsewhere.
    player->Playlist[0]->MediaFile.Set(u"/gone/Red.png"_s);
    // The file is found beside the project through its name, so saving there leaves the stored
    // path as it is.
    ASSERT_TRUE(ProjectFile::Save(*project, folder / "Show.q7p"));
    EXPECT_EQ(player->Playlist[0]->MediaFile, u"/gone/Red.png");
    for (bool hasConsole : {true, false}) {
        player->Patch.Set(hasConsole ? project->DmxUniverses[0] : nullptr, 0, false);
        ASSERT_TRUE(ProjectFile::Save(*project, folder / "Show.q7p"));
        ProjectDeserializationContext context;
        LoadResult result;
        // The old project is destroyed here and its player with it, so the pointer is fetched anew
        // and the broker subscribes again.
        project = ProjectFile::Load(context, folder / "Show.q7p", result);
        ASSERT_TRUE(project);
        player = project->MediaPlayers[0];
        broker.Unsubscribe();
        broker.Subscribe();
        EXPECT_EQ(WaitForOtherColor(Color::Black()), Color(200, 0, 0)) << hasConsole;
    }
    std::filesystem::create_directory(folder.GetPath() / "Tour");
    // No Red.png lies beside the project in the new folder, so the stored path has to become the
    // one where the file was found.
    ASSERT_TRUE(ProjectFile::Save(*project, folder / "Tour/Show.q7p"));
    EXPECT_EQ(player->Playlist[0]->MediaFile, folder / "Red.png");
}

TEST_F(MediaPlayerTest, StoresItsFilesInOneText) {
    // Each path stands between two bars, so a blank inside a path does not split it. The record
    // holds no frame rate, and the 25 expected below has to be filled in on reading.
    auto read = ReadRecord<MediaPlayer>(
        project.get(), 2022000010,
        Record(uint16_t(3), project->DmxUniverses[0]->GetIdentifier(), "Wall", 10u, "|/a.mov||/b c.ild|"));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->Patch.Channel, 3);
    EXPECT_EQ(read->ILDAFrameRate, 25u);
    ASSERT_EQ(read->Playlist.GetCount(), 2u);
    EXPECT_TRUE(read->Playlist[1]->MediaFile.Get() == u"/b c.ild");
    ExpectStable(*read, {2022000011});
    EXPECT_FALSE(read->AddFile(u"/a|b.mov"_s)) << "it would come back as two";
    auto tree = PassThroughTree(*read);
    ASSERT_TRUE(tree);
    EXPECT_EQ(tree->Playlist.GetCount(), 2u);
    EXPECT_EQ(tree->OutputResolution, 10u);
}

} // namespace
} // namespace Model::Base
