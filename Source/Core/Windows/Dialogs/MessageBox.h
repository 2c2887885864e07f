#pragma once

#include "Core/Windows/WindowHandle.h"

namespace Core::Windows::Dialogs {

/// Tells the user something, or asks.
class MessageBox {
  public:
    enum class Icon { Information, Question, Warning, Error };
    /// From left to right. The first button is the default; the last one also stands for Escape and the close box.
    /// Returns the index of the chosen one.
    static int32_t Show(WindowHandle owner, const String& title, const String& text, Icon icon,
                        std::initializer_list<String> buttons);
};

} // namespace Core::Windows::Dialogs
