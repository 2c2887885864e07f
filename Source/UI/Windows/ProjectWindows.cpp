#include "UI/Windows/ProjectWindows.h"

#include "Model/Base/DmxUniverse.h"
#include "UI/Windows/UniverseWindow.h"
#include "UI/Windows/UniversesToolPane.h"

namespace UI::Windows {

using Core::Windows::Window;

template<class F>
void ProjectWindows::ForEach(F&& call) const {
    call(universesPane_);
    for (const auto& [identifier, window] : universeWindows_) call(window);
}

ProjectWindows::~ProjectWindows() {
    ForEach([](WindowHandle window) { window.Destroy(); });
}

void ProjectWindows::StoreState() {
    ForEach([](WindowHandle handle) {
        if (auto* window = static_cast<ToolPaneWindow*>(Window::FromHandle(handle))) window->StoreState();
    });
}

void ProjectWindows::ShowUniverses() {
    if (universesPane_) return universesPane_.BringToTop();
    if (auto* pane = UniversesToolPane::Open(*this, project_)) universesPane_ = *pane;
}

void ProjectWindows::ShowUniverse(DmxUniverse& universe, UniverseView::Options options) {
    WindowHandle& shown = universeWindows_[universe.GetIdentifier()];
    if (shown) return shown.BringToTop();
    if (auto* window = UniverseWindow::Open(owner_, universe, options)) shown = *window;
}

} // namespace UI::Windows
