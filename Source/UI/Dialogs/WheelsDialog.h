#pragma once

#include "Core/Windows/WindowHandle.h"

namespace Model::Base {
class Project;
}

namespace UI::Dialogs {

/// What stands in the wheels of the first selected lamp that has any. Changes reach all selected lamps with the same
/// wheels; others keep theirs.
class WheelsDialog {
  public:
    static void Run(Core::Windows::WindowHandle owner, Model::Base::Project& project);
};

} // namespace UI::Dialogs
