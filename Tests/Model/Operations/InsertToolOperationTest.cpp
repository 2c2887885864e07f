/*
 * Runs the insert tool on an empty project and examines what it appended, which is the last object
 * of the project each time. The kinds come from the tool's own list, where a test picks one by
 * name or goes through them all. What is inserted is then driven from a universe, measured against
 * the view, or changed to see whether others follow.
 */
#include "Model/Operations/InsertToolOperation.h"

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Labels/Measure.h"
#include "Model/Base/Labels/Symbol.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/Project.h"
#include "Model/RealTime/RealTimeManager.h"

#include <gtest/gtest.h>

namespace Model::Operations {
namespace {

using namespace Base;

/// What moves scenery or makes water flow is there to be run from a console.
TEST(InsertToolOperationTest, ConsolesDriveWhatMoves) {
    // All three fixtures are patched to the same start, so a single level set once on the universe
    // drives each of them.
    RealTime::RealTimeManager manager;
    std::unique_ptr<Project> project = Project::Create();
    project->DmxUniverses.Add(std::make_unique<DmxUniverse>(project.get()));
    DmxUniverse& universe = *project->DmxUniverses[0];
    universe.SetLevel(4, 255);
    uint32_t now = 0;
    const std::pair<std::u16string_view, FixtureControl> driven[] = {{u"MotionLinear", FixtureControl::MotionZ},
                                                                     {u"Water", FixtureControl::Effect},
                                                                     {u"Fire", FixtureControl::Effect}};
    // The time goes on across the fixtures, from 1000 to 3000 for the first and from 4000 for the
    // next, so it never runs backwards for the manager. Full level has to arrive as a value of 1,
    // and a control without a value counts as 0 and fails.
    for (auto [name, control] : driven) {
        auto kind = std::ranges::find(InsertToolOperation::GetKinds(), name,
                                      [](const auto& each) { return std::u16string_view(each.name); });
        InsertToolOperation::Run(*project, *kind, {1, 2, 3});
        auto& fixture = static_cast<Fixture&>(*project->Objects[project->Objects.GetCount() - 1]);
        ASSERT_EQ(fixture.Controllers.GetCount(), 1u);
        fixture.Controllers[0]->Patch.Set(&universe, 0, true);
        for (int i = 0; i < 3; ++i) {
            manager.SetFixedTime(now += 1000);
            manager.Update();
            manager.ApplyLiveData(*project);
        }
        EXPECT_NEAR(fixture.GetControlValue(control, 0).value_or(0), 1, 0.01f);
    }
}

/// One end farther away than the other would add to what is measured there.
TEST(InsertToolOperationTest, MeasuresLieAcrossTheView) {
    std::unique_ptr<Project> project = Project::Create();
    for (PlotView view : {PlotView::Top, PlotView::Front, PlotView::Section}) {
        for (const auto& kind : InsertToolOperation::GetKinds()) {
            InsertToolOperation::Run(*project, kind, {1, 2, 3}, view);
            auto* measure = dynamic_cast<Measure*>(project->Objects[project->Objects.GetCount() - 1]);
            if (!measure) continue;
            // Every handle must keep the inserted point's coordinate along the view: y = 2 from
            // the top, z = 3 from the front and x = 1 in the section.
            for (const MeasureHandle* handle : measure->Handles) {
                const auto [x, y, z] = handle->GetPosition();
                EXPECT_EQ(view == PlotView::Top ? y - 2 : view == PlotView::Front ? z - 3 : x - 1, 0);
            }
        }
    }
}

/// Also one that comes after the others were changed.
TEST(InsertToolOperationTest, RiggingPointsChangeTogether) {
    std::unique_ptr<Project> project = Project::Create();
    // Compares the name as text, since comparing bare pointers would depend on where the literals
    // are stored.
    auto insert = [&] {
        for (const auto& kind : InsertToolOperation::GetKinds()) {
            if (kind.name == std::u16string_view(u"Symbol")) InsertToolOperation::Run(*project, kind, {});
        }
        return static_cast<Symbol*>(project->Objects[project->Objects.GetCount() - 1])->PlotSymbol.Get();
    };
    PlotSymbol *first = insert(), *second = insert();
    second->Scale.Set(2);
    EXPECT_EQ(first->Scale, 2);
    // Comes after the scale was set, so it has to take over the 2 on insertion. The offset, set
    // later on the first, must reach it as well.
    PlotSymbol* third = insert();
    first->VerticalOffset.Set(1);
    EXPECT_EQ(third->Scale, 2);
    EXPECT_EQ(third->VerticalOffset, 1);
}

} // namespace
} // namespace Model::Operations
