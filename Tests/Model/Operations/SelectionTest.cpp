/*
 * Runs the selection commands on a project of four numbered objects and compares the outcome as
 * text. The fixture adds the objects, MakeGroup nests them, Pick imitates clicks, and Describe
 * turns the whole tree with its selection into a string such as "0*[12]3". Selected flags,
 * selection numbers and the undo history belong to the project, so the steps within a test build
 * on one another and can't be reordered freely. Several tests also undo an edit and check what is
 * selected afterwards.
 */
#include "Model/Operations/Selection.h"

#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Labels/Measure.h"
#include "Model/Base/Probe.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Base/Visitor.h"
#include "Model/Operations/Highlight.h"
#include "Model/Operations/Marking.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

using namespace Core;
using Types::Composite::Matrix4f;
using Types::Composite::Vector3f;
using Mode = Selection::PickMode;

/// Objects are named by their notes: "a" to "d" stand at x 0, 10, 20, 30.
class SelectionTest : public testing::Test {
  protected:
    void SetUp() override {
        for (int i = 0; i < 4; ++i) {
            objects[i] = Probe::AddTo(*project, {10.0f * float(i), float(i), 0});
            // The note is the index as a digit, which Describe prints; a duplicate prints the same
            // digit as its original.
            objects[i]->Note.Load(Types::String::FromInteger(i));
        }
    }

    // Selects in the order given, so selection numbers rise along the list. Selecting a group this
    // way leaves its members alone, which Describe shows as "[23]*".
    void Select(std::initializer_list<Object*> selected) {
        Selection::Clear(*project);
        for (Object* object : selected) object->SetSelected(true);
    }
    // Relies on GroupSelected putting the new group last at the top level, and returns with
    // nothing selected. Members keep the order of the project's list, not that of the argument.
    Group* MakeGroup(std::initializer_list<Object*> members) {
        Select(members);
        Selection::GroupSelected(*project);
        Group* group = static_cast<Group*>(project->Objects[project->Objects.GetCount() - 1]);
        Selection::Clear(*project);
        return group;
    }

    /// The top level by numbers, members in brackets, selected objects with a star.
    std::string Describe() {
        std::string text;
        // Held in a std::function so that the body can call itself for nested groups.
        std::function<void(const DocumentNodeList<Object>&)> list = [&](const DocumentNodeList<Object>& each) {
            for (Object* object : each) {
                if (object->GetObjectType() == ObjectType::Group) {
                    text += '[';
                    list(static_cast<Group*>(object)->Members);
                    text += ']';
                } else {
                    text += object->Note.Get().ToNative();
                }
                if (object->Selected) text += '*';
            }
        };
        list(project->Objects);
        return text;
    }

    bool Pick(Mode mode, std::initializer_list<Object*> hits, bool promote = false) {
        Selection::Pick pick{.hits = {}, .mode = mode, .promote = promote, .view = {}};
        for (Object* object : hits) pick.hits.push_back({object, float(pick.hits.size())});
        return Selection::SelectPicked(*project, pick);
    }

    std::unique_ptr<Project> project = Project::Create();
    Probe* objects[4];
};

TEST_F(SelectionTest, RectanglesTakeCamerasOnlyByThemselves) {
    project->Objects.Insert(std::make_unique<Camera>(project.get()));
    Object& camera = *project->Objects[4];
    auto draw = [&](std::initializer_list<Object*> around) {
        Selection::Pick pick{.hits = {}, .isPoint = false, .view = {}};
        for (Object* object : around) pick.hits.push_back({object, 0});
        Selection::SelectPicked(*project, pick);
        return camera.Selected.Get();
    };
    EXPECT_FALSE(draw({&camera, objects[0]}));
    EXPECT_TRUE(objects[0]->Selected);
    EXPECT_TRUE(draw({&camera}));
}

TEST_F(SelectionTest, NumbersGrowWithEverySelection) {
    objects[0]->SetSelected(true);
    uint32_t first = objects[0]->selectionNumber;
    // Selecting what is already selected still hands out a new number, which moves the object to
    // the end of the order.
    objects[0]->SetSelected(true);
    EXPECT_GT(objects[0]->selectionNumber, first);
    uint32_t next = project->nextSelectionNumber;
    // Emptied so that the first entry is the one that the removal causes.
    objects[0]->changes.clear();
    project->Objects.Remove(objects[0]);
    EXPECT_EQ(objects[0]->changes.front(), 0x2F0001u);
    EXPECT_FALSE(objects[0]->Selected);
    EXPECT_EQ(project->nextSelectionNumber, next);
}

