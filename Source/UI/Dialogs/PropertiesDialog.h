#pragma once

#include "Core/Windows/WindowHandle.h"

namespace Library {
class Archive;
}

namespace Model::Base {
class Project;
}

namespace UI::Dialogs {

/// Shows what the object that was selected first is made of. What the user enters goes to all selected objects that
/// have the same, in one step for undo.
class PropertiesDialog {
  public:
    static void Run(Core::Windows::WindowHandle owner, Model::Base::Project& project, const Library::Archive* library);
};

} // namespace UI::Dialogs
