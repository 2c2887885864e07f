/*
 * Runs the dialogs through their windows with key presses and clicks, then checks what they left
 * in a freshly created Project. The steps are queued with WindowDriver::Then before Run is called,
 * because Run comes back once the dialog is closed, and the checks after it rely on that. Many
 * tests also compare the undo history: cancelled or unchanged input must leave it alone, and what
 * is confirmed in one dialog has to be undone in one go. Desk takes the place of a real cue
 * recorder and notes what it is told.
 */
#include "Communication/Base/CommunicationManager.h"
#include "Library/ExampleFixtures.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Surfaces/MappingRegion.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Base/Views/RenderingSettings.h"
#include "Model/Operations/AddUniversesOperation.h"
#include "Model/Operations/Selection.h"
#include "Support/WindowDriver.h"
#include "UI/Dialogs/MappingRegionsDialog.h"
#include "UI/Dialogs/PatchDialogs.h"
#include "UI/Dialogs/ProjectSettingsDialogs.h"
#include "UI/Dialogs/PropertiesDialog.h"
#include "UI/Dialogs/RecordCueDialog.h"
#include "UI/Dialogs/TransformDialogs.h"
#include "UI/Dialogs/WheelsDialog.h"

#include <gtest/gtest.h>

using namespace Core;
using namespace Model::Base;
using Communication::Base::CommunicationManager;
using Communication::Base::CueRecorder;
using Core::Types::String;
using Core::Windows::WindowHandle;
using UI::Dialogs::MappingRegionsDialog;
using UI::Dialogs::RecordCueDialog;

TEST(MappingRegionsDialogTest, ChangesTheProjectInOneStep) {
    WindowDriver& driver = WindowDriver::Get();
    std::unique_ptr<Project> project = Project::Create();
    // Filling the project this way adds no undo step, which the counts of 0 below depend on.
    for (const char16_t* name : {u"Left", u"Right"}) {
        auto region = std::make_unique<MappingRegion>(project.get());
        region->Name.Load(String::FromLiteral(name));
        project->MappingRegions.Add(std::move(region));
    }
    auto run = [&](std::function<void()> steps) {
        driver.Then(std::move(steps));
        MappingRegionsDialog::Run({}, *project);
    };
    // Ok without a change must not leave an empty step in the history.
    run([&] { driver.Click("Ok"); });
    EXPECT_EQ(project->GetUndo().GetUndoCount(), 0u);

    run([&] {
        // Down and Up end on the first row, so Delete takes Left, and Right moves up to index 0.
        // Add appends a row whose name can be typed at once.
        driver.Press("Down");
        driver.Press("Up");
        driver.Click("Delete");
        driver.Click("Add");
        driver.Type("Middle");
        driver.Press("Return");
        // The column after the name is the width. 20000 is more than it accepts and becomes 10000.
        driver.Press("Right");
        driver.Press("Return");
        driver.Type("20000");
        driver.Press("Return");
        driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "MappingRegions");
        driver.Click("Ok");
    });
    ASSERT_EQ(project->MappingRegions.GetCount(), 2u);
    EXPECT_EQ(project->MappingRegions[0]->Name, u"Right");
    EXPECT_EQ(project->MappingRegions[1]->Name, u"Middle");
    EXPECT_EQ(project->MappingRegions[1]->ResolutionWidth, 10000);

    // All selected rows get the value.
    run([&] {
        // Control+A selects both rows, and two steps to the right lead from the name past the
        // width to the height.
        driver.Press("a", Core::Windows::Window::Control);
        driver.Press("Right");
        driver.Press("Right");
        driver.Press("Return");
        driver.Type("600");
        driver.Press("Return");
        driver.Click("Ok");
    });
    for (MappingRegion* region : project->MappingRegions) EXPECT_EQ(region->ResolutionHeight, 600);

    // Two runs changed something, so there are two steps. The first Undo takes back the heights,
    // the second the deletion and the new row together, which brings Left back to index 0.
    project->GetUndo().Undo();
    project->GetUndo().Undo();
    EXPECT_EQ(project->MappingRegions[0]->Name, u"Left");
    EXPECT_EQ(project->GetUndo().GetUndoCount(), 0u);
}

