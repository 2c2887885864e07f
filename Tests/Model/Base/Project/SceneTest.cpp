/*
 * Switches between scenes and checks where a group, its members and other objects then stand and
 * whether they are hidden. Leaving a scene stores the state of what takes part in it and coming
 * back restores that state, so the tests move things between switches and look again after
 * returning. Switching by control slot leaves no undo step, while a scene's own SwitchTo(true)
 * does, and a random run compares both with a small model of the undo list.
 */
#include "Model/Base/Project/Scene.h"

#include "Core/Types/Random.h"
#include "Model/Base/Labels/Measure.h"
#include "Model/Base/Probe.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Operations/TransformOperation.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;

Matrix4f At(float x) {
    return Matrix4f::Translation(x, 0, 0);
}

/// A group at 5 with its members at 0 and 10.
class SceneTest : public testing::Test {
  protected:
    void SetUp() override {
        auto created = std::make_unique<Group>(project.get());
        // The project owns the group and its members. These pointers are only for looking at them
        // and hold as long as the objects exist.
        objects[0] = group = created.get();
        for (int i : {1, 2}) {
            auto member = std::make_unique<Probe>(project.get());
            objects[i] = member.get();
            group->Members.Add(std::move(member));
        }
        group->IncludeInScenes.Load(true);
        project->Objects.Insert(std::move(created));
        Arrange();
    }
    // Puts the three back to 5, 0 and 10 and shows them. Members' places count from the origin,
    // not from their group.
    void Arrange() {
        const float places[] = {5, 0, 10};
        for (int i = 0; i < 3; ++i) {
            objects[i]->Transformation.Load(At(places[i]));
            objects[i]->Hidden.Load(false);
        }
    }
    // Slots need not be unique; a second scene may get the same number.
    Scene* AddScene(uint32_t slot) {
        auto scene = std::make_unique<Scene>(project.get());
        scene->DMXControlSlot.Load(slot);
        project->Scenes.Add(std::move(scene));
        return project->Scenes[project->Scenes.GetCount() - 1];
    }

    std::unique_ptr<Project> project = Project::Create();
    Group* group;
    Object* objects[3];
};

TEST_F(SceneTest, GroupsAndMembersStayTogether) {
    struct State {
        int object;
        Matrix4f place;
        bool hidden;
    };
    // Places and hidden are in the order of objects: the group, then its two members.
    struct Case {
        const char* name;
        std::vector<State> records;
        float places[3];
        bool hidden[3];
    };
    // A group's record moves the members by the same distance, and their own records then decide
    // only whether they are hidden, unless the recorded place is within a tiny distance of the one
    // they reach. Without it, the first member of the group that has a record moves the group:
    // member 1 goes from 0 to 3, so the group goes from 5 to 8, although the record of member 2
    // comes first.
    for (const Case& sample : {
             // The group moves by 10, from 5 to 15, and takes its members from 0 and 10 to 10 and
             // 20.
             Case{"members follow their group", {{0, At(15), true}}, {15, 10, 20}, {true, true, true}},
             {"against their own records", {{0, At(15), false}, {1, At(50), true}}, {15, 10, 20}, {false, true, false}},
             {"but for a hair", {{0, At(15), false}, {1, At(10.00005f), true}}, {15, 10.00005f, 20}, {0, 1, 0}},
             {"groups follow their members", {{2, At(12), true}}, {7, 2, 12}, {true, true, true}},
             {"the first of them", {{2, At(12), true}, {1, At(3), false}}, {8, 3, 12}, {false, false, true}},
             {"the first record counts", {{0, At(6), false}, {0, At(7), true}}, {6, 1, 11}, {false, false, false}},
             {"no place", {{0, Matrix4f{{}}, true}}, {5, 0, 10}, {true, true, true}},
             {"out of this world", {{0, At(NAN), true}}, {5, 0, 10}, {true, true, true}},
             {"nobody knows it", {}, {5, 0, 10}, {false, false, false}},
         }) {
        Arrange();
        Scene::ObjectRecords records;
        // An object that the project does not have comes first and must not disturb the records
        // behind it.
        records.Append({Uuid::Create(), At(99), true});
        for (const State& record : sample.records) {
            records.Append({objects[record.object]->GetIdentifier(), record.place, record.hidden});
        }
        Scene scene(project.get());
        scene.StoreRecords(std::move(records));
        scene.Recall();
        for (int i = 0; i < 3; ++i) {
            EXPECT_EQ(objects[i]->Transformation.Get(), At(sample.places[i])) << sample.name << ", object " << i;
            EXPECT_EQ(objects[i]->Hidden, sample.hidden[i]) << sample.name << ", object " << i;
        }
    }
}

