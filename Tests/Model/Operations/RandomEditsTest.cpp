/*
 * Runs randomly chosen edit commands on generated projects and checks rules that must hold
 * whatever was chosen: undo and redo are exact, groups stay rigid, copies stand where moved
 * originals would, and scenes come back as they were left. Build makes a project from a seed, and
 * GetCommands supplies the edits, which act on the current selection or on objects they pick
 * themselves. The choices come from one random generator, so an added, removed or reordered draw
 * changes everything that follows it for the same seed. Failure messages carry the seed to make a
 * run repeatable.
 */
#include "Core/Types/Random.h"
#include "Model/Base/Fixtures/FrameList.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Labels/Measure.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Live/TextureGenerator.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/ProjectEncoding.h"
#include "Model/Base/Project/Scene.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Surfaces/Material.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Operations/AlignOperation.h"
#include "Model/Operations/AssignOperations.h"
#include "Model/Operations/EditGeometry.h"
#include "Model/Operations/FocusOperation.h"
#include "Model/Operations/GetSelectionUniversePatchablesOperation.h"
#include "Model/Operations/InsertObjectOperation.h"
#include "Model/Operations/MirrorOperation.h"
#include "Model/Operations/PatchOperation.h"
#include "Model/Operations/ReplaceWithFixtureOperation.h"
#include "Model/Operations/ReplaceWithTrussOperation.h"
#include "Model/Operations/Selection.h"
#include "Model/Operations/SlotOperations.h"
#include "Model/Operations/TransformOperation.h"
#include "Model/Wizards/Box.h"

#include <gtest/gtest.h>

namespace Model::Operations {
namespace {

using namespace Base;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

/// Scenes as they grow in practice, of everything that commands treat in their own way.
class RandomEditsTest : public testing::Test, PatchOperation::PromptHandler {
  protected:
    // Gives 0 to count - 1. The count must not be zero, so callers check lists that may be empty
    // first.
    uint32_t Pick(uint32_t count) { return random.Next() % count; }
    // Centred on zero: Spread(20) gives values from -10 to 10.
    float Spread(float width) { return width * (float(random.Next()) / float(UINT32_MAX) - 0.5f); }
    // Angles run from -3 to 3 radians, just short of half a turn either way. With only rotations
    // and a translation the matrix keeps distances and can be inverted, which GroupsKeepTheirShape
    // needs.
    Matrix4f GetPlace() {
        return Matrix4f::RotationX(Spread(6)) * Matrix4f::RotationY(Spread(6)) *
               Matrix4f::Translation(Spread(20), Spread(20), Spread(20));
    }

    // The slot and mounting flags are set so that the filter, mount and yoke commands find lamps
    // that accept them. The same helper makes the mounts and yokes themselves, through the type.
    std::unique_ptr<LightingFixture> MakeLamp(LightingFixture::Types type = LightingFixture::Types::Conventional) {
        auto lamp = std::make_unique<LightingFixture>(project.get(), type);
        lamp->HasFilterSlot = lamp->AcceptsFrontMount = lamp->AcceptsYoke = true;
        lamp->Controllers.Add(std::make_unique<FixtureController>(*lamp));
        lamp->FinishReading();
        return lamp;
    }
    std::unique_ptr<Object> MakeDrawing() {
        auto drawing = std::make_unique<Static>(project.get());
        Core::Types::Ref<BodyModel> model = new BodyModel;
        // The body consists of a line only, which gives the command that converts lines to pipes
        // something to work on.
        model->Lines.Append({{0, 0, 0}, {1, 2, 0}, {}});
        model->Finish();
        drawing->Body->StoredModel.Load(StoredBodyModel::Create(model, project->GetBodyModelStore()));
        return drawing;
    }
    // Kinds 0 to 4 differ and any other number gives a lamp. Callers draw from seven kinds, so 5
    // and 6 both mean lamps and make them more frequent.
    std::unique_ptr<Object> MakeObject(uint32_t kind) {
        switch (kind) {
        case 0:
            return std::make_unique<Wizards::Box>(project.get());
        case 1:
            return Truss::CreateGeneric(project.get(), Truss::Types::Triangular3WayDown);
        case 2:
            return std::make_unique<Measure>(project.get(), Measure::Types::Cable);
        case 3: {
            auto way = std::make_unique<MotionFixture>(project.get(), MotionFixture::Types(Pick(2)));
            way->AlphaOrigin.Load(180); // turntables are half way round
            return way;
        }
        case 4:
            return MakeDrawing();
        default:
            return MakeLamp();
        }
    }

