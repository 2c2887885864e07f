/*
 * Drives a real main window with simulated keys, clicks and menu choices, then checks the project,
 * the settings, the window title and the files that result. Each test starts with the fixture's
 * new window and a small fixture library in a temporary folder. Steps for a dialog are queued with
 * Then before the action that opens it, and the checks that follow that action rely on the dialog
 * having been dealt with by then. Dialogs that open further dialogs therefore nest their Then
 * calls, the last one innermost. Direct changes to the project are mostly made inside a block that
 * holds a ViewGate::Input.
 */
#include "UI/Windows/PresentationWindow.h"

#include "Application/Resources/EmbeddedResources.h"
#include "Core/Concurrency/ViewGate.h"
#include "Library/Archive.h"
#include "Library/ArchiveWriter.h"
#include "Library/ExampleFixtures.h"
#include "Library/ExampleRig.h"
#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Live/MediaPlayer.h"
#include "Model/Base/Live/TextureGenerator.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/ProjectFile.h"
#include "Model/Base/Project/Snapshot.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Base/Views/CameraPosition.h"
#include "Model/Operations/AssignOperations.h"
#include "Model/Operations/ReplaceWithFixtureOperation.h"
#include "Model/Wizards/Box.h"
#include "Model/Wizards/FlatScreen.h"
#include "Model/Wizards/Polygon.h"
#include "Support/WindowDriver.h"
#include "UI/Gx/Drawing/GlobalResources.h"
#include "UI/Support/Cells/ObjectCells.h"
#include "UI/Support/Cells/SurfaceChanges.h"
#include "UI/Support/Configuration.h"
#include "UI/Support/ControlPane/TestStage.h"
#include "UI/Support/Widgets/GxUiButton.h"
#include "UI/Support/Widgets/GxUiEditBox.h"
#include "UI/Support/Widgets/GxUiSlider.h"
#include "UI/Windows/SimulatorViewWindow.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <random>

using namespace Core;
using namespace Core::Windows;
using namespace Model::Base;
using Concurrency::ViewGate;
using Core::Types::Composite::Matrix4f;
using UI::Windows::PresentationWindow;

// The order of the data members matters, since they are initialised from top to bottom: the folder
// must exist as a path before MakeLibrary writes into it, the renderer before the resources that
// are created from it, and the window comes last because it is handed the configuration, the
// real-time manager, the resources and the library. They are destroyed in the reverse order.
class PresentationWindowTest : public testing::Test {
  protected:
    // The window is raised and its events are worked off first, because many tests begin by asking
    // for the focused window and take it for the view of the main window.
    PresentationWindowTest() {
        window->BringToTop();
        driver.Settle();
    }
    // The body runs before the members are destroyed, so the window goes while the configuration,
    // resources and library it was given still exist. Removing the folder is harmless if a test
    // has removed it already, as SavesAndOpensAgain does: remove_all then finds nothing to delete.
    ~PresentationWindowTest() override {
        window->Destroy();
        driver.Settle();
        std::filesystem::remove_all(folder);
    }

    // Called from a member's initialiser, while the fixture is still half built. It is static and
    // gets the renderer as an argument, so it can't touch a member that has no value yet. The
    // table is set before the resources are created.
    static std::unique_ptr<UI::Gx::GlobalResources> CreateResources(UI::Gx::Renderer& renderer) {
        Resources::SetTable(EmbeddedResources);
        return UI::Gx::GlobalResources::Create(renderer);
    }

    // The order of the three items counts: tests take entry 0 of GetFixtures as the spot, 1 as the
    // par and 2 as the scroller. The folder is created here too, so tests can write files without
    // creating it themselves. EXPECT_TRUE stands here because the ASSERT macros can't be used in a
    // function that returns a value.
    std::unique_ptr<Library::Archive> MakeLibrary() {
        std::filesystem::create_directory(folder);
        Library::ArchiveWriter writer;
        writer.AddItem(*Library::ExampleFixtures::MakeSpot(nullptr));
        writer.AddItem(*Library::ExampleFixtures::MakePar(nullptr));
        writer.AddItem(*Library::ExampleFixtures::MakeScroller(nullptr));
        EXPECT_TRUE(writer.Save(GetPath("Library.q7z")));
        return Library::Archive::Open(GetPath("Library.q7z"));
    }

    // Looks the view up in the current project on each call. Opening or creating a project
    // replaces that project, so call this again afterwards instead of keeping the reference.
    SimulatorView& GetView(uint32_t number = 0) { return *window->GetProject().SimulatorViews[number]; }
    /// The steps are done in the dialog that the item opens.
    void Choose(const char* menu, const char* item, std::function<void()> steps) {
        // The menu is opened first, then the steps are queued, and only then is the item clicked.
        // Queued after the last click, they would come too late for the dialog that it opens.
        // Callers check the outcome directly after Choose, so the dialog has to be closed by its
        // own steps.
        EXPECT_TRUE(driver.Click(menu));
        driver.Then(std::move(steps));
        EXPECT_TRUE(driver.Click(item));
    }
    bool ChangeType(const char* type) { return driver.Menu({"View", "Type", type}); }
    // Reads the mark from the title, so it also tests that the title is kept up to date: "Hall.q7p
    // - Lumivex" is unchanged, a star in front means there is something to save.
    bool IsMarkedChanged() { return window->GetText()[0] == '*'; }
    String GetPath(const char* name) { return String::FromNative((folder / name).string()); }
    // Writes a new project with the given name straight to the file, past the window, which makes
    // it fit to play another program that saves to the same path. A failing ASSERT_TRUE leaves
    // only this function, and the calling test goes on.
    static void SaveProject(const String& path, const char16_t* name) {
        std::unique_ptr<Project> project = Project::Create();
        project->ProjectName.Load(String::FromLiteral(name));
        ASSERT_TRUE(ProjectFile::Save(*project, path));
    }

    // Texts are not translated: menus and buttons show the names of their phrases.
    WindowDriver& driver = WindowDriver::Get();
    // The process id keeps test processes that run at the same time out of each other's files.
    std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / ("shell" + std::to_string(getpid()));
    std::unique_ptr<UI::Gx::Renderer> renderer = UI::Gx::Renderer::Create();
    std::unique_ptr<UI::Gx::GlobalResources> resources = CreateResources(*renderer);
    UI::Support::Configuration configuration;
    Model::RealTime::RealTimeManager realTime;
    std::unique_ptr<Library::Archive> library = MakeLibrary();
    // A plain pointer, with no smart pointer to end the window: the fixture's destructor calls
    // Destroy.
    PresentationWindow* window = PresentationWindow::Open({configuration, realTime, *resources, library.get()}, [] {});
};

TEST_F(PresentationWindowTest, AsksBeforeChangesAreLost) {
    ASSERT_TRUE(ChangeType("TypeLive"));
    EXPECT_EQ(GetView().Type, SimulatorView::Types::Live);
    EXPECT_TRUE(IsMarkedChanged());

    Project* project = &window->GetProject();
    // Tells whether Control+N led to a question. The flag is set by the queued step, which has to
    // run before Press returns, so it stays false if no dialog comes up or the button isn't found.
    auto answerNew = [&](const char* button) {
        bool wasAsked = false;
        driver.Then([&] { wasAsked = driver.Click(button); });
        driver.Press("n", Window::Control);
        return wasAsked;
    };
    EXPECT_TRUE(answerNew("Cancel"));
    // The same address means that Cancel left the project in place instead of loading an equal
    // one.
    EXPECT_EQ(&window->GetProject(), project);
    driver.Then([&] { EXPECT_TRUE(driver.Click("Cancel")); });
    driver.Close(*window);
    EXPECT_TRUE(*window);

    EXPECT_TRUE(answerNew("Discard"));
    // Wireframe is what the first view of a new project has, so this shows that the project with
    // the live view is gone.
    EXPECT_EQ(GetView().Type, SimulatorView::Types::Wireframe);
    EXPECT_FALSE(IsMarkedChanged());

    // What was undone needs no saving.
    ASSERT_TRUE(ChangeType("TypePlot"));
    driver.Press("z", Window::Control);
    EXPECT_FALSE(IsMarkedChanged());
    // No answer is queued here, since no question is expected. The undo left the old project with
    // a step to redo, so a redo count of zero shows that a new project has taken its place.
    driver.Press("n", Window::Control);
    EXPECT_FALSE(window->GetProject().GetUndo().GetRedoCount());
}