/// What was typed comes and goes with the move, so that no undo seems to do nothing.
TEST(TransformDialogsTest, AreOneStepWithTheirValues) {
    WindowDriver& driver = WindowDriver::Get();
    std::unique_ptr<Project> project = Project::Create();
    project->AddDefaultSimulatorViews();
    auto added = std::make_unique<Truss>(project.get());
    const Truss* truss = added.get();
    project->Objects.Add(std::move(added));
    project->Objects[0]->SetSelected(true);
    const UI::Dialogs::SelectionView selection{*project, *project->SimulatorViews[0]};
    // Taken after the setup, so that steps from adding or selecting the truss don't matter.
    const uint32_t before = project->GetUndo().GetUndoCount();
    auto type = [&](const char* button) {
        driver.Then([&driver, button] {
            driver.Press("Down"); // from the first row to Y
            driver.Press("Down");
            driver.Press("Return");
            driver.Type("5");
            driver.Press("Return");
            driver.Click(button);
            driver.Click(button); // all of a double click may come before the dialog is gone
        });
        UI::Dialogs::TransformDialog::Run({}, selection, {});
    };
    // Cancel must leave the history alone even though a 5 was typed and confirmed in its row.
    type("Cancel");
    EXPECT_EQ(project->GetUndo().GetUndoCount(), before);

    type("Transform");
    // The truss has moved by 5 along Y, and the project remembers the 5 in TransformOffset. Both
    // belong to one step: the count grows by 1, and a single Undo sets both back to 0.
    EXPECT_EQ(truss->Transformation.Get().GetTranslation().y, 5);
    EXPECT_EQ(project->TransformOffset[1], 5);
    EXPECT_EQ(project->GetUndo().GetUndoCount(), before + 1);
    project->GetUndo().Undo();
    EXPECT_EQ(truss->Transformation.Get().GetTranslation().y, 0);
    EXPECT_EQ(project->TransformOffset[1], 0);
}

// The plot shows the objects turned by a quarter about Y, so what lies along X in the model
// appears along Z there. The offset is typed in the axes of the view: 0.5 for X in the normal view
// and 0.5 for Z in the plot. Both must move the lamp by 0.5 along the model's X.
TEST(TransformDialogsTest, LeaveLampsOnATrussThatAPlotTurns) {
    WindowDriver& driver = WindowDriver::Get();
    for (const bool isPlot : {false, true}) {
        std::unique_ptr<Project> project = Project::Create();
        project->AddDefaultSimulatorViews();
        SimulatorView& view = *project->SimulatorViews[0];
        if (isPlot) view.Type.Load(SimulatorView::Types::Plot);
        project->Objects.Add(Truss::CreateGeneric(project.get(), Truss::Types::RectangularSection));
        project->Objects.Add(Library::ExampleFixtures::MakeSpot(project.get()));
        for (Object* object : project->Objects) {
            object->PlotTopTransformation.Set(Types::Composite::Matrix4f::RotationY(1.5707963f));
        }
        Object& lamp = *project->Objects[1];
        Selection::SelectSubtree(&lamp, true);
        // Along the truss as the view shows it.
        driver.Then([&] {
            for (int i = 0; i < (isPlot ? 3 : 1); ++i) driver.Press("Down"); // from the first row to Z or X
            driver.Press("Return");
            driver.Type("0.5");
            driver.Press("Return");
            driver.Click("Transform");
        });
        UI::Dialogs::TransformDialog::Run({}, {*project, view}, {});
        // The sign depends on the direction of the turn and is left open. What counts is that the
        // lamp is shown 0.5 along Z with X still at 0, since any other X would put it beside the
        // truss.
        EXPECT_NEAR(std::abs(lamp.Transformation.Get().GetTranslation().x), 0.5f, 1e-3f) << isPlot;
        const auto shown = lamp.GetPlotTransformation(PlotView::Top, ModelSpace::Plot, true).GetTranslation();
        EXPECT_NEAR(shown.x, 0, 1e-3f) << isPlot;
        EXPECT_NEAR(std::abs(shown.z), 0.5f, 1e-3f) << isPlot;
    }
}

