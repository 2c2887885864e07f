#pragma once

#include "Core/Windows/WindowHandle.h"

namespace Model::Base {
class SimulatorView;
}

namespace UI::Dialogs {

/// How a view's camera takes the picture, which layers it shows, and what its plots say.
class ViewSettingsDialog {
  public:
    static void Run(Core::Windows::WindowHandle owner, Model::Base::SimulatorView& view);
};

} // namespace UI::Dialogs
