#pragma once

#include "Core/Windows/DragAndDrop.h"

class QWidget;

namespace Core::Windows {

/// Base of the controls that the system lends. A control belongs to its window like every window object, so what the
/// Create functions return is only to look at; it is null when the parent is gone.
class SubClassWindow : public WindowHandle, public DragAndDropWindow {
  public:
    WindowHandle GetWindowHandle() const override { return *this; }
    /// Null for windows and for handles whose control is gone.
    static SubClassWindow* FromHandle(WindowHandle control);
    /// What Window::OnCommand gets.
    uint16_t GetIdentifier() const { return identifier_; }

  protected:
    /// Shows the control and makes this its object.
    void Attach(QWidget* control, uint16_t identifier = 0);
    /// Tells the parent that the control was used.
    void SendCommand();

  private:
    uint16_t identifier_ = 0;
};

} // namespace Core::Windows
