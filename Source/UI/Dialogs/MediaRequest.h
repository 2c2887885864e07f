#pragma once

#include "Core/Windows/WindowHandle.h"

namespace Model::Base {
class Project;
}

namespace UI::Dialogs {

class MediaRequest {
  public:
    /// A movie, picture or laser show that the user chooses. Empty when he doesn't, or when it can't be read or no
    /// project could store its path: then he has been told.
    static Core::Types::String Run(Core::Windows::WindowHandle owner);
    /// A media player that plays the file at once.
    static void AddPlayer(Model::Base::Project& project, const Core::Types::String& path);
};

} // namespace UI::Dialogs