TEST_F(SelectionTest, PickingFollowsTheMode) {
    Group* inner = MakeGroup({objects[1], objects[2]});
    MakeGroup({inner, objects[3]});
    ASSERT_EQ(Describe(), "0[3[12]]") << "in the order of the list";

    EXPECT_TRUE(Pick(Mode::Replace, {objects[1], objects[3]}, true));
    EXPECT_EQ(Describe(), "0[3*[1*2*]*]*") << "both hits stand for one group";
    // The group is already selected as a whole, so Replace has nothing to change and returns
    // false.
    EXPECT_FALSE(Pick(Mode::Replace, {objects[1]}, true));
    // The steps go from the outer group to the inner one and then to the object. The third can go
    // no deeper, leaves the selection as it is and still returns true.
    for (const char* deeper : {"0[3[1*2*]*]", "0[3[1*2]]", "0[3[1*2]]"}) {
        EXPECT_TRUE(Pick(Mode::Deeper, {objects[1]}));
        EXPECT_EQ(Describe(), deeper);
    }
    // Object 1 is selected already, so the next hit, 0, is added. Once both are selected, Add
    // finds nothing to do and returns false.
    EXPECT_TRUE(Pick(Mode::Add, {objects[1], objects[0]}));
    EXPECT_EQ(Describe(), "0*[3[1*2]]") << "the first that isn't selected yet";
    EXPECT_FALSE(Pick(Mode::Add, {objects[1], objects[0]}));
    // The hit stands for the outer group, which isn't wholly selected yet, so the toggle completes
    // it instead of taking 1 out.
    EXPECT_TRUE(Pick(Mode::Toggle, {objects[1]}, true));
    EXPECT_EQ(Describe(), "0*[3*[1*2*]*]*") << "a group with all its members";
    // Taking 1 out also deselects both groups round it, while 2 and 3 stay selected.
    EXPECT_TRUE(Pick(Mode::Toggle, {objects[1]}));
    EXPECT_EQ(Describe(), "0*[3*[12*]]") << "no group as a whole";
    EXPECT_TRUE(Pick(Mode::Toggle, {objects[1]}));
    EXPECT_EQ(Describe(), "0*[3*[1*2*]*]*") << "until it has all its members again";
    EXPECT_FALSE(Pick(Mode::Toggle, {}));
    EXPECT_TRUE(Pick(Mode::Replace, {}));
    EXPECT_EQ(Describe(), "0[3[12]]");
}

/// In a view, the first click of a double-click takes the outermost group.
TEST_F(SelectionTest, DoubleClicksGoDownOneLevelEach) {
    Group* inner = MakeGroup({objects[0], objects[1]});
    Group* middle = MakeGroup({inner, objects[2]});
    MakeGroup({MakeGroup({middle}), objects[3]});
    auto doubleClick = [&](Object* object) {
        // Has to be read before the first click, which selects the outermost group and so loses
        // the level reached so far. The second click goes on from the remembered level.
        const Object* level = Selection::FindLevel(object);
        Pick(Mode::Replace, {object}, true);
        Selection::SelectPicked(*project, {.hits = {{object, 0}}, .mode = Mode::Deeper, .view = {}, .level = level});
        return Describe();
    };
    // The group that holds only the middle one is passed in the same step, so both are selected at
    // once.
    EXPECT_EQ(doubleClick(objects[0]), "[3[[2*[0*1*]*]*]*]") << "a group of one is no level";
    EXPECT_EQ(doubleClick(objects[0]), "[3[[2[0*1*]*]]]");
    EXPECT_EQ(doubleClick(objects[0]), "[3[[2[0*1]]]]");
    EXPECT_EQ(doubleClick(objects[0]), "[3[[2[0*1]]]]");
    // Object 1 lies in the same group as 0, so it is taken directly, without starting at the top.
    EXPECT_EQ(doubleClick(objects[1]), "[3[[2[01*]]]]") << "beside it";
    Selection::DeleteSelected(*project);
    // With the selected object deleted there is no level to go on from. The inner group now holds
    // only 0, so the next double-click selects the two together, and deleting them leaves 2.
    EXPECT_EQ(doubleClick(objects[0]), "[3[[2*[0*]*]*]*]") << "from the top again";
    EXPECT_EQ(doubleClick(objects[0]), "[3[[2[0*]*]]]");
    Selection::DeleteSelected(*project);
    EXPECT_EQ(Describe(), "[3[[2]]]") << "the last one goes with its group";

    auto added = std::make_unique<Measure>(project.get(), Measure::Types::Cable);
    Measure* measure = added.get();
    project->Objects.Insert(std::move(added));
    MakeGroup({measure});
    Object* label = measure->UnitAnnotations[0];
    // The label first stands for its measure. Only with the measure selected does another
    // double-click reach the label itself.
    doubleClick(label);
    EXPECT_TRUE(measure->Selected) << "or Delete would do nothing";
    doubleClick(label);
    EXPECT_TRUE(label->Selected && !measure->Selected);
}

