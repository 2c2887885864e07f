/*
 * Drops the selected objects of a small project onto another object and checks whether it takes
 * them and what becomes of both. A test selects what is dragged, then Drop hovers and drops with
 * the fixture's one target, and the outcome is read back from the project. Depending on what lies
 * below, the dragged object joins a group, is mounted on a lamp, is carried by a motion fixture or
 * takes a lamp's place. Two of the tests also step through the undo history to show that a drop is
 * a single step.
 */
#include "UI/Windows/SelectionDropTarget.h"

#include "Library/ExampleFixtures.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Labels/Symbol.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/Snapshot.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Operations/AddUniversesOperation.h"
#include "Model/Operations/Selection.h"
#include "UI/Support/SelectablesDragAndDrop.h"

#include <gtest/gtest.h>

using namespace Model::Base;
using namespace Library::ExampleFixtures;
using Core::operator""_s;
using UI::Support::SelectablesDragAndDrop;
using UI::Windows::SelectionDropTarget;

namespace {

// The plain pointer is taken before the move, which leaves the unique_ptr empty. The project owns
// the object from then on, so callers must not delete it.
template<class T, class... Arguments>
T* Add(Project& project, Arguments... arguments) {
    auto object = std::make_unique<T>(&project, arguments...);
    T* added = object.get();
    project.Objects.Insert(std::move(object));
    return added;
}

class SelectionDropTargetTest : public testing::Test {
  protected:
    /// Whether the object would take the selection. If so, it does.
    bool Drop(Object* over) {
        SelectablesDragAndDrop drag(*project);
        // The answer is kept from the hover, because the drop returns nothing here. The drop
        // follows even after a refusal, so a refused object goes through the same calls.
        bool isTaken = target.Hover(drag, over);
        target.Drop(drag);
        return isTaken;
    }

    std::unique_ptr<Project> project = Project::Create();
    // Declared after the project because members are initialised in that order and this one needs
    // the project to exist.
    SelectionDropTarget target{*project};
};

} // namespace

TEST_F(SelectionDropTargetTest, GroupsTakeObjectsIn) {
    auto *member = Add<Symbol>(*project), *loose = Add<Symbol>(*project);
    member->SetSelected(true);
    // The group holds a single member, which is enough to give it a parent for the other symbol to
    // join.
    Selection::GroupSelected(*project);
    Selection::Clear(*project);
    loose->SetSelected(true);
    EXPECT_FALSE(Drop(nullptr));
    EXPECT_FALSE(Drop(loose)) << "onto itself";
    ASSERT_TRUE(Drop(member));
    EXPECT_EQ(loose->GetParent(), member->GetParent());
    // No highlight may stay on the object below once the drop is done.
    EXPECT_FALSE(member->Highlighted);
}

TEST_F(SelectionDropTargetTest, LampsAndMotionFixturesCarryThings) {
    auto* lamp = Add<LightingFixture>(*project);
    auto* scroller = Add<LightingFixture>(*project, LightingFixture::Types::FrontMount);
    scroller->SetSelected(true);
    // Being a front mount is not enough: the lamp refuses the scroller until AcceptsFrontMount is
    // set.
    EXPECT_FALSE(Drop(lamp));
    lamp->AcceptsFrontMount = true;
    ASSERT_TRUE(Drop(lamp));
    EXPECT_TRUE(lamp->FrontMount);
    // The scroller now belongs to the lamp and no longer stands in the project's own list, so the
    // count falls from 2 to 1. Undo brings it back to 2.
    EXPECT_EQ(project->Objects.GetCount(), 1u);
    project->GetUndo().Undo();
    EXPECT_FALSE(lamp->FrontMount);
    EXPECT_EQ(project->Objects.GetCount(), 2u);

    // What stands on stage keeps its place and number when another lamp is dropped on it.
    Selection::Clear(*project);
    auto* better = Add<LightingFixture>(*project);
    better->Name.Load(u"Better"_s);
    better->SetSelected(true);
    lamp->Channel.Load(7);
    // With the scroller gone, two lamps are left, so a count of 1 after the drop means that one
    // replaced the other.
    project->Objects.Remove(scroller);
    ASSERT_TRUE(Drop(lamp));
    ASSERT_EQ(project->Objects.GetCount(), 1u);
    // Read from the project instead of through either pointer, so the check holds whichever object
    // stays. The name comes from the dropped lamp, the channel from the one that stood there.
    auto* placed = static_cast<LightingFixture*>(project->Objects[0]);
    EXPECT_EQ(placed->Name, u"Better");
    EXPECT_EQ(placed->Channel, 7);
    EXPECT_TRUE(placed->Selected);
    project->GetUndo().Undo();
    ASSERT_EQ(project->Objects.GetCount(), 2u);

    Selection::Clear(*project);
    lamp->SetSelected(true);
    auto* hoist = Add<MotionFixture>(*project);
    ASSERT_TRUE(Drop(hoist));
    EXPECT_EQ(lamp->MotionFixture.Get(), hoist);

    auto* member = Add<LightingFixture>(*project);
    member->SetSelected(true);
    Selection::GroupSelected(*project);
    Selection::Clear(*project);
    // Only the member is selected, not its group, so the drop has to reach a lamp inside a group.
    member->SetSelected(true);
    ASSERT_TRUE(Drop(hoist));
    EXPECT_EQ(member->MotionFixture.Get(), hoist);
}

