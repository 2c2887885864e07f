#include "UI/Windows/SelectionDropTarget.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Labels/Symbol.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Operations/Selection.h"
#include "UI/Support/SelectablesDragAndDrop.h"

#include <gtest/gtest.h>

using namespace Model::Base;
using Core::operator""_s;
using UI::Support::SelectablesDragAndDrop;
using UI::Windows::SelectionDropTarget;

namespace {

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
        bool isTaken = target.Hover(drag, over);
        target.Drop(drag);
        return isTaken;
    }

    std::unique_ptr<Project> project = Project::Create();
    SelectionDropTarget target{*project};
};

} // namespace

TEST_F(SelectionDropTargetTest, GroupsTakeObjectsIn) {
    auto *member = Add<Symbol>(*project), *loose = Add<Symbol>(*project);
    member->SetSelected(true);
    Selection::GroupSelected(*project);
    Selection::Clear(*project);
    loose->SetSelected(true);
    EXPECT_FALSE(Drop(nullptr));
    EXPECT_FALSE(Drop(loose)) << "onto itself";
    ASSERT_TRUE(Drop(member));
    EXPECT_EQ(loose->GetParent(), member->GetParent());
    EXPECT_FALSE(member->Highlighted);
}

TEST_F(SelectionDropTargetTest, LampsAndMotionFixturesCarryThings) {
    auto* lamp = Add<LightingFixture>(*project);
    auto* scroller = Add<LightingFixture>(*project, LightingFixture::Types::FrontMount);
    scroller->SetSelected(true);
    EXPECT_FALSE(Drop(lamp));
    lamp->AcceptsFrontMount = true;
    ASSERT_TRUE(Drop(lamp));
    EXPECT_TRUE(lamp->FrontMount);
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
    project->Objects.Remove(scroller);
    ASSERT_TRUE(Drop(lamp));
    ASSERT_EQ(project->Objects.GetCount(), 1u);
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
}
