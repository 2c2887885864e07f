/*
 * Holds the state of a user action, tells its hosts when that changes, and spells out its shortcut
 * for display.
 */
#include "Core/Windows/UserAction.h"

#include "Core/Windows/Window.h"

namespace Core::Windows {

String UserAction::GetAcceleratorText() const {
    switch (key_) {
    case Key::None:
        return {};
    case Key::Backspace:
        return u"Backspace"_s;
    case Key::Return:
        return u"Return"_s;
    case Key::Escape:
        return u"Esc"_s;
    case Key::Delete:
        return u"Del"_s;
    }
    if (key_ >= Key::F1 && key_ <= Key::F12) return String(u"F{0}"_s).Arg(int32_t(key_ - Key::F1 + 1));
    // A small letter stands for Ctrl alone, a capital for Ctrl and Shift: 'a' gives Ctrl+A, 'A'
    // gives Ctrl+Shift+A.
    bool isLower = key_ >= 'a' && key_ <= 'z', isUpper = key_ >= 'A' && key_ <= 'Z';
    String character = String::FromCharacter(char16_t(isLower ? key_ - 'a' + 'A' : key_));
    return (isUpper ? u"Ctrl+Shift+"_s : u"Ctrl+"_s) + character;
}

void UserAction::SetEnabled(bool enabled) {
    // The exchange yields the old value, so setting the same state twice disturbs no host.
    if (std::exchange(enabled_, enabled) != enabled) NotifyHosts();
}

void UserAction::SetChecked(bool checked) {
    if (std::exchange(checked_, checked) != checked) NotifyHosts();
}

void UserAction::SetAvailability(bool available, bool enabled) {
    // Stored first, so that hosts notified by SetEnabled already find the new value.
    available_ = available;
    SetEnabled(enabled);
}

void UserAction::AddHost(Host* host) {
    hosts_.Add(host);
}

void UserAction::NotifyHosts() {
    hosts_.ForEach([this](Host* host) { host->OnUserActionChanged(this); });
}

} // namespace Core::Windows