    // Reseeding comes first, so a seed's draws don't depend on what earlier seeds consumed. The
    // plain objects are loaded directly, and then real commands group, attach and move them, so
    // the tests start from structures that the commands themselves produce.
    void Build(uint32_t seed) {
        random = Core::Types::Random(seed);
        project = Project::Create();
        // Three layers, because other code indexes them with Pick(3). The same goes for the three
        // scenes below.
        for (int32_t priority : {Layer::BehindPriority, Layer::NormalPriority, Layer::InFrontPriority}) {
            auto layer = std::make_unique<Layer>(project.get());
            layer->PaperPriority.Load(priority);
            project->Layers.Add(std::move(layer));
        }
        for (int i = 0; i < 2; ++i) project->DmxUniverses.Add(std::make_unique<DmxUniverse>(project.get()));
        project->TextureGenerators.Add(std::make_unique<TextureGenerator>(project.get()));
        project->Materials.Add(std::make_unique<Material>(project.get()));
        project->Materials[0]->TextureGenerator.Set(project->TextureGenerators[0], false);
        // Fourteen objects are two rounds of the seven kinds: two of each kind from 0 to 4, and
        // four lamps. About one in four is kept out of the scenes.
        for (uint32_t i = 0; i < 14; ++i) {
            std::unique_ptr<Object> object = MakeObject(i % 7);
            object->Transformation.Load(GetPlace());
            object->IncludeInScenes.Load(Pick(4) != 0);
            object->Layer.Set(project->Layers[Pick(3)], false);
            project->Objects.Add(std::move(object));
        }
        for (uint32_t i = 0; i < 3; ++i) {
            auto scene = std::make_unique<Scene>(project.get());
            scene->DMXControlSlot.Load(int32_t(i + 1));
            project->Scenes.Add(std::move(scene));
        }
        // Each command gets a new selection, so a later "group" can enclose groups and attachments
        // made before it. The names must match entries in GetCommands.
        for (const char* name : {"group", "attach mount", "group", "attach yoke", "group", "on paper", "scene"}) {
            SelectSome();
            Run(name);
        }
        for (int i = 0; i < 3; ++i) Ride();
        // The steps that built the project are dropped, so a test can't undo past its starting
        // point.
        project->GetUndo().Clear();
    }

    std::vector<Object*> GetAll() {
        std::vector<Object*> objects;
        // The visitor also reaches group members, parts, labels and handles, unlike a loop over
        // project->Objects.
        FunctionVisitor collector([&](Object* object) { objects.push_back(object); });
        project->VisitObjects(collector);
        return objects;
    }
    void SelectSome() {
        Selection::Clear(*project);
        for (Object* object : std::vector<Object*>(project->Objects.begin(), project->Objects.end())) {
            // A chance of one in three for each object, so the selection can also stay empty and
            // the commands have to cope with that.
            if (Pick(3) == 0) Selection::SelectSubtree(object, true);
        }
        // Also single parts and members.
        std::vector<Object*> all = GetAll();
        // The test for emptiness must come first, since Pick(0) would divide by zero.
        if (!all.empty() && Pick(2)) all[Pick(uint32_t(all.size()))]->SetSelected(true);
    }
    /// In the order of selection.
    std::vector<Object*> GetSelected() {
        std::vector<Object*> objects = GetAll();
        std::erase_if(objects, [](const Object* object) { return !object->Selected; });
        // Two results are equal only if the same objects were selected in the same order, so the
        // undo test also notices a changed order.
        std::ranges::sort(objects, {}, &Object::selectionNumber);
        return objects;
    }
    // Puts two random objects on a random mover, where a mover is an object with a tracking
    // matrix. Does nothing if there is none.
    void Ride() {
        std::vector<Object*> all = GetAll(), movers;
        std::ranges::copy_if(all, std::back_inserter(movers), &Object::GetTrackingMatrix);
        if (movers.empty()) return;
        // Nothing keeps the two riders apart from each other or from the mover. The same object
        // may be drawn twice, or be asked to ride on itself or on something it carries.
        std::vector<Object*> riders = {all[Pick(uint32_t(all.size()))], all[Pick(uint32_t(all.size()))]};
        SetMotionFixtureOperation::Run(riders, movers[Pick(uint32_t(movers.size()))]);
    }

