/*
 * Tells dialogs how a view shows and measures the selection, and finds the centre of its box.
 */
#include "UI/Dialogs/SelectionView.h"

#include "Model/Base/Project/Project.h"
#include "Model/Operations/GetExtentOperation.h"
#include "Model/Plots/PlotStyle.h"
#include "UI/Gx/Overlays/PrimitiveFontTextMetrics.h"

namespace UI::Dialogs {

using namespace Model::Base;

ExtentView SelectionView::GetShownView() const {
    return view.GetExtentView(Gx::PrimitiveFontTextMetrics::Get());
}

ExtentView SelectionView::GetExtentView() const {
    const bool isAdjusted = GetPlacement() != Placement::Scene;
    // Outside the scene, measuring uses plot space with the plot's adjustments. In the scene it
    // uses live space for a live view and screen space otherwise.
    return {.view = view.GetAlignedViewAxis(),
            .space = isAdjusted                                 ? ModelSpace::Plot
                     : view.GetModelSpace() == ModelSpace::Live ? ModelSpace::Live
                                                                : ModelSpace::Screen,
            .plotAdjustments = isAdjusted,
            .style = view.PlotStyle.Get(),
            .textMetrics = &Gx::PrimitiveFontTextMetrics::Get()};
}

std::optional<SelectionView::Vector3f> SelectionView::GetSelectionCentre() const {
    // Held until the return, so the project cannot change while its objects are measured.
    Document::ReadTransactionLock lock(&project);
    Model::Operations::GetExtentOperation measure(StateFilter::Selected,
                                                  {GetShownView(), view.HiddenObjects, true, false});
    project.VisitObjects(measure);
    // Nothing selected that has an extent means no centre, rather than a made-up point.
    if (!measure.GetExtent().valid) return std::nullopt;
    return measure.GetExtent().GetCentre();
}

} // namespace UI::Dialogs
