/*
 * Drives the pane that lists a project's universes with simulated clicks and keys, then checks the
 * model, the undo history, window titles and stored settings. Each test starts from the fixture's
 * two universes, named 1 and 2, with the pane shown. Where a click opens a menu or dialog, the
 * input that answers it is handed to driver.Then beforehand. Settle lets the windows catch up with
 * direct changes to the model before a test looks at them.
 */
#include "UI/Windows/ProjectWindows.h"

#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Snapshot.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Operations/AddUniversesOperation.h"
#include "Support/WindowDriver.h"

#include <gtest/gtest.h>

using namespace Core;
using namespace Core::Windows;
using namespace Model::Base;
using Communication::Base::CommunicationManager;
using Communication::Base::Universe;
using UI::Windows::ProjectWindows;

class UniversesToolPaneTest : public testing::Test {
  protected:
    UniversesToolPaneTest() {
        for (int i = 1; i <= 2; ++i) {
            // Setup must leave the undo history empty, because LookingAtALevelStopsNoShow expects
            // a count of 0 after it.
            auto universe = std::make_unique<DmxUniverse>(project.get());
            universe->Name.Load(String::FromInteger(i));
            universe->PatchBase.Load(i);
            universes.Add(std::move(universe));
        }
        owner->Show();
        windows->Show(ProjectWindows::Pane::Universes);
        driver.Settle();
        table = WindowHandle::GetFocus();
    }
    ~UniversesToolPaneTest() override {
        // The panes go first, since ProjectWindows was built on a reference to the owner window.
        // The owner is a raw pointer, so it is destroyed by hand here.
        windows.reset();
        owner->Destroy();
        driver.Settle();
    }

    void ChooseExternal(const std::string& text) {
        driver.DoubleClick(table, {250, 28});
        EXPECT_TRUE(driver.Click(text)) << text;
    }

    WindowDriver& driver = WindowDriver::Get();
    // Declared before the project, so it is built first and destroyed last of the two.
    CommunicationManager communication{Toolkit::Post};
    std::unique_ptr<Project> project = Project::Create();
    DocumentNodeList<DmxUniverse>& universes = project->DmxUniverses;
    Window* owner = Window::Create(std::make_unique<Window>(), {}, u"Owner"_s, 0, 0, 0, 300, 200);
    WindowHandle table;
    std::unique_ptr<ProjectWindows> windows = std::make_unique<ProjectWindows>(*owner, *project);
};

TEST_F(UniversesToolPaneTest, AddsUniversesInOneStep) {
    driver.Then([&] { driver.Click("Add"); });
    driver.Click("AddWithOptions");
    ASSERT_EQ(universes.GetCount(), 3u);
    EXPECT_EQ(universes[2]->Name, u"3");
    EXPECT_EQ(universes[2]->PatchBase, 3);
    // Its name can be typed at once, and is no step of its own.
    driver.Type("Floor");
    driver.Press("Return");
    driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "Universes");
    EXPECT_EQ(universes[2]->Name, u"Floor");
    project->GetUndo().Undo();
    driver.Settle();
    EXPECT_EQ(universes.GetCount(), 2u);

    driver.Then([&] {
        // Nested because there are two stages: AddMultiple opens a further input, and the inner
        // step answers it with 3 universes numbered from 10.
        driver.Then([&] {
            driver.Type("3");
            driver.Press("Tab");
            driver.Type("10");
            driver.Press("Return");
        });
        driver.Click("AddMultiple");
    });
    driver.Click("AddWithOptions");
    ASSERT_EQ(universes.GetCount(), 5u);
    // Names run 10, 11, 12 from the typed number, but PatchBase carries on from the existing 1 and
    // 2 with 3, 4, 5.
    EXPECT_EQ(universes[4]->Name, u"12");
    EXPECT_EQ(universes[4]->PatchBase, 5);
    EXPECT_TRUE(driver.Click("Delete")); // the last one is selected
    EXPECT_EQ(universes.GetCount(), 4u);
    // The first Undo restores the deleted universe, 4 to 5, and the second takes back the three
    // added together, 5 to 2.
    project->GetUndo().Undo();
    project->GetUndo().Undo();
    EXPECT_EQ(universes.GetCount(), 2u);
    driver.Settle();

    // A second "2" would get the addresses that are typed for the first.
    universes.Remove(universes[0]);
    driver.Settle();
    driver.Then([&] { driver.Click("Add"); });
    driver.Click("AddWithOptions");
    // Only universe 2 was left, so numbering by count would have given 2 again; the new one goes
    // on to 3 instead.
    ASSERT_EQ(universes.GetCount(), 2u);
    EXPECT_EQ(universes[1]->Name, u"3");
    EXPECT_EQ(universes[1]->PatchBase, 3);
    // One that the user has numbered far off leaves the others where they are.
    universes[0]->PatchBase.Load(100);
    using Model::Operations::AddUniversesOperation;
    // The bases are now 100 and 3. The next number is 4, not 101, because the far-off 100 is
    // ignored.
    EXPECT_EQ(AddUniversesOperation::GetNextNumber(*project), 4);
    // Names pass over a taken number, too.
    universes[0]->PatchBase.Load(5);
    // Asks for two universes from 4. With 5 taken by the base above, they become 4 and 6.
    AddUniversesOperation::Run(*project, 2, 4);
    EXPECT_EQ(universes[3]->Name, u"6");
    EXPECT_EQ(universes[3]->PatchBase, 6);
}

