#pragma once

#include "Core/Types/HandlerList.h"
#include "Core/Windows/WindowHandle.h"

namespace Core::Windows {

/// A command that menus, buttons and keys offer. Choosing it never runs it directly: it is offered to the focused
/// window and its ancestors, so that the same "copy" acts on whichever view has the focus. Actions outlive all their
/// hosts.
class UserAction : public Destructable {
  public:
    /// Whoever shows the action.
    class Host {
      public:
        virtual void OnUserActionChanged(UserAction* action) = 0;

      protected:
        ~Host() = default;
    };

    /// The key is a code of Window::OnKey, or a character that goes with Control; capital letters need Shift as well.
    UserAction(const String& text, bool enabled, uint16_t key = 0)
        : text_(text)
        , key_(key)
        , enabled_(enabled) {}
    /// The identifier tells the owner of shared actions which one it was: 1 cut, 2 copy, 3 paste, 4 duplicate.
    UserAction(int32_t commandIdentifier, const String& text, uint16_t key)
        : commandIdentifier_(commandIdentifier)
        , text_(text)
        , key_(key) {}
    UserAction(const UserAction&) = delete;

    int32_t GetCommandIdentifier() const { return commandIdentifier_; }
    const String& GetText() const { return text_; }
    /// For the next time that a menu is shown.
    void SetText(const String& text) { text_ = text; }
    uint16_t GetKey() const { return key_; }
    /// "Ctrl+S"; null without a key.
    String GetAcceleratorText() const;

    bool IsAvailable() const { return available_; }
    bool IsEnabled() const { return enabled_; }
    bool IsChecked() const { return checked_; }
    void SetEnabled(bool enabled);
    void SetChecked(bool checked);
    void SetAvailability(bool available, bool enabled);

    void AddHost(Host* host);
    void RemoveHost(Host* host) { hosts_.Remove(host); }

  private:
    friend class Menu;
    void NotifyHosts();

    int32_t commandIdentifier_ = 0;
    String text_;
    uint16_t key_;
    bool available_ = false;
    bool enabled_ = false;
    bool checked_ = false;
    Types::HandlerList<Host> hosts_;
};

} // namespace Core::Windows
