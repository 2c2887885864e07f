#pragma once

#include "Core/Types/Color.h"
#include "Core/Windows/WindowHandle.h"

namespace Core::Windows {

class ChooseColor {
  public:
    /// False, with the colour unchanged, when the user dismisses the dialog. The user's own colours are offered again
    /// the next time.
    static bool Show(WindowHandle owner, Types::Color& color);
};

} // namespace Core::Windows
