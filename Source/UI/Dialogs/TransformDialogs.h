#pragma once

#include "Core/Windows/WindowHandle.h"
#include "UI/Dialogs/SelectionView.h"

namespace UI::Dialogs {

// Move the selection by typed values, which the project remembers: one step for undo together. In a view along an axis
// they also turn it about a pivot.

class TransformDialog {
  public:
    static void Run(Core::Windows::WindowHandle owner, const SelectionView& selection,
                    const SelectionView::Vector3f& pivot);
};

class DuplicateDialog {
  public:
    /// Moves and turns copies, each one further.
    static void Run(Core::Windows::WindowHandle owner, const SelectionView& selection,
                    const SelectionView::Vector3f& pivot);
};

class InsertionPointDialog {
  public:
    /// Shifts the selection by what changes in the project's offset of inserted objects.
    static void Run(Core::Windows::WindowHandle owner, const SelectionView& selection);
};

} // namespace UI::Dialogs
