#include "UI/Windows/ViewWidgets.h"

#include "Core/Concurrency/ViewGate.h"
#include "Model/Base/Project.h"
#include "Platform/Clock.h"

namespace UI::Windows {

using namespace Model::Base;
using Core::Concurrency::ViewGate;
using Core::Types::Composite::Rect;

namespace {

constexpr uint32_t CaretBlinkTime = 500; // ms

/// Which fixtures are selected, and what they can do.
constexpr DocumentPropertiesTrigger::Property SelectionProperties[] = {
    {0, NodeChange::StructureChanged},
    {0, NodeChange::StructureComplete},
    {0, 0x2F0001}, // selected
    {0, 0x340001}, // patch
    {0, 0x340002}, // mode
    {0, 0x5001B},  // accessories
    {0, 0x5001C},
    {0, 0x120006}, // wheels and what is on them
    {0, 0xE0003},
    {0, 0xF0001},
    {0, 0xF0002},
};
/// What the pane calls them, and how far they go.
constexpr DocumentPropertiesTrigger::Property FixtureProperties[] = {
    {0, 0xD0002}, // name
    {0, 0xD0006}, // channel
    {0, 0xE0002}, // name of a wheel
    {0, 0x30002}, // lens
    {0, 0x5000E}, // limits of pan and tilt
    {0, 0x5000F}, {0, 0x50011}, {0, 0x50012},
};

} // namespace

ViewWidgets::ViewWidgets(Core::Windows::Window& host, Project& project, const Gx::GlobalResources& resources,
                         std::function<void()> requestFrame)
    : host_(host)
    , project_(project)
    , requestFrame_(std::move(requestFrame))
    , selectionTrigger_(new DocumentPropertiesTrigger(this, SelectionProperties))
    , fixtureTrigger_(new DocumentPropertiesTrigger(this, FixtureProperties))
    , renderer_(resources)
    , space_(host) {
    selectionTrigger_->Register(&project_);
    fixtureTrigger_->Register(&project_);
}

ViewWidgets::~ViewWidgets() {
    selectionTrigger_->UnregisterAll();
    fixtureTrigger_->UnregisterAll();
}

void ViewWidgets::SetView(SimulatorView& view) {
    bool isShown = pane_ && pane_->IsVisible();
    pane_ = new Support::ControlPane::Pane(space_, project_, features_, view.Camera->AmbientLighting);
    pane_->UpdateSelection();
    PlacePane();
    if (isShown) pane_->Show(true);
}

void ViewWidgets::SetSize(int32_t width, int32_t height) {
    size_ = {width, height};
    PlacePane();
}

/// Beside what the view's own controls take.
void ViewWidgets::PlacePane() {
    if (!pane_) return;
    Rect area{0, space_.ToPixels(80), size_.x - space_.ToPixels(150) - 1, size_.y - 1};
    area.valid = area.right > area.left && area.bottom > area.top;
    pane_->SetArea(area);
}

void ViewWidgets::ShowControlPane(bool shown) {
    pane_->Show(shown);
    requestFrame_();
}

/// Once for many changes, and on the main thread, whoever made them.
void ViewWidgets::TriggerFired(DocumentTrigger* trigger, uint8_t) {
    std::atomic<bool>& isOutdated = trigger == selectionTrigger_.Get() ? isSelectionOutdated_ : areFixturesOutdated_;
    if (!isOutdated.exchange(true)) host_.PostCallback([this] { Update(); });
}

void ViewWidgets::Update() {
    ViewGate::Input gate;
    if (!pane_) return;
    bool areFixturesOutdated = areFixturesOutdated_.exchange(false);
    if (isSelectionOutdated_.exchange(false)) {
        pane_->UpdateSelection();
    } else if (areFixturesOutdated) {
        pane_->UpdateFixtures();
    }
    requestFrame_();
}

// --- input ---

bool ViewWidgets::OnMouse(MouseEvent kind, Vector2i position, Vector2f wheel, uint32_t modifiers) {
    bool isUsed = space_.OnMouse(kind, position, wheel, modifiers);
    // What is below the mouse is marked.
    bool isInside = space_.FindWindow(position);
    if (isUsed || isInside || wasMouseInside_) requestFrame_();
    wasMouseInside_ = isInside;
    return isUsed;
}

bool ViewWidgets::OnKey(uint32_t key, bool down, uint32_t modifiers) {
    bool isUsed = space_.OnKey(key, down, modifiers);
    if (isUsed) requestFrame_();
    return isUsed;
}

bool ViewWidgets::OnCharacter(char16_t character) {
    bool isUsed = space_.OnCharacter(character);
    if (isUsed) requestFrame_();
    return isUsed;
}

// --- drawing ---

void ViewWidgets::Refresh() {
    if (!pane_ || !pane_->IsVisible()) return;
    Document::ReadTransactionLock lock(&project_);
    bool blinks = space_.GetFocus() && Platform::GetMilliseconds() - lastFrame_ >= CaretBlinkTime;
    if (pane_->Refresh() || blinks) requestFrame_();
}

void ViewWidgets::Draw(Gx::RenderCommandEncoder& encoder) {
    lastFrame_ = Platform::GetMilliseconds();
    Document::ReadTransactionLock lock(&project_);
    space_.Paint(buffer_, uint32_t(size_.x), uint32_t(size_.y));
    renderer_.Render(encoder, buffer_);
}

} // namespace UI::Windows
