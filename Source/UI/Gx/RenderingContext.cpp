/*
 * Decides whether an object takes part in the current pass, from its own flags, its layer and, for
 * outlines and plot origins, its selection.
 */
#include "UI/Gx/RenderingContext.h"

#include "Model/Base/Layer.h"

namespace UI::Gx {

using Model::Base::Layer;
using Model::Base::ModelSpace;
using Model::Base::PlotView;

bool RenderingContext::IsAlignedPlot() const {
    // The comparison relies on the order of PlotView: whatever comes after Section is not aligned.
    return view.modelSpace == ModelSpace::Plot && view.projection <= PlotView::Section;
}

bool RenderingContext::IsObjectVisible(const Object& object, bool isSelected) const {
    if (!view.hiddenObjects && object.IsHidden()) return false;
    if (hidesMarked && object.Marked) return false;
    if (const Layer* layer = object.Layer.Get()) {
        // An empty list shows all layers. Otherwise a layer beyond its end is hidden, such as
        // index 4 with four entries.
        if (!layers.empty() && !(layer->listIndex < layers.size() && layers[layer->listIndex])) return false;
        bool isPicking = pass == PassType::Selection || pass == PassType::RectangleSelection;
        if (isPicking && !picksUnselectable && layer->Unselectable) return false;
    }
    if (pass == PassType::SelectionOutline) return isSelected;
    if (pass != PassType::PlotOrigins) return true;
    return isSelected && IsAlignedPlot() &&
           object.GetPlotTransformation(view.projection, view.modelSpace, true) != object.Transformation.Get();
}

} // namespace UI::Gx
