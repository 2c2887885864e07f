#pragma once

#include "Core/Windows/WindowHandle.h"

#include <memory>

namespace Model::Base {
class Filter;
class Gobo;
class Project;
} // namespace Model::Base

namespace UI::Dialogs {

/// What a lamp holds in its beam, from what the user chooses. Null when he doesn't.
class FrameRequest {
  public:
    using WindowHandle = Core::Windows::WindowHandle;

    static std::unique_ptr<Model::Base::Filter> AskFilter(WindowHandle owner, Model::Base::Project& project);
    static std::unique_ptr<Model::Base::Gobo> AskGobo(WindowHandle owner, Model::Base::Project& project);
};

} // namespace UI::Dialogs