TEST(TransformDialogsTest, TellWhereLampsStandOnAPlotWhateverTheirLabels) {
    std::unique_ptr<Project> project = Project::Create();
    project->AddDefaultSimulatorViews();
    project->SimulatorViews[0]->Type.Load(SimulatorView::Types::Plot);
    project->Objects.Add(Library::ExampleFixtures::MakeSpot(project.get()));
    static_cast<Fixture*>(project->Objects[0])->Channel.Load(12);
    const UI::Dialogs::SelectionView selection{*project, *project->SimulatorViews[0]};
    // SelectSubtree may take in more than the fixture itself, yet the centre has to be that of the
    // fixture's own extent in the shown view.
    Selection::SelectSubtree(project->Objects[0], true);
    EXPECT_EQ(selection.GetSelectionCentre(), project->Objects[0]->GetExtent(selection.GetShownView()).GetCentre());
}

TEST(ProjectSettingsDialogsTest, ChangeTheProject) {
    WindowDriver& driver = WindowDriver::Get();
    std::unique_ptr<Project> project = Project::Create();
    driver.Then([&] {
        driver.Press("Return");
        driver.Type("Gala");
        driver.Press("Return");
        driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "ProjectInformation");
        driver.Click("Close");
    });
    UI::Dialogs::ProjectInformationDialog::Run({}, *project);
    EXPECT_EQ(project->ProjectName, u"Gala");

    // The first three keys open the list of qualities, go one entry on and take it. Down then
    // moves to the next row, where Return switches QualityInformation on.
    driver.Then([&] {
        driver.Press("Return");
        driver.Press("Down");
        driver.Press("Return");
        driver.Press("Down");
        driver.Press("Return");
        driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "RenderingSettings");
        driver.Click("Close");
    });
    UI::Dialogs::RenderingSettingsDialog::Run({}, *project);
    EXPECT_EQ(project->RenderingSettings->Quality, RenderingSettings::Qualities::AutomaticPerformance);
    EXPECT_TRUE(project->RenderingSettings->QualityInformation);
}

TEST(PropertiesDialogTest, ChangesWhatTheUserChose) {
    WindowDriver& driver = WindowDriver::Get();
    std::unique_ptr<Project> project = Project::Create();
    Truss* trusses[2];
    // The reference lets the loop fill the array itself. Each truss gets the layer added just
    // before it, so truss 0 is on layer 0 and truss 1 on layer 1, and the dialog starts with
    // differing values.
    for (Truss*& truss : trusses) {
        project->Layers.Add(std::make_unique<Layer>(project.get()));
        auto added = std::make_unique<Truss>(project.get());
        truss = added.get();
        truss->Layer.Set(project->Layers[project->Layers.GetCount() - 1], false);
        project->Objects.Add(std::move(added));
        truss->SetSelected(true);
    }
    const uint32_t before = project->GetUndo().GetUndoCount();
    auto run = [&](std::function<void()> steps) {
        driver.Then(std::move(steps));
        UI::Dialogs::PropertiesDialog::Run({}, *project, nullptr);
    };
    // Opening the list and leaving it with Escape isn't a choice, so truss 1 keeps its own layer
    // and no step is added.
    run([&] {
        driver.Press("Return"); // opens the list of layers
        driver.Press("Escape");
        driver.Click("Close");
    });
    EXPECT_EQ(trusses[1]->Layer.Get(), project->Layers[1]);
    EXPECT_EQ(project->GetUndo().GetUndoCount(), before);

    // The list opens on the layer of the first truss. Confirming it counts as a choice although
    // the shown value stays the same, so truss 1 moves to layer 0.
    run([&] {
        driver.Press("Return");
        driver.Press("Return"); // the shown one, for both
        driver.Press("Down");
        driver.Press("Return");
        driver.Type("Unit");
        // The text hasn't been confirmed with Return; closing the window has to take it over all
        // the same.
        driver.Close(WindowHandle::GetFocus().GetTopLevel());
    });
    for (const Truss* truss : trusses) {
        EXPECT_EQ(truss->Layer.Get(), project->Layers[0]);
        EXPECT_EQ(truss->Unit, u"Unit");
    }

    // What the first one has already is for the others too, once it is typed.
    trusses[1]->Unit.Set(u"Other"_s);
    // Return twice without typing leaves Other on the second truss, while typing the text of the
    // first one again sets it on both. The untyped pass has to come first, since the typed one
    // overwrites Other.
    for (const bool isTyped : {false, true}) {
        run([&] {
            driver.Press("Down");
            driver.Press("Return");
            if (isTyped) driver.Type("Unit");
            driver.Press("Return");
            driver.Click("Close");
        });
        EXPECT_EQ(trusses[1]->Unit, isTyped ? u"Unit" : u"Other");
    }

    // The group becomes Objects[0] and the trusses live on as its members, so trusses[1] can still
    // be read afterwards.
    Selection::GroupSelected(*project);
    run([&] {
        driver.Press("Down");
        driver.Press("Return");
        driver.Type("Front");
        driver.Close(WindowHandle::GetFocus().GetTopLevel());
    });
    EXPECT_EQ(project->Objects[0]->Unit, u"Front");
    EXPECT_EQ(trusses[1]->Unit, u"Unit") << "lies in the group that was named";
}

