#pragma once

#include "Core/Windows/WindowHandle.h"

namespace Model::Base {
class Project;
}

namespace UI::Dialogs {

// How the selection is to be numbered. What is set there stays in the project even without the confirmation that they
// return; the numbering itself is Selection's.

class SequentialChannelDialog {
  public:
    static bool Run(Core::Windows::WindowHandle owner, Model::Base::Project& project);
};

class SequentialCircuitDialog {
  public:
    static bool Run(Core::Windows::WindowHandle owner, Model::Base::Project& project);
};

class SequentialUnitDialog {
  public:
    static bool Run(Core::Windows::WindowHandle owner, Model::Base::Project& project);
};

} // namespace UI::Dialogs
