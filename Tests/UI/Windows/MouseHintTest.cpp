/*
 * Checks which hint about the mouse is offered for a view, depending on what the project contains,
 * how the view shows it and what is selected. An almost empty project comes first, then an example
 * rig without a choice of object, and then a table that selects one object of each listed type and
 * asks for the hint in a live and in a wireframe view.
 */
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
    // The mask of commands and the hint are worked out under one read lock, so both are about the
    // same state of the document.
    auto getHint = [](Project& project, SimulatorView& view) {
        Document::ReadTransactionLock lock(&project);
        return UI::Windows::GetMouseHint(project, view, UI::Windows::SimulatorViewCommands::GetMask(project, view));
    };
    const std::unique_ptr<Project> empty = Project::Create();
    empty->AddDefaultSmoke();
    empty->AddDefaultSimulatorViews();
    // Default smoke and views don't count as content, so the project is still treated as empty.
    EXPECT_EQ(getHint(*empty, *empty->SimulatorViews[0]), u"EmptyHint");

    const std::unique_ptr<Project> project = Library::MakeExampleRig();
    // The table below needs an object of each of its types, and this makes sure that there is a
    // measure.
    project->Objects.Add(std::make_unique<Measure>(project.get(), Measure::Types::Distance));
    SimulatorView& view = *project->SimulatorViews[0];
    view.Type.Load(SimulatorView::Types::Plot);
    EXPECT_EQ(getHint(*project, view), u"PlotHint");
    view.Type.Load(SimulatorView::Types::Live);
    EXPECT_EQ(getHint(*project, view), u"MouseHint");

    // The hint for a live view comes first, then the one for wireframe. A wizard has no hint of
    // its own and gets the general one for either view.
    const struct {
        ObjectType type;
        const char16_t *live, *flat;
    } cases[] = {{ObjectType::Fixture, u"LampsHint", u"FlatLampsHint"}, // only light can be aimed
                 {ObjectType::Measure, u"MeasureHint", u"MeasureHint"},
                 {ObjectType::Truss, u"TrussHint", u"TrussHint"},
                 {ObjectType::Smoke, u"SmokeHint", u"SmokeHint"},
                 {ObjectType::Wizard, u"MouseHint", u"FlatHint"}};
    for (const auto& [type, live, flat] : cases) {
        // Leaves the object chosen below as the only one selected, without the one from the round
        // before.
        Selection::Clear(*project);
        const auto object =
            std::ranges::find_if(project->Objects, [&](Object* next) { return next->GetObjectType() == type; });
        // Stops the test if the rig has no object of this type, before the iterator is
        // dereferenced.
        ASSERT_NE(object, project->Objects.end());
        (*object)->SetSelected(true);
        view.Type.Load(SimulatorView::Types::Live);
        EXPECT_EQ(getHint(*project, view), String::FromLiteral(live));
        view.Type.Load(SimulatorView::Types::Wireframe);
        EXPECT_EQ(getHint(*project, view), String::FromLiteral(flat));
    }
}
