#pragma once

#include "Core/Windows/WindowHandle.h"

namespace Model::Base {
class Project;
}

namespace UI::Dialogs {

class AddUniversesDialog {
  public:
    struct Request {
        int32_t count = 1;
        int32_t firstName = 1; ///< the others count on from it
    };
    /// False, with the request as it was, unless the user wants them.
    static bool Run(Core::Windows::WindowHandle owner, Request& request);
    /// Adds those that the user wants.
    static void AddTo(Model::Base::Project& project, Core::Windows::WindowHandle owner);
};

} // namespace UI::Dialogs
