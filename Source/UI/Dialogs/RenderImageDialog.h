#pragma once

#include "Core/WindowThread.h"
#include "Core/Windows/WindowHandle.h"
#include "Model/Base/Views/SimulatorView.h"
#include "UI/Windows/Environment.h"

namespace UI::Dialogs {

/// Saves a still picture of what a view sees.
class RenderImageDialog {
  public:
    /// Asks for the file and for the resolution. The thread is the one that draws the views.
    static void Run(Core::Windows::WindowHandle owner, const Windows::Environment& environment,
                    const Model::Base::SimulatorView& view, Core::WindowThread& thread);
};

} // namespace UI::Dialogs