TEST(PropertiesDialogTest, ALabelStandsForItsOwner) {
    WindowDriver& driver = WindowDriver::Get();
    std::unique_ptr<Project> project = Project::Create();
    project->Objects.Add(Library::ExampleFixtures::MakeSpot(project.get()));
    Object& lamp = *project->Objects[0];
    // The label is what is selected here, yet the dialog has to offer the rows of the lamp that
    // owns it.
    lamp.GetLabel()->SetSelected(true);
    driver.Then([&] {
        driver.Type("LabelS"); // goes to that row
        for (const char* key : {"Return", "Down", "Return"}) driver.Press(key);
        driver.Click("Close");
    });
    UI::Dialogs::PropertiesDialog::Run({}, *project, nullptr);
    EXPECT_EQ(lamp.GetLabel()->Style, Annotation::Styles::Opaque);
}

TEST(PropertiesDialogTest, PlotSymbolsAreTriedOneAfterTheOther) {
    WindowDriver& driver = WindowDriver::Get();
    std::unique_ptr<Project> project = Project::Create();
    project->Objects.Add(Library::ExampleFixtures::MakeSpot(project.get()));
    for (int i = 0; i < 2; ++i) project->Objects.Add(Library::ExampleFixtures::MakePar(project.get()));
    project->Objects[2]->SetSelected(true);
    // A reference to the field and not a copy, so that symbol->Name tells what the fixture has at
    // that moment, also while the dialog is open.
    const auto& symbol = static_cast<Fixture&>(*project->Objects[2]).PlotSymbol;
    const String before = symbol->Name;
    driver.Then([&] {
        driver.Type("PlotSymbolF"); // goes to that row
        for (const char* key : {"Down", "Return", "Down", "Return"}) driver.Press(key);
        // Checked before the dialog is closed: a choice must take effect at once. Going back up by
        // one entry then restores the first symbol.
        EXPECT_NE(symbol->Name, before);
        for (const char* key : {"Return", "Up", "Return"}) driver.Press(key);
        driver.Click("Close");
    });
    UI::Dialogs::PropertiesDialog::Run({}, *project, nullptr);
    EXPECT_EQ(symbol->Name, before);
}

TEST(PatchRequestTest, ANewUniverseStaysOnlyWithThePatch) {
    WindowDriver& driver = WindowDriver::Get();
    std::unique_ptr<Project> project = Project::Create();
    Model::Operations::AddUniversesOperation::Run(*project, 1, 1);
    FixtureController* last = nullptr;
    // 32 of them fill a universe.
    for (uint16_t i = 0; i <= 32; ++i) {
        auto spot = Library::ExampleFixtures::MakeSpot(project.get());
        last = spot->Controllers[0];
        // Channels count from 0 here and a universe has 512: the spot with i = 31 starts at 496
        // and takes the last 16. The one with i = 32 stays unpatched, and last points to its
        // controller after the loop.
        if (i < 32) last->Patch.Set(project->DmxUniverses[0], uint16_t(i * 16), false);
        project->Objects.Add(std::move(spot));
    }
    const uint64_t state = project->GetUndo().GetState();
    auto run = [&](const char* button) {
        driver.Then([&] { EXPECT_TRUE(driver.Click(button)); });
        UI::Dialogs::PatchRequest::Run({}, *project, {last});
    };
    run("Cancel");
    EXPECT_EQ(project->DmxUniverses.GetCount(), 1u);
    EXPECT_EQ(project->GetUndo().GetState(), state);
    // Universe 1 is full, so the proposal is the first address of a second one, which has to be
    // added. Patch and universe are one step: a single Undo takes both away, and Redo brings the
    // address back.
    run("Patch");
    EXPECT_EQ(last->Patch.GetPatchText(), u"2.1");
    project->GetUndo().Undo();
    EXPECT_EQ(project->DmxUniverses.GetCount(), 1u);
    EXPECT_EQ(project->GetUndo().GetState(), state);
    project->GetUndo().Redo();
    EXPECT_EQ(last->Patch.GetPatchText(), u"2.1");
}

