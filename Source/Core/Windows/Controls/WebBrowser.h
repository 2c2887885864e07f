#pragma once

#include "Core/Windows/SubClassWindow.h"

namespace Core::Windows::Controls {

class WebBrowser;

class WebBrowserHandler {
  public:
    /// The page has no menu of its own.
    virtual void ContextMenu(WebBrowser* browser, WindowHandle window) = 0;

  protected:
    ~WebBrowserHandler() = default;
};

/// A page of formatted text. Its links open in the user's own browser.
class WebBrowser final : public SubClassWindow {
  public:
    static WebBrowser* Create(WindowHandle parent, WebBrowserHandler* handler = nullptr);
    void ShowHtml(const String& text);

  private:
    WebBrowser() = default;
};

} // namespace Core::Windows::Controls