TEST_F(UniversesToolPaneTest, ConnectsToOutsideUniverses) {
    for (const char16_t* name : {u"Desk 10", u"Desk 9"}) {
        communication.AddUniverse(std::make_unique<Universe>(String::FromLiteral(name), 77));
    }
    communication.AddUniverse(std::make_unique<Universe>(u"Inner"_s, 78, String(), false));
    driver.Settle();
    ChooseExternal("Desk 9");
    EXPECT_EQ(universes[0]->GetExternalUniverseName(), u"Desk 9");
    // A choice made by hand blocks automatic connection, and choosing none below keeps the block;
    // the reset at the end clears it.
    EXPECT_TRUE(universes[0]->BlockAutoConnection);
    ChooseExternal("ExternalUniverseNo");
    EXPECT_FALSE(universes[0]->GetExternalUniverse().IsValid());
    EXPECT_TRUE(universes[0]->BlockAutoConnection);

    driver.Then([&] { driver.Click("ResetExternalUniverse"); });
    driver.Click("More");
    EXPECT_FALSE(universes[0]->BlockAutoConnection);
}

TEST_F(UniversesToolPaneTest, AUniverseHasAWindowWhileItExists) {
    EXPECT_TRUE(driver.Click("Edit"));
    WindowHandle window = WindowHandle::GetFocus().GetTopLevel();
    driver.Settle();
    EXPECT_EQ(window.GetText(), u"1");
    // A click on a channel lets its level be typed.
    universes[0]->SetLevel(1, 255);
    driver.Click(window, {35, 35});
    driver.Type("50");
    driver.Press("Return");
    // The typed 50 counts as per cent: half of 255 is 127.5, rounded up to 128.
    EXPECT_EQ(universes[0]->GetLevels()[0], 128);
    driver.Screenshot(window, "Universe");
    universes[0]->Name.Set(u"Truss"_s);
    driver.Settle();
    EXPECT_EQ(window.GetText(), u"Truss");
    universes.Remove(universes[0]);
    driver.Settle();
    EXPECT_FALSE(window);
}

TEST_F(UniversesToolPaneTest, DevicesArePatchedWhereTheyAreDropped) {
    auto added = std::make_unique<Smoke>(project.get());
    Smoke* smoke = added.get();
    project->Objects.Insert(std::move(added));
    smoke->Patch.Set(universes[0], 0, false);
    EXPECT_TRUE(driver.Click("Edit"));
    WindowHandle window = WindowHandle::GetFocus().GetTopLevel();
    driver.Settle();
    // Client positions of the first two channels and of one without a device; Drag is given screen
    // positions, hence the conversions.
    const Vector2i first{20, 35}, second{65, 35}, free{300, 35};
    driver.Drag(window.ClientToScreen(free), window.ClientToScreen(first));
    EXPECT_FALSE(smoke->Selected) << "a free channel has nothing to drag";
    driver.Drag(window.ClientToScreen(first), window.ClientToScreen(second));
    EXPECT_TRUE(smoke->Selected);
    EXPECT_EQ(smoke->Patch.Universe.Get(), universes[0]);
    EXPECT_EQ(smoke->Patch.Channel, 1);
    project->GetUndo().Undo();
    EXPECT_EQ(smoke->Patch.Channel, 0);
    EXPECT_EQ(project->PatchStartAddress.Universe.Get(), nullptr) << "in the same step";
    driver.Settle();
}