TEST_F(PresentationWindowTest, ARecordingEndsOnlyWithItsProject) {
    Project& project = window->GetProject();
    project.DmxUniverses.Add(std::make_unique<DmxUniverse>(&project));
    project.TextureGenerators.Add(std::make_unique<TextureGenerator>(&project));
    project.TextureGenerators[0]->Patch.Set(project.DmxUniverses[0], 0, false);
    // The universe and the generator were added by hand. Marking this state as saved makes sure
    // that the question on closing comes from the running recording and not from these additions.
    project.GetUndo().SetSaved();
    ASSERT_TRUE(driver.Menu({"View", "SnapshotsPane"}));
    // Starts or stops a recording through the menu of the button. The action is captured by value,
    // so that the queued step holds its own copy of the pointer and not a reference to this
    // lambda's parameter.
    auto choose = [&](const char* action) {
        driver.Then([&, action] { EXPECT_TRUE(driver.Click(action)); });
        EXPECT_TRUE(driver.Click("AddWithOptions"));
        driver.Settle();
    };
    choose("StartRecording");
    // Closing during a recording has to ask. After Cancel the recording still runs, which shows in
    // two ways: there is no snapshot yet, and StopRecording can be chosen afterwards and yields
    // exactly one.
    driver.Then([&] { EXPECT_TRUE(driver.Click("Cancel")); });
    driver.Close(*window);
    EXPECT_TRUE(project.Snapshots.IsEmpty());
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    choose("StopRecording");
    EXPECT_EQ(project.Snapshots.GetCount(), 1u);
    driver.Press("Return");

    choose("StartRecording");
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    const String path = GetPath("Hall.q7p");
    // The outer step answers the question whether to save, the inner one fills in the file dialog
    // that Save brings up. The inner one must be queued before the click on Save. Control+A
    // selects the suggested name, so that typing the path replaces it.
    driver.Then([&] {
        driver.Then([&] {
            driver.Press("a", Window::Control);
            driver.Type(path.ToNative());
            driver.Press("Return");
        });
        EXPECT_TRUE(driver.Click("Save"));
    });
    driver.Press("n", Window::Control);
    EXPECT_TRUE(window->GetProject().Snapshots.IsEmpty());
    ASSERT_TRUE(window->OpenProject(path));
    // One snapshot comes from the recording that was stopped, the other from the one still running
    // when Control+N was pressed: saving has to finish it and put it into the file, and 1 + 1
    // makes 2.
    EXPECT_EQ(window->GetProject().Snapshots.GetCount(), 2u);
}

/// It frees what undo took back, and playback and panes may not have heard of that yet.
TEST_F(PresentationWindowTest, AnEditRightAfterUndoHarmsNobody) {
    Project& project = window->GetProject();
    auto show = std::make_unique<Snapshot>(&project);
    show->Frames.resize(2);
    {
        // Two transactions make two steps for undo: this one inserts the containers, the next one
        // fills them. The two undos further down take back first the entries and then the
        // containers with the snapshot.
        Document::WriteTransactionLock lock(&project);
        project.Snapshots.Insert(std::move(show));
        project.FixtureGroups.Insert(std::make_unique<FixtureGroup>(&project));
        project.MediaPlayers.Insert(std::make_unique<MediaPlayer>(&project));
        project.CameraPositionCatalogs.Insert(std::make_unique<CameraPositionCatalog>(&project));
    }
    auto position = std::make_unique<CameraPosition>(&project);
    position->Name.Load(u"Door"_s);
    {
        // A transaction of its own, so that the first undo empties objects that are still there
        // and the second removes them.
        Document::WriteTransactionLock lock(&project);
        project.FixtureGroups[0]->Entries.Insert(std::make_unique<FixtureGroup::FixtureEntry>(&project));
        project.MediaPlayers[0]->AddFile(u"film.mov"_s);
        project.CameraPositionCatalogs[0]->Positions.Insert(std::move(position));
    }
    // The panes are opened on purpose before the undo, so that they show objects that are about to
    // go. The snapshot is also set playing, and a camera position is clicked.
    for (const char* pane : {"FixtureGroupsPane", "MediaPlayersPane", "SnapshotsPane"}) {
        ASSERT_TRUE(driver.Menu({"View", pane}));
    }
    ASSERT_TRUE(driver.Click("Play"));
    EXPECT_TRUE(project.PlayedSnapshot);
    ASSERT_TRUE(driver.Menu({"View", "CameraCatalogsPane"}));
    driver.ClickAtOnce(driver.Find("Door").value());
    // Calls the undo action of the menu directly, twice in a row, and so without pressing keys
    // through the driver. Nothing is settled between the click on the position, the undos and the
    // edit that follows, which is the situation under test.
    for (int i = 0; i < 2; ++i) Window::InvokeUserAction(*window, window->GetMenu()->FindActionByKey('z'));
    // A new step makes the undone ones impossible to redo, so the objects they kept are given up
    // here. The wait and the settling after it give playback and panes time to stumble over them.
    project.Layers.Insert(std::make_unique<Layer>(&project));
    std::this_thread::sleep_for(std::chrono::milliseconds(100)); // the show would go on
    driver.Settle();
    EXPECT_TRUE(project.Snapshots.IsEmpty());
}

TEST_F(PresentationWindowTest, SavesAndOpensAgain) {
    ASSERT_TRUE(ChangeType("TypeLive"));
    String path = GetPath("Hall.q7p");
    // The project has no file yet, so Control+S opens the file dialog, for which this step is
    // queued. The path replaces the suggested name.
    driver.Then([&] {
        driver.Press("a", Window::Control);
        driver.Type(path.ToNative());
        driver.Press("Return");
    });
    driver.Press("s", Window::Control);
    EXPECT_EQ(window->GetText(), u"Hall.q7p - Lumivex");
    EXPECT_EQ(configuration.MostRecentProject.GetValue(), path);

    driver.Menu({"File", "New"});
    EXPECT_EQ(GetView().Type, SimulatorView::Types::Wireframe);
    // The file saved last is kept in MostRecentProject and offered by the dialog, so Return alone
    // has to be enough. The view being live again proves that the right file was opened, as the
    // new project in between had a wireframe view.
    driver.Then([&] { driver.Press("Return"); }); // it is offered
    driver.Press("o", Window::Control);
    EXPECT_EQ(GetView().Type, SimulatorView::Types::Live);
    EXPECT_EQ(window->GetText(), u"Hall.q7p - Lumivex");

    // Saving fails: the project stays changed, and the window open.
    ASSERT_TRUE(ChangeType("TypePlot"));
    std::filesystem::remove_all(folder);
    // Closing asks whether to save. Save then fails for want of the folder and brings a message,
    // whose Ok is queued before the click that causes it.
    driver.Then([&] {
        driver.Then([&] { EXPECT_TRUE(driver.Click("Ok")); });
        EXPECT_TRUE(driver.Click("Save"));
    });
    driver.Close(*window);
    EXPECT_TRUE(*window);
    EXPECT_TRUE(IsMarkedChanged());
}

TEST_F(PresentationWindowTest, OpensBesideAProjectThatHasGone) {
    SaveProject(GetPath("Tour.q7p"), u"tour");
    // Hall.q7p is not written in this test. The dialog must still start in its folder, because
    // only the bare name Tour.q7p is typed below and would not be found from elsewhere.
    configuration.MostRecentProject.SetValue(GetPath("Hall.q7p"));
    Choose("File", "Open", [&] {
        driver.Type("Tour.q7p");
        driver.Press("Return");
    });
    EXPECT_EQ(window->GetProject().ProjectName, u"tour");
}

TEST_F(PresentationWindowTest, RendersAPictureBesideTheProject) {
    SaveProject(GetPath("Hall.q7p"), u"Hall");
    ASSERT_TRUE(window->OpenProject(GetPath("Hall.q7p")));
    // Two dialogs follow each other: the first asks for the file name, the second for the size.
    // The step for the second is queued before Return accepts the name. The given steps run after
    // Return has confirmed the size, which is the moment at which a picture being rendered can be
    // cancelled.
    auto render = [&](std::function<void()> steps) {
        Choose("View", "RenderImage", [&] {
            driver.Then([&] {
                driver.Press("Up"); // to the smallest size
                driver.Press("Return");
                steps();
            });
            driver.Press("Return"); // the name is offered
        });
    };
    // First a cancelled run, which must leave no file behind, then a full one. In this order, the
    // missing file can't be confused with one from an earlier success.
    render([&] { driver.Click("Cancel"); });
    EXPECT_FALSE(std::filesystem::exists(folder / "Hall.jpg"));
    render([] {});
    const auto picture = Imaging::Image::LoadFromFile(GetPath("Hall.jpg"), false, false);
    ASSERT_TRUE(picture);
    // Pressing Up has to reach the smallest size on offer, which is 1280 pixels wide.
    EXPECT_EQ(picture->GetWidth(), 1280u);
    EXPECT_FALSE(IsMarkedChanged());
}

TEST_F(PresentationWindowTest, AsksBeforeReplacingWhatOthersSaved) {
    String path = GetPath("Hall.q7p");
    SaveProject(path, u"first");
    ASSERT_TRUE(window->OpenProject(path));
    ASSERT_TRUE(ChangeType("TypeLive"));
    // The file is still as the window opened it, so saving over it needs no question, and none is
    // answered here.
    driver.Press("s", Window::Control);
    EXPECT_FALSE(IsMarkedChanged()) << "saved without a question";

    // Now the file changes behind the window's back. Saving has to notice that and ask: Cancel
    // keeps the project marked as changed, Replace writes it.
    SaveProject(path, u"foreign");
    ASSERT_TRUE(ChangeType("TypePlot"));
    driver.Then([&] { EXPECT_TRUE(driver.Click("Cancel")); });
    driver.Press("s", Window::Control);
    EXPECT_TRUE(IsMarkedChanged());
    driver.Then([&] { EXPECT_TRUE(driver.Click("Replace")); });
    driver.Press("s", Window::Control);
    EXPECT_FALSE(IsMarkedChanged());

    // What is opened as a copy has no name yet.
    window->OpenCopy(path);
    // A copy must not be saved over its source by accident, so the title shows the name for a new
    // project, not Hall.q7p, and no star.
    EXPECT_EQ(window->GetText(), u"NewProject - Lumivex");
}

TEST_F(PresentationWindowTest, AFailedGraphicsCardLeavesTheProject) {
    renderer->GetDevice().HandleError(0x0505); // out of memory
    bool wasTold = false;
    // The step is queued after the error has been reported, and the test then waits for the flag
    // instead of expecting the message within HandleError. The change of type and its undo
    // afterwards show that the project can still be edited.
    driver.Then([&] {
        driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "VideoCard");
        wasTold = driver.Click("Continue");
    });
    EXPECT_TRUE(driver.WaitFor([&] { return wasTold; }));
    EXPECT_TRUE(ChangeType("TypeLive"));
    driver.Press("z", Window::Control);
    EXPECT_EQ(GetView().Type, SimulatorView::Types::Wireframe);
}

