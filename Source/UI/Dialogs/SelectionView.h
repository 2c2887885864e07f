#pragma once

#include "Model/Base/Views/SimulatorView.h"

namespace UI::Dialogs {

/// Where the user sees what a dialog arranges.
struct SelectionView {
    using Vector3f = Core::Types::Composite::Vector3f;

    Model::Base::Project& project;
    const Model::Base::SimulatorView& view;
    /// Changes in a plot leave the scene as it is.
    bool plotAdjustments = false;

    Model::Base::Placement GetPlacement() const { return view.GetEditedPlacement(plotAdjustments); }
    /// How the view shows what is selected.
    Model::Base::ExtentView GetShownView() const;
    /// How what is to be changed is measured.
    Model::Base::ExtentView GetExtentView() const;
    /// Of the box around the selection, as the view shows it; none without an extent.
    std::optional<Vector3f> GetSelectionCentre() const;
};

} // namespace UI::Dialogs
