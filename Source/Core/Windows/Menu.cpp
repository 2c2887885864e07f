#include "Core/Windows/Menu.h"

#include "Core/Windows/ModalLoop.h"
#include "Core/Windows/Native.h"

#include <QApplication>
#include <QMenu>
#include <QMenuBar>
#include <QPointer>

namespace Core::Windows {

void Menu::AddAction(UserAction* action) {
    items_.emplace_back().action = action;
}

Menu* Menu::AddSubMenu(const String& title) {
    Item& item = items_.emplace_back();
    item.title = title;
    item.subMenu = std::make_unique<Menu>();
    return item.subMenu.get();
}

void Menu::AddSeparator() {
    items_.emplace_back();
}

void Menu::Fill(QMenu& menu) const {
    std::vector<QKeySequence> taken;
    for (const Item& item : items_) {
        if (item.subMenu) {
            item.subMenu->Fill(*menu.addMenu(Native::ToQtLabel(item.title, taken)));
        } else if (!item.action) {
            menu.addSeparator();
        } else {
            QString label = Native::ToQtLabel(item.action->GetText(), taken);
            String accelerator = item.action->GetAcceleratorText();
            if (!accelerator.IsEmpty()) label += "\t" + Native::ToQt(accelerator);
            QAction* entry = menu.addAction(label);
            entry->setEnabled(item.action->IsEnabled());
            entry->setCheckable(item.action->IsChecked());
            entry->setChecked(item.action->IsChecked());
            entry->setData(QVariant::fromValue(static_cast<void*>(item.action)));
        }
    }
}

static UserAction* GetUserAction(const QAction* entry) {
    return entry ? static_cast<UserAction*>(entry->data().value<void*>()) : nullptr;
}

UserAction* Menu::Show(WindowHandle owner) {
    return ShowAt(owner, Window::GetCursorPosition());
}

UserAction* Menu::ShowAt(WindowHandle owner, const Vector2i& screenPosition) {
    if (items_.empty()) return nullptr;
    ModalScope scope(owner);
    QMenu menu;
    Fill(menu);
    return GetUserAction(menu.exec(QPoint(screenPosition.x, screenPosition.y)));
}

namespace {

/// While the keyboard is in the menu bar, commands still mean the window that had it before.
struct MenuBar final : QMenuBar {
    explicit MenuBar(const QWidget& owner)
        : before(owner.focusWidget()) {
        connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* to) {
            if (to && to != this && to->window() == window()) before = to;
        });
    }
    QPointer<QWidget> before;
};

} // namespace

/// Who has the focus in the window, or gets it back with the click into its menu that comes from another window.
static WindowHandle GetFocusIn(const Window& window) {
    const QWidget* widget = Native::GetWidget(window);
    const QWidget* focused = widget ? widget->focusWidget() : nullptr;
    if (const auto* bar = dynamic_cast<const MenuBar*>(focused)) focused = bar->before;
    return focused ? Native::FindHandle(focused) : window.GetWindowHandle();
}

void Menu::AttachTo(Window& window) {
    auto* bar = new MenuBar(*Native::GetWidget(window));
    bar->setNativeMenuBar(false);
    std::vector<QKeySequence> taken;
    for (const Item& item : items_) {
        if (!item.subMenu) continue;
        QMenu* menu = bar->addMenu(Native::ToQtLabel(item.title, taken));
        QObject::connect(menu, &QMenu::aboutToShow, [menu, &window, subMenu = item.subMenu.get()] {
            WindowHandle focus = GetFocusIn(window);
            while (!Window::FromHandle(focus)) focus = focus.GetParent();
            window.menu_->BeginUpdate();
            {
                Native::Handler handler(focus);
                Window::Event event{focus};
                Window::FromHandle(focus)->UpdateUserActions(event, &window);
            }
            window.menu_->EndUpdate();
            menu->clear();
            subMenu->Fill(*menu);
        });
    }
    // The menu closes first and gives the focus back to the window that is to hear of the action. A shortcut may come
    // in between and bring another menu.
    QObject::connect(bar, &QMenuBar::triggered, [&window, shown = QPointer(bar)](QAction* entry) {
        UserAction* action = GetUserAction(entry);
        if (!action) return;
        window.PostCallback([=, &window] {
            if (!shown) return;
            // After a menu that was left with Escape the bar keeps the focus, and letters would open menus.
            WindowHandle focus = GetFocusIn(window);
            if (shown->hasFocus()) focus.SetFocus();
            Window::InvokeUserAction(focus, action);
        });
    });
    Native::SetEdge(window, Native::Edge::Top, bar);
}

void Menu::BeginUpdate() {
    for (Item& item : items_) {
        if (item.subMenu) item.subMenu->BeginUpdate();
        if (!item.action) continue;
        item.wasEnabled = std::exchange(item.action->enabled_, false);
        item.action->available_ = false;
    }
}

void Menu::EndUpdate() {
    for (Item& item : items_) {
        if (item.subMenu) item.subMenu->EndUpdate();
        // Hosts hear of what got disabled only now: a button that blinks would lose the focus.
        if (item.action && item.wasEnabled && !item.action->enabled_) item.action->NotifyHosts();
    }
}

UserAction* Menu::FindActionByKey(uint16_t key) const {
    for (const Item& item : items_) {
        if (item.action && item.action->GetKey() == key && item.action->IsEnabled()) return item.action;
    }
    for (const Item& item : items_) {
        UserAction* found = item.subMenu ? item.subMenu->FindActionByKey(key) : nullptr;
        if (found) return found;
    }
    return nullptr;
}

} // namespace Core::Windows