TEST_F(PresentationWindowTest, OffersTheCopyOfADamagedProject) {
    String path = GetPath("Hall.q7p");
    // Only the recovery copy is a readable project. The file itself gets plain text, and the
    // temporary stream closes at the end of its statement, so the text is on its way to the file
    // before anything is opened.
    SaveProject(ProjectFile::GetRecoveryPath(path), u"copy");
    std::ofstream(path.ToNative()) << "no project";

    Project* project = &window->GetProject();
    // With Cancel nothing may be touched: OpenProject returns false and the project is still the
    // very same object.
    driver.Then([&] { EXPECT_TRUE(driver.Click("Cancel")); });
    EXPECT_FALSE(window->OpenProject(path));
    EXPECT_EQ(&window->GetProject(), project);

    driver.Then([&] { EXPECT_TRUE(driver.Click("OpenRecoveryCopy")); });
    EXPECT_TRUE(window->OpenProject(path));
    EXPECT_EQ(window->GetProject().ProjectName, u"copy");
    EXPECT_EQ(window->GetProject().SimulatorViews.GetCount(), 3u);

    // A file that doesn't exist brings a message with a single answer. As above, failing returns
    // false and leaves the project that was open before.
    driver.Then([&] { EXPECT_TRUE(driver.Click("Ok")); });
    EXPECT_FALSE(window->OpenProject(GetPath("missing.q7p")));
    EXPECT_EQ(window->GetProject().ProjectName, u"copy");
}

TEST_F(PresentationWindowTest, APaneGetsTheKeyboardBack) {
    const String damaged = GetPath("Hall.q7p");
    std::ofstream(damaged.ToNative()) << "no project";
    configuration.MostRecentProject.SetValue(damaged); // which is offered
    ASSERT_TRUE(driver.Menu({"View", "LayersPane"}));
    const WindowHandle pane = WindowHandle::GetFocus().GetTopLevel();
    // The pane has to be a top-level window of its own. Otherwise the checks below would also hold
    // if the focus went back to the main window.
    ASSERT_NE(pane, window->GetWindowHandle());
    // While a request is open, the focus is said to be where it returns to.
    auto isPanes = [&] { return WindowHandle::GetFocus().GetTopLevel() == pane; };
    // The outer step runs in the file dialog, where Return accepts the damaged file that is
    // offered. That brings the next request, for which the inner step is queued beforehand. In
    // both, the pane must be named as the place the focus returns to.
    driver.Then([&] {
        EXPECT_TRUE(isPanes());
        driver.Then([&] {
            EXPECT_TRUE(isPanes()) << "also from the next one";
            driver.Press("Return");
        });
        driver.Press("Return");
    });
    driver.Press("o", Window::Control);
}

TEST_F(PresentationWindowTest, TheMouseMovesTheCamera) {
    Window& view = *Window::FromHandle(WindowHandle::GetFocus());
    // The point lies away from the middle on both axes. In the middle, zooming towards the cursor
    // and zooming towards the centre would look the same.
    Vector2i size = view.GetClientSize(), point{size.x / 4, size.y / 3};
    // Finds the place in the scene that a pixel shows on the view plane. Taking it before and
    // after a movement tells whether the scene followed the cursor.
    auto getPoint = [&](Vector2i pixel) {
        return *GetView().IntersectViewPlane(pixel, uint32_t(size.x), uint32_t(size.y), {});
    };
    auto expectNear = [](const Types::Composite::Vector3f& a, const Types::Composite::Vector3f& b) {
        EXPECT_LT((a - b).GetLength(), 1e-3f);
    };
    // Drags with button 2 from the common starting point. Without a key this turns the camera;
    // while Shift is held it shifts the picture.
    auto drag = [&](Vector2i step) {
        driver.MoveTo(view.ClientToScreen(point));
        driver.PressButton(2);
        driver.MoveTo(view.ClientToScreen(point + step));
        driver.ReleaseButton(2);
    };

    // What lies under the cursor stays there.
    auto before = getPoint(point);
    {
        // The wheel event goes straight to the view, so the test holds the gate itself. The block
        // ends right after the call, which gives the gate back before the driver goes on.
        ViewGate::Input gate;
        Window::Event event;
        view.OnMouse(event, MouseEvent::Wheel, point, {2, 2}, 0);
    }
    EXPECT_LT(GetView().Camera->focalDistance, 19);
    expectNear(getPoint(point), before);

    driver.HoldKey("Shift_L", true);
    drag({30, 20});
    driver.HoldKey("Shift_L", false);
    // After shifting, the place that was under the starting pixel must be 30 pixels further right
    // and 20 further down, just like the cursor.
    expectNear(getPoint(point + Vector2i{30, 20}), before);

    // Half a degree for each pixel; near an axis the view is straight.
    EXPECT_TRUE(driver.Menu({"View", "BetaName"}));
    // 6 pixels are 3 degrees, which is near enough to the axis to count as the front view still.
    drag({0, 6});
    EXPECT_TRUE(GetView(1).IsFrontView());
    // Kept so that the wheel test below can be undone: it changes the focal distance, while the
    // drag after it is checked against exact positions.
    const ViewPlacement placement = GetView(1).Camera->GetViewPlacement();
    configuration.FreeFlightNavigation.SetValue(1);
    configuration.ZoomToCursor.SetValue(0);
    driver.MoveTo(view.ClientToScreen(point));
    driver.TurnWheel(1);
    EXPECT_NE(GetView(1).Camera->focalDistance, placement.focusDistance) << "flat views have no other way to zoom";
    // Settings outlast their Configuration object, as OptionsCountAtOnce shows, so both are put
    // back for the code and the tests that follow.
    configuration.FreeFlightNavigation.SetValue(0);
    configuration.ZoomToCursor.SetValue(1);
    {
        ViewGate::Input gate;
        GetView(1).Camera->SetViewPlacement(placement);
    }
    // 60 pixels are 30 degrees. A height of 10 fits a camera that circles the origin at a distance
    // of 20, since 20 times the sine of 30 degrees is 10. The target staying at the origin shows
    // that the camera turned around it and didn't wander off.
    drag({0, 60});
    EXPECT_NEAR(GetView(1).Camera->Transformation.Get().GetTranslation().y, 10, 0.01);
    EXPECT_NEAR(GetView(1).Camera->GetTargetPoint().GetLength(), 0, 1e-3);

    // The position is stored, the view is then changed to a section, and choosing the stored
    // position has to bring the height of 10 back.
    EXPECT_TRUE(driver.Menu({"View", "StoreCameraPosition", "StoreCamera"}));
    EXPECT_TRUE(driver.Menu({"View", "LookFrom", "LookFromSection"}));
    EXPECT_TRUE(GetView(1).IsSectionView());
    EXPECT_TRUE(driver.Menu({"View", "CameraPositions", "Camera"}));
    EXPECT_NEAR(GetView(1).Camera->Transformation.Get().GetTranslation().y, 10, 0.01);
}

