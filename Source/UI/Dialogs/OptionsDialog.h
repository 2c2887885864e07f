#pragma once

#include "Core/Windows/WindowHandle.h"

namespace UI::Support {
class Configuration;
}

namespace UI::Dialogs {

/// The user's settings of the whole program. Each change counts at once.
class OptionsDialog {
  public:
    static void Run(Core::Windows::WindowHandle owner, Support::Configuration& configuration);
};

} // namespace UI::Dialogs
