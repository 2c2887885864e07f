/*
 * Keeps windows for the selected fixtures and places them, next to the options, along the bottom
 * of an area. Update matches the windows to the selection under a read lock, UpdateFixtures then
 * measures their contents, and Place derives the bounds from that. While the pane is hidden,
 * changes of selection or fixtures only mark it as outdated, and Show catches up. Refresh is meant
 * to be called repeatedly and tells whether a window has changed.
 */
#include "UI/Support/ControlPane/Pane.h"

#include "Core/Translation.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectVisitor.h"
#include "Platform/Clock.h"
#include "UI/Support/ControlPane/OptionsWindow.h"
#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support::ControlPane {

using Core::operator""_s;
using namespace Model::Base;

namespace {

class SelectedFixtures final : public ProjectVisitor {
  public:
    SelectedFixtures()
        : ProjectVisitor(StateFilter::Selected, Scope::Objects) {}
    // The pointers still belong to the project; the list only borrows them.
    void VisitFixture(Fixture* fixture) override { fixtures.push_back(fixture); }

    std::vector<Fixture*> fixtures;
};

} // namespace

// OptionsWindow reads the style of the pane in its constructor, so the style has to be initialized
// before options_.
Pane::Pane(GxUiSpace& space, Project& project, FixtureFeaturesCache& cache, DocumentProperty<float>& ambientLight)
    : GxUiWindow(space)
    , project_(project)
    , cache_(cache)
    , options_(new OptionsWindow(*this, ambientLight))
    , scrollView_(new GxUiScrollView(*this))
    , content_(new GxUiLayout(space, GxUiLayout::Direction::Horizontal)) {
    Ref<GxUiLayout> layout = new GxUiLayout(space, GxUiLayout::Direction::Horizontal);
    layout->Add(Ref<GxUiWindow>(options_));
    layout->Add(Ref<GxUiWindow>(scrollView_), 1);
    SetLayout(layout);
    scrollView_->GetContent().SetLayout(content_);
    SetVisible(false);
    UpdateOptions();
}

Pane::~Pane() = default;

// --- where it stands ---

void Pane::Show(bool shown) {
    // Comes first, since UpdateFixtures does no more than mark the pane as outdated while it is
    // hidden.
    SetVisible(shown);
    if (!shown) return GetSpace().SetFocus(nullptr); // keys mean what is seen
    SetExpanded(true);
    if (isOutdated_) Update();
    UpdateOptions();
    Place();
}

void Pane::SetArea(const Rect& area) {
    area_ = area;
    Place();
}

void Pane::SetPaneHeight(int32_t height) {
    // Kept as asked for, and limited only in Place, so the height returns when a low area grows
    // again.
    height_ = height;
    Place();
}

void Pane::Place() {
    if (!area_.valid) return;
    constexpr int32_t LeastRoom = 5; // pixels
    int32_t width = area_.GetWidth(), optionsWidth = options_->GetPreferredSize().x;
    // Without room for the options and a little more, the pane gets empty bounds but still counts
    // as visible.
    if (width < optionsWidth + LeastRoom || area_.GetHeight() < LeastRoom) return SetBounds(Rect());
    int32_t height = std::min(height_, area_.GetHeight());
    // The height has to be settled first, as the required width is asked for it. If options of 150
    // and contents of 600 meet an area 500 wide, the pane gets 500 and the contents scroll.
    int32_t wanted = scrollView_->GetRequiredWidth(height) + optionsWidth;
    SetBounds(Rect::FromSize(area_.left, area_.bottom - height, std::min(wanted, width), height));
}

// --- fixtures ---

void Pane::UpdateSelection() {
    IsVisible() ? Update() : void(isOutdated_ = true);
}