TEST_F(PresentationWindowTest, InsertsSelectsAndEdits) {
    Window& view = *Window::FromHandle(WindowHandle::GetFocus());
    Vector2i size = view.GetClientSize(), middle{size.x / 2, size.y / 2}, corner{5, 5};
    auto& objects = window->GetProject().Objects;
    // A new project isn't empty, so counts are compared with this number. What is inserted goes to
    // the end, which makes the box the object at index before.
    uint32_t before = objects.GetCount();
    auto getSelected = [&] { return Selection::Count(window->GetProject()).selectedAtTop; };

    auto layer = std::make_unique<Layer>(&window->GetProject());
    // The pointer is taken before the layer is moved into the list, since the unique pointer is
    // empty afterwards. The box is then drawn on this layer, which is why locking box->Layer works
    // further down.
    window->GetProject().CurrentDrawingLayer.Set(layer.get());
    window->GetProject().Layers.Insert(std::move(layer));

    // Seen from above, the box covers the middle, once the icon of the haze machine is gone from there.
    driver.Menu({"View", "Widgets"});
    driver.Menu({"View", "Type", "TypeLive"});
    driver.Menu({"Insert", "Box"});
    ASSERT_EQ(objects.GetCount(), before + 1);
    EXPECT_EQ(getSelected(), 1u);
    driver.Click(view, corner);
    EXPECT_EQ(getSelected(), 0u);
    driver.Press("Delete"); // nothing
    EXPECT_EQ(objects.GetCount(), before + 1);
    driver.Click(view, middle);
    EXPECT_EQ(getSelected(), 1u);

    // The next frame brings the handles. What is hidden has them only where it is shown.
    auto& simulatorView = static_cast<UI::Windows::SimulatorViewWindow&>(view);
    auto& navigator = simulatorView.GetNavigator();
    // The bounds are brought up to date by a frame, not by the change itself, so the checks wait
    // for them to appear or vanish.
    auto hasHandles = [&] { return navigator.GetSelection().bounds.valid; };
    EXPECT_TRUE(driver.WaitFor(hasHandles));
    Object* box = objects[before];
    box->Hidden.Set(true);
    EXPECT_TRUE(driver.WaitFor([&] { return !hasHandles(); }));
    GetView().HiddenObjects.Set(true);
    EXPECT_TRUE(driver.WaitFor(hasHandles));
    // A filter set without any layers hides the box from this view, although HiddenObjects is on.
    // Taking the set away shows it again.
    auto layerSet = std::make_unique<FilterSet>(&window->GetProject());
    GetView().LayerSet.Set(layerSet.get()); // which has none of the layers
    window->GetProject().FilterSets.Insert(std::move(layerSet));
    EXPECT_TRUE(driver.WaitFor([&] { return !hasHandles(); }));
    GetView().LayerSet.Set(nullptr);
    EXPECT_TRUE(driver.WaitFor(hasHandles));
    // A drag is one step for undo.
    auto getX = [&] { return box->Transformation.Get().GetTranslation().x; };
    driver.Drag(view.ClientToScreen(middle), view.ClientToScreen(middle + Vector2i{100, 0}));
    EXPECT_GT(getX(), 1);
    // One undo has to bring the box back to exactly 0, however many mouse movements the drag
    // consisted of, and must leave it selected.
    driver.Press("z", Window::Control);
    EXPECT_EQ(getX(), 0);
    EXPECT_EQ(getSelected(), 1u);
    // Not once its layer has been locked.
    simulatorView.Run(UI::Windows::Command::ControlPane); // looks at the selection, as the next frame does
    box->Layer->Locked.Set(true);
    driver.Drag(view.ClientToScreen(middle), view.ClientToScreen(middle + Vector2i{100, 0}));
    EXPECT_EQ(getX(), 0);
    box->Layer->Locked.Set(false);
    // Selects the box again for the duplication that follows, now that its layer is unlocked.
    driver.Click(view, middle);

    // The first Return opens the line for editing and the second one confirms the 3. The box
    // stands at 0, so its duplicate must stand at 3.
    Choose("Edit", "DuplicateAction", [&] {
        driver.Press("Return"); // the X offset
        driver.Type("3");
        driver.Press("Return");
        driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "Duplicate");
        EXPECT_TRUE(driver.Click("Duplicate"));
    });
    ASSERT_EQ(objects.GetCount(), before + 2);
    EXPECT_EQ(objects[before + 1]->Transformation.Get().GetTranslation().x, 3);
    // The click into the empty corner clears the selection. The drag from there to the opposite
    // corner then draws a frame around both boxes and selects the two.
    driver.Click(view, corner);
    driver.Drag(view.ClientToScreen(corner), view.ClientToScreen(size - corner));
    EXPECT_EQ(getSelected(), 2u);
    // Grouping turns two objects at the top into one, so the count drops from before + 2 to before
    // + 1.
    driver.Press("g", Window::Control);
    EXPECT_EQ(objects.GetCount(), before + 1);
    driver.Press("Delete");
    EXPECT_EQ(objects.GetCount(), before);
    // The three undos take back the deletion, the grouping and the duplication. The count goes
    // from before to before + 1 with the group, to before + 2 with two boxes, and to before + 1
    // with the first box alone.
    for (int i = 0; i < 3; ++i) driver.Press("z", Window::Control);
    EXPECT_EQ(objects.GetCount(), before + 1);
}

TEST_F(PresentationWindowTest, InsertsOnWhatStandsThereFromAllSides) {
    Project& project = window->GetProject();
    auto& objects = project.Objects;
    // Nothing stands on it, although views show it while it is selected.
    auto created = FocusPlane::Create(&project);
    // The plain pointer is kept because the object is moved into the list, while the loop selects
    // it again before each insertion.
    FocusPlane* plane = created.get();
    plane->Transformation.Load(Matrix4f::Translation(0, 9, 0));
    objects.Insert(std::move(created));
    auto pipe = Truss::CreateGeneric(&project, Truss::Types::BarSection);
    pipe->Transformation.Load(Matrix4f::RotationY(Types::Pi / 2) * Matrix4f::Translation(0, 15, 0));
    objects.Insert(std::move(pipe));
    // Plots draw all that is on it far below.
    auto layer = std::make_unique<Layer>(&project);
    layer->PaperPriority.Load(Layer::BehindPriority);
    project.CurrentDrawingLayer.Set(layer.get());
    project.Layers.Insert(std::move(layer));
    // Top of the stack so far. It starts on the floor at 0 and is carried through both types and
    // all three views, so six boxes pile up. The plane at 9 and the pipe at 15 must not be taken
    // for the ground.
    float height = 0;
    for (const char* type : {"TypeLive", "TypePlot"}) {
        ChangeType(type);
        for (const char* view : {"1", "2", "3"}) {
            driver.Press(view, Window::Control);
            // The box inserted before is selected, so the selection is cleared to leave the plane
            // as the sole selected object. That is the state in which views show it.
            Selection::Clear(project);
            plane->SetSelected(true);
            driver.Menu({"Insert", "Box"});
            const Types::Composite::BoundingBox box = objects[objects.GetCount() - 1]->GetExtent({});
            EXPECT_NEAR(box.minimum.y, height, 0.01f) << type << view;
            height = box.maximum.y;
            // Half a pixel would be too much.
            EXPECT_NEAR(box.GetCentre().x, 0, 1e-4f) << type << view;
            EXPECT_NEAR(box.GetCentre().z, 0, 1e-4f) << type << view;
        }
    }
}

/// Else it would hide in the one that lies there.
TEST_F(PresentationWindowTest, InsertsBesideTrusses) {
    Project& project = window->GetProject();
    // A floor of 9 by 9 gives both trusses something to stand on, so that the second has room
    // beside the first at the same height.
    auto floor = std::make_unique<Model::Wizards::Box>(&project);
    floor->Width.Load(9);
    floor->Depth.Load(9);
    project.Objects.Insert(std::move(floor));
    Types::Composite::BoundingBox first, second;
    // Goes through pointers to the two boxes, so that the extents are written into the variables
    // and not into copies.
    for (auto* box : {&first, &second}) {
        driver.Menu({"Insert", "Truss", "TypeBarSection"});
        *box = project.Objects[project.Objects.GetCount() - 1]->GetExtent({});
    }
    EXPECT_NEAR(second.minimum.y, first.minimum.y, 0.01f);
    EXPECT_GT(second.minimum.z, first.maximum.z);
}

TEST_F(PresentationWindowTest, TakesFixturesFromTheLibrary) {
    auto& objects = window->GetProject().Objects;
    const uint32_t before = objects.GetCount();
    const Library::TableEntry &spot = *library->GetFixtures()[0], &par = *library->GetFixtures()[1];
    // Walks through the menus by kind, make and name, and serves both for inserting and for
    // replacing.
    auto choose = [&](const char* menu, const char* kind, const Library::TableEntry& fixture) {
        return driver.Menu({menu, kind, fixture.make.ToNative(), fixture.name.ToNative()});
    };
    ASSERT_TRUE(choose("Insert", "Fixtures", par));
    ASSERT_EQ(objects.GetCount(), before + 1);
    auto getName = [&] { return static_cast<Fixture*>(objects[before])->Name.Get(); };
    EXPECT_EQ(getName(), par.name);

    using namespace Model::Operations;
    // Works on what is selected, which is the par just inserted. It makes a step of its own for
    // undo.
    AttachLightingFixtureOperation::Run(window->GetProject(), StateFilter::Selected,
                                        *Library::ExampleFixtures::MakeYoke(nullptr));
    Selection::SelectSubtree(objects[before], true);
    // Opens the menu only down to the make. The fixture is clicked separately, so that the answer
    // to the message can be queued in between.
    ASSERT_TRUE(driver.Menu({"Edit", "ReplaceAction", spot.make.ToNative()}));
    driver.Then([&] { EXPECT_TRUE(driver.Click("Close")) << "it says that a spot takes no yoke"; });
    ASSERT_TRUE(driver.Click(spot.name.ToNative()));
    EXPECT_EQ(getName(), par.name);
    // Takes the yoke off again. The refused replacement must not have left a step, or this undo
    // would be spent on it and the next replacement would be refused as well.
    driver.Press("z", Window::Control);

    ASSERT_TRUE(choose("Edit", "ReplaceAction", spot));
    ASSERT_EQ(objects.GetCount(), before + 1);
    EXPECT_EQ(getName(), spot.name);
    // The first undo takes back the replacement, the second the insertion of the par, which leaves
    // the objects the project began with.
    driver.Press("z", Window::Control);
    driver.Press("z", Window::Control);
    EXPECT_EQ(objects.GetCount(), before);
}

/// Else a truss would move without its lamps, and those that take no scroller would be patched again.
TEST_F(PresentationWindowTest, SelectsNothingButNewScrollers) {
    Project& project = window->GetProject();
    auto insert = [&](uint32_t fixture) {
        const Library::TableEntry& entry = *library->GetFixtures()[fixture];
        ASSERT_TRUE(driver.Menu({"Insert", "Fixtures", entry.make.ToNative(), entry.name.ToNative()}));
    };
    const uint32_t first = project.Objects.GetCount();
    for (uint32_t fixture : {0, 1}) insert(fixture);
    auto countSelected = [&] { return Selection::Count(project).selectedAtTop; };
    {
        // Inserting the par left just that selected. The spot is added to it, so that two fixtures
        // are selected when the scroller comes.
        ViewGate::Input gate;
        Selection::SelectSubtree(project.Objects[first], true);
    }
    EXPECT_EQ(countSelected(), 2);
    insert(2);
    // The scroller goes to the front of the par, at first + 1. It is mounted on the par and not
    // listed at the top, which is why it can be selected while countSelected gives 0.
    const auto& scroller = static_cast<LightingFixture&>(*project.Objects[first + 1]).FrontMount;
    ASSERT_TRUE(scroller);
    EXPECT_TRUE(scroller->Selected);
    EXPECT_EQ(countSelected(), 0);
    // Undo removes the scroller and also restores the selection of the two fixtures.
    driver.Press("z", Window::Control);
    EXPECT_EQ(countSelected(), 2);

    // Redo mounts the scroller again, after which the par is selected by hand. This time undo has
    // to respect that newer selection: 1, not the 2 from before.
    driver.Press("y", Window::Control);
    {
        ViewGate::Input gate;
        Selection::SelectSubtree(project.Objects[first + 1], true);
    }
    driver.Press("z", Window::Control);
    EXPECT_EQ(countSelected(), 1) << "what the user selected since";
}

