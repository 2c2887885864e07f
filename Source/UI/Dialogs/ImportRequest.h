#pragma once

#include "Core/Windows/WindowHandle.h"

namespace Model::Base {
class Project;
}

namespace UI::Dialogs {

class ImportRequest {
  public:
    /// Adds what is in a file that the user chooses, a model or another project, and selects it alone. One step for
    /// undo. False when there is nothing new; if that isn't the user's own wish, he has been told why.
    static bool Run(Core::Windows::WindowHandle owner, Model::Base::Project& project);
};

} // namespace UI::Dialogs