void Pane::Update() {
    isOutdated_ = false;
    // Held to the end, past UpdateFixtures, so the project can't change between collecting the
    // fixtures and reading them.
    Document::ReadTransactionLock lock(&project_);
    SelectedFixtures selected;
    project_.Visit(selected, true);
    // Only windows that still take their fixtures count, so that each fixture ends up in one.
    std::erase_if(windows_, [&](const Ref<FixtureWindow>& window) {
        if (window->Retain(selected.fixtures, isByType_)) return false;
        // The layout holds the window as well and has to let go of it too.
        content_->Remove(window.Get());
        return true;
    });
    if (windows_.empty()) scrollView_->ScrollToStart(); // what was scrolled is gone
    for (Fixture* fixture : selected.fixtures) {
        auto contains = [&](const Ref<FixtureWindow>& window) { return window->Contains(*fixture); };
        // Fixtures kept by Retain already have their window and must not be added twice.
        if (std::ranges::any_of(windows_, contains)) continue;
        // If not by type, nothing accepts and each new fixture gets a window of its own. By type,
        // the window made for one fixture can take later ones from this same loop.
        auto accepts = [&](const Ref<FixtureWindow>& window) { return isByType_ && window->Accepts(*fixture); };
        auto window = std::ranges::find_if(windows_, accepts);
        if (window != windows_.end()) {
            (*window)->Add(*fixture);
            continue;
        }
        windows_.push_back(new FixtureWindow(scrollView_->GetContent(), style_, *fixture, cache_.Get(*fixture)));
        // SetExternalControl reaches only the windows of its time, so a new one has to be told.
        windows_.back()->SetExternalControl(isExternal_);
        content_->Add(Ref<GxUiWindow>(windows_.back()));
    }
    UpdateFixtures();
}

void Pane::UpdateFixtures() {
    if (!IsVisible()) {
        isOutdated_ = true;
        return;
    }
    for (const Ref<FixtureWindow>& window : windows_) window->UpdateFixtures();
    // Their texts may take more room than before.
    Vector2i size = content_->GetPreferredSize();
    scrollView_->GetContent().SetBounds(Rect::FromSize(0, 0, size.x, size.y));
    UpdateOptions(); // first, for what is hidden gets no place
    Place();
}

bool Pane::Refresh() {
    if (!IsVisible()) return false;
    // Stores the new mark while comparing the old one, so a change of levels requests a refresh
    // once and not on each call.
    if (std::exchange(lastLevelChange_, project_.lastLevelChange) != project_.lastLevelChange) {
        for (const Ref<FixtureWindow>& window : windows_) window->RequestRefresh();
    }
    uint32_t now = Platform::GetMilliseconds();
    bool isChanged = false;
    // Unlike a logical or, this still refreshes the remaining windows after one has changed.
    for (const Ref<FixtureWindow>& window : windows_) isChanged |= window->Refresh(now);
    return isChanged;
}

void Pane::SetExternalControl(bool isExternal) {
    isExternal_ = isExternal;
    for (const Ref<FixtureWindow>& window : windows_) window->SetExternalControl(isExternal);
    // Windows may have become enabled or disabled, and the light buttons depend on that.
    UpdateOptions();
}

// --- options ---

void Pane::UpdateOptions() {
    bool canDrive = std::ranges::any_of(windows_, [](const auto& window) { return window->IsEnabled(); });
    options_->Update(canDrive, !windows_.empty());
}

void Pane::SetByType(bool isByType) {
    isByType_ = isByType;
    // The windows were grouped by the former rule, so all are dropped and Update builds them anew.
    for (const Ref<FixtureWindow>& window : windows_) content_->Remove(window.Get());
    windows_.clear();
    Update();
}

void Pane::Apply(LightCommand command) {
    const Document::WriteTransactionLock lock(&project_); // one step for undo
    for (const Ref<FixtureWindow>& window : windows_) ApplyLightCommand(*window, command);
    // Indexed by the value of the command, so the order has to follow the enum LightCommand.
    static constexpr const char16_t* Names[] = {u"LightOn", u"LightOff", u"Home", u"HomeAll"};
    project_.GetUndo().NameEdit(Core::Translate(u"LightControl"_s, String::FromLiteral(Names[size_t(command)])));
}

} // namespace UI::Support::ControlPane