TEST_F(SceneTest, SwitchingKeepsWhatWasOnStage) {
    Scene *first = AddScene(1), *second = AddScene(2);
    // Shares slot 2 with the scene before it; the earlier one has to win.
    AddScene(2);
    Probe* wall = Probe::AddTo(*project);
    wall->IncludeInScenes.Load(true);
    uint32_t steps = project->GetUndo().GetUndoCount();
    Scene::SwitchTo(*project, 1);
    EXPECT_EQ(project->CurrentScene.Get(), first);
    wall->Transformation.Load(At(3));
    Scene::SwitchTo(*project, 2);
    EXPECT_EQ(project->CurrentScene.Get(), second);
    // The group, its two members and the wall, stored when the scene was left.
    EXPECT_EQ(first->Records.Get().GetCount(), 4u);
    wall->Transformation.Load(At(4));
    // Slot 2 is on stage already, and 0 and 3 have no scene. None of them may change anything, so
    // the second scene still has no records.
    for (uint8_t slot : {2, 0, 3}) Scene::SwitchTo(*project, slot);
    EXPECT_EQ(project->CurrentScene.Get(), second);
    EXPECT_TRUE(second->Records.Get().IsEmpty());
    Scene::SwitchTo(*project, 1);
    EXPECT_EQ(wall->Transformation.Get(), At(3));
    Scene::SwitchTo(*project, 2);
    EXPECT_EQ(wall->Transformation.Get(), At(4));
    EXPECT_EQ(project->GetUndo().GetUndoCount(), steps);
}

/// An edit belongs to the scene in which it was made, whatever consoles have put on stage since.
TEST_F(SceneTest, UndoChangesNoOtherScene) {
    struct Edit {
        bool isSwitch;
        uint32_t scene;
        float before, after; ///< scenes by number, or places
    };
    // A fixed start value makes each run the same, so a failing step can be repeated.
    Core::Types::Random random{1};
    auto pick = [&](uint32_t count) { return random.Next() % count; };
    for (int i = 0; i < 3; ++i) AddScene(uint32_t(i + 1));
    // Visits each scene once, so that all have their records at 5, and ends in the first, where
    // shown starts.
    for (uint8_t slot : {1, 2, 3, 1}) Scene::SwitchTo(*project, slot);
    float places[] = {5, 5, 5};
    uint32_t shown = 0;
    std::vector<Edit> edits;
    // Edits before this index are in effect; those from it on have been undone and wait for Redo.
    size_t done = 0;
    auto apply = [&](const Edit& edit, float value) {
        edit.isSwitch ? shown = uint32_t(value) : places[edit.scene] = value;
    };
    // A new edit drops the undone ones: with 3 of 5 done, the list is cut to 3, grows to 4, and
    // done becomes 4.
    auto add = [&](const Edit& edit) {
        edits.resize(done++);
        edits.push_back(edit);
        apply(edit, edit.after);
    };
    for (int step = 0; step < 2000; ++step) {
        const uint32_t scene = pick(3);
        switch (pick(5)) {
        case 0:
            add({false, shown, places[shown], float(step)});
            // Moves by the difference, so that the group ends up exactly at the number of the
            // step.
            Operations::TransformOperation::RunOnObject(
                group, Placement::Scene, At(float(step) - group->Transformation.Get().GetTranslation().x),
                StateFilter::All);
            break;
        case 1:
            // Switching to the scene already shown must leave no undo step, so the model adds
            // none.
            if (scene != shown) add({true, 0, float(shown), float(scene)});
            project->Scenes[scene]->SwitchTo(true);
            break;
        case 2:
            // The model changes what is shown but not its edits, so Redo must still work after a
            // console's switch.
            Scene::SwitchTo(*project, uint8_t(scene + 1));
            shown = scene;
            break;
        case 3:
            project->GetUndo().Undo();
            // Steps back first, so that the index meets the last edit in effect. A move goes back
            // in the scene it was made in, even if another is shown.
            if (done) --done, apply(edits[done], edits[done].before);
            break;
        default:
            project->GetUndo().Redo();
            if (done < edits.size()) apply(edits[done], edits[done].after), ++done;
        }
        ASSERT_EQ(project->CurrentScene.Get(), project->Scenes[shown]) << step;
        ASSERT_EQ(group->Transformation.Get().GetTranslation().x, places[shown]) << step;
        // Member 2 stays 5 beyond the group, as at the start.
        ASSERT_EQ(objects[2]->Transformation.Get().GetTranslation().x, places[shown] + 5) << step;
    }
}

