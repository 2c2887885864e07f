/*
 * Builds small projects in memory and checks which objects the selection operations add to what is
 * already selected. Each test selects some starting objects, runs an operation on the project and
 * reads back the Selected flags, so the project carries all state from step to step. The
 * operations start from the current selection, which makes the order of clearing, selecting and
 * running matter. One test goes on to number lamps from the resulting selection.
 */
#include "Model/Operations/SelectByCriteria.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Probe.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Operations/SelectFixtures.h"
#include "Model/Operations/Selection.h"

#include <gtest/gtest.h>

namespace Model::Base {

TEST(SelectByCriteriaTest, TakesWhatSharesALayerAndWholeGroups) {
    std::unique_ptr<Project> project = Project::Create();
    for (int i = 0; i < 2; ++i) project->Layers.Insert(std::make_unique<Layer>(project.get()));
    // On layers 0, 0, 1, 1 and none; the second and the third end up in a group.
    Object* objects[5];
    for (int i = 0; i < 5; ++i) {
        objects[i] = Probe::AddTo(*project, {});
        // Halving the index gives layer 0 to objects 0 and 1 and layer 1 to 2 and 3, so the group
        // made below spans both layers.
        if (i < 4) objects[i]->Layer.Set(project->Layers[size_t(i) / 2]);
    }
    objects[1]->SetSelected(true);
    objects[2]->SetSelected(true);
    Selection::GroupSelected(*project);
    // A parent that is still the project means that no group was made; the null then stops the
    // test before group is used.
    Object* group = objects[1]->GetParent() == project.get() ? nullptr : static_cast<Object*>(objects[1]->GetParent());
    ASSERT_TRUE(group);
    auto getSelected = [&] {
        std::string text;
        for (int i = 0; i < 5; ++i) text += objects[i]->Selected ? char('0' + i) : '-';
        return text;
    };

    Selection::Clear(*project);
    objects[0]->SetSelected(true);
    Operations::SelectByLayerOperation::Run(*project);
    EXPECT_EQ(getSelected(), "01---");
    EXPECT_FALSE(group->Selected);

    // 0 and 1 are still selected, so 3 adds layer 1 to layer 0. That takes in 2, and with both
    // members selected the group counts as selected too.
    objects[3]->SetSelected(true);
    Operations::SelectByLayerOperation::Run(*project);
    EXPECT_EQ(getSelected(), "0123-");
    EXPECT_TRUE(group->Selected);

    Selection::Clear(*project);
    objects[4]->SetSelected(true);
    Operations::SelectByLayerOperation::Run(*project);
    EXPECT_EQ(getSelected(), "----4");
}

TEST(SelectByCriteriaTest, FollowsJoinedTrusses) {
    std::unique_ptr<Project> project = Project::Create();
    auto add = [&](float x) {
        std::unique_ptr<Truss> truss = Truss::CreateGeneric(project.get(), Truss::Types::RectangularSection);
        truss->Transformation.Load(Object::Matrix4f::Translation(x, 5, 0));
        Truss* added = truss.get();
        project->Objects.Insert(std::move(truss));
        return added;
    };
    // Each 2 m long; the last is apart.
    Truss *first = add(0), *third = add(4), *second = add(2), *apart = add(6.1f);
    // The truss at 4 was added before the one at 2, so a single pass down the list would miss it:
    // it is joined to the first only through the second. The last truss leaves a gap of 6.1 - 4 -
    // 2 = 0.1 m.
    first->SetSelected(true);
    Operations::SelectAdjacentTrussOperation::Run(*project);
    EXPECT_TRUE(second->Selected);
    EXPECT_TRUE(third->Selected);
    EXPECT_FALSE(apart->Selected);

    Operations::SelectOnlyAnnotationsOperation::Run(*project);
    EXPECT_FALSE(first->Selected);
    EXPECT_TRUE(first->GetLabel()->Selected);
    EXPECT_FALSE(apart->GetLabel()->Selected);
}

TEST(SelectByCriteriaTest, NumbersLampsAsTheyHang) {
    std::unique_ptr<Project> project = Project::Create();
    project->Layers.Insert(std::make_unique<Layer>(project.get()));
    auto add = [&](std::unique_ptr<Object> object, float x, float y) {
        object->Transformation.Load(Object::Matrix4f::Translation(x, y, 0));
        object->Layer.Set(project->Layers[0], false);
        project->Objects.Insert(std::move(object));
        return project->Objects[project->Objects.GetCount() - 1];
    };
    std::vector<Object*> row;
    for (float x : {1.0f, -1.0f}) {
        row.push_back(add(Truss::CreateGeneric(project.get(), Truss::Types::RectangularSection), x, 5));
    }
    std::vector<LightingFixture*> lamps;
    for (float x : {0.5f, 1.5f, -0.5f}) {
        auto lamp = std::make_unique<LightingFixture>(project.get(), LightingFixture::Types::MovingHead);
        lamps.push_back(static_cast<LightingFixture*>(add(std::move(lamp), x, 4.8f)));
    }
    // Each way of selecting must give the same numbers: the lamps at -0.5, 0.5 and 1.5 get 1, 2
    // and 3, although they were added in another order.
    for (auto select : {&Operations::SelectByTrussOperation::Run, &Operations::SelectByLayerOperation::Run,
                        &Selection::GroupSelected}) {
        for (Object* truss : row) Selection::SelectSubtree(truss, true);
        select(*project);
        project->SequentialChannel.Start.Set(1);
        Selection::AssignSequentialChannels(*project);
        EXPECT_EQ(lamps[0]->Channel, 2);
        EXPECT_EQ(lamps[1]->Channel, 3);
        EXPECT_EQ(lamps[2]->Channel, 1);
        // What the layer run selected is kept, so that the next pass groups the lamps together
        // with the trusses. With only the trusses selected, the new group would hold no lamps.
        if (select != &Operations::SelectByLayerOperation::Run) Selection::Clear(*project);
    }
}

TEST(SelectByCriteriaTest, ComparesDrawingBlocksWithoutCase) {
    std::unique_ptr<Project> project = Project::Create();
    for (const char16_t* name : {u"Seat", u"SEAT", u"Door", u""}) {
        auto drawing = std::make_unique<Static>(project.get());
        drawing->DrawingBlock.Load(Core::Types::String::FromLiteral(name));
        project->Objects.Insert(std::move(drawing));
    }
    project->Objects[0]->SetSelected(true);
    Operations::SelectByDrawingBlockNameOperation::Run(*project);
    // Seat and SEAT make two, which leaves Door out.
    EXPECT_EQ(Selection::Count(*project).selectedAtTop, 2u);
    EXPECT_TRUE(project->Objects[1]->Selected);
}

} // namespace Model::Base
