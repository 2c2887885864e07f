#include "Model/Operations/GetExtentOperation.h"

#include "Model/Base/Probe.h"
#include "Model/Base/Scenery/Group.h"

#include <gtest/gtest.h>

namespace Model::Operations {
namespace {

using namespace Base;

// Cubes of 2 m at x 0, 10, 20 and 30; the last three are a hidden one, one in a hidden group, and a haze machine.
TEST(GetExtentOperation, LeavesOutWhatTheViewDoes) {
    auto project = Project::Create();
    Probe::AddTo(*project);
    Probe::AddTo(*project, {10, 0, 0})->Hidden.Set(true);
    project->Objects.Insert(std::make_unique<Group>(project.get()));
    auto* group = static_cast<Group*>(project->Objects[2]);
    group->Hidden.Set(true);
    group->Members.MoveHere(Probe::AddTo(*project, {20, 0, 0}), project->Objects);
    auto haze = std::make_unique<Probe>(project.get(), ObjectType::Smoke, 0x420000);
    haze->Transformation.Load(Core::Types::Composite::Matrix4f::Translation(30, 0, 0));
    project->Objects.Insert(std::move(haze));

    auto reach = [&](bool includeHidden, bool everyKind) {
        GetExtentOperation operation(StateFilter::All, {{}, includeHidden, everyKind});
        project->VisitObjects(operation);
        return operation.GetExtent().maximum.x;
    };
    EXPECT_EQ(reach(false, false), 1);
    EXPECT_EQ(reach(true, false), 21);
    EXPECT_EQ(reach(false, true), 31);

    EXPECT_FALSE(GetExtentOperation::RunOnObject(group, {}, true).valid) << "nothing selected";
    group->Members[0]->SetSelected(true);
    group->SetSelected(true); // its own place, 0, is not part of it
    EXPECT_EQ(GetExtentOperation::RunOnObject(group, {}, true).minimum.x, 19);
}

} // namespace
} // namespace Model::Operations
