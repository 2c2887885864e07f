/*
 * Checks that selecting by layer extends the current selection to what lies on the same layers,
 * and that a group becomes selected once all its members are.
 */
#include "Model/Operations/SelectByLayerOperation.h"

#include "Model/Base/Group.h"
#include "Model/Base/Layer.h"
#include "Model/Base/Probe.h"
#include "Model/Base/Selection.h"

#include <gtest/gtest.h>

namespace Model::Base {

TEST(SelectByLayerOperationTest, TakesWhatSharesALayerAndWholeGroups) {
    std::unique_ptr<Project> project = Project::Create();
    for (int i = 0; i < 2; ++i) project->Layers.Insert(std::make_unique<Layer>(project.get()));
    // On layers 0, 0, 1, 1 and none; the second and the third end up in a group.
    Object* objects[5];
    for (int i = 0; i < 5; ++i) {
        objects[i] = Probe::AddTo(*project, {});
        if (i < 4) objects[i]->Layer.Set(project->Layers[size_t(i) / 2]);
    }
    objects[1]->SetSelected(true);
    objects[2]->SetSelected(true);
    Selection::GroupSelected(*project);
    // If the parent is still the project, grouping has failed, and the null ends the test before
    // group is used.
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
    // Object 1 comes in through layer 0, but 2 is on layer 1, so the group has only one of its two
    // members and stays unselected.
    EXPECT_EQ(getSelected(), "01---");
    EXPECT_FALSE(group->Selected);

    objects[3]->SetSelected(true);
    Operations::SelectByLayerOperation::Run(*project);
    EXPECT_EQ(getSelected(), "0123-");
    EXPECT_TRUE(group->Selected);

    Selection::Clear(*project);
    // An object without a layer has nothing to share, so the run adds nothing to it.
    objects[4]->SetSelected(true);
    Operations::SelectByLayerOperation::Run(*project);
    EXPECT_EQ(getSelected(), "----4");
}

} // namespace Model::Base