/// What goes in or out of the selection goes with all its parts: otherwise they would be moved or deleted without it.
TEST_F(SelectionTest, PartsGoWithTheirObject) {
    auto added = std::make_unique<Measure>(project.get(), Measure::Types::Cable);
    Measure* measure = added.get();
    project->Objects.Insert(std::move(added));
    MeasureHandle* handle = measure->Handles[0];
    auto count = [&] { return Selection::Count(*project).selected; };
    auto pick = [&](std::vector<Selection::Hit> hits, bool isPoint) {
        Selection::SelectPicked(*project, {std::move(hits), Mode::Toggle, isPoint, false, {}, false});
        return count();
    };
    Selection::SelectSubtree(measure, true);
    // The measure with all its parts; the checks below are relative to it and don't depend on how
    // many parts there are.
    const uint32_t whole = count();
    EXPECT_EQ(pick({{measure, 0}}, true), 0u);
    EXPECT_EQ(pick({{measure, 0}}, true), whole);
    // The handle is hit along with its measure, yet both leave as one. If each were toggled by
    // itself, the handle could come back in. Only 0 remains, newly selected.
    EXPECT_EQ(pick({{handle, 0}, {measure, 0}, {objects[0], 0}}, false), 1u) << "a rectangle over both";
    EXPECT_TRUE(objects[0]->Selected);
    EXPECT_EQ(pick({{handle, 0}}, true), 2u) << "only the handle";
    Object* label = measure->UnitAnnotations[0];
    // Besides the handle, 0 is selected, which is no part. So the label brings in the whole
    // measure, the handle included, and 0 makes one more.
    EXPECT_EQ(pick({{label, 0}}, true), whole + 1) << "a label stands for what it lies on";
    Select({handle});
    // Now nothing but a part is selected, so the label is added as a part itself: handle and label
    // make 2.
    EXPECT_EQ(pick({{label, 0}}, true), 2u) << "but not among parts";
    Group* group = MakeGroup({objects[1], objects[2]});
    // A group's member is an object in its own right, not a part, so the label stands for the
    // whole measure again.
    Select({group->Members[0]});
    EXPECT_EQ(pick({{label, 0}}, true), whole + 1) << "beside a member alone";
    EXPECT_TRUE(Pick(Mode::Deeper, {measure}));
    EXPECT_EQ(count(), whole);
}

TEST_F(SelectionTest, RectanglesSelectInReadingOrder) {
    // The hits come as 3, 1, 2, so a rising order can only result from their positions.
    Selection::Pick pick{.hits = {{objects[3], 0}, {objects[1], 0}, {objects[2], 0}}, .isPoint = false, .view = {}};
    for (bool leftToRight : {true, false}) {
        pick.leftToRight = leftToRight;
        EXPECT_TRUE(Selection::SelectPicked(*project, pick));
        // x and y both rise with the number; downwards is against y.
        bool rises = objects[1]->selectionNumber < objects[2]->selectionNumber &&
                     objects[2]->selectionNumber < objects[3]->selectionNumber;
        EXPECT_EQ(rises, leftToRight);
    }
    // On paper they may lie in another order.
    for (Probe* object : objects) {
        const float x = object->Transformation.Get().GetTranslation().x;
        // Gives objects 1 to 3 the x values -20, -40 and -60, so from left to right 3 now comes
        // first.
        object->PlotTopTransformation.Load(Matrix4f::Translation(-2 * x, 0, 0));
    }
    pick.view = {.view = PlotView::Top, .space = ModelSpace::Plot, .plotAdjustments = true};
    pick.leftToRight = true;
    EXPECT_TRUE(Selection::SelectPicked(*project, pick));
    EXPECT_GT(objects[1]->selectionNumber, objects[2]->selectionNumber);
    EXPECT_GT(objects[2]->selectionNumber, objects[3]->selectionNumber);
    // All three are selected already, so Add has nothing to do; Deeper doesn't act on a rectangle
    // either.
    pick.mode = Mode::Add;
    EXPECT_FALSE(Selection::SelectPicked(*project, pick));
    pick.mode = Mode::Deeper;
    EXPECT_FALSE(Selection::SelectPicked(*project, pick));
}

