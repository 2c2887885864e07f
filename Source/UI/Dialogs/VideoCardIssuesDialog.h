#pragma once

#include "Core/Windows/WindowHandle.h"

namespace UI::Dialogs {

/// Tells the user that the graphics card has failed, and that the project can still be saved.
class VideoCardIssuesDialog {
  public:
    static void Run(Core::Windows::WindowHandle owner, const Core::Windows::String& details, bool whileRendering);
};

} // namespace UI::Dialogs
