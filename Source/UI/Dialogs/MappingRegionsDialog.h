#pragma once

#include "Core/Windows/WindowHandle.h"

namespace Model::Base {
class Project;
}

namespace UI::Dialogs {

class MappingRegionsDialog {
  public:
    /// A table of the project's regions, which change only with the confirmation, all in one step for undo.
    static void Run(Core::Windows::WindowHandle owner, Model::Base::Project& project);
};

} // namespace UI::Dialogs
