#pragma once

#include "Core/Windows/SubClassWindow.h"

namespace Core::Windows::Controls {

/// A page of formatted text. Its links open in the user's own browser.
class WebBrowser final : public SubClassWindow {
  public:
    static WebBrowser* Create(WindowHandle parent);
    void ShowHtml(const String& text);

  private:
    WebBrowser() = default;
};

} // namespace Core::Windows::Controls
