#pragma once

#include "Core/Windows/Window.h"

namespace UI::Support {

/// While it lives, the cursor is hidden and stays where it is, and the mouse's positions run on without end. Then the
/// cursor is back.
class HiddenCursorDrag final {
  public:
    explicit HiddenCursorDrag(Core::Windows::Window& window)
        : window_(window) {
        window_.StoreCursorPosition();
        window_.SetCursor(Core::Windows::CursorShape::Hidden);
    }
    HiddenCursorDrag(const HiddenCursorDrag&) = delete;
    ~HiddenCursorDrag() {
        window_.RestoreCursorPosition();
        window_.SetCursor(Core::Windows::CursorShape::Arrow);
    }

  private:
    Core::Windows::Window& window_;
};

} // namespace UI::Support
