#pragma once

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/UserAction.h"
#include "Core/Windows/Window.h"

#include <span>
#include <vector>

namespace Core::Windows::Controls {

class PushButton;

/// Up to three buttons under a list: a group of actions, the main action, a second group. A button of several actions
/// opens a menu; a null action is a separator there.
class ListEditButtons final : public Window, public UserAction::Host {
  public:
    static ListEditButtons* Create(WindowHandle parent, UserAction* firstAction, UserAction* mainAction);
    /// An empty first title is replaced by the first action's text.
    static ListEditButtons* CreateWithActions(WindowHandle parent, const String& firstTitle,
                                              std::span<UserAction* const> firstGroup, UserAction* mainAction,
                                              const String& secondTitle, std::span<UserAction* const> secondGroup);
    ~ListEditButtons() override;

    /// The second group as a menu at the cursor.
    void ShowSecondaryMenu(WindowHandle owner);
    Vector2i GetPreferredSize() const;

    bool OnCreate(Event& event) override;
    void OnCommand(Event& event, WindowHandle control, uint16_t notification, uint16_t command) override;
    void OnSize(Event& event, uint16_t width, uint16_t height) override;
    void OnUserActionChanged(UserAction* action) override;

  private:
    struct Group {
        uint16_t command;
        String title;
        std::vector<UserAction*> actions;
        PushButton* button = nullptr;
        bool IsEnabled() const;
    };
    ListEditButtons() = default;

    Group groups_[3];
    BoxLayout layout_{Orientation::Horizontal, 0};
};

} // namespace Core::Windows::Controls
