#include "UI/Windows/MouseHint.h"

#include "Core/Translation.h"
#include "Model/Base/Project/Project.h"

namespace UI::Windows {

using namespace Model::Base;
using Core::operator""_s;
using Model::Operations::SelectionCommand;

static bool IsMeasureSelected(Project& project) {
    bool isFound = false;
    FunctionVisitor look([&](Object* object) { isFound |= object->GetObjectType() == ObjectType::Measure; },
                         StateFilter::Selected);
    project.VisitObjects(look);
    return isFound;
}

static const char16_t* ChoosePhrase(Project& project, const SimulatorView& view,
                                    const SimulatorViewCommands::Mask& mask) {
    if (mask.IsEnabled(SelectionCommand::FocusMoving) || mask.IsEnabled(SelectionCommand::FocusStandard)) {
        return u"LampsHint";
    }
    if (IsMeasureSelected(project)) return u"MeasureHint";
    if (mask.IsEnabled(SelectionCommand::SelectAllFixturesOnTruss)) return u"TrussHint";
    // New projects have haze.
    auto isSeen = [](Object* object) { return object->GetObjectType() != ObjectType::Smoke; };
    if (std::ranges::none_of(project.Objects, isSeen)) return u"EmptyHint";
    const bool isLit = view.GetModelSpace() == ModelSpace::Live && view.HasSolidFaces();
    return isLit ? u"MouseHint" : u"FlatHint";
}

Core::Types::String GetMouseHint(Project& project, const SimulatorView& view, const SimulatorViewCommands::Mask& mask) {
    return Core::Translate(u"Navigator"_s, Core::Types::String::FromLiteral(ChoosePhrase(project, view, mask)));
}

} // namespace UI::Windows
