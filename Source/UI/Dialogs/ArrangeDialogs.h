#pragma once

#include "Core/Windows/WindowHandle.h"
#include "UI/Dialogs/SelectionView.h"

namespace UI::Dialogs {

// Pictures to choose from; the first click arranges the selection and closes the dialog.

class AlignDialog {
  public:
    /// For views along an axis.
    static void Run(Core::Windows::WindowHandle owner, const SelectionView& selection);
};

class SpreadEvenDialog {
  public:
    static void Run(Core::Windows::WindowHandle owner, const SelectionView& selection);
};

} // namespace UI::Dialogs
