/*
 * Works the tool panes of a project as a user would, by clicking on texts and names, typing and
 * pressing keys, and then checks the project itself. The fixture owns a fresh project, an owner
 * window and the project windows; a test prepares objects in code, opens one pane with Show and
 * picks menu entries with Choose. Many tests also undo their steps, to see that one action is one
 * step and that the pane keeps up. The tests are sequences: a selection or focus left by one step
 * decides what the next one acts on.
 */
#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Live/MediaPlayer.h"
#include "Model/Base/Live/TextureGenerator.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Snapshot.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Base/Views/CameraPosition.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Operations/Selection.h"
#include "Support/WindowDriver.h"
#include "UI/Windows/ProjectWindows.h"

#include <gtest/gtest.h>

using namespace Core;
using namespace Core::Windows;
using namespace Model::Base;
using UI::Windows::ProjectWindows;

class ItemsToolPaneTest : public testing::Test {
  protected:
    ItemsToolPaneTest() { owner->Show(); }
    // The project windows were created on the owner and the project, so they go first, then the
    // owner, and the project last with the fields.
    ~ItemsToolPaneTest() override {
        driver.Settle();
        windows.reset();
        owner->Destroy();
        driver.Settle();
    }

    void Show(ProjectWindows::Pane pane) {
        windows->Show(pane);
        driver.Settle();
    }
    // The click on the entry is handed to Then before the menu is opened, because it has to take
    // place while the menu is up. The second argument names the button that opens the menu.
    void Choose(const char* action, const char* menu = "More") {
        driver.Then([&] { driver.Click(action); });
        driver.Click(menu);
        driver.Settle();
    }
    // The reference is taken before the pointer is moved away; from then on the project owns the
    // truss.
    Truss& AddTruss() {
        auto added = std::make_unique<Truss>(project.get());
        Truss& truss = *added;
        project->Objects.Add(std::move(added));
        return truss;
    }

    WindowDriver& driver = WindowDriver::Get();
    std::unique_ptr<Project> project = Project::Create();
    Window* owner = Window::Create(std::make_unique<Window>(), {}, u"Owner"_s, 0, 0, 0, 300, 200);
    std::unique_ptr<ProjectWindows> windows = std::make_unique<ProjectWindows>(*owner, *project);
};

TEST_F(ItemsToolPaneTest, LayersAreMadeAndTakeTheSelection) {
    Truss& truss = AddTruss();
    truss.SetSelected(true);
    // Exists before the layer does, to show that a new layer also joins the sets that are already
    // there.
    project->FilterSets.Add(std::make_unique<FilterSet>(project.get()));
    const FilterSet& set = *project->FilterSets[0];
    Show(ProjectWindows::Pane::Layers);

    EXPECT_TRUE(driver.Click("Add"));
    // A new item waits for its name, so typing right after Add names it and Return accepts it.
    driver.Type("Rig");
    driver.Press("Return");
    ASSERT_EQ(project->Layers.GetCount(), 1u);
    Layer& layer = *project->Layers[0];
    EXPECT_EQ(layer.Name, u"Rig");
    EXPECT_TRUE(set.Contains(layer));

    driver.Then([&] { driver.Click("MoveSelection"); });
    driver.Click("More");
    EXPECT_EQ(truss.Layer.Get(), &layer);
    // The second round shows that the entry works again once the choice has been undone.
    for (int i = 0; i < 2; ++i) {
        Choose("DrawHere");
        EXPECT_EQ(project->CurrentDrawingLayer.Get(), &layer);
        project->GetUndo().Undo();
        driver.Settle();
    }
    // What is locked stays where it is.
    layer.Locked.Set(true);
    // A second layer, as a place the truss could move to if the lock on its own layer didn't hold
    // it.
    driver.Click("Add");
    driver.Press("Return");
    driver.Then([&] {
        driver.Click("MoveSelection");
        // Closes the menu in case the click on the entry has not done so.
        driver.Press("Escape");
    });
    driver.Click("More");
    EXPECT_EQ(truss.Layer.Get(), &layer);
    // Takes the window that has the focus, so the pane must still have it here.
    driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "Layers");

    Show(ProjectWindows::Pane::LayerSets);
    driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "LayerSets");

    while (project->GetUndo().GetUndoCount()) project->GetUndo().Undo();
    // With all steps undone, the layer is gone from the project, from the truss and from the
    // members of the set.
    EXPECT_TRUE(project->Layers.IsEmpty());
    EXPECT_FALSE(truss.Layer);
    EXPECT_TRUE(set.Members.IsEmpty());
}