/// Whoever types an address that doesn't exist must not get the one that was proposed.
TEST(ModalDialogTest, ConfirmsOnlyWhatIsValid) {
    WindowDriver& driver = WindowDriver::Get();
    std::unique_ptr<Project> project = Project::Create();
    project->AddDefaultSimulatorViews();
    Model::Operations::AddUniversesOperation::Run(*project, 1, 1);
    project->Objects.Add(Library::ExampleFixtures::MakeSpot(project.get()));
    FixtureController* controller = static_cast<Fixture*>(project->Objects[0])->Controllers[0];
    const UI::Dialogs::SelectionView selection{*project, *project->SimulatorViews[0]};
    // Each case names a row, a text it must refuse, one it must accept and the button that
    // confirms, then how to open the dialog and how to tell that the valid value arrived. 2.1 is
    // refused because the project has one universe, 1x because it is no number.
    const struct {
        const char *row, *refused, *valid, *button;
        std::function<void()> run;
        std::function<bool()> isTaken;
    } cases[] = {
        {"StartAddress", "2.1", "1.5", "Patch", [&] { UI::Dialogs::PatchRequest::Run({}, *project, {controller}); },
         [&] { return controller->Patch.GetPatchText() == u"1.5"; }},
        {"OffsetY", "1x", "3", "ApplyRemember", [&] { UI::Dialogs::InsertionPointDialog::Run({}, selection); },
         [&] { return project->InsertionPointOffset[1] == 3; }},
        {"SmokeSpeed", "1x", "3", "Close", [&] { UI::Dialogs::RenderingSettingsDialog::Run({}, *project); },
         [&] { return project->RenderingSettings->TimeFactor == 3; }},
    };
    for (const auto& [row, refused, valid, button, run, isTaken] : cases) {
        bool stays = false;
        auto type = [&](const char* text) {
            driver.Click(row);
            driver.Press("Return");
            driver.Type(text);
        };
        driver.Then([&] {
            type(refused);
            // Click gives false where there is no Cancel, and the window is closed instead. Either
            // way the refused text must leave nothing behind.
            if (!driver.Click("Cancel")) driver.Close(WindowHandle::GetFocus().GetTopLevel());
        });
        run();
        EXPECT_FALSE(isTaken()) << button;
        // This time the confirming button has to leave the dialog open, with the refused text
        // still in the focused box and marked by a colour. The text is then replaced by a valid
        // one, which the same button accepts.
        driver.Then([&] {
            type(refused);
            driver.Click(button);
            const WindowHandle box = WindowHandle::GetFocus();
            stays = box.GetText() == String::FromNative(refused) && driver.GetColors(box).contains(0xFF0000);
            driver.Press("a", Core::Windows::Window::Control);
            driver.Type(valid);
            driver.Click(button);
        });
        run();
        EXPECT_TRUE(stays) << button;
        EXPECT_TRUE(isTaken()) << button;
    }
}

// Hands out its public entry as it is at that moment, so that the test can change the options
// between two menus. Call and Clear just note that they were called and with what.
struct Desk final : CueRecorder {
    Entry CreateEntry() const override { return entry; }
    void Call(const std::vector<RecordingValue>& values) override { calls.push_back(values); }
    void Clear() override { ++clears; }