TEST_F(SelectionTest, DissolvedGroupsLeaveMembersHiddenAndCarried) {
    Group* group = MakeGroup({objects[0], objects[1]});
    auto added = std::make_unique<MotionFixture>(project.get());
    MotionFixture* carrier = added.get();
    project->Objects.Insert(std::move(added));
    // Carrier and hiding are set on the group alone and would vanish with it if ungrouping didn't
    // hand them down to the members.
    group->MotionFixture.Set(carrier);
    group->Hidden.Set(true);
    Select({group});
    Selection::UngroupSelected(*project);
    for (const Object* member : {objects[0], objects[1]}) {
        EXPECT_TRUE(member->IsHidden());
        EXPECT_EQ(member->FindMotionFixture(), carrier);
    }
}

TEST_F(SelectionTest, CommandsAreOneEditEach) {
    struct Case {
        const char* name;
        std::function<void()> prepare, command;
        const char *before, *after;
    };
    Group* group = MakeGroup({objects[2], objects[3]});
    // The cases run one after another on the same project. Undo has to bring back the very same
    // group and objects, since later cases still use the pointers to them.
    for (const Case& edit : {
             Case{"group",
                  [&] {
                      Select({objects[0], objects[1]});
                  },
                  [&] { Selection::GroupSelected(*project); }, "0*1*[23]", "[23][0*1*]*"},
             Case{"move into",
                  [&] {
                      // The target is selected too but can't go into itself, so only 0 moves, to
                      // the end of the members.
                      Select({objects[0], group});
                  },
                  [&] { Selection::MoveSelectedIntoGroup(*project, group); }, "0*1[23]*", "1[2*3*0*]*"},
             Case{"ungroup",
                  [&] {
                      // Object 0 is no group and just stays selected; the freed members are
                      // selected in place of their group.
                      Select({objects[0], group});
                  },
                  [&] { Selection::UngroupSelected(*project); }, "0*1[23]*", "0*12*3*"},
             Case{"release", [&] { Select({objects[2]}); }, [&] { Selection::ReleaseSelectedFromGroups(*project); },
                  "01[2*3]", "01[3]2*"},
             Case{"release all",
                  [&] {
                      // Releasing both would leave an empty group, so the command leaves
                      // everything as it is.
                      Select({objects[2], objects[3]});
                  },
                  [&] { Selection::ReleaseSelectedFromGroups(*project); }, "01[2*3*]", "01[2*3*]"},
             Case{"delete",
                  [&] {
                      // Deleting works at the top level and inside a group at once: 1 and 2 go,
                      // and the group stays with 3.
                      Select({objects[1], objects[2]});
                  },
                  [&] { Selection::DeleteSelected(*project); }, "01*[2*3]", "0[3]"},
             Case{"delete group", [&] { Selection::SelectSubtree(group, true); },
                  [&] { Selection::DeleteSelected(*project); }, "01[2*3*]*", "01"},
             Case{"delete all members",
                  [&] {
                      // With all members selected but not the group itself, nothing is deleted. In
                      // the case before, the group is selected as well, and everything goes.
                      Select({objects[2], objects[3]});
                  },
                  [&] { Selection::DeleteSelected(*project); }, "01[2*3*]", "01[2*3*]"},
         }) {
        Selection::Clear(*project);
        edit.prepare();
        ASSERT_EQ(Describe(), edit.before) << edit.name;
        uint32_t steps = project->GetUndo().GetUndoCount();
        edit.command();
        EXPECT_EQ(Describe(), edit.after) << edit.name;
        bool changed = project->GetUndo().GetUndoCount() > steps;
        EXPECT_LE(project->GetUndo().GetUndoCount(), steps + 1) << edit.name;
        // A command without effect adds no step, and undoing then would take back an earlier edit,
        // such as the grouping above.
        if (changed) project->GetUndo().Undo();
        EXPECT_EQ(Describe(), edit.before) << edit.name << ", then undone";
        Selection::Clear(*project);
        EXPECT_EQ(Describe(), "01[23]") << edit.name;
    }
}