TEST_F(ItemsToolPaneTest, NewLayerSetsShowPatchedLamps) {
    project->DmxUniverses.Add(std::make_unique<DmxUniverse>(project.get()));
    Show(ProjectWindows::Pane::LayerSets);
    driver.Click("Add");
    driver.Press("Return");
    ASSERT_EQ(project->FilterSets.GetCount(), 1u);
    // The universe was there before the set, and the new set contains it without further clicks.
    EXPECT_TRUE(project->FilterSets[0]->Contains(*project->DmxUniverses[0]));
    project->GetUndo().Undo();
    EXPECT_TRUE(project->FilterSets.IsEmpty());
}

TEST_F(ItemsToolPaneTest, WhatHasAMaterialFollowsIt) {
    Truss& truss = AddTruss();
    truss.SetSelected(true);
    Show(ProjectWindows::Pane::Materials);
    driver.Click("Add");
    driver.Type("Steel");
    driver.Press("Return");
    Choose("Apply");
    // A reference to the truss's own property, so the checks below see each later change of its
    // material.
    const MaterialProperty& shown = truss.Material;
    ASSERT_TRUE(shown.Material);
    EXPECT_EQ(shown.Material->Name, u"Steel");
    project->Materials[0]->Metallic.Set(1);
    EXPECT_EQ(shown.Material->Metallic, 1);
    // A second material changes the list under the selection; the pane must go on showing Steel
    // and its fields.
    project->Materials.Insert(std::make_unique<Material>(project.get()));
    driver.Settle();
    EXPECT_TRUE(driver.Find("Steel") && driver.Find("Metallic")) << "still selected";
    // Takes the second material away again, so that Steel is the only one for the steps below.
    project->GetUndo().Undo();
    driver.Settle();

    // Gives the material a film first, to see that the matrix takes precedence over it.
    project->Materials[0]->VideoStream.Set({{}, u"VideoPlayers/Film"_s});
    Choose("Matrix");
    ASSERT_EQ(project->TextureGenerators.GetCount(), 1u);
    EXPECT_EQ(shown.Material->TextureGenerator.Get(), project->TextureGenerators[0]);
    EXPECT_TRUE(shown.Material->HasGeneratedTexture()); // in place of the film
    driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "Materials");
    project->GetUndo().Undo();
    driver.Settle();
    // The field for the columns comes and goes with the generator, also when undo and redo are
    // what changes it.
    EXPECT_FALSE(driver.Find("MatrixColumns"));
    project->GetUndo().Redo();
    driver.Settle();
    EXPECT_TRUE(driver.Find("MatrixColumns"));
    // The same entry switches the matrix off again, and the generator leaves the project with it.
    Choose("Matrix");
    EXPECT_TRUE(project->TextureGenerators.IsEmpty());
    EXPECT_FALSE(shown.Material->TextureGenerator);

    // The last that shows a matrix takes it along.
    Choose("Matrix");
    driver.Click("Delete");
    EXPECT_TRUE(project->Materials.IsEmpty());
    // The truss still shows the matrix although the material has left the list, so the generator
    // stays for now.
    EXPECT_EQ(project->TextureGenerators.GetCount(), 1u);
    // The truss has been selected since the start. With it goes the last user of the generator,
    // and one undo brings back both.
    Selection::DeleteSelected(*project);
    EXPECT_TRUE(project->TextureGenerators.IsEmpty());
    project->GetUndo().Undo();
    ASSERT_EQ(project->TextureGenerators.GetCount(), 1u);
    EXPECT_EQ(shown.Material->TextureGenerator.Get(), project->TextureGenerators[0]);
}

