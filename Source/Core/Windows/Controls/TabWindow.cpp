/*
 * Keeps a QTabBar above a list of page windows, where the index of a tab is also the index of its
 * page. A change of tab shows one page and hides the rest; a change of size lays them all out
 * again.
 */
#include "Core/Windows/Controls/TabWindow.h"

#include "Core/Windows/Native.h"

#include <QTabBar>

namespace Core::Windows::Controls {

TabWindow* TabWindow::Create(WindowHandle parent) {
    return Window::Create(std::unique_ptr<TabWindow>(new TabWindow), parent, String(), Child | Borderless);
}

bool TabWindow::OnCreate(Event& event) {
    QWidget* host = Native::GetWidget(*this);
    tabs_ = new QTabBar(host);
    tabs_->setExpanding(false);
    host->setFocusProxy(tabs_);
    QObject::connect(tabs_, &QTabBar::currentChanged, [this] { ShowCurrentPage(); });
    return true;
}

void TabWindow::AddTab(WindowHandle page, const String& title) {
    // Must come before addTab, which for the first tab already signals a change and so runs
    // ShowCurrentPage.
    pages_.push_back(page);
    tabs_->addTab(Native::ToQtLabel(title));
    ArrangePages();
    ShowCurrentPage();
}

int32_t TabWindow::GetCurrentPage() const {
    return tabs_->currentIndex();
}

void TabWindow::ShowCurrentPage() {
    for (size_t i = 0; i < pages_.size(); ++i) pages_[i].Show(int32_t(i) == GetCurrentPage());
}

void TabWindow::ArrangePages() {
    Vector2i size = GetClientSize();
    // In a window 10 high with tabs of 24, the page gets height 0 rather than -14.
    int32_t top = std::min(tabs_->sizeHint().height(), size.y);
    tabs_->setGeometry(0, 0, size.x, top);
    for (WindowHandle page : pages_) page.Move(0, top, size.x, size.y - top);
}

void TabWindow::OnSize(Event& event, uint16_t width, uint16_t height) {
    ArrangePages();
}

} // namespace Core::Windows::Controls
