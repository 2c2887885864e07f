#pragma once

#include "Core/Windows/Window.h"

#include <vector>

class QTabBar;

namespace Core::Windows::Controls {

/// A row of tabs above the page that belongs to the chosen one.
class TabWindow final : public Window {
  public:
    static TabWindow* Create(WindowHandle parent);

    /// The page is a child of this window. The first one added is shown.
    void AddTab(WindowHandle page, const String& title);
    /// -1 without tabs.
    int32_t GetCurrentPage() const;

    bool OnCreate(Event& event) override;
    void OnSize(Event& event, uint16_t width, uint16_t height) override;

  private:
    TabWindow() = default;
    void ShowCurrentPage();
    void ArrangePages();

    QTabBar* tabs_ = nullptr;
    std::vector<WindowHandle> pages_;
};

} // namespace Core::Windows::Controls
