#pragma once

#include "Core/Windows/WindowHandle.h"

namespace Model::Base {
class Project;
}

namespace UI::Dialogs {

/// Opens and saves projects, and tells the user when that fails.
class ProjectRequest {
  public:
    using String = Core::Types::String;
    using Project = Model::Base::Project;
    using WindowHandle = Core::Windows::WindowHandle;

    // False when the user thinks better of it.
    static bool ChooseFile(WindowHandle owner, String& path);
    static bool ChooseTarget(WindowHandle owner, String& path);

    /// Null when there is no reading it. Offers the copy that an interrupted save has left.
    static std::unique_ptr<Project> Open(WindowHandle owner, const String& path);
    static bool Save(WindowHandle owner, Project& project, const String& path);

    enum class ReplaceAnswer { SaveAs, Replace, Cancel };
    /// What to do when somebody else has changed the file that is to be saved.
    static ReplaceAnswer AskAboutForeignChanges(WindowHandle owner, const String& name);

    enum class Answer { Save, Discard, Cancel };
    /// What to do with changes before the project goes.
    static Answer AskAboutChanges(WindowHandle owner, const String& name);
};

} // namespace UI::Dialogs
