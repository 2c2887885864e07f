/*
 * Builds the navigator's strips of buttons and turns their events into calls on the navigator or
 * its handler. The button strip is driven by a table: buttons_ has one entry for each role in the
 * same order, and this shared index decides which buttons are shown and what they do. The options
 * strip also holds the choices themselves, which others can read from it. Update shows and hides
 * buttons first and resizes the strip afterwards, because the preferred size depends on what is
 * visible.
 */
#include "UI/Support/Navigator/NavigatorStrips.h"

#include "Core/Translation.h"
#include "UI/Gx/Drawing/EmbeddedImage.h"
#include "UI/Support/Navigator/Navigator.h"
#include "UI/Support/Widgets/GxUiLayout.h"

namespace UI::Support {

using Core::operator""_s;
using Core::Imaging::Image;
using Core::Types::Ref;

static Ref<Image> LoadImage(const char* name) {
    return Gx::LoadEmbeddedImage("Images/" + std::string(name) + ".png");
}

// The phrase is looked up by the image's name, so renaming an image also needs a new phrase.
static Core::Types::String GetButtonHint(const char* name) {
    return Core::Translate(u"Navigator"_s, Core::Types::String::FromUtf8(name));
}

static constexpr uint32_t Spacing = 4; // 1/96 inch

/// Its upper right corner stays.
static void Resize(GxUiWindow& strip) {
    auto size = strip.GetPreferredSize();
    const auto bounds = strip.GetBounds();
    // The right edge is still part of the bounds, hence the + 1: with right at 199 and a width of
    // 50, the strip covers 150 to 199. One that has no place yet starts at the origin.
    int32_t left = bounds.valid ? bounds.right - size.x + 1 : 0, top = bounds.valid ? bounds.top : 0;
    strip.SetBounds(Core::Types::Composite::Rect::FromSize(left, top, size.x, size.y));
}

// --- buttons ---

struct NavigatorButtonStrip::Role {
    enum Kind : uint8_t { Click, Navigate, Zoom, DragOut };
    Kind kind;
    const char* image;       ///< also the phrase that names the button
    uint32_t capability = 0; ///< without which it isn't shown
    // ButtonClicked calls through this pointer, so a role of kind Click must set it.
    void (NavigatorHandler::*clicked)() = nullptr;
};

std::span<const NavigatorButtonStrip::Role> NavigatorButtonStrip::GetRoles(bool isAtSelection) {
    static constexpr Role OfView[] = {
        {Role::Navigate, "NavigationPan"},
        {Role::Zoom, "NavigationZoom"},
        {Role::Click, "ViewRecord", Navigator::CanRecord, &NavigatorHandler::ShowRecordMenu},
        {Role::Click, "ViewOptions", 0, &NavigatorHandler::ShowViewMenu},
    };
    // SetNavigationType counts on NavigationPan being second here and first in the view's table.
    static constexpr Role OfSelection[] = {
        {Role::Click, "SelectionChange", Navigator::HasSelectMenu, &NavigatorHandler::ShowSelectMenu},
        {Role::Navigate, "NavigationPan", Navigator::CanNavigate},
        {Role::Zoom, "NavigationZoom", Navigator::CanNavigate},
        {Role::Click, "SelectionModify", Navigator::HasActionsMenu, &NavigatorHandler::ShowSelectionActionsMenu},
        {Role::Click, "SelectionControl", Navigator::HasControls, &NavigatorHandler::ToggleControlPane},
        {Role::DragOut, "SelectionDrag", Navigator::CanDragOut},
        {Role::Click, "SelectionInformation", Navigator::HasInformation, &NavigatorHandler::ShowSelectionInformation},
        {Role::Click, "SelectionExit", Navigator::CanExit, &NavigatorHandler::ExitSelection},
        {Role::Click, "SelectionInsertionPoint", Navigator::HasInsertionPoint, &NavigatorHandler::EditInsertionPoint},
    };
    // The arrays differ in length and so in type, which is why one side names the span. Both are
    // static, so the span stays valid after the return.
    return isAtSelection ? std::span<const Role>(OfSelection) : OfView;
}

NavigatorButtonStrip::NavigatorButtonStrip(Navigator& navigator, bool isAtSelection,
                                           const Core::Types::ColorProperty& tint)
    : GxUiWindow(navigator, 0)
    , navigator_(navigator)
    , isAtSelection_(isAtSelection) {
    using Behavior = NavigatorButton::Behavior;
    Ref<GxUiLayout> layout = new GxUiLayout(GetSpace(), GxUiLayout::Direction::Horizontal);
    layout->margin = isAtSelection ? 0 : 8;
    layout->spacing = Spacing;
    for (const Role& role : GetRoles(isAtSelection)) {
        Behavior behavior = role.kind == Role::Click     ? Behavior::Click
                            : role.kind == Role::DragOut ? Behavior::DragOut
                                                         : Behavior::HiddenCursorDrag;
        buttons_.push_back(
            new NavigatorButton(*this, behavior, tint, LoadImage(role.image), GetButtonHint(role.image), *this));
        layout->Add(buttons_.back());
    }
    SetLayout(layout);
    // Without capabilities, only roles that ask for none are shown: three of the view's four.
    Update(0);
}

void NavigatorButtonStrip::Update(uint32_t capabilities) {
    auto roles = GetRoles(isAtSelection_);
    for (size_t i = 0; i < roles.size(); ++i) {
        // All bits that a role asks for must be there: 6 against 2 leaves 2, so the button is
        // hidden. A role with 0 passes whatever is given.
        buttons_[i]->SetVisible((roles[i].capability & capabilities) == roles[i].capability);
    }
    Resize(*this);
}

void NavigatorButtonStrip::SetNavigationType(NavigationType type) {
    // BeginFrame calls this for every frame, so an image is loaded only when the type has changed.
    // The first value, Orbit, matches the image in the table.
    if (std::exchange(type_, type) == type) return;
    buttons_[isAtSelection_ ? 1 : 0]->SetImage(
        LoadImage(type == NavigationType::FreeFlight ? "NavigationOrtho" : "NavigationPan"));
}

const NavigatorButtonStrip::Role& NavigatorButtonStrip::GetRole(const NavigatorButton& button) const {
    // The button must be one of this strip, or the index would lie past the end of the roles.
    auto place = std::ranges::find(buttons_, &button, [](const auto& next) { return next.Get(); });
    return GetRoles(isAtSelection_)[size_t(place - buttons_.begin())];
}

void NavigatorButtonStrip::ButtonClicked(NavigatorButton& button) {
    (navigator_.GetHandler().*GetRole(button).clicked)();
}

void NavigatorButtonStrip::ButtonDragStarted(NavigatorButton& button, uint32_t modifiers) {
    navigator_.BeginCameraDrag(GetRole(button).kind == Role::Zoom, isAtSelection_, modifiers);
}

void NavigatorButtonStrip::ButtonDragged(NavigatorButton&, Vector2i delta) {
    navigator_.DragCamera(delta);
}

void NavigatorButtonStrip::ButtonDragEnded(NavigatorButton&) {
    navigator_.EndMode();
}

void NavigatorButtonStrip::ButtonDraggedOut(NavigatorButton&) {
    navigator_.BeginSelectionDrag();
}

// --- options ---

NavigatorOptionsStrip::NavigatorOptionsStrip(Navigator& navigator, const Core::Types::ColorProperty& tint)
    : GxUiWindow(navigator, 0)
    , navigator_(navigator) {
    auto load = [](std::initializer_list<const char*> names) {
        std::vector<Ref<Image>> images;
        for (const char* name : names) images.push_back(LoadImage(name));
        return images;
    };
    paper_ = new NavigatorOptionsButton(*this, load({"PaperOff", "PaperOn"}), tint, GetButtonHint("PaperOn"), *this);
    // The pictures must stand in the order of the FocusPlanes values, because GetFocusPlanes casts
    // the chosen index to that type.
    focusPlanes_ = new NavigatorOptionsButton(
        *this, load({"FocusPlaneOff", "FocusPlaneGrid", "FocusPlaneSolid", "FocusPlaneHeatmap"}), tint,
        GetButtonHint("FocusPlaneGrid"), *this);
    focusPlanes_->SetSelected(int32_t(FocusPlanes::Grid));
    Ref<GxUiLayout> layout = new GxUiLayout(GetSpace(), GxUiLayout::Direction::Horizontal);
    layout->spacing = Spacing;
    layout->Add(paper_);
    layout->Add(focusPlanes_);
    SetLayout(layout);
    Update(0);
}

void NavigatorOptionsStrip::Update(uint32_t capabilities) {
    paper_->SetVisible(capabilities & Navigator::CanAdjustPlot);
    focusPlanes_->SetVisible(capabilities & Navigator::ShowsFocusPlanes);
    Resize(*this);
}

void NavigatorOptionsStrip::OptionChosen(NavigatorOptionsButton& button, int32_t option) {
    // Option 1 is the picture PaperOn, the same test as in IsPlotOnly. The other button passes no
    // value on: its choice can be read through GetFocusPlanes, so asking for a new drawing is
    // enough.
    if (&button == paper_.Get()) {
        navigator_.GetHandler().PlotAdjustmentChanged(option == 1);
    } else {
        navigator_.GetHandler().Refresh();
    }
}

} // namespace UI::Support
