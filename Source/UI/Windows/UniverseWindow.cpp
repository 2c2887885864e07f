/*
 * Shows a single universe in its own window, which takes the universe's name as its title and
 * closes when the project no longer has it. The constructor starts watching the universe, and
 * OnCreate builds the view with its option boxes below. Each change watched posts a call to
 * FollowUniverse, which renames or destroys the window.
 */
#include "UI/Windows/UniverseWindow.h"

#include "Model/Base/Live/DmxUniverse.h"

namespace UI::Windows {

using namespace Core;
using namespace Core::Windows;
using namespace Model::Base;

/// Its name, and whether the project still has it.
static constexpr uint32_t WatchedProperties[] = {DmxUniverse::NameProperty, NodeChange::StructureChanged};

UniverseWindow* UniverseWindow::Open(WindowHandle owner, DmxUniverse& universe, UniverseView::Options options) {
    std::unique_ptr<UniverseWindow> window(new UniverseWindow(universe, options));
    return ToolPaneWindow::Open(std::move(window), owner, universe.Name, 800, 500);
}

UniverseWindow::UniverseWindow(DmxUniverse& universe, UniverseView::Options options)
    : ToolPaneWindow(*universe.GetProject(), u"UniverseWindow"_s, universe.GetIdentifier(), Orientation::Vertical)
    , universe_(universe.GetLife())
    , options_(options)
    , trigger_(new DocumentNodePropertiesTrigger(this, WatchedProperties)) {
    trigger_->Register(&universe);
}

bool UniverseWindow::OnCreate(Event&) {
    auto* scroll = Controls::ScrollWindow::Create(*this, Orientation::Vertical);
    UniverseView* view = UniverseView::Create(*scroll, project_);
    layout_.AddWindow(*scroll, {300, 150}, {1, 1});
    BoxLayout* row = layout_.AddBoxLayout(Orientation::Horizontal);
    row->SetWeights({1, 0});
    row->AddSpace({}, {1, 0});
    auto* settings = UniverseViewSettingsWindow::Create(*this, *view);
    row->AddWindow(*settings, settings->GetPreferredSize());
    // The options go first, while the view is still empty, so the universe is laid out once and in
    // the right mode.
    settings->Apply(options_);
    view->SetUniverse(static_cast<DmxUniverse*>(universe_->GetNode()));
    return true;
}

void UniverseWindow::OnDestroy(Event& event) {
    trigger_->UnregisterAll();
    ToolPaneWindow::OnDestroy(event);
}

void UniverseWindow::TriggerFired(DocumentTrigger*, uint8_t) {
    // Posted rather than called, so the window isn't renamed or destroyed in the midst of the
    // change that fired the trigger.
    PostCallback([this] { FollowUniverse(); });
}

void UniverseWindow::FollowUniverse() {
    auto* universe = static_cast<DmxUniverse*>(universe_->GetNode());
    // A universe that was taken out of the project may still exist as a node, so being attached is
    // checked too.
    universe && universe->IsAttached() ? SetText(universe->Name) : Destroy();
}

} // namespace UI::Windows
