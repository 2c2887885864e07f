#pragma once

#include "Core/Windows/SubClassWindow.h"

namespace Core::Windows::Controls {

/// Toggles by itself and then sends its command.
class CheckBox final : public SubClassWindow {
  public:
    static CheckBox* Create(WindowHandle parent, const String& text, uint16_t identifier, bool whiteBackground = false);

    /// In 1/96 inch.
    Vector2i GetPreferredSize() const;
    bool IsChecked() const;
    void SetChecked(bool checked);
};

} // namespace Core::Windows::Controls