TEST_F(PresentationWindowTest, ChangesThePropertiesOfAllThatIsSelected) {
    Project& project = window->GetProject();
    const uint32_t first = project.Objects.GetCount();
    for (int i = 0; i < 2; ++i) driver.Menu({"Insert", "Box"});
    auto getBox = [&](uint32_t index) -> auto& {
        return static_cast<Model::Wizards::Box&>(*project.Objects[first + index]);
    };
    {
        // After the two insertions only the second box is selected, so the first is added by hand.
        ViewGate::Input gate;
        getBox(0).SetSelected(true);
    }
    Choose("Edit", "PropertiesAction", [&] {
        driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "Properties");
        WindowHandle list = WindowHandle::GetFocus();
        ASSERT_TRUE(driver.Find("Width"));
        // Clicks into the value column: 30 pixels from the right edge of the list, at the height
        // of the label. Find gives screen coordinates, so the origin of the list on the screen is
        // subtracted to get its own. The other property lists here are clicked in the same way.
        driver.Click(list, {list.GetClientSize().x - 30, (*driver.Find("Width") - list.ClientToScreen({})).y});
        driver.Type("5");
        driver.Press("Return");
        EXPECT_TRUE(driver.Click("Close"));
    });
    EXPECT_EQ(getBox(0).Width, 5);
    EXPECT_EQ(getBox(1).Width, 5);
    // A single undo returns both boxes to their width of 2, so the change to several objects is
    // one step.
    driver.Press("z", Window::Control);
    EXPECT_EQ(getBox(0).Width, 2);
    EXPECT_EQ(getBox(1).Width, 2);

    // Others that had the colour keep it.
    auto paint = [&](uint32_t box, Core::Types::Color color) {
        // ChangeSelected works on whatever is selected at that moment, so the selection is set up
        // before each call.
        UI::Support::ChangeSelected(project, Model::Wizards::WizardPart::CommonRole, [&](Material& material) {
            material.BaseColor.Load(color);
            return true;
        });
    };
    paint(0, {1, 2, 3});
    {
        ViewGate::Input gate;
        // Both boxes were painted {1, 2, 3} together. With the first one no longer selected,
        // painting the second must not reach the first, even where they had the same material.
        getBox(0).SetSelected(false);
    }
    paint(1, {4, 5, 6});
    EXPECT_EQ(UI::Support::GetColor(getBox(0).Common->Material), Core::Types::Color(1, 2, 3));
    EXPECT_EQ(UI::Support::GetColor(getBox(1).Common->Material), Core::Types::Color(4, 5, 6));

    // Each keeps its own picture where it lies.
    MaterialProperty& shown = getBox(1).Common->Material;
    UI::Support::ShowOnSelected(project, shown, Model::Wizards::WizardPart::CommonRole, [&](Material& material) {
        material.Image.Load(ImageStoredImage::Create(Imaging::Image::CreateWithNewId(1, 1, false), nullptr));
    });
    const auto place = Types::Composite::Matrix4f::Scaling(3, 2, 1);
    // Stands for a picture that the user has moved: the mapping becomes manual and has to survive
    // the changes below.
    shown.SetMappingInScene({}, place, true);
    {
        ViewGate::Input gate;
        getBox(0).SetSelected(true);
    }
    // Both boxes are selected again and get the same colour, but the picture stays with the second
    // alone. Setting a colour may not hand one object's whole material to the others.
    paint(0, {7, 8, 9});
    EXPECT_FALSE(getBox(0).Common->Material.Material->Image.Get());
    EXPECT_TRUE(shown.Material->Image.Get());
    EXPECT_EQ(UI::Support::GetColor(shown), Core::Types::Color(7, 8, 9));
    // So does what has the chosen material already.
    Model::Operations::SetMaterialOperation::Run(project, StateFilter::Selected, shown.Material.Get());
    EXPECT_TRUE(getBox(0).Common->Material.Material->Image.Get());
    EXPECT_EQ(shown.MappingStyle, MaterialProperty::MappingStyles::Manual);
    EXPECT_EQ(shown.MappingTransformation, place);
    // The next picture lies where the user laid this one.
    UI::Support::ShowOnSelected(project, shown, Model::Wizards::WizardPart::CommonRole, [&](Material& material) {
        material.Image.Load(ImageStoredImage::Create(Imaging::Image::CreateWithNewId(2, 1, false), nullptr));
    });
    EXPECT_EQ(shown.MappingStyle, MaterialProperty::MappingStyles::Manual);
    EXPECT_EQ(shown.MappingTransformation, place);
}

TEST_F(PresentationWindowTest, TakesFilmsOffScreens) {
    Project& project = window->GetProject();
    ASSERT_TRUE(driver.Menu({"Insert", "FlatScreen"}));
    auto& screen = static_cast<Model::Wizards::FlatScreen&>(*project.Objects[project.Objects.GetCount() - 1]);
    const MaterialProperty& shown = screen.Display->Material;
    // Can be called twice: the player of the first call has been removed by then, so index 0 is
    // the new one again.
    auto showFilm = [&] {
        ViewGate::Input gate;
        project.MediaPlayers.Insert(std::make_unique<MediaPlayer>(&project));
        project.MediaPlayers[0]->Name.Set(u"Film"_s);
        UI::Support::ShowOnSelected(project, shown, Model::Wizards::WizardPart::CommonRole, [&](Material& material) {
            material.VideoStream.Load(project.MediaPlayers[0]->GetBinding());
        });
    };
    // Judged by the name that the material holds for its stream, which is still there when the
    // player has been removed from the project.
    auto showsFilm = [&] { return !shown.Material->VideoStream.Get().name.IsEmpty(); };

    // Also when its player is gone.
    showFilm();
    {
        ViewGate::Input gate;
        project.MediaPlayers.Remove(project.MediaPlayers[0]);
    }
    Choose("Edit", "PropertiesAction", [&] {
        WindowHandle list = WindowHandle::GetFocus();
        ASSERT_TRUE(driver.Find("VideoSource"));
        driver.Click(list, {list.GetClientSize().x - 30, (*driver.Find("VideoSource") - list.ClientToScreen({})).y});
        // Opens no further dialog: Up and Return choose the entry in the line itself, after which
        // the material must have no film and no luminance left.
        driver.Press("Up");
        driver.Press("Return");
        EXPECT_TRUE(driver.Click("Close"));
    });
    EXPECT_FALSE(showsFilm());
    EXPECT_EQ(shown.Material->Luminance, 0);

    // A picture takes its place.
    showFilm();
    const String path = GetPath("Picture.png");
    ASSERT_TRUE(Imaging::Image::CreateWithNewId(4, 4, false)->SaveToFile(path));
    Choose("Edit", "PropertiesAction", [&] {
        // The click on Picture opens a file dialog, so the step that types the path is queued
        // first. The properties dialog stays open behind it and is closed afterwards.
        driver.Then([&] {
            driver.Type(path.ToNative());
            driver.Press("Return");
        });
        EXPECT_TRUE(driver.Click("Picture"));
        EXPECT_TRUE(driver.Click("Close"));
    });
    EXPECT_FALSE(showsFilm());
    EXPECT_TRUE(shown.Material->GetShadingTexture());
    // Setting the picture and dropping the film are one step: a single undo brings the film back.
    driver.Press("z", Window::Control);
    EXPECT_TRUE(showsFilm());
}

TEST_F(PresentationWindowTest, ShapesPolygonsByTheirCorners) {
    driver.Menu({"Insert", "Polygon"});
    Project& project = window->GetProject();
    auto& polygon = static_cast<Model::Wizards::Polygon&>(*project.Objects[project.Objects.GetCount() - 1]);
    auto corners = UI::Support::MakeParameterCell(polygon, 0);
    // Corners are separated by a bar and their coordinates by a semicolon. A coordinate may be a
    // calculation: 1+1 gives the third corner, (0, 2).
    EXPECT_TRUE(corners->EnterText(u"0; 0 | 3; 0 | 0; 1+1"_s));
    ASSERT_EQ(polygon.Outline.Get().GetCount(), 3u);
    EXPECT_EQ(polygon.Outline.Get().AsSpan()[2], Types::Composite::Vector2f(0, 2));
    const String text = corners->GetText();
    // Refused in turn: two corners only, a corner with one coordinate, a coordinate that isn't a
    // number, and no text. Each refusal has to leave the outline as it was, which the text shows
    // at the end.
    for (const char16_t* wrong : {u"1; 1 | 2; 2", u"1; 1 | 2 | 3; 3", u"1; 1 | 2; 2 | 3; x", u""}) {
        EXPECT_FALSE(corners->EnterText(String::FromLiteral(wrong)));
    }
    EXPECT_EQ(corners->GetText(), text);
}

