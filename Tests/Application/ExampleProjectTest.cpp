/*
 * Loads the example projects from the source tree and checks a few facts about them: the views,
 * the overall extent and the number of fixtures. A project that can't be read comes back as null
 * and ends its test there.
 */
#include "Model/Base/Project/ProjectFile.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Operations/GetExtentOperation.h"

#include <gtest/gtest.h>

using namespace Model::Base;

/// The files were written once and have to stay readable.
static std::unique_ptr<Project> Load(const char* name) {
    ProjectDeserializationContext context;
    LoadResult result;
    const std::string path = std::string(LUMIVEX_SOURCE "/../Examples/") + name;
    return ProjectFile::Load(context, Core::Types::String::FromNative(path), result);
}

TEST(ExampleProjectTest, Opens) {
    auto project = Load("Stage.q7p");
    ASSERT_TRUE(project);
    EXPECT_EQ(project->SimulatorViews.GetCount(), 3u);
    EXPECT_EQ(project->SimulatorViews[0]->Type, SimulatorView::Types::Live);

    Model::Operations::GetExtentOperation measure(StateFilter::All, {.everyKind = false});
    project->VisitObjects(measure);
    // The tolerance leaves room for rounding: 17.995 passes, 18.02 doesn't.
    EXPECT_NEAR(measure.GetExtent().GetSize().x, 18, 0.01); // the room
    EXPECT_NEAR(measure.GetExtent().GetSize().z, 18, 0.01);
}

TEST(ExampleProjectTest, HasARigOfFixtures) {
    auto project = Load("Rig.q7p");
    ASSERT_TRUE(project);
    uint32_t fixtures = 0;
    // The comparison adds 1 or 0, so objects of other types don't change the count.
    for (const Object* object : project->Objects) fixtures += object->GetObjectType() == ObjectType::Fixture;
    EXPECT_EQ(fixtures, 20u);
}
