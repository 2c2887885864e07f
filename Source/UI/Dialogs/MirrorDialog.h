#pragma once

#include "Core/Windows/WindowHandle.h"
#include "UI/Dialogs/SelectionView.h"

namespace UI::Dialogs {

class MirrorDialog {
  public:
    /// Proposes a plane through the point. What was chosen last stays in the project.
    static void Run(Core::Windows::WindowHandle owner, const SelectionView& selection,
                    const SelectionView::Vector3f& point);
};

} // namespace UI::Dialogs