TEST_F(PresentationWindowTest, GivesAViewAPlotStyleOfItsOwn) {
    Choose("View", "ViewSettings", [&] {
        // The settings of a plot style are absent until the view has a style. AddStyle creates
        // one, and its lines may appear a little later, hence the wait.
        EXPECT_FALSE(driver.Find("FixtureUnit"));
        driver.Click("AddStyle");
        EXPECT_TRUE(driver.WaitFor([&] { return driver.Find("SymbolScale").has_value(); }));
        driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "ViewSettings");
        EXPECT_TRUE(driver.Click("Close"));
    });
    ASSERT_EQ(window->GetProject().PlotStyles.GetCount(), 1u);
    EXPECT_TRUE(GetView().PlotStyle);
    // Creating the style and giving it to the view are one step, so one undo removes both.
    driver.Press("z", Window::Control);
    EXPECT_FALSE(GetView().PlotStyle);
    EXPECT_TRUE(window->GetProject().PlotStyles.IsEmpty());
}

TEST_F(PresentationWindowTest, ShowsAnotherViewInAWindowOfItsOwn) {
    // Settles first, so that the focus has reached a window just opened. The result is null if
    // something other than a view has the focus.
    auto getFocused = [&] {
        driver.Settle();
        return dynamic_cast<UI::Windows::SimulatorViewWindow*>(Window::FromHandle(WindowHandle::GetFocus()));
    };
    WindowHandle mainView = *getFocused();
    // The items have the same names as those before them.
    auto open = [&](int number) {
        EXPECT_TRUE(driver.Menu({"View", "OpenView"}));
        // Chooses by position: one Down reaches the first view, so number 1 takes two and opens
        // the second.
        for (int i = 0; i <= number; ++i) driver.Press("Down");
        driver.Press("Return");
    };
    open(1);
    UI::Windows::SimulatorViewWindow* second = getFocused();
    ASSERT_TRUE(second);
    EXPECT_NE(second->GetTopLevel(), window->GetTopLevel());
    EXPECT_EQ(second->GetView(), &GetView(1));
    // Shortcuts mean the view that has the focus.
    driver.Press("k", Window::Control);
    EXPECT_TRUE(second->GetWidgets().IsControlPaneShown());
    // The handle is kept because the pointer can't be used once the window is gone, while a handle
    // can still be asked whether its window exists.
    WindowHandle handle = *second;
    driver.Press("n", Window::Control);
    driver.Settle();
    EXPECT_FALSE(handle) << "goes with its project";
    EXPECT_FALSE(mainView);
    open(2);
    second = getFocused();
    ASSERT_TRUE(second);
    EXPECT_EQ(second->GetView(), &GetView(2)); // it closes with the main window
}

TEST_F(PresentationWindowTest, WindowsOfViewsStandWhereTheyStoodInTheFile) {
    auto open = [&] {
        EXPECT_TRUE(driver.Menu({"View", "OpenView"}));
        for (const char* key : {"Down", "Return"}) driver.Press(key);
        driver.Settle();
        return WindowHandle::GetFocus().GetTopLevel();
    };
    WindowHandle shown = open();
    // The window is moved, resized and closed before saving. Its place therefore has to be
    // remembered in the project when it closes, and be read back from the file: the width of 500
    // must return.
    shown.Move(20, 30, 500, 300);
    shown.Destroy();
    ASSERT_TRUE(ProjectFile::Save(window->GetProject(), GetPath("Views.q7p")));
    window->OpenFirst(GetPath("Views.q7p"));
    driver.Settle();
    EXPECT_EQ(open().GetClientSize().x, 500);
}

TEST_F(PresentationWindowTest, StoresTheViewThatWasUsedLast) {
    EXPECT_TRUE(driver.Menu({"View", "OpenView"}));
    for (const char* key : {"Down", "Down", "Return"}) driver.Press(key);
    WindowHandle::GetFocus().GetTopLevel().Move(0, 600, 320, 200); // beside the pane
    driver.Settle();
    // Raising the main window gives it the focus, but must not make its view count as the one used
    // last. The position stored below still comes from view 1.
    window->BringToTop(); // as a click into its menu does
    driver.Settle();
    EXPECT_TRUE(driver.Menu({"View", "CameraCatalogsPane"}));
    EXPECT_TRUE(driver.Click("Add"));
    driver.Press("Return");
    EXPECT_TRUE(driver.Click("AddPosition"));
    const auto& positions = window->GetProject().CameraPositionCatalogs[0]->Positions;
    ASSERT_EQ(positions.GetCount(), 1u);
    EXPECT_EQ(positions[0]->Transformation, GetView(1).Camera->Transformation.Get());
    // Control+1 does count as using a view, so the next position comes from view 0, although the
    // key was pressed in the pane.
    driver.Press("1", Window::Control); // the main window's, from within the pane
    driver.Settle();
    EXPECT_TRUE(driver.Click("AddPosition"));
    ASSERT_EQ(positions.GetCount(), 2u);
    EXPECT_EQ(positions[1]->Transformation, GetView(0).Camera->Transformation.Get());
}

TEST_F(PresentationWindowTest, OptionsCountAtOnce) {
    auto click = [&](const char* name) {
        WindowHandle list = WindowHandle::GetFocus();
        driver.Click(list, {list.GetClientSize().x - 30, (*driver.Find(name) - list.ClientToScreen({})).y});
    };
    // The values are checked while the dialog is still open, as each change has to take effect
    // without waiting for Close.
    Choose("File", "Options", [&] {
        click("SlidingEdges");
        EXPECT_EQ(configuration.SlidingEdges.GetValue(), 0);
        click("RotationSnapAngle");
        driver.Type("15");
        driver.Press("Return");
        EXPECT_NEAR(configuration.RotationSnapAngle.GetValue(), 15, 1e-4f);
        driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "Options");
        EXPECT_TRUE(driver.Click("Close"));
    });
    // A second object finds the changed value, so it was stored outside the first. For the same
    // reason both settings are put back at the end.
    UI::Support::Configuration later;
    EXPECT_EQ(later.SlidingEdges.GetValue(), 0);
    configuration.SlidingEdges.SetValue(1);
    configuration.RotationSnapAngle.SetValue(5);
}

TEST_F(PresentationWindowTest, ArrangesWhatIsSelectedByDialogs) {
    auto& objects = window->GetProject().Objects;
    const uint32_t first = objects.GetCount();
    EXPECT_TRUE(driver.Menu({"View", "BetaName"})); // from the front
    for (int i = 0; i < 3; ++i) driver.Menu({"Insert", "Box"});
    {
        ViewGate::Input gate;
        const float places[] = {0, 1, 5};
        for (uint32_t i = 0; i < 3; ++i) {
            // The boxes stand at 0, 1 and 5 from left to right and at heights 0, 1 and 2, so that
            // spreading and aligning each have something to do.
            objects[first + i]->Transformation.Set(Matrix4f::Translation(places[i], float(i), 0));
            objects[first + i]->SetSelected(true);
        }
    }
    auto getPlace = [&](uint32_t box) { return objects[first + box]->Transformation.Get().GetTranslation(); };
    auto arrange = [&](const char* item, std::initializer_list<const char*> clicks) {
        Choose("Edit", item, [&] {
            driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), item);
            for (const char* button : clicks) EXPECT_TRUE(driver.Click(button)) << button;
        });
    };
    arrange("SpreadEven", {"Horizontal"});
    // The outer boxes stay at 0 and 5, and the middle one moves to (0 + 5) / 2 = 2.5.
    EXPECT_NEAR(getPlace(1).x, 2.5f, 1e-4f);
    Choose("Edit", "Align", [&] {
        // The button is reached by Tab here, which makes this depend on the order of the buttons.
        // Aligned at the top, the lowest box rises to 2, the height of the highest.
        for (int i = 0; i < 4; ++i) driver.Press("Tab");
        driver.Press("Return"); // on HorizontalTop
    });
    EXPECT_NEAR(getPlace(0).y, 2, 1e-4f);
    window->GetProject().MirrorDuplicate.Set(true, false);
    arrange("Mirror", {"Mirror"});
    ASSERT_EQ(objects.GetCount(), first + 6);
    // With duplicates the originals stay and three copies are added. The copy of the box at 0 is
    // mirrored at 2.5 and lands at 2 * 2.5 - 0 = 5.
    EXPECT_NEAR(getPlace(3).x, 5, 1e-4f) << "the middle is at 2.5";
    driver.Press("z", Window::Control);
    EXPECT_EQ(objects.GetCount(), first + 3);
    {
        ViewGate::Input gate;
        // Selects the first box for the transformation after the copies have been undone. Its
        // place is read before, so the check is for a shift by 10 and not for a fixed position.
        objects[first]->SetSelected(true);
    }
    const float before = getPlace(0).x;

    Choose("Edit", "TransformAction", [&] {
        driver.Press("Down"); // behind the kind
        driver.Press("Return");
        driver.Type("10");
        driver.Press("Return");
        driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "Transform");
        EXPECT_TRUE(driver.Click("Transform"));
    });
    EXPECT_NEAR(getPlace(0).x, before + 10, 1e-4f);
}

