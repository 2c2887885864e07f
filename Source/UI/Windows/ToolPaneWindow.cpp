/*
 * Keeps a tool pane's placement in the project's UI settings, under the state name and item:
 * ShowInPlace reads it before the window appears, and OnDestroy writes it back.
 */
#include "UI/Windows/ToolPaneWindow.h"

#include "Model/Base/Project/Project.h"

namespace UI::Windows {

using Model::Base::UISettings;

void ToolPaneWindow::ShowInPlace() {
    SetMinimumSizeFunction([this] { return layout_.Measure(*this); });
    UISettings::WindowPlacement placement;
    // With nothing stored, the window keeps the centred position and the size that Open gave it.
    if (project_.GetUISettings().GetWindowPlacement(stateName_, item_, placement)) {
        SetBounds({placement.rectangle, placement.state});
    }
    Show();
    BringToTop();
}

void ToolPaneWindow::StoreState() {
    Core::Windows::WindowPlacement placement = GetBounds();
    project_.GetUISettings().SetWindowPlacement(stateName_, item_, {placement.bounds, uint8_t(placement.state)});
}

void ToolPaneWindow::OnSize(Event&, uint16_t width, uint16_t height) {
    layout_.Arrange(*this, 0, 0, width, height);
}

void ToolPaneWindow::OnDestroy(Event& event) {
    StoreState();
    event.handled = false;
}

} // namespace UI::Windows