TEST_F(ItemsToolPaneTest, FilesOfMediaPlayersAreArranged) {
    // Two players, so that a Delete meant for files would show in the count if it hit a player
    // instead.
    for (const auto& name : {u"Wall"_s, u"Floor"_s}) {
        auto added = std::make_unique<MediaPlayer>(project.get());
        added->Name.Load(name);
        for (const auto& file : {u"/a.mov"_s, u"/b.mov"_s, u"/c.mov"_s}) added->AddFile(file);
        project->MediaPlayers.Add(std::move(added));
    }
    const MediaPlayer& player = *project->MediaPlayers[0];
    Show(ProjectWindows::Pane::MediaPlayers);
    // The first file is selected at the start, and the selection moves along with it: the delete
    // below removes a.mov from its new second place.
    Choose("MoveDown");
    EXPECT_EQ(player.GetPlaylistText(), u"/b.mov|/a.mov|/c.mov");
    driver.Click("DeleteFiles");
    driver.Settle();
    EXPECT_EQ(player.GetPlaylistText(), u"/b.mov|/c.mov");
    driver.Press("Delete"); // the files still have the focus
    driver.Settle();
    // The key has left one file. The first click removes it, and the second finds an empty list
    // and must do no harm.
    for (int i = 0; i < 2; ++i) {
        driver.Click("DeleteFiles");
        driver.Settle();
    }
    driver.Press("Delete"); // and so they do when none is left
    driver.Settle();
    EXPECT_EQ(project->MediaPlayers.GetCount(), 2u);

    driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "MediaPlayers");
    // The button named Delete is about the player, whereas the key was about the files.
    driver.Click("Delete");
    driver.Settle();
    EXPECT_EQ(project->MediaPlayers.GetCount(), 1u);
}

TEST_F(ItemsToolPaneTest, AMenuIsAboutTheRowThatTheClickChose) {
    project->MediaPlayers.Add(std::make_unique<MediaPlayer>(project.get()));
    MediaPlayer& player = *project->MediaPlayers[0];
    for (const auto& file : {u"/a.mov"_s, u"/b.mov"_s, u"/c.mov"_s}) player.AddFile(file);
    Show(ProjectWindows::Pane::MediaPlayers);
    driver.Then([&] {
        driver.Click("MoveUp"); // the first file, which was selected until now, can't
        driver.Press("Escape");
    });
    // This click selects the third row and opens the menu for it. MoveUp must therefore be
    // possible and move c.mov, which turns a, b, c into a, c, b.
    driver.Click(driver.Find("3").value(), 3);
    EXPECT_EQ(player.GetPlaylistText(), u"/a.mov|/c.mov|/b.mov");
}

TEST_F(ItemsToolPaneTest, EachClickIsAboutWhatTheOneBeforeHasLeft) {
    for (const auto& name : {u"Wall"_s, u"Floor"_s}) {
        project->MediaPlayers.Add(std::make_unique<MediaPlayer>(project.get()));
        project->MediaPlayers[project->MediaPlayers.GetCount() - 1]->Name.Load(name);
    }
    for (const auto& file : {u"/a.mov"_s, u"/b.mov"_s, u"/c.mov"_s}) project->MediaPlayers[0]->AddFile(file);
    project->MediaPlayers[1]->AddFile(u"/d.mov"_s);
    Show(ProjectWindows::Pane::MediaPlayers);
    // Selects the third file of Wall. Floor has a single file, so this choice must not be applied
    // to its list.
    driver.Click("3");
    // The places are looked up in advance, as the clicks below follow each other without a pause
    // for looking.
    const Vector2i floor = driver.Find("Floor").value(), deleteFiles = driver.Find("DeleteFiles").value();
    driver.ClickAtOnce(floor);
    driver.ClickAtOnce(deleteFiles);
    // The second click came right after the first, yet it had to act on Floor's files and not on
    // Wall's.
    EXPECT_TRUE(project->MediaPlayers[1]->Playlist.IsEmpty());
    // A row is where it was seen when it was clicked.
    const Vector2i wall = driver.Find("Wall").value(), deletePlayer = driver.Find("Delete").value();
    // Deletes Floor, which is still chosen, then chooses Wall and deletes it. The last click finds
    // no player at all.
    for (Vector2i place : {deletePlayer, wall, deletePlayer, deleteFiles}) driver.ClickAtOnce(place);
    EXPECT_TRUE(project->MediaPlayers.IsEmpty());
}

