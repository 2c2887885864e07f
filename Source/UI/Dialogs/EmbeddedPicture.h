#pragma once

#include "Core/Windows/BoxLayout.h"

namespace UI::Dialogs {

/// Puts a picture that is built into the program into a dialog, at a multiple of its own size. Nothing when it is
/// missing.
void AddEmbeddedPicture(Core::Windows::WindowHandle dialog, Core::Windows::BoxLayout& layout, const char* name,
                        float scale);

} // namespace UI::Dialogs