    Desk() {
        entry.identifier = Types::Uuid::Create();
        entry.name = u"Desk"_s;
        entry.canRecord = entry.canClear = true;
    }
    Entry entry;
    std::vector<std::vector<RecordingValue>> calls;
    int clears = 0;
};

TEST(RecordCueDialogTest, SendsTheChosenOptions) {
    WindowDriver& driver = WindowDriver::Get();
    CommunicationManager communication;
    Desk desk;
    communication.AddCueRecorder(&desk);
    // Without options there is nothing to ask, so the command records at once, with an empty list
    // of values.
    driver.Then([&] { driver.Click("RecordIn"); });
    RecordCueDialog::ShowMenu({});
    ASSERT_EQ(desk.calls.size(), 1u);
    EXPECT_TRUE(desk.calls[0].empty());

    desk.entry.options = {{u"Mode"_s, {u"All"_s, u"Changes"_s}, u"What is recorded"_s}, {u"Label"_s, {}, u"Free"_s}};
    // ClearIn is clicked at the end of the test and has to be enabled by then.
    desk.entry.clearEnabled = true;
    // With options, RecordIn leads to a dialog. Its steps are queued before the click, so that
    // they are ready when it waits for input.
    driver.Then([&] {
        driver.Then([&] {
            // Two rows below the first is Label, which has no choices and takes free text. Mode
            // isn't touched and is sent with its first choice, All.
            driver.Press("Home");
            driver.Press("Down");
            driver.Press("Down");
            driver.Press("Return");
            driver.Type("Act1");
            driver.Press("Return");
            driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "RecordCue");
            driver.Click("Record");
        });
        driver.Click("RecordIn");
    });
    RecordCueDialog::ShowMenu({});
    ASSERT_EQ(desk.calls.size(), 2u);
    ASSERT_EQ(desk.calls[1].size(), 2u);
    EXPECT_EQ(desk.calls[1][0].value, u"All");
    EXPECT_EQ(desk.calls[1][1].value, u"Act1");

    driver.Then([&] { driver.Click("ClearIn"); });
    RecordCueDialog::ShowMenu({});
    EXPECT_EQ(desk.clears, 1);
}

/// Those that have a frame of their own by now keep it.
TEST(WheelsDialogTest, ChangesTheFramesOfAllSelectedLamps) {
    WindowDriver& driver = WindowDriver::Get();
    std::unique_ptr<Project> project = Project::Create();
    for (int i = 0; i < 3; ++i) project->Objects.Add(Library::ExampleFixtures::MakeSpot(project.get()));
    // Selects just the given lamps, goes down to the frame with that index and opens it, which
    // takes away its filter.
    auto open = [&](std::initializer_list<int> lamps, int frame) {
        Selection::Clear(*project);
        for (int lamp : lamps) Selection::SelectSubtree(project->Objects[uint32_t(lamp)], true);
        driver.Then([&] {
            for (int i = 0; i < frame; ++i) driver.Press("Down");
            driver.Click("Open");
            driver.Click("Close");
        });
        UI::Dialogs::WheelsDialog::Run({}, *project);
    };
    // One character for each frame of the first wheel: x with a filter, - without.
    auto getColors = [&](uint32_t lamp) {
        std::string colors;
        for (const FrameList::Frame* frame :
             static_cast<LightingFixture*>(project->Objects[lamp])->Wheels[0]->FrameList->Frames) {
            colors += frame->Filter ? 'x' : '-';
        }
        return colors;
    };
    // Gives lamp 0 a frame of its own beforehand: -xxxxx becomes --xxxx.
    open({0}, 1);
    const uint32_t before = project->GetUndo().GetUndoCount();
    // Frame 2 is opened in both lamps: --xxxx becomes ---xxx and -xxxxx becomes -x-xxx. If lamp 1
    // simply got the frames of lamp 0, its frame 1 would be open too. Lamp 2 isn't selected and
    // keeps what it had.
    open({0, 1}, 2);
    EXPECT_EQ(getColors(0), "---xxx");
    EXPECT_EQ(getColors(1), "-x-xxx");
    EXPECT_EQ(getColors(2), "-xxxxx");
    EXPECT_EQ(project->GetUndo().GetUndoCount(), before + 1);
}
