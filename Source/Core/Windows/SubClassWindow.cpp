/*
 * Ties a control's widget to its object through the table in Native, and turns its use into
 * OnCommand of the parent window.
 */
#include "Core/Windows/SubClassWindow.h"

#include "Core/Windows/Native.h"
#include "Core/Windows/Toolkit.h"
#include "Core/Windows/Window.h"

#include <QWidget>

namespace Core::Windows {

SubClassWindow* SubClassWindow::FromHandle(WindowHandle control) {
    return dynamic_cast<SubClassWindow*>(Native::GetObject(control));
}

void SubClassWindow::Attach(QWidget* control, uint16_t identifier) {
    static_cast<WindowHandle&>(*this) = Native::Register(control, this);
    identifier_ = identifier;
    control->show();
}

void SubClassWindow::SendCommand() {
    Toolkit::ShowWaitCursor();
    WindowHandle parent = GetParent();
    // If the command destroys the parent, the parent's object lives at least until this handler
    // goes.
    Native::Handler handler(parent);
    Window::Event event{parent};
    if (Window* window = Window::FromHandle(parent)) window->OnCommand(event, *this, 0, identifier_);
}

} // namespace Core::Windows
