/*
 * Builds a dialog's content once on creation, lays it out again on each change of size, and turns
 * command numbers into confirming, cancelling or an action of the dialog's own. AddButtons
 * remembers its controls so that EnableButton can find them by command, which works only once they
 * have been made. Confirm ends the dialog if OnConfirm agrees, Cancel if HasCancel does.
 */
#include "UI/Dialogs/ModalDialog.h"

#include "Core/Windows/Controls/PushButton.h"
#include "UI/Gx/Live/FrameTimes.h"

namespace UI::Dialogs {

using Core::Windows::Controls::PushButton;

ModalDialog::~ModalDialog() {
    Gx::FrameTimes::Disturb();
}

bool ModalDialog::OnCreate(Event&) {
    Gx::FrameTimes::Disturb();
    OnBuild();
    SetMinimumSizeFunction([this] { return layout_.Measure(*this); });
    return true;
}

void ModalDialog::OnSize(Event&, uint16_t width, uint16_t height) {
    layout_.Arrange(*this, 0, 0, width, height);
}

void ModalDialog::OnCommand(Event&, WindowHandle, uint16_t, uint16_t command) {
    if (IsModalEnding()) return; // a busy program gets both halves of a double click at once
    switch (command) {
    case Confirm:
        if (OnConfirm()) EndModal();
        break;
    case Cancel:
        if (HasCancel()) EndModal();
        break;
    default:
        OnOwnCommand(command);
    }
}

void ModalDialog::AddButtons(std::initializer_list<Button> buttons) {
    layout_.AddSpace({0, 6});
    BoxLayout* row = layout_.AddBoxLayout(Core::Windows::Orientation::Horizontal);
    row->SetWeights({1, 0});
    // The empty space has the weight and the buttons have none, so spare width goes before them.
    row->AddSpace({0, 0}, {1, 0});
    for (const Button& button : buttons) {
        PushButton* control = PushButton::Create(*this, button.text, button.command, button.command == Confirm);
        if (button.confirms) control->SetConfirming();
        row->AddWindow(*control, control->GetPreferredSize());
        buttons_.push_back(control);
    }
}

void ModalDialog::EnableButton(uint16_t command, bool enabled) {
    for (PushButton* button : buttons_) {
        if (button->GetIdentifier() == command) button->SetEnabled(enabled);
    }
}

} // namespace UI::Dialogs