TEST_F(ItemsToolPaneTest, EachSceneKeepsItsArrangement) {
    Truss& truss = AddTruss();
    truss.IncludeInScenes.Load(true);
    Show(ProjectWindows::Pane::Scenes);
    // First is stored while the truss is visible and Second after it has been hidden, so switching
    // between them shows in Hidden.
    for (const char* name : {"First", "Second"}) {
        EXPECT_TRUE(driver.Click("Add"));
        driver.Type(name);
        driver.Press("Return");
        truss.Hidden.Set(true); // between the two, too
    }
    // Second was added last and is selected, so Up leads to First.
    driver.Press("Up");
    EXPECT_TRUE(driver.Click("SwitchTo"));
    EXPECT_FALSE(truss.Hidden);
    driver.Press("Down");
    EXPECT_TRUE(driver.Click("SwitchTo"));
    EXPECT_TRUE(truss.Hidden);

    // Undo and consoles switch scenes too.
    project->GetUndo().Undo();
    driver.Settle();
    EXPECT_FALSE(truss.Hidden);
    driver.Click("SwitchTo");
    EXPECT_TRUE(truss.Hidden) << "offered again";
}

TEST_F(ItemsToolPaneTest, ConsolesFindTheCameraPositionsThatTheUserStored) {
    project->AddDefaultSimulatorViews();
    Camera& camera = *project->SimulatorViews[1]->Camera.Get();
    // The pane stores positions of the view that is set here, so it has to be the one whose camera
    // the test moves.
    windows->SetView(project->SimulatorViews[1]);
    Show(ProjectWindows::Pane::CameraCatalogs);
    driver.Click("Add");
    driver.Type("Act 1");
    driver.Press("Return");
    driver.Click("AddPosition");
    camera.Dolly(-5);
    driver.Click("AddPosition");
    driver.Settle();
    // Positions are found by numbers that start at 1, in the order in which they were added: 1 is
    // from before the dolly, 2 from after it.
    const CameraPosition* far = CameraPositionCatalog::FindPosition(*project, 1, 1);
    const CameraPosition* near = CameraPositionCatalog::FindPosition(*project, 1, 2);
    ASSERT_TRUE(far && near);
    EXPECT_EQ(far->FocalDistance, 20);
    // The camera has not moved since the second position was stored, so the two must be equal.
    EXPECT_EQ(near->Transformation, camera.Transformation.Get());

    // Leads from the second position, which was added last, to the first.
    driver.Press("Up");
    Choose("GoThere");
    EXPECT_EQ(camera.focalDistance, 20);
    driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "CameraCatalogs");
    driver.Click("DeletePositions");
    driver.Settle();
    EXPECT_FALSE(CameraPositionCatalog::FindPosition(*project, 1, 1));
    driver.Press("Delete"); // no position is selected, and the catalog not meant
    driver.Settle();
    // The second position is still found under 2: deleting the first one doesn't renumber it.
    EXPECT_TRUE(CameraPositionCatalog::FindPosition(*project, 1, 2));
}