TEST_F(SelectionTest, UndoLeavesWhatWasSelectedMeanwhile) {
    Select({objects[0], objects[1]});
    Selection::DuplicateSelected(*project, {1, 0, 0}, {}, {}, 1);
    // Changes the selection after the edit, so undo has to remove the copy without bringing back
    // the earlier selection of 0 and 1.
    Select({objects[0]});
    project->GetUndo().Undo();
    EXPECT_EQ(Describe(), "0*123") << "though the other one was selected with it";

    Group* group = MakeGroup({objects[1], objects[2], objects[3]});
    // The deleted 1 comes back selected if nothing was selected meanwhile, or if the rest of its
    // group was, which is then whole again. With 0 selected, it comes back unselected.
    for (auto [selected, expected] :
         {std::pair<Object*, const char*>{objects[0], "0*[123]"}, {group, "0[1*2*3*]*"}, {nullptr, "0[1*23]"}}) {
        Select({objects[1]});
        Selection::DeleteSelected(*project);
        if (selected) Selection::SelectSubtree(selected, true);
        project->GetUndo().Undo();
        EXPECT_EQ(Describe(), expected);
    }
}

TEST_F(SelectionTest, GroupsStandAmongTheirMembers) {
    Group* group = MakeGroup({objects[0], objects[2]});
    EXPECT_EQ(group->Transformation.Get(), Matrix4f::Translation(10, 1, 0));
    Group* around = MakeGroup({group, objects[3]});
    // The middle of the whole extent, from (0, 0) to (30, 3). Halfway between the inner group's
    // own place, (10, 1), and object 3 would be (20, 2) instead.
    EXPECT_EQ(around->Transformation.Get(), Matrix4f::Translation(15, 1.5f, 0));
    Select({around});
    Selection::MoveSelectedIntoGroup(*project, group);
    EXPECT_EQ(around->GetParent(), project.get()) << "a group can't lie in its own member";
}

/// So that plots leave out the group's name with the members that it names.
TEST_F(SelectionTest, GroupsAreOnTheLayerThatTheirMembersShare) {
    project->Layers.Add(std::make_unique<Layer>(project.get()));
    Layer* layer = project->Layers[0];
    // Object 3 stays without a layer, so the members of the second group share none and the group
    // gets none.
    for (int i = 0; i < 3; ++i) objects[i]->Layer.Set(layer);
    EXPECT_EQ(MakeGroup({objects[0], objects[1]})->UnitAnnotation->Layer.Get(), layer);
    EXPECT_EQ(MakeGroup({objects[2], objects[3]})->Layer.Get(), nullptr);
}

TEST_F(SelectionTest, DuplicatesInSteps) {
    Select({objects[1]});
    // Offset and turn add up from copy to copy: the first is raised by 5 and turned by 90 degrees,
    // the second by 10 and 180.
    Selection::DuplicateSelected(*project, {0, 0, 5}, {0, 0, 90}, {0, 1, 0}, 2);
    EXPECT_EQ(Describe(), "01231*1*");
    // (10, 1) turns about (0, 1) by -90 and -180 degrees.
    const Vector3f expected[] = {{0, -9, 5}, {-10, 1, 10}};
    for (int i = 0; i < 2; ++i) {
        Vector3f position = project->Objects[size_t(4 + i)]->Transformation.Get().GetTranslation();
        EXPECT_EQ(Vector3f::Compare(position, expected[i], 1e-4f), 0)
            << position.x << ' ' << position.y << ' ' << position.z;
    }
    project->GetUndo().Undo();
    EXPECT_EQ(Describe(), "01*23") << "ready for another try";
    project->GetUndo().Redo();
    EXPECT_EQ(Describe(), "01231*1*") << "where the user was";
}

