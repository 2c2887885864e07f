/*
 * Gives a further view of the project a tool pane of its own. Open builds the window, OnCreate
 * makes the picture as a child window on the thread it was given and hands it the view, and focus
 * that reaches the pane is passed on to the picture.
 */
#include "UI/Windows/ViewWindow.h"

#include "Core/Concurrency/ViewGate.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Base/Views/SimulatorView.h"

namespace UI::Windows {

using namespace Core;
using namespace Core::Windows;

ViewWindow* ViewWindow::Open(WindowHandle owner, const Environment& environment, SimulatorView& view,
                             Core::WindowThread& thread) {
    std::unique_ptr<ViewWindow> window(new ViewWindow(environment, view, thread));
    return ToolPaneWindow::Open(std::move(window), owner, view.GetName(), 640, 400);
}

ViewWindow::ViewWindow(const Environment& environment, SimulatorView& view, Core::WindowThread& thread)
    // Files keep the identifiers of cameras, but not those of views.
    : ToolPaneWindow(*view.GetProject(), u"ViewWindow"_s, view.Camera->GetIdentifier(), Orientation::Vertical)
    , environment_(environment)
    , view_(view)
    , thread_(thread) {
    layout_.SetMargin(0);
}

bool ViewWindow::OnCreate(Event&) {
    picture_ = CreateOnThread(std::make_unique<SimulatorViewWindow>(environment_, project_), &thread_, *this, String(),
                              Child | Borderless | NoErase);
    if (!picture_) return false;
    {
        // The gate is held just while the view is handed over, and let go before the picture is
        // laid out and shown.
        Core::Concurrency::ViewGate::Input gate;
        picture_->SetView(&view_);
    }
    layout_.AddWindow(*picture_, {320, 200}, {1, 1});
    picture_->Show();
    return true;
}

void ViewWindow::OnFocusChanged(Event& event) {
    event.handled = false;
    // The picture is null until OnCreate has made it, and focus may change before that.
    if (HasFocus() && picture_) picture_->SetFocus();
}

void ViewWindow::OnFocusWithinChanged(Event& event) {
    event.handled = false;
    if (HasFocus() && picture_) picture_->NoteUse();
}

} // namespace UI::Windows
