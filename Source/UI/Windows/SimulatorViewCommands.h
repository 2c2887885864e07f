#pragma once

#include "Model/Base/SimulatorView.h"
#include "UI/Windows/MainMenu.h"

namespace UI::Windows {

/// The menu's commands on a 3-D view and on what is selected in it.
class SimulatorViewCommands {
  public:
    using Project = Model::Base::Project;
    using SimulatorView = Model::Base::SimulatorView;
    using Vector3f = Core::Types::Composite::Vector3f;

    static MainMenu::State GetState(Project& project, const SimulatorView& view, MainMenu::Choice choice);
    /// Nothing of it is on a locked layer.
    static bool CanMoveSelection(Project& project);
    /// False for commands that are not the view's.
    static bool Run(Project& project, SimulatorView& view, MainMenu::Choice choice,
                    const std::function<Vector3f()>& getInsertionPoint);
};

} // namespace UI::Windows
