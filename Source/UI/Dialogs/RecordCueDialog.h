#pragma once

#include "Communication/Base/CueRecorder.h"
#include "Core/Windows/WindowHandle.h"

namespace UI::Dialogs {

class RecordCueDialog {
  public:
    /// Asks for the recorder's options and lets it record.
    static void Run(Core::Windows::WindowHandle owner, const Communication::Base::CueRecorder::Entry& recorder);
    /// A menu at the cursor of all that the connected recorders can do.
    static void ShowMenu(Core::Windows::WindowHandle owner);
};

} // namespace UI::Dialogs