TEST_F(SelectionTest, NumbersUnitsInTheOrderOfSelection) {
    struct Case {
        int32_t overlap, gap;
        const char* units; ///< of 3, 1, 0, 2
        int32_t next;
    };
    project->SequentialUnitPrefix.Set(u"{1}"_s);
    // As many objects as Overlap says share a number, and the next number is 1 + Gap higher. With
    // 1 and 1 that gives 1, 3, 5, 7 and then 9 to go on with. With 3 and 0 the fourth object opens
    // number 2, and numbering still goes on with 3, although 2 was used only once.
    for (const Case& expected : {Case{2, 0, "1 1 2 2 ", 3}, Case{1, 1, "1 3 5 7 ", 9}, Case{3, 0, "1 1 1 2 ", 3}}) {
        project->SequentialUnit.Start.Set(1);
        project->SequentialUnit.Overlap.Set(expected.overlap);
        project->SequentialUnit.Gap.Set(expected.gap);
        Select({objects[3], objects[1], objects[0], objects[2]});
        Selection::AssignSequentialUnits(*project);
        std::string units;
        // Cuts off as many characters as the prefix has, which leaves the number.
        for (int i : {3, 1, 0, 2}) units += objects[i]->Unit.Get().ToNative().substr(3) + ' ';
        EXPECT_EQ(units, expected.units);
        EXPECT_EQ(project->SequentialUnit.Start, expected.next);
    }
    Selection::Clear(*project);
    uint32_t steps = project->GetUndo().GetUndoCount();
    Selection::AssignSequentialUnits(*project);
    EXPECT_EQ(project->GetUndo().GetUndoCount(), steps) << "nothing to number";
}

TEST_F(SelectionTest, WalksMembersWhateverTheFilterSaysOfTheirGroup) {
    Group* inner = MakeGroup({objects[1]});
    Group* outer = MakeGroup({inner, objects[2]});
    Select({objects[0], objects[1]});
    // Neither group is selected, yet object 1 inside them is counted. At the top level only 0 is
    // selected.
    Selection::Counts counts = Selection::Count(*project);
    EXPECT_EQ(counts.selected, 2u);
    EXPECT_EQ(counts.selectedAtTop, 1u);

    // Removes what it finds, and still sees every object once.
    std::string seen;
    FunctionVisitor remover([&](Object* object) {
        // Groups are passed over, so the member lists still to be walked stay in place.
        if (object->GetObjectType() != ObjectType::Static) return;
        seen += object->Note.Get().ToNative();
        auto& list =
            object->GetParent() == project.get() ? project->Objects : static_cast<Group*>(object->GetParent())->Members;
        list.Remove(object);
    });
    project->VisitObjects(remover);
    // Depth first in the order of the lists: 0 and 3, then 2 in the outer group, then 1 in the
    // inner one.
    EXPECT_EQ(seen, "0321");
    EXPECT_TRUE(outer->Members.GetCount() == 1 && inner->Members.IsEmpty());
}

TEST_F(SelectionTest, HighlightsAreCountedWithoutLabels) {
    Group* group = MakeGroup({objects[0]});
    group->SetSelected(true, true);
    EXPECT_TRUE(group->GetLabel()->Selected);
    Highlight::CopySelection(*project);
    // The two are the group and its label; object 0 isn't highlighted yet. The label doesn't count
    // towards a multiple highlight, so that takes 0 as well.
    EXPECT_EQ(Highlight::Count(*project).highlighted, 2u);
    EXPECT_FALSE(Highlight::IsMultipleHighlighted(*project));
    objects[0]->SetHighlighted(true);
    EXPECT_TRUE(Highlight::IsMultipleHighlighted(*project));
    Highlight::ClearAll(*project);
    EXPECT_FALSE(Highlight::IsAnyHighlighted(*project));
}

TEST_F(SelectionTest, MarksOnlyScenery) {
    auto haze = std::make_unique<Probe>(project.get(), ObjectType::Smoke, 0x420000);
    Probe* smoke = haze.get();
    project->Objects.Insert(std::move(haze));
    Group* group = MakeGroup({objects[0], smoke});
    objects[1]->SetSelected(true);
    Marking::MarkSubtree(group, false);
    EXPECT_TRUE(objects[0]->Marked);
    EXPECT_FALSE(smoke->Marked);
    // The marks replace the earlier selection of 1 and are used up by this. The smoke has no note,
    // so no digit stands for it in the text.
    Marking::BecomeSelection(*project);
    EXPECT_EQ(Describe(), "123[0*]*");
    EXPECT_FALSE(objects[0]->Marked);
}

} // namespace
} // namespace Model::Base
