/*
 * Runs the commands of the simulator view on projects in memory and checks when they are offered
 * and what they change. The mask from GetMask goes into GetState, which tells whether a choice can
 * be made, and Run carries it out in a context of project, view and a source of points. One long
 * test mixes random commands with other operations and compares saved files after undo, redo and
 * loading. The others build small scenes to check how textures are fitted, what a selection
 * enables and where the camera ends up.
 */
#include "UI/Windows/SimulatorViewCommands.h"

#include "Library/ExampleRig.h"
#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Labels/Measure.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/ProjectFile.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Surfaces/MappingRegion.h"
#include "Model/Base/Trusses/TrussShape.h"
#include "Model/Operations/AddUniversesOperation.h"
#include "Model/Operations/AssignOperations.h"
#include "Model/Operations/GetSelectionObjectsOperation.h"
#include "Model/Operations/GetSelectionUniversePatchablesOperation.h"
#include "Model/Operations/InsertToolOperation.h"
#include "Model/Operations/MirrorOperation.h"
#include "Model/Operations/PatchOperation.h"
#include "Model/Operations/Selection.h"
#include "Model/Operations/TransformOperation.h"
#include "Model/Wizards/Box.h"
#include "Model/Wizards/Panel.h"
#include "Model/Wizards/WizardFactory.h"
#include "UI/Support/Navigator/Navigator.h"
#include "UI/Windows/NavigatorCapabilities.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <random>
#include <set>

using namespace Model::Base;
using namespace Model::Operations;
using UI::Windows::Command;
using UI::Windows::MainMenu;
using UI::Windows::SimulatorViewCommands;

namespace {

// Answers the prompts of a patch without a user: it confirms, and on overflow it lets the patch
// continue until complete. The random steps would otherwise have nobody to ask.
struct PatchWithoutQuestions final : PatchOperation::PromptHandler {
    bool ConfirmPatch(const PatchOperation&) override { return true; }
    Overflow ResolveOverflow(const PatchOperation&, const DmxUniverse&, const DmxUniverse*) override {
        return Overflow::ContinueUntilComplete;
    }
};

/// Commands that need no dialog, each with how many numbers it has.
const std::pair<Command, int32_t> Commands[] = {
    {Command::Delete, 1},
    {Command::Group, 1},
    {Command::Ungroup, 1},
    {Command::ReleaseFromGroup, 1},
    {Command::Unpatch, 1},
    {Command::RemoveFilters, 1},
    {Command::RemoveGobos, 1},
    {Command::ReplaceWithTruss, int32_t(TrussType::GetAll().size())},
    {Command::ClearPlotAdjustments, 1},
    {Command::MapMaterial, 1},
    {Command::MapToExtents, 1},
    {Command::ResetMapping, 1},
    {Command::HideDistractingEdges, 1},
    {Command::ConvertLinesToPipes, 1},
    {Command::Split, 1},
    {Command::Insert, int32_t(Model::Wizards::WizardFactory::GetKinds().size())},
    {Command::InsertTruss, int32_t(TrussType::GetAll().size())},
    {Command::InsertTool, int32_t(InsertToolOperation::GetKinds().size())},
    {Command::ViewType, 4},
    {Command::StoreCamera, 3},
    {Command::ToggleViewOption, 7},
};

} // namespace

/// What neither the view nor a window knows would be grey for ever.
TEST(SimulatorViewCommandsTest, ServesWhatWindowsDoNot) {
    std::unique_ptr<Project> project = Library::MakeExampleRig();
    MainMenu menu(*project);
    std::set<Command> others;
    // The menu asks for the state of its choices through this callback, which passes the answer on
    // and notes the commands that the view doesn't serve. An empty mask will do, as only NotServed
    // matters here.
    menu.Update([&](MainMenu::Choice choice) {
        const auto state = SimulatorViewCommands::GetState(*project, *project->SimulatorViews[0], {}, choice);
        if (state == MainMenu::NotServed) others.insert(choice.command);
        return state;
    });
    using enum Command;
    // The sets must match exactly. The test fails when a command is served by neither side, and
    // also when the view starts to serve one that is still listed here.
    const std::set ofWindows{New,         Open,       Save,     SaveAs, ProjectInformation,
                             Options,     Quit,       Undo,     Redo,   SelectMappingRegion,
                             ShowView,    OpenView,   ToolPane, About,  RenderingSettings,
                             ControlPane, RenderImage};
    EXPECT_EQ(others, ofWindows);
}