TEST_F(SelectionDropTargetTest, DroppedLampsTakeTheirAddressesAlong) {
    Model::Operations::AddUniversesOperation::Run(*project, 1, 1);
    auto patch = [&](const LightingFixture& lamp, uint16_t channel) {
        lamp.Controllers[0]->Patch.Set(project->DmxUniverses[0], channel, true);
    };
    auto add = [&](std::unique_ptr<LightingFixture> made) {
        LightingFixture* lamp = made.get();
        project->Objects.Insert(std::move(made));
        return lamp;
    };
    LightingFixture *ellipse = add(MakeEllipse(project.get())), *wash = add(MakeWash(project.get())),
                    *par = add(MakePar(project.get())), *fresnel = add(MakeFresnel(project.get())),
                    *scroller = add(MakeScroller(project.get()));
    // The accessories must be mounted before they are patched below, since the patch calls follow
    // these pointers.
    ellipse->FrontMount.Set(MakeScroller(project.get()), false);
    ellipse->Yoke.Set(MakeYoke(project.get()), false);
    patch(*ellipse, 100);
    patch(*ellipse->FrontMount.Get(), 110);
    patch(*ellipse->Yoke.Get(), 120);
    patch(*par, 9);
    patch(*wash, 10);
    patch(*scroller, 130);
    // A mode other than 0 shows that the dropped lamp keeps its own mode when it takes over an
    // address.
    wash->Controllers[0]->ActiveMode.Set(1);

    // Gives one line per visited fixture with name, mode and address, so a whole state compares as
    // one text. A controller without a universe is listed as "none", as its channel would mean
    // nothing.
    auto describe = [&](StateFilter which) {
        std::string text;
        FunctionVisitor visitor(
            [&](Object* object) {
                if (object->GetObjectType() != ObjectType::Fixture) return;
                const auto& fixture = *static_cast<Fixture*>(object);
                const FixtureController& controller = *fixture.Controllers[0];
                text += fixture.Name.Get().ToNative() + " in mode " + std::to_string(controller.ActiveMode) + " at " +
                        (controller.Patch.Universe ? std::to_string(controller.Patch.Channel) : "none") + "\n";
            },
            which);
        project->VisitObjects(visitor);
        return text;
    };
    // A lamp takes the address of the patched lamp it replaces: the ellipse goes from 100 to 9,
    // while its scroller and yoke stay at 110 and 120. Over the unpatched fresnel the wash keeps
    // its 10, and the scroller keeps its 130.
    const struct {
        Object *dragged, *over;
        std::string after;
    } cases[] = {
        {ellipse, par, "Ellipse 750 in mode 0 at 9\nScroller 8 in mode 0 at 110\nYoke 25 in mode 0 at 120\n"},
        {wash, par, "Wash 7C in mode 1 at 9\n"},
        {wash, fresnel, "Wash 7C in mode 1 at 10\n"},
        {scroller, par, "Scroller 8 in mode 0 at 130\n"},
    };
    for (const auto& [dragged, over, after] : cases) {
        SCOPED_TRACE(after);
        Selection::Clear(*project);
        Selection::SelectSubtree(dragged, true);
        const std::string before = describe(StateFilter::Selected), all = describe(StateFilter::All);
        ASSERT_TRUE(Drop(over));
        EXPECT_EQ(describe(StateFilter::Selected), after);
        project->GetUndo().Undo();
        EXPECT_EQ(describe(StateFilter::Selected), before);
        EXPECT_EQ(describe(StateFilter::All), all);
        project->GetUndo().Redo();
        EXPECT_EQ(describe(StateFilter::Selected), after);
        // Undone once more so that the next case starts from the same rig.
        project->GetUndo().Undo();
    }

    Selection::Clear(*project);
    wash->SetSelected(true);
    EXPECT_FALSE(Drop(add(MakeWash(project.get())))) << "one of its type hangs beside it";
    ellipse->FrontMount->SetSelected(true);
    EXPECT_FALSE(Drop(par)) << "more than a lamp";
}

TEST_F(SelectionDropTargetTest, AShowThatPlaysLeavesNoLightBehind) {
    Model::Operations::AddUniversesOperation::Run(*project, 1, 1);
    DmxUniverse& universe = *project->DmxUniverses[0];
    LightingFixture *par = MakePar(project.get()).release(), *fresnel = MakeFresnel(project.get()).release();
    for (LightingFixture* lamp : {par, fresnel}) project->Objects.Insert(std::unique_ptr<Object>(lamp));
    par->Controllers[0]->Patch.Set(&universe, 5, true);
    auto show = std::make_unique<Snapshot>(project.get());
    show->Duration = 10;
    project->Snapshots.Add(std::move(show));
    project->PlayedSnapshot.Set(project->Snapshots[0], false);
    DmxUniverse::Levels levels{};
    levels[5] = 200;
    universe.SetOverrides(levels, DmxUniverse::ChannelMask().set(5));
    // Proves that the light was on before the drop, or the 0 at the end would show nothing.
    ASSERT_EQ(universe.GetLevels()[5], 200);
    par->SetSelected(true);
    ASSERT_TRUE(Drop(fresnel));
    EXPECT_EQ(universe.GetLevels()[5], 0);
}