TEST_F(UniversesToolPaneTest, OneStepBringsTheLightBack) {
    const DmxUniverse::Levels levels = {10, 20, 30}, played = {0, 99};
    for (DmxUniverse* universe : universes) universe->SetLevels(levels, DmxUniverse::ChannelMask().set());
    project->Snapshots.Add(std::make_unique<Snapshot>(project.get()));
    project->PlayedSnapshot.Set(project->Snapshots[0], false);
    // Mask 2 has only bit 1 set, so 99 replaces the 20 at index 1 while the 0 at index 0 has no
    // effect, giving 10, 99, 30.
    universes[1]->SetOverrides(played, DmxUniverse::ChannelMask(2));
    // Extends the selection from the first row to the second, so that the reset covers both
    // universes.
    driver.Press("Down", Window::Shift);
    driver.Then([&] { driver.Click("ResetLevels"); });
    driver.Click("More");
    for (DmxUniverse* universe : universes) EXPECT_EQ(universe->GetLevels(), DmxUniverse::Levels());
    project->GetUndo().Undo();
    EXPECT_EQ(universes[0]->GetLevels(), levels);
    EXPECT_EQ(universes[1]->GetLevels(), (DmxUniverse::Levels{10, 99, 30}));
}

TEST_F(UniversesToolPaneTest, LookingAtALevelStopsNoShow) {
    project->Snapshots.Add(std::make_unique<Snapshot>(project.get()));
    project->PlayedSnapshot.Set(project->Snapshots[0], false);
    universes[0]->SetOverrides({99}, DmxUniverse::ChannelMask(1));
    EXPECT_TRUE(driver.Click("Edit"));
    const WindowHandle window = WindowHandle::GetFocus().GetTopLevel();
    driver.Settle();
    driver.Click(window, {20, 35});
    universes[0]->SetOverrides({50}, DmxUniverse::ChannelMask(1)); // it plays on
    // Leaves the first channel without typing. Its level has meanwhile gone from 99 to 50, so
    // writing back the old value would count as an edit, stop the snapshot and add an undo step.
    driver.Click(window, {300, 35});
    EXPECT_TRUE(project->PlayedSnapshot);
    EXPECT_EQ(project->GetUndo().GetUndoCount(), 0u);
    driver.Type("100");
    driver.Press("Return");
    EXPECT_FALSE(project->PlayedSnapshot);
}

TEST_F(UniversesToolPaneTest, TheDeleteKeyDeletes) {
    // Not from among the levels.
    driver.Click(driver.Find("Preview").value() + Vector2i{0, 40});
    driver.Type("50");
    driver.Press("Return");
    // The focus is still among the levels, so the key must neither remove a universe nor wipe out
    // the 50 just typed.
    driver.Press("Delete");
    EXPECT_NE(universes[0]->GetLevels(), DmxUniverse::Levels());
    ASSERT_EQ(universes.GetCount(), 2u);
    table.SetFocus();
    driver.Press("Delete");
    ASSERT_EQ(universes.GetCount(), 1u);
    EXPECT_EQ(universes[0]->Name, u"2");
}

TEST_F(UniversesToolPaneTest, StoresHowItIsArranged) {
    driver.Click(table, {175, 8}); // sorts by it
    windows->StoreState();
    const UISettings::Blob* state = project->GetUISettings().GetBlob(u"FloatingUniversesToolPaneTableState"_s);
    ASSERT_TRUE(state);
    // Version, five columns, their 20 bytes, and one sort key of 4: the third column.
    EXPECT_EQ(state->GetCount(), 12u + 20 + 8 + 4 + 16);
    // Columns are counted from one here: the clicked third column is stored as 3.
    EXPECT_EQ((*state)[36], 3);
    const UISettings::Blob* options =
        project->GetUISettings().GetBlob(u"FloatingUniversesToolPaneUniverseViewOptions"_s);
    ASSERT_TRUE(options);
    EXPECT_EQ(options->GetCount(), 9u);
}