TEST_F(PresentationWindowTest, NumbersAndPatchesWhatIsSelected) {
    Project& project = window->GetProject();
    Choose("Insert", "InsertUniverses", [&] {
        driver.Type("2");
        driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "AddUniverses");
        driver.Press("Return");
    });
    ASSERT_EQ(project.DmxUniverses.GetCount(), 2u);
    EXPECT_EQ(project.DmxUniverses[1]->Name, u"2");

    // The haze machine, and a box that has nothing to patch.
    driver.Menu({"Insert", "Box"});
    auto* smoke = dynamic_cast<Smoke*>(project.Objects[0]);
    ASSERT_TRUE(smoke);
    {
        ViewGate::Input gate;
        smoke->SetSelected(true);
    }
    // Counted before patching, to show that the whole dialog makes one step, with two objects
    // selected.
    const uint32_t steps = project.GetUndo().GetUndoCount();
    Choose("Edit", "PatchAction", [&] {
        driver.Press("Return"); // the start address
        // Means universe 2, address 17. It needs the second of the universes inserted above.
        driver.Type("2.17");
        driver.Press("Return");
        driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "Patch");
        EXPECT_TRUE(driver.Click("Patch"));
    });
    EXPECT_EQ(smoke->Patch.GetPatchText(), u"2.17");
    EXPECT_EQ(project.GetUndo().GetUndoCount(), steps + 1);
    EXPECT_TRUE(driver.Menu({"Edit", "UnpatchAction"}));
    EXPECT_FALSE(smoke->Patch.Universe);

    Choose("Edit", "UnitAction", [&] {
        driver.Press("Return"); // the prefix
        // The prefix is put before a running number, which gives A1 for the first.
        driver.Type("A");
        driver.Press("Return");
        driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "SequentialUnit");
        EXPECT_TRUE(driver.Click("Unit"));
    });
    EXPECT_EQ(project.Objects[1]->Unit, u"A1");
}

TEST_F(PresentationWindowTest, PatchesTheFirstLampsOfAProject) {
    auto* smoke = dynamic_cast<Smoke*>(window->GetProject().Objects[0]);
    ASSERT_TRUE(smoke);
    {
        ViewGate::Input gate;
        smoke->SetSelected(true);
    }
    Choose("Edit", "PatchAction", [&] {
        // The project has no universe yet, so the dialog must be able to add one. Patching then
        // starts at the first address of the first universe, 1.1. The click on Patch is queued
        // before Add, which opens something of its own.
        driver.Then([&] { EXPECT_TRUE(driver.Click("Patch")); });
        EXPECT_TRUE(driver.Click("Add")); // a universe
    });
    EXPECT_EQ(smoke->Patch.GetPatchText(), u"1.1");
}

TEST_F(PresentationWindowTest, ClicksOnThePaneStayThere) {
    Window& view = *Window::FromHandle(WindowHandle::GetFocus());
    // A place near the lower left, which the pane covers while it is shown. The same click is made
    // twice: with the pane it must leave the box selected, without the pane it reaches the empty
    // view and clears the selection.
    Vector2i corner{10, view.GetClientSize().y - 60};
    driver.Menu({"Insert", "Box"});
    EXPECT_TRUE(driver.Menu({"View", "ControlPane"}));
    driver.Click(view, corner);
    EXPECT_EQ(Selection::Count(window->GetProject()).selectedAtTop, 1u);
    EXPECT_TRUE(driver.Menu({"View", "ControlPane"}));
    driver.Click(view, corner);
    EXPECT_EQ(Selection::Count(window->GetProject()).selectedAtTop, 0u);
}

TEST_F(PresentationWindowTest, KeysTypedIntoThePaneStayThere) {
    auto* view = dynamic_cast<UI::Windows::SimulatorViewWindow*>(Window::FromHandle(WindowHandle::GetFocus()));
    ASSERT_TRUE(view);
    Project& project = window->GetProject();
    {
        ViewGate::Input gate;
        project.Objects.Insert(Library::ExampleFixtures::MakeSpot(&project));
        project.Objects[project.Objects.GetCount() - 1]->SetSelected(true);
    }
    // Counted after the spot has been inserted, so there is a step that a misdirected Control+Z
    // would take back.
    const uint32_t steps = project.GetUndo().GetUndoCount();
    driver.Press("k", Window::Control);
    auto* box = TestStage::Find<UI::Support::GxUiEditBox>(view->GetWidgets().GetControlPane(), u"Zoom");
    ASSERT_TRUE(box);
    {
        ViewGate::Input gate;
        box->GetSpace().SetFocus(box);
    }
    driver.Type("2");
    // With the focus in the edit box, Control+Z belongs to the box: the project keeps its steps,
    // and the text stays because it hasn't been confirmed.
    driver.Press("z", Window::Control);
    ASSERT_EQ(project.GetUndo().GetUndoCount(), steps);
    EXPECT_EQ(box->GetText(), u"2");
    driver.Press("k", Window::Control); // nobody sees the text any more
    // Once the pane is hidden the shortcut belongs to the project again, and exactly one step is
    // undone.
    driver.Press("z", Window::Control);
    EXPECT_EQ(project.GetUndo().GetUndoCount(), steps - 1);
}

/// From lamps that hang in the dark to a fan of green beams.
TEST_F(PresentationWindowTest, LightsLampsFromTheFirstClick) {
    using UI::Support::GxUiSlider;
    String path = GetPath("FirstLight.q7p");
    ASSERT_TRUE(ProjectFile::Save(*TestStage::MakeFirstLight(), path));
    ASSERT_TRUE(window->OpenProject(path));
    UI::Windows::SimulatorViewWindow* view = nullptr;
    auto useView = [&] {
        driver.Settle();
        view = dynamic_cast<UI::Windows::SimulatorViewWindow*>(Window::FromHandle(WindowHandle::GetFocus()));
        return view != nullptr;
    };
    ASSERT_TRUE(useView());
    // Turns metres into pixels. The height of the view shows 8 metres, with the lower edge at -1
    // and x counted from the middle. In a view 800 pixels high a metre is 100 pixels, so y = 5.5
    // lies at 800 - 650 = 150.
    auto getPixel = [&](float x, float y) {
        Vector2i size = view->GetClientSize();
        float metre = float(size.y) / 8;
        return Vector2i{size.x / 2 + int32_t(x * metre), size.y - int32_t((y + 1) * metre)};
    };
    // Straight to the view, since only an X server has a pointer that runs on while a slider holds it.
    auto drag = [&](Vector2i from, Vector2i to, uint32_t modifiers = 0) {
        // Sends press, move and release one by one, each holding the gate for itself. With equal
        // points this is a plain click, which is how press uses it.
        for (auto [kind, point] :
             {std::pair(MouseEvent::LeftDown, from), {MouseEvent::Move, to}, {MouseEvent::LeftUp, to}}) {
            ViewGate::Input gate;
            Window::Event event;
            view->OnMouse(event, kind, point, {}, modifiers);
        }
    };
    auto level = [&](uint32_t lamp, uint32_t channel) {
        // Each lamp takes 8 channels, and channels count from 1 while the levels count from 0.
        // Channel 2 of lamp 3 is therefore level 3 * 8 + 2 - 1 = 25.
        return int32_t(window->GetProject().DmxUniverses[0]->GetLevels()[lamp * 8 + channel - 1]);
    };
    auto waitForLevel = [&](uint32_t channel, int32_t expected) {
        // Looks at the first and the last of the four lamps, so a command that reached only part
        // of the selection would not pass.
        return driver.WaitFor([&] { return level(0, channel) == expected && level(3, channel) == expected; });
    };

    drag(getPixel(-3.5f, 5.5f), getPixel(3.5f, 4));
    ASSERT_EQ(Selection::Count(window->GetProject()).selectedAtTop, 4u);

    auto choose = [&](const char* item, std::function<void()> steps) {
        EXPECT_TRUE(driver.Click("Edit"));
        driver.Then(std::move(steps));
        EXPECT_TRUE(driver.Click(item));
    };
    auto clickValue = [&](const char* name) {
        WindowHandle list = WindowHandle::GetFocus();
        driver.Click(list, {list.GetClientSize().x - 30, (*driver.Find(name) - list.ClientToScreen({})).y});
    };
    choose("ChannelAction", [&] {
        clickValue("Start");
        driver.Type("101");
        driver.Press("Return");
        EXPECT_TRUE(driver.Click("Channel"));
    });
    choose("PatchAction", [&] {
        clickValue("StartAddress");
        driver.Type("1.1");
        driver.Press("Return");
        driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "FirstLightPatch");
        EXPECT_TRUE(driver.Click("Patch"));
    });
    std::vector<std::string> addresses;
    for (Object* object : window->GetProject().Objects) {
        auto* lamp = dynamic_cast<LightingFixture*>(object);
        if (lamp) addresses.push_back(lamp->Controllers[0]->Patch.GetPatchText().ToNative());
    }
    // The lamps are 8 channels apart and follow the order of the objects, which level relies on
    // when it counts them.
    EXPECT_EQ(addresses, (std::vector<std::string>{"1.1", "1.9", "1.17", "1.25"}));

    EXPECT_TRUE(driver.Menu({"View", "ControlPane"}));
    auto getPane = [&]() -> const auto& {
        return view->GetWidgets().GetControlPane();
    };
    ASSERT_EQ(getPane().GetFixtureWindows().size(), 1u);
    // The commands in the order in which they stand.
    enum { Off = 3, On = 4, HomeAll = 6 };
    auto press = [&](size_t button) {
        std::vector<UI::Support::GxUiWindow*> all;
        TestStage::Collect(*getPane().GetChildren()[0], all);
        // Keeps just the buttons under the first child of the pane, in their order. The numbers of
        // the enum above are positions in this list, so they have to change along with the
        // buttons.
        std::erase_if(all, [](auto* next) { return !dynamic_cast<UI::Support::GxUiButton*>(next); });
        Vector2i middle{all[button]->GetWidth() / 2, all[button]->GetHeight() / 2};
        middle = middle + all[button]->GetAbsolutePosition();
        drag(middle, middle);
    };
    /// By a part of its length.
    auto slide = [&](const char16_t* title, size_t index, float part, uint32_t modifiers = 0) {
        auto find = [&] { return TestStage::Find<GxUiSlider>(getPane(), title, index); };
        // The slider may not be there yet, or may have no value, until a frame has caught up with
        // the selection. It is looked up again each time instead of being kept, so no pointer
        // outlives a rebuilt pane.
        ASSERT_TRUE(driver.WaitFor([&] { return find() && find()->GetValue(); }));
        GxUiSlider& slider = *find();
        Vector2i from =
            slider.GetAbsolutePosition() +
            Vector2i{3 + int32_t(float(slider.GetWidth() - 6) * *slider.GetValue()), slider.GetHeight() / 2};
        // The drag starts at the handle, found from the value with 3 pixels of margin on either
        // side. The pointer then travels twice the part asked for: a slider 204 pixels wide and a
        // part of 1/3 give 200 / 3 * 2, so 133 pixels.
        drag(from, from + Vector2i{int32_t(float(slider.GetWidth() - 4) * part * 2), 0}, modifiers);
    };

    press(HomeAll);
    for (uint32_t channel : {2, 3, 4, 5}) EXPECT_TRUE(waitForLevel(channel, 255)) << channel;
    // Half of 255 is 127.5, and the tolerance lets it be rounded to 127 or 128.
    for (uint32_t channel : {6, 7}) EXPECT_NEAR(level(2, channel), 127.5f, 0.6f);
    // The second slider named Light takes the white to full red: 255, 0, 0 on channels 3 to 5.
    // Moving the first one by a third then goes on from red to green.
    slide(u"Light", 1, 1);
    EXPECT_TRUE(waitForLevel(4, 0));
    EXPECT_EQ((std::vector{level(1, 3), level(1, 4), level(1, 5)}), (std::vector{255, 0, 0}));
    slide(u"Light", 0, 1 / 3.0f);
    EXPECT_TRUE(waitForLevel(4, 255));
    EXPECT_NEAR(level(1, 3), 0, 6); // a pixel is more than a level
    EXPECT_NEAR(level(1, 5), 0, 6);

    // The slider comes home with the heads.
    EXPECT_TRUE(driver.WaitFor([&] {
        return std::abs(TestStage::Find<GxUiSlider>(getPane(), u"Pan")->GetValue().value_or(0) - 0.5f) < 0.01f;
    }));
    // With Control the slider spreads the lamps instead of moving them together. A quarter to
    // either side of the middle gives 0.25, 0.417, 0.583 and 0.75, which times 255 are the four
    // levels expected below.
    slide(u"Pan", 0, 0.25f, Window::Control);
    const int32_t fan[] = {64, 106, 149, 191};
    for (uint32_t lamp = 0; lamp < 4; ++lamp) EXPECT_NEAR(level(lamp, 6), fan[lamp], 1) << lamp;

    press(Off);
    EXPECT_TRUE(waitForLevel(2, 0));
    // Switching off touches the brightness alone. The green stays at 255, so On can bring the same
    // light back.
    EXPECT_EQ(level(3, 4), 255);
    press(On);
    EXPECT_TRUE(waitForLevel(2, 255));
    driver.Screenshot(*window, "FirstLight");
    driver.Press("s", Window::Control);
    // Another project comes in between, so that the levels checked after opening can't be left
    // over from before but must come from the file.
    driver.Menu({"File", "New"});
    ASSERT_TRUE(window->OpenProject(path));
    EXPECT_EQ(level(3, 2), 255);
    EXPECT_EQ(level(3, 4), 255);
    EXPECT_NEAR(level(3, 6), 191, 1);
}

