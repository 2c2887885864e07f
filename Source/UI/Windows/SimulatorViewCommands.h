#pragma once

#include "Model/Base/Views/SimulatorView.h"
#include "Model/Operations/GetSelectionOperationMaskOperation.h"
#include "UI/Windows/MainMenu.h"

namespace UI::Windows {

/// The menu's commands on a 3-D view and on what is selected in it.
class SimulatorViewCommands {
  public:
    using Project = Model::Base::Project;
    using SimulatorView = Model::Base::SimulatorView;
    using Vector3f = Core::Types::Composite::Vector3f;

    using Mask = Model::Operations::SelectionOperationMask;

    /// What can be done with the selection in this view.
    static Mask GetMask(Project& project, const SimulatorView& view, bool isPlotOnly = false);
    static MainMenu::State GetState(Project& project, const SimulatorView& view, const Mask& mask,
                                    MainMenu::Choice choice, bool isPlotOnly = false);

    struct Context {
        Project& project;
        SimulatorView& view;
        Core::Windows::WindowHandle window; ///< the owner of dialogs
        std::function<Vector3f()> getInsertionPoint;
        Vector3f anchor;         ///< about which the selection is turned
        bool isPlotOnly = false; ///< edits leave the scene as it is
        const Library::Archive* library = nullptr;
        const Model::Base::MappingRegion* mappingRegion = nullptr; ///< null for whole textures
    };
    /// False for commands that are not the view's.
    static bool Run(const Context& context, MainMenu::Choice choice);
};

} // namespace UI::Windows