/// Whatever users do to a show, one step back gives the show that was there before, and one step forward the new one.
TEST(SimulatorViewCommandsTest, EverythingCanBeUndone) {
    std::unique_ptr<Project> project = Library::MakeExampleRig();
    SimulatorView& view = *project->SimulatorViews[0];
    // The process number keeps test runs that share the temporary folder from writing over each
    // other's file.
    const std::string path = testing::TempDir() + "undo" + std::to_string(getpid()) + ".q7p";
    const auto filePath = Core::Types::String::FromNative(path);
    // Saves the project and returns the bytes of the file, so two states are equal when their
    // files are. The project is captured by reference, so after the reload at the end the same
    // call saves the loaded one.
    auto save = [&] {
        EXPECT_TRUE(ProjectFile::Save(*project, filePath));
        std::ifstream file(path, std::ios::binary);
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    // The fixed seed repeats the same steps on each run of a build, so a failure can be reproduced
    // by its step number.
    std::mt19937 random(3);
    auto getPoint = [&] {
        // Gives coordinates from -5 to 4.75 in steps of a quarter: a remainder of 26 becomes 26 /
        // 4 - 5 = 1.5. Quarters are exact in a float, so the points carry no rounding of their
        // own.
        auto next = [&] { return float(random() % 40) / 4 - 5; };
        return Core::Types::Composite::Vector3f(next(), next(), next());
    };
    const SimulatorViewCommands::Context context{*project, view, {}, getPoint, {}};
    PatchWithoutQuestions prompt;
    // The haze fills the stage from the first edit on.
    SimulatorViewCommands::Run(context, {Command::Insert, 0});
    // Taken after the haze is inserted, so that first edit belongs to the starting state and is
    // not compared.
    std::string before = save();
    const std::pair<const char*, std::function<void()>> others[] = {
        {"duplicate", [&] { Selection::DuplicateSelected(*project, getPoint(), getPoint(), {}, 2); }},
        {"mirror",
         [&] {
             MirrorOperation::Run(*project, getPoint(), {1, 0, 0}, {0, 1, 0});
         }},
        {"number units", [&] { Selection::AssignSequentialUnits(*project); }},
        {"number channels", [&] { Selection::AssignSequentialChannels(*project); }},
        {"number circuits", [&] { Selection::AssignSequentialCircuits(*project); }},
        {"add a universe", [&] { AddUniversesOperation::Run(*project, 1, 7); }},
        {"remove a universe",
         [&] {
             // With no universe left there is nothing to remove, and the step must then leave the
             // file as it was.
             if (project->DmxUniverses.GetCount()) project->DmxUniverses.Remove(project->DmxUniverses[0]);
         }},
        {"group fixtures",
         [&] {
             // Held over the whole loop, because a single Undo has to take back the new group and
             // the changes of membership together.
             Document::WriteTransactionLock lock(project.get());
             // Groups are added one at a time up to three. At least one exists afterwards, so the
             // remainder below never divides by zero.
             if (project->FixtureGroups.GetCount() < 3) {
                 project->FixtureGroups.Insert(std::make_unique<FixtureGroup>(project.get()));
             }
             for (Object* object : GetSelectionObjectsOperation::Run(*project)) {
                 // Other kinds of objects must be left out before the cast to Fixture, which does
                 // not check.
                 if (object->GetObjectType() != ObjectType::Fixture) continue;
                 FixtureGroup& group = *project->FixtureGroups[random() % project->FixtureGroups.GetCount()];
                 random() % 2 ? group.Add(static_cast<Fixture&>(*object))
                              : group.Remove(static_cast<Fixture&>(*object));
             }
         }},
        {"carry",
         [&] {
             std::vector<Object*> movers;
             for (Object* object : project->Objects) {
                 if (object->GetTrackingMatrix()) movers.push_back(object);
             }
             // An empty list would mean a division by zero, so the operation gets null instead
             // when nothing in the project can carry.
             Object* mover = movers.empty() ? nullptr : movers[random() % movers.size()];
             SetMotionFixtureOperation::Run(GetSelectionObjectsOperation::Run(*project), mover);
         }},
        {"patch",
         [&] {
             if (project->DmxUniverses.IsEmpty()) return;
             project->PatchStartAddress.Set(project->DmxUniverses[0], 3, false);
             // The start address is set up for the patch and is not part of it. The state to
             // return to is therefore saved again, or a start address kept in the file would look
             // like something that undo had missed.
             before = save();
             PatchOperation(*project, GetSelectionUniversePatchablesOperation::Run(*project)).Run(prompt);
         }},
    };
    // A step selects at random, makes one edit, then goes one step back and one forward. The
    // project stays in the edited state, so later steps work on what earlier ones have left.
    for (int step = 0; step < 120; ++step) {
        for (Object* object : project->Objects) {
            // Haze that fills the stage can be neither moved nor duplicated.
            auto* smoke = dynamic_cast<Smoke*>(object);
            // About one object in eight is selected. The random number is drawn first, so the haze
            // uses one up as well. The saved text is not taken again after this, which works only
            // as long as the file doesn't record the selection.
            object->SetSelected(random() % 8 == 0 && !(smoke && smoke->AutoSize));
        }
        // Compared after the edit to learn whether it was recorded for undo, and after Undo to
        // learn whether one step was enough.
        const uint64_t state = project->GetUndo().GetState();
        std::string name;
        if (random() % 3 == 0) {
            const auto& [title, run] = others[random() % std::size(others)];
            name = title;
            run();
        } else {
            const auto& [command, count] = Commands[random() % std::size(Commands)];
            // Numbers run from 0 to one below the count: a count of 4 gives 0 to 3. The count must
            // not be 0.
            MainMenu::Choice choice{command, int32_t(random() % uint32_t(count))};
            name = "command " + std::to_string(int(command)) + ", " + std::to_string(choice.number);
            auto mask = SimulatorViewCommands::GetMask(*project, view);
            // Relies on the order of the states: those below Enabled can't be run. Nothing has
            // changed at this point, so the step can be left with the saved text as it is.
            if (SimulatorViewCommands::GetState(*project, view, mask, choice) < MainMenu::Enabled) continue;
            SimulatorViewCommands::Run(context, choice);
        }
        std::string after = save();
        // No new state means that there is nothing to undo, so the file must be the same too. Undo
        // would take back the edit of an earlier step here.
        if (project->GetUndo().GetState() == state) {
            // Compares to a bool first, so that a failure prints the name of the step and not two
            // whole files.
            EXPECT_EQ(after == before, true) << name << " changed something that can't be undone";
            // Going on from the actual state keeps one failure from being reported again in the
            // steps that follow.
            before = after;
            continue;
        }
        project->GetUndo().Undo();
        // An edit that was recorded in several parts would stop at a state in between after one
        // Undo.
        EXPECT_EQ(project->GetUndo().GetState(), state) << name << " took several steps";
        EXPECT_TRUE(save() == before) << step << ": " << name << " was not undone";
        project->GetUndo().Redo();
        EXPECT_TRUE(save() == after) << step << ": " << name << " was not redone";
        before = after;
    }
    // And all of it comes back from the file.
    ProjectDeserializationContext reading;
    LoadResult result;
    // This destroys the old project, so the view and the context, which refer to it, must not be
    // used from here on.
    project = ProjectFile::Load(reading, filePath, result);
    ASSERT_TRUE(project);
    EXPECT_TRUE(save() == before);
    std::filesystem::remove(path);
}

TEST(SimulatorViewCommandsTest, FitsARegionOfTheTextureToTheSelection) {
    std::unique_ptr<Project> project = Project::Create();
    std::unique_ptr<SimulatorView> front = SimulatorView::Create(project.get(), 1, {0, 0, 30}, {});
    auto* box = new Model::Wizards::Box(project.get());
    project->Objects.Insert(std::unique_ptr<Object>(box));
    Material material(project.get());
    box->GetParts()[0]->Material.SetMaterial(&material, false);
    box->SetSelected(true);
    // The box is 4 wide for the whole texture and 2 for the region, so 960 is half of a width of
    // 1920. The region's middle is at 480 + 960 / 2 = 960, which is also the middle of the
    // texture, and so both centres share their x.
    MappingRegion region(project.get());
    region.XOffset.Load(480);
    region.Width.Load(960);
    region.Height.Load(540);
    SimulatorViewCommands::Run(
        {*project, *front, {}, [] { return SimulatorViewCommands::Vector3f(); }, {}, false, nullptr, &region},
        {Command::MapToExtents, 0});
    auto part = GetMaterialMappingExtentOperation::Run(*project, StateFilter::Selected, &region);
    auto whole = GetMaterialMappingExtentOperation::Run(*project, StateFilter::Selected, nullptr);
    EXPECT_NEAR(part.GetSize().x, 2, 1e-4f);
    EXPECT_NEAR(part.GetSize().y, 2, 1e-4f);
    EXPECT_NEAR(whole.GetSize().x, 4, 1e-4f);
    EXPECT_NEAR(part.GetCentre().x, whole.GetCentre().x, 1e-4f);
    // The whole is 4 high and the region 2, so the centre of the upper half lies 1 above that of
    // the whole.
    EXPECT_NEAR(part.GetCentre().y, whole.GetCentre().y + 1, 1e-4f) << "the upper half";
}

TEST(SimulatorViewCommandsTest, FitsTexturesToWallsFromTheFront) {
    // The walls must get the same fit from both views: looking down from the top must not lay the
    // texture along the floor.
    for (PlotView from : {PlotView::Top, PlotView::Front}) {
        SCOPED_TRACE(int(from));
        std::unique_ptr<Project> project = Project::Create();
        std::unique_ptr<SimulatorView> view = SimulatorView::Create(project.get(), 1, {0, 0, 30}, {});
        view->Camera->SwingTo(from);
        Material material(project.get());
        // The gap of 20 would show up in the size if the texture were stretched along the depth,
        // where 10 by 2 is expected.
        for (float z : {0.0f, -20.0f}) { // one far behind the other
            auto* wall = new Model::Wizards::Box(project.get());
            project->Objects.Insert(std::unique_ptr<Object>(wall));
            wall->Transformation.Set(Object::Matrix4f::Translation(0, 0, z));
            wall->Width.Set(10);
            wall->Depth.Set(0.1f);
            wall->GetParts()[0]->Material.SetMaterial(&material, false);
            wall->SetSelected(true);
        }
        SimulatorViewCommands::Run({*project, *view, {}, [] { return SimulatorViewCommands::Vector3f(); }, {}},
                                   {Command::MapToExtents, 0});
        auto size = GetMaterialMappingExtentOperation::Run(*project, StateFilter::Selected, nullptr).GetSize();
        EXPECT_NEAR(size.x, 10, 1e-4f);
        EXPECT_NEAR(size.y, 2, 1e-4f);
        for (Object* wall : project->Objects) {
            // Both walls turn by 0.7 radians, about 40 degrees, so they no longer face along an
            // axis of the scene. Only the height is checked after that.
            wall->Transformation.Set(Object::Matrix4f::RotationY(0.7f) * wall->Transformation.Get());
        }
        Selection::GroupSelected(*project);
        SimulatorViewCommands::Run({*project, *view, {}, [] { return SimulatorViewCommands::Vector3f(); }, {}},
                                   {Command::MapToExtents, 0});
        size = GetMaterialMappingExtentOperation::Run(*project, StateFilter::Selected, nullptr).GetSize();
        EXPECT_NEAR(size.y, 2, 1e-4f) << "turned, in a group";
    }
}

TEST(SimulatorViewCommandsTest, FitsTexturesToWallsOnBothSidesAsSeenFromBetween) {
    std::unique_ptr<Project> project = Project::Create();
    std::unique_ptr<SimulatorView> view = SimulatorView::Create(project.get(), 1, {0, 0, 30}, {});
    Material material(project.get());
    auto fit = [&](const Model::Wizards::Box& wall) {
        SimulatorViewCommands::Run({*project, *view, {}, [] { return SimulatorViewCommands::Vector3f(); }, {}},
                                   {Command::MapToExtents, 0});
        // Tells by its sign which way the picture runs along the depth of the stage. The wall's
        // own transformation is included, so walls in different places can be compared.
        return wall.Common->Material.GetMappingInScene(wall.Transformation).GetAxis(0).z;
    };
    for (float x : {-4.0f, 3.0f}) {
        auto* wall = new Model::Wizards::Box(project.get());
        project->Objects.Insert(std::unique_ptr<Object>(wall));
        wall->Transformation.Set(Object::Matrix4f::Translation(x, 0, 0));
        wall->Width.Set(0.1f);
        wall->Common->Material.SetMaterial(&material, false);
        Selection::Clear(*project);
        wall->SetSelected(true);
        // Facing walls need opposite directions to read the right way round from between them: -2
        // for the wall at -4 and 2 for the one at 3.
        EXPECT_NEAR(fit(*wall), x < 0 ? -2 : 2, 1e-4f) << "otherwise it is mirrored";
    }
    // The second wall is still selected from the loop, so now both are fitted together and share
    // one direction.
    project->Objects[0]->SetSelected(true);
    EXPECT_NEAR(fit(static_cast<Model::Wizards::Box&>(*project->Objects[1])), 2, 1e-4f) << "one picture on both";
}

TEST(SimulatorViewCommandsTest, FitsTexturesToTheFrontOfScreensAtTheLeft) {
    std::unique_ptr<Project> project = Project::Create();
    std::unique_ptr<SimulatorView> view = SimulatorView::Create(project.get(), 1, {0, 0, 30}, {});
    const Material material(project.get());
    // A quarter turn each way about the vertical axis, both times at x = -2, so the place alone
    // can't decide which side counts as the front.
    for (float side : {-1.0f, 1.0f}) { // of a cube, and of the stage
        auto* panel = new Model::Wizards::Panel(project.get());
        project->Objects.Insert(std::unique_ptr<Object>(panel));
        panel->Transformation.Set(Object::Matrix4f::RotationY(side * Core::Types::Pi / 2) *
                                  Object::Matrix4f::Translation(-2, 0, 0));
        panel->Face->Material.SetMaterial(&material, false);
        // Panels from earlier passes stay in the project, so the selection is cleared to fit only
        // the new one.
        Selection::Clear(*project);
        panel->SetSelected(true);
        SimulatorViewCommands::Run({*project, *view, {}, [] { return SimulatorViewCommands::Vector3f(); }, {}},
                                   {Command::MapToExtents, 0});
        // The sign matters: a negative value would mean that the picture runs backwards across the
        // face.
        EXPECT_NEAR(panel->Face->Material.MappingTransformation.Get().GetAxis(0).x, 0.4f, 1e-4f) << "or it is mirrored";
    }
}

TEST(SimulatorViewCommandsTest, OffersWhatTheSelectionCanTake) {
    std::unique_ptr<Project> project = Project::Create();
    std::unique_ptr<SimulatorView> view = SimulatorView::Create(project.get(), 1, {0, 0, 30}, {});
    view->Camera->SwingTo(PlotView::Front);
    // Hands the object over to the project and returns the pointer for later use.
    auto add = [&](Object* object) {
        project->Objects.Insert(std::unique_ptr<Object>(object));
        return object;
    };
    Object* drawings[] = {add(new Static(project.get())), add(new Static(project.get())),
                          add(new Static(project.get()))};
    Object* way = add(new MotionFixture(project.get(), MotionFixture::Types::Linear));
    auto isEnabled = [&](Command command, bool isPlotOnly = false) {
        // Worked out anew on each call, because the selection changes between the checks.
        const auto mask = SimulatorViewCommands::GetMask(*project, *view, isPlotOnly);
        return SimulatorViewCommands::GetState(*project, *view, mask, {command, 0}, isPlotOnly) == MainMenu::Enabled;
    };
    Selection::SelectSubtree(way, true);
    EXPECT_FALSE(isEnabled(Command::ReplaceWithFixture)) << "it would do nothing";
    Selection::Clear(*project);
    for (Object* drawing : drawings) {
        // The selection grows from one drawing to three. Spreading evenly moves what lies between
        // the outer ones, so it is offered only in the third pass.
        Selection::SelectSubtree(drawing, true);
        EXPECT_TRUE(isEnabled(Command::ReplaceWithFixture));
        EXPECT_EQ(isEnabled(Command::SpreadEven), drawing == drawings[2]) << "two have nothing between them";
    }
    // Tests a single bit of the capabilities, as the navigator may be able to do other things at
    // the same time.
    auto canScale = [&](bool isPlotOnly = false) {
        return (UI::Windows::GetNavigatorCapabilities(*project, *view, isPlotOnly, false) &
                UI::Support::Navigator::CanScale) != 0;
    };
    EXPECT_TRUE(canScale());
    EXPECT_TRUE(canScale(true)) << "this view has no plot to arrange alone";
    // Added to the three drawings, the motion fixture is enough to rule out scaling for the whole
    // selection.
    Selection::SelectSubtree(way, true);
    EXPECT_FALSE(canScale());

    Selection::Clear(*project);
    for (Object* drawing : drawings) Selection::SelectSubtree(drawing, true);
    EXPECT_TRUE(isEnabled(Command::Align));
    Selection::GroupSelected(*project);
    EXPECT_FALSE(isEnabled(Command::Align)) << "a group is aligned in one piece";
    // Dissolves the group, so that the drawings count as separate objects again.
    project->GetUndo().Undo();
    Selection::SelectSubtree(way, true);

    // From here on the view is a plot, where arranging only the plot differs from arranging the
    // stage.
    view->Type.Load(SimulatorView::Types::Plot);
    for (Command command : {Command::Align, Command::Mirror}) EXPECT_TRUE(isEnabled(command));
    EXPECT_TRUE(isEnabled(Command::Align, true));
    EXPECT_FALSE(isEnabled(Command::Mirror, true)) << "the stage would be mirrored as well";
    Selection::SelectSubtree(add(new Measure(project.get(), Measure::Types::Distance)), true);
    EXPECT_TRUE(isEnabled(Command::Transform)) << "plots can't show measures elsewhere, but they move with the stage";
    Selection::Clear(*project);
    // Only the label is selected, not its drawing. It can be moved on the plot, but there is no
    // object to mirror.
    drawings[0]->GetLabel()->SetSelected(true);
    EXPECT_TRUE(isEnabled(Command::Transform)) << "on the plot";
    EXPECT_FALSE(isEnabled(Command::Mirror)) << "it would do nothing";
}

TEST(SimulatorViewCommandsTest, LooksThroughACameraOfTheScene) {
    std::unique_ptr<Project> project = Project::Create();
    std::unique_ptr<SimulatorView> view = SimulatorView::Create(project.get(), 1, {0, 0, 30}, {});
    auto* camera = new Camera(project.get());
    project->Objects.Insert(std::unique_ptr<Object>(camera));
    camera->Transformation.Set(Object::Matrix4f::Translation(1, 2, 3));
    const MainMenu::Choice choice{Command::LookThrough, 0};
    // The mask is left empty, so the answer has to come from the selected camera itself.
    auto getState = [&] { return SimulatorViewCommands::GetState(*project, *view, {}, choice); };
    EXPECT_EQ(getState(), MainMenu::Disabled);
    camera->SetSelected(true);
    EXPECT_EQ(getState(), MainMenu::Enabled);
    // Only live views show where it is carried.
    camera->MotionTransformation.Load(Object::Matrix4f::Translation(0, 0, 5));
    // The camera stands at z = 3 and is carried by 5. The wireframe view ignores that and looks
    // from 3, the live view from 3 + 5 = 8.
    for (const auto& [type, z] :
         {std::pair{SimulatorView::Types::Wireframe, 3.0f}, {SimulatorView::Types::Live, 8.0f}}) {
        view->Type.Load(type);
        SimulatorViewCommands::Run({*project, *view, {}, [] { return SimulatorViewCommands::Vector3f(); }, {}}, choice);
        // The whole matrix is compared, so a camera with the right place but another direction
        // would fail too.
        EXPECT_EQ(view->Camera->Transformation, Object::Matrix4f::Translation(1, 2, z));
    }
}

/// A house on a layer that the view leaves out would make the stage tiny.
TEST(SimulatorViewCommandsTest, ShowsAllThatTheViewHas) {
    std::unique_ptr<Project> project = Project::Create();
    std::unique_ptr<SimulatorView> view = SimulatorView::Create(project.get(), 1, {0, 0, 30}, {});
    project->Layers.Add(std::make_unique<Layer>(project.get()));
    project->FilterSets.Add(std::make_unique<FilterSet>(project.get()));
    for (float x : {0.0f, 100.0f}) {
        auto box = std::make_unique<Model::Wizards::Box>(project.get());
        box->Transformation.Load(Object::Matrix4f::Translation(x, 0, 0));
        // Only the box at 100 goes on the layer. The one at 0 has none and is shown with either
        // setting.
        if (x > 0) box->Layer.Set(project->Layers[0], false);
        project->Objects.Insert(std::move(box));
    }
    // Without a filter set both boxes count, and the camera aims at (0 + 100) / 2 = 50. The new
    // filter set has not been given the layer, so only the box at 0 is left to aim at.
    for (const auto& [layers, x] : {std::pair<FilterSet*, float>{nullptr, 50}, {project->FilterSets[0], 0}}) {
        view->LayerSet.Set(layers, false);
        SimulatorViewCommands::Run({*project, *view, {}, [] { return SimulatorViewCommands::Vector3f(); }, {}},
                                   {Command::ShowAll, 0});
        EXPECT_NEAR(view->Camera->GetTargetPoint().x, x, 1e-3f);
    }
}