TEST_F(PresentationWindowTest, LightSetByHandIsKept) {
    String path = GetPath("FirstLight.q7p");
    window->SetProject(TestStage::MakeFirstLight());
    driver.Settle();
    auto* view = dynamic_cast<UI::Windows::SimulatorViewWindow*>(Window::FromHandle(WindowHandle::GetFocus()));
    ASSERT_TRUE(view);
    // Collects the lamps anew on each call, since opening the file further down replaces them with
    // other objects.
    auto getLamps = [&] {
        std::vector<LightingFixture*> lamps;
        for (Object* object : window->GetProject().Objects) {
            if (auto* lamp = dynamic_cast<LightingFixture*>(object)) lamps.push_back(lamp);
        }
        return lamps;
    };
    for (LightingFixture* lamp : getLamps()) lamp->SetSelected(true);
    driver.Press("k", Window::Control);
    // Selecting the lamps and showing the pane shall not count, so that the star below can come
    // only from the light.
    window->GetProject().GetUndo().SetSaved();
    {
        ViewGate::Input gate;
        // The view gives out its pane as const, while applying a command changes it.
        auto& pane = const_cast<UI::Support::ControlPane::Pane&>(view->GetWidgets().GetControlPane());
        pane.Apply(UI::Support::ControlPane::LightCommand::HomeAll);
    }
    driver.Settle();
    EXPECT_TRUE(IsMarkedChanged());
    driver.Press("z", Window::Control);
    EXPECT_FALSE(IsMarkedChanged());
    driver.Press("y", Window::Control);
    EXPECT_TRUE(IsMarkedChanged());

    // Saving tells that there is no place for it, and offers one.
    auto isLit = [](LightingFixture* lamp) { return lamp->IsLitWithoutAddress(); };
    ASSERT_TRUE(driver.WaitFor([&] { return std::ranges::all_of(getLamps(), isLit); }));
    // Three requests come one after another and are answered from outside in: the question about
    // lamps without an address, the patch dialog, and the file dialog for a project that has no
    // file yet. Each step queues the next before its own click.
    driver.Then([&] {
        driver.Then([&] {
            driver.Then([&] {
                driver.Press("a", Window::Control);
                driver.Type(path.ToNative());
                driver.Press("Return");
            });
            EXPECT_TRUE(driver.Click("Patch"));
        });
        driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "LitWithoutAddress");
        EXPECT_TRUE(driver.Click("Patch"));
    });
    // The patch dialog starts from this address, so its button can be clicked without typing
    // anything. It has to be set before Control+S opens the chain of dialogs.
    window->GetProject().PatchStartAddress.Set(window->GetProject().DmxUniverses[0], 0, false);
    driver.Press("s", Window::Control);
    EXPECT_FALSE(IsMarkedChanged());
    ASSERT_TRUE(window->OpenProject(path));
    auto shines = [](LightingFixture* lamp) {
        // The check for cells comes first, because a lamp has none until its state has been
        // applied, and the first one must not be read then.
        return !lamp->AppliedMechanicalState.cells.empty() && lamp->AppliedMechanicalState.cells[0].color.red > 0;
    };
    EXPECT_TRUE(driver.WaitFor([&] { return std::ranges::all_of(getLamps(), shines); }));
}

/// Frames go on while lamps are selected, deleted, brought back and given other modes.
TEST_F(PresentationWindowTest, ThePaneFollowsWhatHappensBetweenFrames) {
    String path = GetPath("Rig.q7p");
    std::unique_ptr<Project> rig = Library::MakeExampleRig();
    rig->SimulatorViews[0]->Type.Load(SimulatorView::Types::Wireframe);
    ASSERT_TRUE(ProjectFile::Save(*rig, path));
    ASSERT_TRUE(window->OpenProject(path));
    driver.Settle();
    auto* view = dynamic_cast<UI::Windows::SimulatorViewWindow*>(Window::FromHandle(WindowHandle::GetFocus()));
    ASSERT_TRUE(view);
    Project& project = window->GetProject();
    const UI::Support::ControlPane::Pane& pane = view->GetWidgets().GetControlPane();
    driver.Press("k", Window::Control);
    ASSERT_TRUE(pane.IsVisible());
    // The seed is fixed and the numbers are used by remainder, without a distribution from the
    // library, so each run makes the same changes and the step named in a failure can be found
    // again.
    std::mt19937 random(11);
    for (int step = 0; step < 150; ++step) {
        uint32_t count = project.Objects.GetCount();
        // The number of objects may fall to zero, where taking a remainder would be undefined. The
        // pointer is also null when the chosen object isn't a lighting fixture, and the cases that
        // need a lamp then do nothing.
        auto* lamp = count ? dynamic_cast<LightingFixture*>(project.Objects[random() % count]) : nullptr;
        switch (random() % 10) {
        case 0:
            driver.Press("k", Window::Control); // shows or hides it
            break;
        case 1:
            if (lamp) project.Objects.Remove(lamp);
            break;
        // Undo has two of the ten numbers and deletion one, so lamps that were removed also come
        // back.
        case 2:
        case 3:
            project.GetUndo().Undo();
            break;
        case 4:
            if (lamp) lamp->Controllers[0]->ActiveMode.Set(int32_t(random() % lamp->Controllers[0]->modes.size()));
            break;
        case 5: {
            ViewGate::Input gate;
            const_cast<UI::Support::ControlPane::Pane&>(pane).SetByType(random() % 2);
            break;
        }
        // The numbers 6 to 9 end here, so four in ten steps select or deselect a lamp, which is
        // what the pane follows.
        default:
            if (lamp) lamp->Selected.Set(!lamp->Selected);
        }
        if (random() % 4) continue; // several changes within a frame
        driver.Settle();
        ViewGate::Input gate;
        // A hidden pane isn't compared, since its windows needn't follow the selection until it is
        // shown again.
        if (!pane.IsVisible()) continue;
        for (Object* object : project.Objects) {
            auto* shown = dynamic_cast<LightingFixture*>(object);
            if (!shown) continue;
            auto windows = std::ranges::count_if(pane.GetFixtureWindows(),
                                                 [&](const auto& next) { return next->Contains(*shown); });
            // A selected lamp must be in exactly one window of the pane and any other in none.
            // This finds leftovers of deselected or deleted lamps as well as lamps listed twice.
            ASSERT_EQ(windows, shown->Selected ? 1 : 0) << step;
        }
    }
}