TEST_F(SceneTest, UndoBringsBackTheScenesOfWhatWasDeleted) {
    Probe* wall = Probe::AddTo(*project);
    wall->IncludeInScenes.Load(true);
    for (uint8_t slot : {1, 2}) {
        AddScene(slot);
        Scene::SwitchTo(*project, slot);
        wall->Transformation.Load(At(slot));
    }
    Scene::SwitchTo(*project, 1);
    const std::function<void()> deletions[] = {[&] { project->Objects.Remove(wall); },
                                               [&] { project->CurrentScene->Remove(); }};
    for (const auto& remove : deletions) {
        // Slot 0 has no scene, so that round undoes the deletion with no switch in between; slot 2
        // does switch first.
        for (uint8_t console : {0, 2}) {
            wall->Transformation.Load(At(1));
            remove();
            Scene::SwitchTo(*project, console);
            // The pointer to the wall is used again below, so Undo has to bring back the very same
            // object.
            project->GetUndo().Undo();
            ASSERT_TRUE(project->CurrentScene);
            // Undoing leaves the console's choice on stage, and otherwise the first scene.
            EXPECT_EQ(project->CurrentScene->DMXControlSlot, console ? 2 : 1);
            // Ends with slot 1, from which the next round starts.
            for (uint8_t slot : {2, 1, 2, 1}) {
                Scene::SwitchTo(*project, slot);
                EXPECT_EQ(wall->Transformation.Get(), At(slot));
            }
        }
    }
}

TEST_F(SceneTest, MeasuresComeBackWithTheirHandles) {
    auto added = std::make_unique<Measure>(project.get(), Measure::Types::Angle);
    Measure* measure = added.get();
    measure->Transformation.Load(At(1));
    measure->Handles[1]->Transformation.Load(At(4));
    group->Members.Add(std::move(added));
    AddScene(1), AddScene(2);
    Scene::SwitchTo(*project, 1);
    Scene::SwitchTo(*project, 2);
    // Turns about the origin and then shifts, so the handle goes from x = 4 to 7 + 4 x cos 1,
    // about 9.16. Scene 1 must still have it at 4.
    Operations::TransformOperation::RunOnObject(group, Placement::Scene, Matrix4f::RotationZ(1) * At(7),
                                                StateFilter::All);
    Scene::SwitchTo(*project, 1);
    EXPECT_NEAR(measure->Handles[1]->GetPosition().x, 4, 1e-5f);
    EXPECT_NEAR(measure->Handles[1]->GetPosition().y, 0, 1e-5f);
    Scene::SwitchTo(*project, 2);
    EXPECT_NEAR(measure->Handles[1]->GetPosition().x, 7 + 4 * std::cos(1.0f), 1e-5f);
}

TEST_F(SceneTest, RecordsWhatTakesPart) {
    Probe::AddTo(*project)->IncludeInScenes.Load(true);
    Probe* outside = Probe::AddTo(*project);
    // The group, its members and the first probe; the other one is not included in scenes.
    EXPECT_EQ(Scene::CollectRecords(*project, false).GetCount(), 4u) << "but no labels";
    outside->SetSelected(true);
    // With true, just the selection counts, and what is selected here takes no part in scenes.
    EXPECT_EQ(Scene::CollectRecords(*project, true).GetCount(), 0u);
    objects[2]->SetSelected(true);
    EXPECT_EQ(Scene::CollectRecords(*project, true).GetCount(), 3u) << "one member stands for its group";
}

TEST_F(SceneTest, ReadsBothEncodings) {
    Uuid identifier = Uuid::Create(), object = Uuid::Create();
    // The order in the file: identifier, name, slot, number of records, then identifier, place and
    // hidden for each.
    Record record(identifier, "Act 1", 7u, 2u, object, At(4), true, Uuid::Create(), At(5), false);
    auto scene = ReadRecord<Scene>(project.get(), 220000000, record);
    ASSERT_TRUE(scene);
    // The old and the new version share one layout, byte for byte.
    EXPECT_EQ(WriteRecord(*scene, 2022000019).bytes, record.bytes);
    for (const auto& read : {PassThrough(*scene, 220000000), PassThroughTree(*scene)}) {
        ASSERT_TRUE(read);
        EXPECT_EQ(read->GetIdentifier(), identifier);
        EXPECT_TRUE(read->Name.Get() == u"Act 1");
        EXPECT_EQ(read->DMXControlSlot, 7u);
        ASSERT_EQ(read->Records.Get().GetCount(), 2u);
        const Scene::ObjectRecord& first = read->Records.Get()[0];
        EXPECT_EQ(first.identifier, object);
        EXPECT_EQ(first.transformation, At(4));
        EXPECT_TRUE(first.hidden);
    }
    // Cuts off the hidden flag of the last record, so the whole scene is refused.
    record.bytes.pop_back();
    EXPECT_FALSE(ReadRecord<Scene>(project.get(), 220000000, record));
}

} // namespace
} // namespace Model::Base
