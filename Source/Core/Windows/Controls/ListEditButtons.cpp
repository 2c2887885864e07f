/*
 * Lays out a row of buttons for groups of user actions and keeps their enabled state in step with
 * the actions. The groups are filled and registered with their actions first, then the window is
 * created and makes a button for each group that isn't empty. A click arrives as a command and
 * either runs the group's single action or opens a menu of them.
 */
#include "Core/Windows/Controls/ListEditButtons.h"

#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Menu.h"
#include "Core/Windows/Native.h"

#include <algorithm>

namespace Core::Windows::Controls {

// One enabled action is enough, so that the menu stays within reach; separators, being null, don't
// count.
bool ListEditButtons::Group::IsEnabled() const {
    return std::ranges::any_of(actions, [](const UserAction* action) { return action && action->IsEnabled(); });
}

/// Not every click moves the focus here, and what has it elsewhere would take the action for one of its own.
static void Invoke(WindowHandle from, UserAction* action) {
    Native::ServePosted(from);
    // Tested only now because serving what was posted may have changed the action's state.
    if (!action->IsEnabled()) return;
    const WindowHandle focus = WindowHandle::GetFocus();
    // The action goes to the focused window if that shares the top-level window with the source,
    // and otherwise to the source itself.
    Window::InvokeUserAction(focus.GetTopLevel() == from.GetTopLevel() ? focus : from, action);
}

static void ShowMenu(const std::vector<UserAction*>& actions, WindowHandle owner, Vector2i position) {
    // Comes before the menu is built, so that its entries show the state after pending work.
    Native::ServePosted(owner);
    Menu menu;
    for (UserAction* action : actions) action ? menu.AddAction(action) : menu.AddSeparator();
    if (UserAction* chosen = menu.ShowAt(owner, position)) Invoke(owner, chosen);
}

ListEditButtons* ListEditButtons::Create(WindowHandle parent, UserAction* firstAction, UserAction* mainAction) {
    // The span refers to the parameter itself, which suffices because the group copies the
    // pointers. The empty second group gets no button.
    return CreateWithActions(parent, String(), {&firstAction, 1}, mainAction, String(), {});
}

ListEditButtons* ListEditButtons::CreateWithActions(WindowHandle parent, const String& firstTitle,
                                                    std::span<UserAction* const> firstGroup, UserAction* mainAction,
                                                    const String& secondTitle,
                                                    std::span<UserAction* const> secondGroup) {
    std::unique_ptr<ListEditButtons> buttons(new ListEditButtons);
    // The groups have to be complete before Window::Create, since OnCreate builds the buttons from
    // them.
    buttons->groups_[0] = {101, firstTitle, {firstGroup.begin(), firstGroup.end()}};
    buttons->groups_[1] = {102, String(), {mainAction}};
    buttons->groups_[2] = {103, secondTitle, {secondGroup.begin(), secondGroup.end()}};
    for (const Group& group : buttons->groups_) {
        for (UserAction* action : group.actions) {
            if (action) action->AddHost(buttons.get());
        }
    }
    return Window::Create(std::move(buttons), parent, String(), Child | Borderless);
}

// Undoes each AddHost, as the actions would otherwise go on notifying a destroyed host.
ListEditButtons::~ListEditButtons() {
    for (const Group& group : groups_) {
        for (UserAction* action : group.actions) {
            if (action) action->RemoveHost(this);
        }
    }
}

bool ListEditButtons::OnCreate(Event& event) {
    for (Group& group : groups_) {
        if (group.actions.empty()) continue;
        // Without a title the first action supplies the text and must not be null. The main
        // action's group has no title, so this holds for it in any case.
        const String& title = group.title.IsEmpty() ? group.actions[0]->GetText() : group.title;
        group.button = PushButton::Create(*this, title, group.command);
        group.button->SetEnabled(group.IsEnabled());
        layout_.AddWindow(*group.button, group.button->GetPreferredSize());
    }
    return true;
}

void ListEditButtons::OnSize(Event& event, uint16_t width, uint16_t height) {
    layout_.Arrange(*this, 0, 0, width, height);
}

Vector2i ListEditButtons::GetPreferredSize() const {
    return layout_.Measure(WindowHandle());
}

void ListEditButtons::OnCommand(Event& event, WindowHandle control, uint16_t notification, uint16_t command) {
    for (const Group& group : groups_) {
        if (group.command != command) continue;
        if (group.actions.size() == 1) {
            Invoke(*this, group.actions[0]);
        } else {
            // The menu opens one pixel below the button: for a client height of 24, at y 25 of the
            // button.
            ShowMenu(group.actions, *this, group.button->ClientToScreen({0, group.button->GetClientSize().y + 1}));
        }
        return;
    }
}

void ListEditButtons::ShowSecondaryMenu(WindowHandle owner) {
    // Needs no button, so the menu can belong to another window, such as the list above.
    ShowMenu(groups_[2].actions, owner, GetCursorPosition());
}

void ListEditButtons::OnUserActionChanged(UserAction* action) {
    for (const Group& group : groups_) {
        // The loop doesn't stop at a match, because an action may be in several groups. Groups
        // without a button are passed over.
        if (group.button && std::ranges::count(group.actions, action)) group.button->SetEnabled(group.IsEnabled());
    }
}

} // namespace Core::Windows::Controls
