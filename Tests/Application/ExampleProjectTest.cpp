#include "Model/Base/ProjectFile.h"
#include "Model/Base/SimulatorView.h"
#include "Model/Operations/GetExtentOperation.h"

#include <gtest/gtest.h>

using namespace Model::Base;

/// The file was written once and has to stay readable.
TEST(ExampleProjectTest, Opens) {
    ProjectDeserializationContext context;
    LoadResult result;
    auto project =
        ProjectFile::Load(context, Core::Types::String::FromNative(LUMIVEX_SOURCE "/../Examples/Stage.q7p"), result);
    ASSERT_TRUE(project);
    EXPECT_EQ(project->SimulatorViews.GetCount(), 3u);
    EXPECT_EQ(project->SimulatorViews[0]->Type, SimulatorView::Types::Live);

    Model::Operations::GetExtentOperation measure(StateFilter::All, {.everyKind = false});
    project->VisitObjects(measure);
    EXPECT_NEAR(measure.GetExtent().GetSize().x, 18, 0.01); // the room
    EXPECT_NEAR(measure.GetExtent().GetSize().z, 18, 0.01);
}
