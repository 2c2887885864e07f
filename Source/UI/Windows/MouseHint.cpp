/*
 * Turns the state of a view and its selection into one translated line of help. The tests run in
 * order of priority and the first match wins, so moving one changes which hint shows when several
 * apply.
 */
#include "UI/Windows/MouseHint.h"

#include "Core/Translation.h"
#include "Model/Base/Project/Project.h"

namespace UI::Windows {

using namespace Model::Base;
using Core::operator""_s;
using Model::Operations::SelectionCommand;

static bool IsSelected(Project& project, ObjectType type) {
    bool isFound = false;
    // The filter limits the visit to selected objects, and the visit runs to its end even after a
    // match.
    FunctionVisitor look([&](Object* object) { isFound |= object->GetObjectType() == type; }, StateFilter::Selected);
    project.VisitObjects(look);
    return isFound;
}

static const char16_t* ChoosePhrase(Project& project, const SimulatorView& view,
                                    const SimulatorViewCommands::Mask& mask) {
    // Both must hold: a live view without solid faces gets the flat phrases.
    const bool isLit = view.GetModelSpace() == ModelSpace::Live && view.HasSolidFaces();
    if (mask.IsEnabled(SelectionCommand::FocusMoving) || mask.IsEnabled(SelectionCommand::FocusStandard)) {
        return isLit ? u"LampsHint" : u"FlatLampsHint";
    }
    if (IsSelected(project, ObjectType::Measure)) return u"MeasureHint";
    if (mask.IsEnabled(SelectionCommand::SelectAllFixturesOnTruss)) return u"TrussHint";
    if (IsSelected(project, ObjectType::Smoke)) return u"SmokeHint";
    // New projects have haze.
    auto isSeen = [](Object* object) { return object->GetObjectType() != ObjectType::Smoke; };
    // A project that holds nothing, or only smoke, counts as empty, since none_of is true for an
    // empty range.
    if (std::ranges::none_of(project.Objects, isSeen)) return u"EmptyHint";
    if (view.GetModelSpace() == ModelSpace::Plot) return u"PlotHint";
    return isLit ? u"MouseHint" : u"FlatHint";
}

Core::Types::String GetMouseHint(Project& project, const SimulatorView& view, const SimulatorViewCommands::Mask& mask) {
    return Core::Translate(u"Navigator"_s, Core::Types::String::FromLiteral(ChoosePhrase(project, view, mask)));
}

} // namespace UI::Windows
