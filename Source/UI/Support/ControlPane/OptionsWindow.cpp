/*
 * Builds the column of options and passes what the user does there on to the pane. The pane keeps
 * the lasting state, such as expanded, by type and opacity, and calls Update to bring the buttons
 * in line with it. Clicks are told apart by comparing the button with the stored references, and
 * the light buttons by searching a list of pairs of button and command. Only the drag of the grip
 * is tracked here, from press to release, with each move giving the pane a new height.
 */
#include "UI/Support/ControlPane/OptionsWindow.h"

#include "Core/Translation.h"
#include "UI/Support/ControlPane/Pane.h"
#include "UI/Support/Widgets/GxUiDocumentPropertySlider.h"
#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support::ControlPane {

using Core::operator""_s;
using Core::Translate;
using Core::Types::Composite::Vector3f;
using Core::Windows::CursorShape;
using Direction = GxUiLayout::Direction;

OptionsWindow::OptionsWindow(Pane& pane, Model::Base::DocumentProperty<float>& ambientLight)
    : GxUiWindow(pane, TracksMouse)
    , pane_(pane)
    , expand_(Style::LoadImage("RightButtonImage"))
    , collapse_(Style::LoadImage("LeftButtonImage"))
    , checked_(Style::LoadImage("CheckBoxChecked"))
    , unchecked_(Style::LoadImage("CheckBoxUnchecked")) {
    constexpr uint32_t SmallButton = 16, CheckBox = 18, LargeButton = 24;
    constexpr uint32_t ButtonSpacing = 6;
    Ref<GxUiLayout> column = new GxUiLayout(GetSpace(), Direction::Vertical);
    column->margin = pane.GetStyle().margin;
    column->spacing = pane.GetStyle().spacing;
    // Has to precede the first AddRow or AddLabel, as both add to the layout of the window.
    SetLayout(column);

    Ref<GxUiLayout> row = AddRow(pane.GetStyle().headerSpacing);
    close_ = AddButton(*row, SmallButton, Style::LoadImage("CloseButtonImage"));
    // Takes the spare width, which keeps the two buttons at opposite ends with the grip between
    // them.
    row->AddSpacer(0, 1);
    collapseButton_ = AddButton(*row, SmallButton, collapse_);
    column->AddSpacer(0);
    row = AddRow(ButtonSpacing);
    byType_ = AddButton(*row, CheckBox, checked_);
    Ref<GxUiLabel> byType = new GxUiLabel(*this);
    byType->SetText(u"By Type"_s);
    row->Add(Ref<GxUiWindow>(byType), 1);
    column->AddSpacer(10);

    auto addCommands = [&](std::initializer_list<std::pair<const char*, LightCommand>> commands) {
        Ref<GxUiLayout> buttons = AddRow(ButtonSpacing);
        for (auto [image, command] : commands) {
            // The image name doubles as the key of the hint, so a new button needs a text under
            // that name.
            const String hint = Translate(u"Navigator"_s, String::FromUtf8(image));
            // Update and ButtonClicked walk this list, so a further command needs no case of its
            // own in either.
            commands_.push_back({AddButton(*buttons, LargeButton, Style::LoadImage(image), hint), command});
        }
        column->AddSpacer(0);
    };
    AddLabel(Translate(u"Control"_s, u"Light"_s));
    addCommands({{"LightOffButtonImage", LightCommand::Off}, {"LightOnButtonImage", LightCommand::On}});
    AddLabel(Translate(u"Control"_s, u"Home"_s));
    addCommands({{"HomeButtonImage", LightCommand::Home}, {"HomeAllButtonImage", LightCommand::HomeAll}});
    // Takes the spare height and so moves the two sliders below to the bottom of the column.
    column->AddSpacer(0, 1);

    AddLabel(Translate(u"Camera"_s, u"AmbientLighting"_s));
    column->Add(Ref<GxUiWindow>(new GxUiDocumentPropertySlider(*this, ambientLight)));
    column->AddSpacer(0);
    AddLabel(Translate(u"Control"_s, u"Transparency"_s));
    Ref<GxUiSlider> transparency = new GxUiSlider(*this, *this);
    // Shown as the opposite of the stored opacity: 0.8 opaque is 0.2 transparent. ValueChanged
    // turns it back.
    transparency->SetValue(1 - pane.GetStyle().opacity);
    column->Add(Ref<GxUiWindow>(transparency));
}

Core::Types::Ref<GxUiLayout> OptionsWindow::AddRow(uint32_t spacing) {
    Ref<GxUiLayout> row = new GxUiLayout(GetSpace(), Direction::Horizontal);
    row->spacing = spacing;
    // Added at once, even while still empty, so the order of the calls is the order from top to
    // bottom.
    GetLayout()->Add(row);
    return row;
}

Core::Types::Ref<GxUiButton> OptionsWindow::AddButton(GxUiLayout& row, uint32_t size, Image image, const String& hint) {
    // This window is both the parent of the button and the handler of its clicks.
    Ref<GxUiButton> button = new GxUiButton(*this, {int32_t(size), int32_t(size)}, std::move(image), *this, hint);
    row.Add(Ref<GxUiWindow>(button));
    return button;
}

