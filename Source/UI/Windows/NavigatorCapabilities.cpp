/*
 * Builds the bit mask of what the navigator offers from the counts of selected objects, the
 * command mask and the view. Nothing selected gives 0, and mapping a material gives a short fixed
 * set that skips the commands altogether. Otherwise a base set is extended bit by bit, and no
 * later step takes a bit away again.
 */
#include "UI/Windows/NavigatorCapabilities.h"

#include "Model/Operations/Selection.h"
#include "UI/Support/Navigator/Navigator.h"
#include "UI/Windows/SimulatorViewCommands.h"

namespace UI::Windows {

using namespace Model::Base;
using Model::Operations::SelectionCommand;
using Support::Navigator;

/// Lamps and trusses have the sizes that they have; drawings come in any.
static bool IsDrawingAlone(Project& project) {
    // Groups set neither flag, so they don't count. A drawing with its group gives true, adding a
    // lamp sets isOther and gives false, and a group alone gives false because no drawing was
    // seen.
    bool isDrawing = false, isOther = false;
    FunctionVisitor look(
        [&](Object* object) {
            if (object->IsLabelOrHandle()) return;
            ObjectType type = object->GetObjectType();
            (type == ObjectType::Static ? isDrawing : isOther) |= type != ObjectType::Group;
        },
        StateFilter::Selected);
    project.VisitObjects(look);
    return isDrawing && !isOther;
}

uint32_t GetNavigatorCapabilities(Project& project, const SimulatorView& view, bool isPlotOnly,
                                  bool isMappingMaterial) {
    const Selection::Counts counts = Selection::Count(project);
    if (!counts.selected) return 0;
    if (isMappingMaterial) {
        return Navigator::CanMove | Navigator::CanRotate | Navigator::CanNavigate | Navigator::CanExit |
               (view.IsAxisAligned() ? uint32_t(Navigator::CanScale) : 0);
    }
    // Views of the stage have no plot to arrange, whatever was chosen in one that has.
    const bool isStage = view.GetEditedPlacement(isPlotOnly) == Placement::Scene;
    // The same mask decides about several bits below, so the navigator agrees with the commands on
    // what is possible.
    const auto mask = SimulatorViewCommands::GetMask(project, view, isPlotOnly);

    uint32_t capabilities =
        Navigator::HasInformation | Navigator::CanSnap | Navigator::CanNavigate | Navigator::HasActionsMenu;
    auto add = [&](uint32_t capability, bool isOffered) {
        if (isOffered) capabilities |= capability;
    };
    add(Navigator::CanMove, mask.IsEnabled(SelectionCommand::Transform));
    add(Navigator::HasInsertionPoint, mask.IsEnabled(SelectionCommand::Transform));
    add(Navigator::CanAimByClick, mask.IsEnabled(SelectionCommand::FocusMoving));
    add(Navigator::CanAim,
        mask.IsEnabled(SelectionCommand::FocusMoving) || mask.IsEnabled(SelectionCommand::FocusStandard));
    add(Navigator::CanRotate, mask.IsEnabled(SelectionCommand::Turn));
    // Turning each object by itself differs from turning all together only from two on, counted at
    // the top level.
    add(Navigator::CanRotateEach, mask.IsEnabled(SelectionCommand::Turn) && counts.selectedAtTop > 1);
    add(Navigator::CanScale,
        mask.IsEnabled(SelectionCommand::Transform) && isStage && view.IsAxisAligned() && IsDrawingAlone(project));
    add(Navigator::CanDragOut, isStage && (mask.IsEnabled(SelectionCommand::MoveIntoGroup) ||
                                           mask.IsEnabled(SelectionCommand::AttachToMotionFixture) ||
                                           mask.IsEnabled(SelectionCommand::Patch)));
    add(Navigator::HasControls, mask.IsAvailable(SelectionCommand::Channel));
    // Counts on the values from 1 up to SelectOnlyAnnotations being the select commands, without a
    // gap. One enabled command is enough, since the others only leave the bit as it is.
    for (uint8_t select = 1; select <= uint8_t(SelectionCommand::SelectOnlyAnnotations); ++select) {
        add(Navigator::HasSelectMenu, mask.IsEnabled(SelectionCommand(select)));
    }
    // Asks with true instead of isPlotOnly, unlike isStage above, so the two can differ for one
    // view.
    add(Navigator::CanAdjustPlot, view.GetEditedPlacement(true) != Placement::Scene);
    add(Navigator::ShowsFocusPlanes, counts.selectedFocusPlanes > 0 && view.GetModelSpace() == ModelSpace::Live);
    return capabilities;
}

} // namespace UI::Windows