    // PatchOperation calls back here in place of a user. The start is the same each time, so
    // repeated patches aim at addresses that may already be taken.
    bool ConfirmPatch(const PatchOperation&) override {
        project->PatchStartAddress.Set(project->DmxUniverses[0], 0, true);
        return true;
    }
    // Any of the four answers may come, and a new one is drawn for each question.
    Overflow ResolveOverflow(const PatchOperation&, const DmxUniverse&, const DmxUniverse*) override {
        return Overflow(Pick(4));
    }

    // The project in its saved form, used to compare two states as a whole. Whatever the encoding
    // doesn't write goes unnoticed here, and the same state must give the same bytes each time.
    std::vector<uint8_t> GetBytes() {
        Core::Types::Collections::ValBuffer<uint8_t> bytes;
        Core::IO::MemoryStreamWriter writer(&bytes);
        ProjectSerializationContext context(SoftwareVersion::Current);
        EXPECT_TRUE(ProjectEncoding::WriteStream(*project, context, writer));
        return {bytes.begin(), bytes.end()};
    }

    struct Command {
        const char* name;
        std::function<void()> run;
    };
    // The order matters: ScenesComeBackAsTheyWereLeft draws from the first eight entries,
    // "transform" to "release", so new commands belong after those. The lambdas capture this and
    // look up the project and draw their values only when run. A list can therefore be made before
    // Build and used for several seeds, although Build replaces the project.
    std::vector<Command> GetCommands() {
        using enum StateFilter;
        using enum LightingFixture::Types;
        auto axis = [this] { return Axis(Pick(3)); };
        return {
            {"transform",
             [this] { TransformOperation::Run(*project, Placement::Scene, GetPlace(), TransformMode(Pick(3))); }},
            {"align",
             [=, this] { AlignOperation::Run(*project, {}, true, axis(), AlignOperation::Edge(Pick(3)), {}); }},
            {"spread", [=, this] { SpreadEvenOperation::Run(*project, {}, true, axis(), {}); }},
            {"mirror",
             [this] {
                 MirrorOperation::Run(*project, {1, 0, 0}, {1, 0, 0}, {0, 1, 0});
             }},
            {"group", [this] { Selection::GroupSelected(*project); }},
            {"into group",
             [this] {
                 // Any group may be the target, also a nested one, a selected one or one inside
                 // the selection.
                 std::vector<Object*> groups = GetAll();
                 std::erase_if(groups, [](const Object* each) { return each->GetObjectType() != ObjectType::Group; });
                 if (groups.empty()) return;
                 Selection::MoveSelectedIntoGroup(*project, static_cast<Group*>(groups[Pick(uint32_t(groups.size()))]));
             }},
            {"ungroup", [this] { Selection::UngroupSelected(*project); }},
            {"release", [this] { Selection::ReleaseSelectedFromGroups(*project); }},
            {"scene", [this] { project->Scenes[Pick(3)]->SwitchTo(true); }},
            {"on paper",
             [this] {
                 TransformOperation::Run(*project, Placement(2 + Pick(3)), Matrix4f::Translation(Spread(9), 0, 0));
             }},
            {"duplicate",
             [this] {
                 // Makes two copies, and half of the time each is turned 30 degrees further than
                 // the one before.
                 Selection::DuplicateSelected(*project, {1, 0, 0}, {0, Pick(2) ? 30.0f : 0.0f, 0}, {}, 2);
             }},
            {"delete", [this] { Selection::DeleteSelected(*project); }},
            {"ride", [this] { Ride(); }},
            {"layer", [this] { SetLayerOperation::Run(*project, Selected, project->Layers[Pick(3)]); }},
            {"material",
             [this] {
                 // The material lives only for this call and doesn't belong to the project's list.
                 Material paint(project.get());
                 SetMaterialOperation::Run(*project, Selected, &paint);
             }},
            {"matrix", [this] { project->TextureGenerators[0]->MatrixColumns.Set(2 + Pick(8)); }},
            {"truss",
             [this] {
                 auto truss = Truss::CreateGeneric(project.get(), Truss::Types::LadderSection);
                 ReplaceWithTrussOperation::Run(*project, Selected, *truss);
             }},
            {"lamp", [this] { ReplaceWithFixtureOperation::Run(*project, Selected, *MakeLamp()); }},
            {"mount", [this] { ReplaceWithFixtureOperation::Run(*project, Selected, *MakeLamp(FrontMount)); }},
            {"attach mount",
             [this] { AttachLightingFixtureOperation::Run(*project, Selected, *MakeLamp(FrontMount)); }},
            {"attach yoke", [this] { AttachLightingFixtureOperation::Run(*project, Selected, *MakeLamp(Yoke)); }},
            {"filter", [this] { AddFilterOperation::Run(*project, Selected, Filter(project.get())); }},
            {"no filters", [this] { RemoveSlotFramesOperation::RemoveFilters(*project); }},
            {"focus",
             [this] {
                 FocusOperation::Run(*project, Selected, {1, 2, 3}, nullptr, false);
             }},
            {"patch",
             [this] { PatchOperation(*project, GetSelectionUniversePatchablesOperation::Run(*project)).Run(*this); }},
            {"unpatch", [this] { UnpatchOperation::Run(*project); }},
            {"pipes", [this] { ConvertLinesToPipesOperation::Run(*project); }},
            {"edges", [this] { EdgeRefineOperation::Run(*project); }},
            {"split", [this] { SplitOperation::Run(*project); }},
            {"insert",
             [this] {
                 // All kinds of objects can be inserted, so later rounds also work on objects that
                 // Build didn't make.
                 InsertObjectOperation::Run(*project, MakeObject(Pick(7)), {Spread(9), 0, 0});
             }},
        };
    }

