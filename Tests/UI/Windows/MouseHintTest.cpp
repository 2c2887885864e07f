#include "UI/Windows/MouseHint.h"

#include "Library/ExampleRig.h"
#include "Model/Base/Labels/Measure.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/Selection.h"

#include <gtest/gtest.h>

using namespace Model::Base;
using Core::Types::String;

/// Without translations, texts are the names of their phrases.
TEST(MouseHintTest, TellsWhatIsPossibleNow) {
    auto getHint = [](Project& project, SimulatorView& view) {
        Document::ReadTransactionLock lock(&project);
        return UI::Windows::GetMouseHint(project, view, UI::Windows::SimulatorViewCommands::GetMask(project, view));
    };
    const std::unique_ptr<Project> empty = Project::Create();
    empty->AddDefaultSmoke();
    empty->AddDefaultSimulatorViews();
    EXPECT_EQ(getHint(*empty, *empty->SimulatorViews[0]), u"EmptyHint");

    const std::unique_ptr<Project> project = Library::MakeExampleRig();
    project->Objects.Add(std::make_unique<Measure>(project.get(), Measure::Types::Distance));
    SimulatorView& view = *project->SimulatorViews[0];
    view.Type.Load(SimulatorView::Types::Plot);
    EXPECT_EQ(getHint(*project, view), u"FlatHint");
    view.Type.Load(SimulatorView::Types::Live);
    EXPECT_EQ(getHint(*project, view), u"MouseHint");

    const std::pair<ObjectType, const char16_t*> cases[] = {{ObjectType::Fixture, u"LampsHint"},
                                                            {ObjectType::Measure, u"MeasureHint"},
                                                            {ObjectType::Truss, u"TrussHint"},
                                                            {ObjectType::Wizard, u"MouseHint"}};
    for (const auto& [type, hint] : cases) {
        Selection::Clear(*project);
        const auto object =
            std::ranges::find_if(project->Objects, [&](Object* next) { return next->GetObjectType() == type; });
        ASSERT_NE(object, project->Objects.end());
        (*object)->SetSelected(true);
        EXPECT_EQ(getHint(*project, view), String::FromLiteral(hint));
    }
}
