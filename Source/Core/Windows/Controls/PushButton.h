#pragma once

#include "Core/Windows/SubClassWindow.h"

namespace Core::Windows::Controls {

class PushButton final : public SubClassWindow {
  public:
    /// The default button of a dialog has the identifier 1, the one for Escape 2.
    static PushButton* Create(WindowHandle parent, const String& text, uint16_t identifier, bool isDefault = false);

    /// As the default button does, it first takes over the text that is being typed, and does nothing if that is
    /// refused.
    void SetConfirming();
    /// In 1/96 inch.
    Vector2i GetPreferredSize() const;
    /// Nothing while the button is disabled.
    void Click();

  private:
    class Widget;
};

} // namespace Core::Windows::Controls
