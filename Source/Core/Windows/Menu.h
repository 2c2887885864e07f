#pragma once

#include "Core/Windows/UserAction.h"
#include "Core/Windows/Window.h"

#include <vector>

class QMenu;

namespace Core::Windows {

/// A menu bar, a menu in it, or a pop-up menu. Items show the states that their actions have when the menu opens.
class Menu : public Destructable {
  public:
    Menu() = default;
    Menu(const Menu&) = delete;

    void AddAction(UserAction* action);
    Menu* AddSubMenu(const String& title);
    void AddSeparator();

    /// Returns the chosen action for the caller to invoke, or null.
    UserAction* Show(WindowHandle owner);
    UserAction* ShowAt(WindowHandle owner, const Vector2i& screenPosition);

    /// Between the two, windows enable the actions they serve; whatever none of them enabled ends up disabled.
    void BeginUpdate();
    void EndUpdate();

    /// The first enabled action with this key, here first and then in the sub-menus.
    UserAction* FindActionByKey(uint16_t key) const;

  private:
    friend class Window;
    struct Item {
        UserAction* action = nullptr;
        std::unique_ptr<Menu> subMenu; // neither of the two: a separator
        String title;
        bool wasEnabled = false;
    };
    void AttachTo(Window& window);
    void Fill(QMenu& menu) const;

    std::vector<Item> items_;
};

} // namespace Core::Windows