    // The name must exist, since the result of the search is used without a check.
    void Run(std::string_view name) {
        const std::vector<Command> commands = GetCommands();
        std::ranges::find(commands, name, &Command::name)->run();
    }

    Core::Types::Random random{1};
    std::unique_ptr<Project> project;
};

// Each round notes the bytes and the selection, runs one command, takes back as many steps as it
// added and then repeats them. A command that adds no step passes through the same checks, so it
// must have changed neither the saved project nor the selection. The story lists the commands of
// the seed so far, to show how a failure came about.
TEST_F(RandomEditsTest, UndoRestoresEveryByte) {
    const std::vector<Command> commands = GetCommands();
    for (uint32_t seed = 1; seed <= 12; ++seed) {
        Build(seed);
        std::string story = "seed " + std::to_string(seed);
        for (int round = 0; round < 12; ++round) {
            SelectSome();
            const Command& command = commands[Pick(uint32_t(commands.size()))];
            story += std::string(", ") + command.name;
            const std::vector<uint8_t> before = GetBytes();
            const std::vector<Object*> selected = GetSelected();
            const uint32_t steps = project->GetUndo().GetUndoCount();
            command.run();
            for (Object* object : GetAll()) {
                auto* handle = dynamic_cast<Handle*>(object);
                // Handles have to follow their owner's layer after every command, whichever of the
                // two it was applied to.
                ASSERT_TRUE(!handle || handle->Layer.Get() == handle->GetOwner()->Layer.Get()) << story;
            }
            const std::vector<uint8_t> after = GetBytes();
            const std::vector<Object*> selectedAfter = GetSelected();
            // A command may add several steps: if the count goes from 5 to 7, two are undone and
            // two redone. The count must not shrink during a command, or the unsigned difference
            // would wrap.
            const uint32_t added = project->GetUndo().GetUndoCount() - steps;
            for (uint32_t i = 0; i < added; ++i) project->GetUndo().Undo();
            ASSERT_TRUE(GetBytes() == before) << story;
            // These are pointers, so undo has to bring back the same objects and not equal new
            // ones.
            ASSERT_TRUE(GetSelected() == selected) << story;
            for (uint32_t i = 0; i < added; ++i) project->GetUndo().Redo();
            ASSERT_TRUE(GetBytes() == after) << story;
            ASSERT_TRUE(GetSelected() == selectedAfter) << story;
            // About every fourth round starts the history afresh, so commands run both with and
            // without older steps behind them.
            if (Pick(4) == 0) project->GetUndo().Clear();
        }
        const std::vector<uint8_t> last = GetBytes();
        project->GetUndo().Clear();
        // Dropping the history must leave the project itself as it is, even after objects were
        // removed and replaced.
        ASSERT_TRUE(GetBytes() == last) << story;
    }
}

// With everything selected, a move followed by its inverse must bring each object back. Then
// "align" and "spread" may shift a group as a whole but must not change the distances within it.
// Only positions are compared, not rotations.
TEST_F(RandomEditsTest, GroupsKeepTheirShape) {
    auto getPlaces = [](const std::vector<Object*>& objects) {
        std::vector<Vector3f> places;
        for (const Object* object : objects) places.push_back(object->Transformation.Get().GetTranslation());
        return places;
    };
    for (uint32_t seed = 1; seed <= 12; ++seed) {
        Build(seed);
        Selection::Clear(*project);
        for (Object* object : project->Objects) Selection::SelectSubtree(object, true);
        const std::vector<Object*> all = GetAll();
        const std::vector<Vector3f> before = getPlaces(all);

        Matrix4f change = GetPlace(), back = change;
        ASSERT_TRUE(back.Invert());
        TransformOperation::Run(*project, Placement::Scene, change);
        TransformOperation::Run(*project, Placement::Scene, back);
        std::vector<Vector3f> after = getPlaces(all);
        for (size_t i = 0; i < all.size(); ++i) {
            // Two matrix products and an inversion round the numbers, so exact equality can't be
            // expected.
            EXPECT_LT((after[i] - before[i]).GetLength(), 1e-3f) << "seed " << seed << ", object " << i;
        }

        for (const char* name : {"align", "spread"}) {
            Run(name);
            for (Object* object : project->Objects) {
                if (object->GetObjectType() != ObjectType::Group) continue;
                std::vector<Object*> members;
                FunctionVisitor collector([&](Object* each) {
                    // Labels and handles don't count as members whose distances must hold.
                    if (!each->IsLabelOrHandle()) members.push_back(each);
                });
                Project::VisitObject(collector, object);
                const std::vector<Vector3f> moved = getPlaces(members);
                // Each member is measured against the first, so a group with fewer than two
                // members checks nothing.
                for (size_t i = 1; i < members.size(); ++i) {
                    auto find = [&](Object* each) {
                        // The lists all and before run in parallel, so the index of an object in
                        // one finds its old place in the other. An object that was made since
                        // would give an index past the end.
                        return before[size_t(std::ranges::find(all, each) - all.begin())];
                    };
                    EXPECT_NEAR((moved[i] - moved[0]).GetLength(), (find(members[i]) - find(members[0])).GetLength(),
                                2e-3f)
                        << name << ", seed " << seed;
                }
            }
        }
    }
}

/// Also of what is carried or was moved on paper, and their labels.
TEST_F(RandomEditsTest, CopiesStandWhereTheirOriginalsWouldBeMovedTo) {
    const ExtentView views[] = {{.view = PlotView::Top, .space = ModelSpace::Live},
                                {.view = PlotView::Top, .space = ModelSpace::Plot, .plotAdjustments = true}};
    // Gives the places of the selected objects in the order of the visit: one for a label, and one
    // per view, so two, for anything else. The results are compared by index, so copies and
    // originals have to be visited in the same order.
    auto getSights = [&] {
        std::vector<Vector3f> sights;
        FunctionVisitor look(
            [&](Object* object) {
                const auto* label = dynamic_cast<const Annotation*>(object);
                if (label) sights.push_back(label->GetLabelMatrix(PlotView::Top, nullptr).GetTranslation());
                for (const ExtentView& view : views) {
                    if (!label) sights.push_back(object->GetViewTransformation(view).GetTranslation());
                }
            },
            StateFilter::Selected);
        project->VisitObjects(look);
        return sights;
    };
    for (uint32_t seed = 1; seed <= 12; ++seed) {
        Build(seed);
        SelectSome();
        // Moves part of the project on paper first, so that places on the plot and in the live
        // space differ.
        TransformOperation::Run(*project, Placement::PlotTop, Matrix4f::Translation(1, 0, -1.5f));
        Selection::Clear(*project);
        for (Object* object : project->Objects) {
            if (Pick(2)) Selection::SelectSubtree(object, true);
        }
        std::vector<Object*> originals;
        std::ranges::copy_if(GetAll(), std::back_inserter(originals), &Object::Selected);
        const Vector3f offset{1, 2, 3}, pivot{0, 1, 0};
        for (const ExtentView& view : views) {
            const uint32_t count = 3;
            // Three copies made at once are compared with three separate moves of the originals,
            // each for one multiple of the offset and angle.
            Selection::DuplicateSelected(*project, offset, {0, -90, 0}, pivot, count, view);
            const std::vector<Vector3f> copies = getSights();
            // Takes the copies away again, so that the visits below see the originals only.
            project->GetUndo().Undo();
            std::vector<Vector3f> moved;
            for (uint32_t k = 1; k <= count; ++k) {
                Selection::Clear(*project);
                for (Object* original : originals) original->SetSelected(true);
                const float times = float(k);
                // Copy k is turned k times about the pivot and shifted by k offsets: for k = 2
                // that is half a turn and a shift of (2, 4, 6). The -90 degrees given to
                // DuplicateSelected correspond to plus Pi / 2 in this matrix.
                TransformOperation::Run(*project, Placement::Scene,
                                        Matrix4f::Translation(-pivot) *
                                            Matrix4f::RotationY(times * Core::Types::Pi / 2) *
                                            Matrix4f::Translation(pivot + offset * times),
                                        {}, StateFilter::Selected, true, view);
                std::ranges::copy(getSights(), std::back_inserter(moved));
                // Each multiple starts from the original places, or the moves would add up.
                project->GetUndo().Undo();
            }
            // Has to stop the test on failure, because the loop below indexes both lists with one
            // count.
            ASSERT_EQ(copies.size(), moved.size());
            for (size_t i = 0; i < moved.size(); ++i) {
                EXPECT_LT((copies[i] - moved[i]).GetLength(), 1e-3f)
                    << "seed " << seed << ", space " << int(view.space) << ", sight " << i;
            }
        }
    }
}

TEST_F(RandomEditsTest, ScenesComeBackAsTheyWereLeft) {
    struct State {
        Object* object;
        Matrix4f place;
        bool hidden;
    };
    for (uint32_t seed = 1; seed <= 40; ++seed) {
        Build(seed);
        const std::vector<Command> commands = GetCommands();
        auto rearrange = [&] {
            for (int i = 0; i < 4; ++i) {
                SelectSome();
                // Only the first eight commands, which move and regroup. Later ones switch scenes,
                // delete or replace objects and would upset the comparison.
                commands[Pick(8)].run();
                std::vector<Object*> all = GetAll();
                // Groups are hidden with their members.
                FunctionVisitor hide([hidden = Pick(2) == 0](Object* object) { object->Hidden.Set(hidden); });
                Project::VisitObject(hide, all[Pick(uint32_t(all.size()))]);
            }
        };
        // With members it takes each object that effectively belongs to scenes, at any depth.
        // Without them it takes only objects that stand directly in the project and are included
        // themselves.
        auto remember = [&](bool withMembers) {
            std::vector<State> states;
            for (Object* object : GetAll()) {
                const bool isAsked = withMembers ? object->GetEffectiveIncludeInScenes()
                                                 : object->IncludeInScenes && object->GetParent() == project.get();
                if (!isAsked || object->IsLabelOrHandle()) continue;
                states.push_back({object, object->Transformation, object->Hidden});
            }
            return states;
        };
        // The places went through changes of scene and of group, so each matrix element may be off
        // by a thousandth, while the hidden state must match exactly.
        auto compare = [&](const std::vector<State>& states, const char* when) {
            for (const State& state : states) {
                if (!state.object->IsAttached()) continue; // dissolved groups
                const Matrix4f& place = state.object->Transformation;
                EXPECT_EQ(state.object->Hidden, state.hidden) << when << ", seed " << seed;
                EXPECT_TRUE(std::ranges::equal(place.m, state.place.m,
                                               [](float a, float b) { return std::fabs(a - b) < 1e-3f; }))
                    << when << ", seed " << seed << ", type " << int(state.object->GetObjectType());
            }
        };
        // Both scenes are edited once, one after the other. The first return to scene 1 is checked
        // without members, because the edits in scene 2 may have moved those. Nothing is edited
        // after that, so the last two switches have to restore members as well.
        Scene::SwitchTo(*project, 1);
        rearrange();
        // What is moved within a group moves so in all scenes.
        const std::vector<State> first = remember(false);
        Scene::SwitchTo(*project, 2);
        rearrange();
        const std::vector<State> second = remember(true);
        Scene::SwitchTo(*project, 1);
        compare(first, "edited in between");
        const std::vector<State> firstWhole = remember(true);
        Scene::SwitchTo(*project, 2);
        compare(second, "there and back");
        Scene::SwitchTo(*project, 1);
        compare(firstWhole, "and there again");
    }
}

} // namespace
} // namespace Model::Operations
