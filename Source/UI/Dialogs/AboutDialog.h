#pragma once

#include "Core/Windows/WindowHandle.h"

namespace UI::Gx::Gpu {
class Device;
}

namespace UI::Dialogs {

/// What this program is, and on which graphics card it runs.
class AboutDialog {
  public:
    static void Run(Core::Windows::WindowHandle owner, const Gx::Gpu::Device& device);
};

} // namespace UI::Dialogs