TEST_F(ItemsToolPaneTest, SnapshotsAreRecordedAndPlayed) {
    project->DmxUniverses.Add(std::make_unique<DmxUniverse>(project.get()));
    DmxUniverse& universe = *project->DmxUniverses[0];
    project->TextureGenerators.Add(std::make_unique<TextureGenerator>(project.get()));
    project->TextureGenerators[0]->Patch.Set(&universe, 0, false);
    Show(ProjectWindows::Pane::Snapshots);
    // These entries are in the menu beside Add, not in the one that Choose opens by default.
    auto choose = [&](const char* action) { Choose(action, "AddWithOptions"); };
    universe.SetLevel(0, 100);
    choose("RecordLook");
    driver.Type("Sunset");
    driver.Press("Return");
    ASSERT_EQ(project->Snapshots.GetCount(), 1u);
    EXPECT_EQ(project->Snapshots[0]->Name, u"Sunset");
    // Differs from the recorded 100, so that playing the look can be seen.
    universe.SetLevel(0, 7);
    driver.Click("Play");
    // The played level arrives after a while, so the test waits for it.
    EXPECT_TRUE(driver.WaitFor([&] { return universe.GetLevels()[0] == 100; }));
    driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "Snapshots");
    // A second click on Play stops it, and the level of 7 that was set before shows again at once.
    driver.Click("Play");
    EXPECT_EQ(universe.GetLevels()[0], 7);

    choose("StartRecording");
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    universe.SetLevel(0, 8);
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    choose("StopRecording");
    driver.Press("Return");
    ASSERT_EQ(project->Snapshots.GetCount(), 2u);
    // The level is 7 and then 8, which makes two frames, although at least 600 ms pass between
    // start and stop.
    EXPECT_EQ(project->Snapshots[1]->Frames.size(), 2u);
    EXPECT_GT(project->Snapshots[1]->Duration, 300u);

    // What undo takes away plays no longer.
    driver.Click("Play");
    EXPECT_TRUE(project->PlayedSnapshot);
    project->GetUndo().Undo();
    // Called directly, so the test needn't wait until the playback itself notices that its
    // snapshot is gone.
    windows->GetPlayback().StopIfOver();
    EXPECT_FALSE(project->PlayedSnapshot);

    // Neither is lost with the project nor with the pane.
    choose("StartRecording");
    windows->StopRecording();
    // Undo left one snapshot, and the recording that was stopped here is stored as the second.
    EXPECT_EQ(project->Snapshots.GetCount(), 2u);
    choose("StartRecording");
    // Closing the pane while it records stores the recording too, as the third.
    driver.Close(WindowHandle::GetFocus().GetTopLevel());
    EXPECT_EQ(project->Snapshots.GetCount(), 3u);
}

TEST_F(ItemsToolPaneTest, GroupsKeepFixturesTogether) {
    for (int i = 0; i < 3; ++i) project->Objects.Add(std::make_unique<MotionFixture>(project.get()));
    // The third fixture is selected before the first, so the order in the group can be told from
    // the order in the project.
    project->Objects[2]->SetSelected(true);
    project->Objects[0]->SetSelected(true);
    Show(ProjectWindows::Pane::FixtureGroups);
    driver.Click("Add");
    driver.Type("Wings");
    driver.Press("Return");
    ASSERT_EQ(project->FixtureGroups.GetCount(), 1u);
    const FixtureGroup& group = *project->FixtureGroups[0];
    ASSERT_EQ(group.Entries.GetCount(), 2u);
    EXPECT_EQ(group.Entries[0]->Fixture.Get(), project->Objects[2]) << "as they were selected";

    project->Objects[0]->SetSelected(false);
    // Just the third fixture is still selected, so it leaves the group and the first one stays.
    Choose("RemoveFixtures");
    EXPECT_EQ(group.Entries.GetCount(), 1u);
    project->Objects[1]->SetSelected(true);
    Choose("AddFixtures");
    driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "FixtureGroups");
    Choose("Select");
    EXPECT_TRUE(owner->HasFocus()) << "where the next key is about them";
    struct View final : Window {
        explicit View(const Project& theProject)
            : project(theProject) {}
        // Runs within the change of focus, so it sees whether the code that moved the focus still
        // holds the document for writing.
        void OnFocusChanged(Event&) override {
            EXPECT_FALSE(project.IsWriter()) << "the view waits for a frame, and that for the document";
        }
        const Project& project;
    };
    Window::Create(std::make_unique<View>(*project), *owner, String(), Window::Child)->SetFocus();
    Choose("Select");
    EXPECT_TRUE(project->Objects[0]->Selected);
    EXPECT_TRUE(project->Objects[1]->Selected);
    // Takes back the adding and then the removing, which leads to the two entries from the start.
    // Selecting the group is no step of its own.
    project->GetUndo().Undo();
    project->GetUndo().Undo();
    EXPECT_EQ(group.Entries.GetCount(), 2u);
}
