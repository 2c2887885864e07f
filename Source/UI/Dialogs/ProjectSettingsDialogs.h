#pragma once

#include "Core/Windows/WindowHandle.h"

namespace Model::Base {
class Project;
}

namespace UI::Dialogs {

// What belongs to the project as a whole. Each change counts at once, and can be undone.

/// The texts and the logo of title blocks.
class ProjectInformationDialog {
  public:
    static void Run(Core::Windows::WindowHandle owner, Model::Base::Project& project);
};

/// How views draw the project.
class RenderingSettingsDialog {
  public:
    static void Run(Core::Windows::WindowHandle owner, Model::Base::Project& project);
};

} // namespace UI::Dialogs
