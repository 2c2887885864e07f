/*
 * Keeps the handles of the panes, universe windows and view windows of one project, so that each
 * is open at most once. A slot with a handle means open: showing it again raises it, and an empty
 * slot is filled when the window opens. Work on all windows goes through ForEach, while playback
 * and the main window's current view are kept here for the panes to share.
 */
#include "UI/Windows/ProjectWindows.h"

#include "Model/Base/Live/DmxUniverse.h"
#include "UI/Windows/CameraCatalogsToolPane.h"
#include "UI/Windows/FixtureGroupsToolPane.h"
#include "UI/Windows/LayerSetsToolPane.h"
#include "UI/Windows/LayersToolPane.h"
#include "UI/Windows/MaterialsToolPane.h"
#include "UI/Windows/MediaPlayersToolPane.h"
#include "UI/Windows/ScenesToolPane.h"
#include "UI/Windows/SimulatorViewWindow.h"
#include "UI/Windows/SnapshotsToolPane.h"
#include "UI/Windows/UniverseWindow.h"
#include "UI/Windows/UniversesToolPane.h"
#include "UI/Windows/VideoInputsToolPane.h"
#include "UI/Windows/ViewWindow.h"

namespace UI::Windows {

using Core::Windows::Window;

template<class F>
void ProjectWindows::ForEach(F&& call) const {
    for (WindowHandle pane : panes_) call(pane);
    for (const auto& [identifier, window] : universeWindows_) call(window);
    for (const auto& [identifier, window] : viewWindows_) call(window);
}

ProjectWindows::~ProjectWindows() {
    // Destroys the windows before the members go, as some panes were given a reference to this
    // object.
    ForEach([](WindowHandle window) { window.Destroy(); });
}

void ProjectWindows::StoreState() {
    ForEach([](WindowHandle handle) {
        // The cast is unchecked, and ForEach passes all three kinds, so universe and view windows
        // have to derive from ToolPaneWindow as well. Handles without a window object are skipped.
        if (auto* window = static_cast<ToolPaneWindow*>(Window::FromHandle(handle))) window->StoreState();
    });
}

Model::Base::SimulatorView* ProjectWindows::GetView() const {
    const SimulatorViewWindow* window = SimulatorViewWindow::GetLastUsed();
    // Null until SetView has been called, if no view window was used either.
    return window ? window->GetView() : view_;
}

SnapshotsToolPane* ProjectWindows::GetSnapshots() const {
    return static_cast<SnapshotsToolPane*>(Window::FromHandle(panes_[size_t(Pane::Snapshots)]));
}

bool ProjectWindows::IsRecording() const {
    const SnapshotsToolPane* pane = GetSnapshots();
    return pane && pane->IsRecording();
}

void ProjectWindows::StopRecording() {
    if (SnapshotsToolPane* pane = GetSnapshots()) pane->StopRecording();
}

void ProjectWindows::Show(Pane pane) {
    // The value of the pane is its index, and the array is as long as Panes. With ten panes the
    // last index is 9, so a new one must be added to Panes too, or this reaches past the end.
    WindowHandle& shown = panes_[size_t(pane)];
    if (shown) return shown.BringToTop();
    const Window* opened = nullptr;
    switch (pane) {
    case Pane::Universes:
        // Gets this object instead of only the owner, as do the snapshots and camera catalogs, and
        // so can reach the playback, the current view and the other windows.
        opened = UniversesToolPane::Open(*this, project_);
        break;
    case Pane::Layers:
        opened = LayersToolPane::Open(owner_, project_);
        break;
    case Pane::LayerSets:
        opened = LayerSetsToolPane::Open(owner_, project_);
        break;
    case Pane::Scenes:
        opened = ScenesToolPane::Open(owner_, project_);
        break;
    case Pane::MediaPlayers:
        opened = MediaPlayersToolPane::Open(owner_, project_);
        break;
    case Pane::VideoInputs:
        opened = VideoInputsToolPane::Open(owner_, project_);
        break;
    case Pane::Materials:
        opened = MaterialsToolPane::Open(owner_, project_);
        break;
    case Pane::Snapshots:
        opened = SnapshotsToolPane::Open(*this, project_);
        break;
    case Pane::CameraCatalogs:
        opened = CameraCatalogsToolPane::Open(*this, project_);
        break;
    case Pane::FixtureGroups:
        opened = FixtureGroupsToolPane::Open(owner_, project_);
        break;
    }
    // If opening failed the slot stays empty, and the next call tries again.
    if (opened) shown = *opened;
}

std::vector<ProjectWindows::Pane> ProjectWindows::GetShown() const {
    std::vector<Pane> shown;
    // Gives the order of Panes, not that in which the user opened them.
    for (Pane pane : Panes) {
        if (panes_[size_t(pane)]) shown.push_back(pane);
    }
    return shown;
}

void ProjectWindows::ShowView(Model::Base::SimulatorView& view, const Environment& environment,
                              Core::WindowThread& thread) {
    // Adds an empty handle for a view that is new here. The reference stays valid while the window
    // opens, since a map doesn't move its entries.
    WindowHandle& shown = viewWindows_[view.GetIdentifier()];
    if (shown) return shown.BringToTop();
    if (auto* window = ViewWindow::Open(owner_, environment, view, thread)) shown = *window;
}

void ProjectWindows::RequestFrames() {
    for (const auto& [identifier, handle] : viewWindows_) {
        if (auto* window = static_cast<ViewWindow*>(Window::FromHandle(handle))) window->RequestFrame();
    }
}

void ProjectWindows::ShowUniverse(DmxUniverse& universe, UniverseView::Options options) {
    WindowHandle& shown = universeWindows_[universe.GetIdentifier()];
    if (shown) return shown.BringToTop();
    if (auto* window = UniverseWindow::Open(owner_, universe, options)) shown = *window;
}

} // namespace UI::Windows