void OptionsWindow::AddLabel(const String& text) {
    Ref<GxUiLabel> label = new GxUiLabel(*this);
    label->SetText(text);
    GetLayout()->Add(Ref<GxUiWindow>(label));
}

void OptionsWindow::Update(bool canDriveFixtures, bool hasFixtures) {
    for (const auto& [button, command] : commands_) button->SetEnabled(canDriveFixtures);
    // Without fixtures there is nothing to fold away.
    collapseButton_->SetVisible(hasFixtures);
    collapseButton_->SetImage(pane_.IsExpanded() ? collapse_ : expand_);
    byType_->SetImage(pane_.IsByType() ? checked_ : unchecked_);
}

Core::Types::Composite::Vector2i OptionsWindow::GetPreferredSize() const {
    // The width comes from the style alone, the height from the contents. OnMouse uses that height
    // as the lower limit of a drag.
    return {ToPixels(pane_.GetStyle().optionsWidth), GxUiWindow::GetPreferredSize().y};
}

// --- input ---

void OptionsWindow::ButtonClicked(GxUiButton& button) {
    if (&button == close_.Get()) {
        pane_.Show(false);
    } else if (&button == collapseButton_.Get()) {
        pane_.SetExpanded(!pane_.IsExpanded());
        collapseButton_->SetImage(pane_.IsExpanded() ? collapse_ : expand_);
    } else if (&button == byType_.Get()) {
        // Needs no new image here, for SetByType updates the pane, which calls Update of this
        // window.
        pane_.SetByType(!pane_.IsByType());
    }
    for (const auto& [pressed, command] : commands_) {
        if (&button == pressed.Get()) pane_.Apply(command);
    }
}

void OptionsWindow::ValueChanged(GxUiSlider&, float value, bool) {
    // The transparency slider is the one created with this window as its handler, so the sender
    // needs no check.
    pane_.SetOpacity(1 - value);
}

/// Between the two buttons at the top.
Core::Types::Composite::Rect OptionsWindow::GetGrip() const {
    // Leaves 28 units free on the left and 24 on the right for the buttons. An unscaled width of
    // 200 gives a grip from 28 to 176.
    return Rect::FromSize(ToPixels(28), ToPixels(6), GetWidth() - ToPixels(52), ToPixels(5));
}

bool OptionsWindow::OnMouse(MouseEvent kind, Vector2i position, Vector2f, uint32_t) {
    // Measured in the view, because the top edge of the pane moves along with the drag and a
    // position within the window would shift with it.
    int32_t y = position.y + GetAbsolutePosition().y;
    if (kind == MouseEvent::LeftDown && GetGrip().Contains(position)) {
        drag_ = {y, pane_.GetHeight()};
        // Set for the whole drag, even when the mouse leaves the narrow grip, and put back on
        // release.
        GetSpace().GetHost().SetCursor(CursorShape::SizeVertical);
    } else if (kind == MouseEvent::LeftUp && drag_) {
        drag_.reset();
        GetSpace().GetHost().SetCursor(CursorShape::Arrow);
    } else if (kind == MouseEvent::Move && drag_) {
        // The pane stands on its lower edge, so moving up makes it taller: pressed at 500 with
        // height 200, a mouse at 450 gives 250. The column's own height is the least.
        int32_t height = std::max(drag_->height + drag_->start - y, GetPreferredSize().y);
        // Applied last, so an area lower than the column still wins over that least height.
        pane_.SetPaneHeight(std::min(height, pane_.GetAreaHeight()));
    }
    return false;
}

// --- drawing ---

void OptionsWindow::OnDraw(Buffer& buffer, DrawState state) {
    pane_.GetStyle().DrawFrame(buffer, state, *this);
    const GxUiSpace::Theme& theme = GetSpace().theme;
    Rect grip = GetGrip();
    int32_t edge = ToPixels(2);
    if (grip.Contains(GetMousePoint())) {
        state.color = theme.hover;
        state.blending = Buffer::Blending::AddByAlpha;
        buffer.AddRectangle(state, Rect(grip.left - edge, grip.top - edge, grip.right + edge, grip.bottom + edge));
        state.blending = Buffer::Blending::Off;
        // Puts the grip above the highlight just drawn.
        ++state.layer;
    }
    float left = float(grip.left), right = float(grip.right), top = float(grip.top), bottom = float(grip.bottom);
    float middle = (top + bottom) / 2, corner = float(edge);
    // Depends on the drag and not on the mouse position, which may be outside the grip by then.
    state.color = Core::Types::Colour::Scale(theme.foreground, drag_ ? theme.hot : theme.normal);
    // A bar with pointed ends. The outline is convex, so a fan from its first corner fills it.
    buffer.AddTriangleFan(state, std::array<Vector3f, 6>{{{left + corner, top},
                                                          {right - corner, top},
                                                          {right, middle},
                                                          {right - corner, bottom},
                                                          {left + corner, bottom},
                                                          {left, middle}}});
}

} // namespace UI::Support::ControlPane
