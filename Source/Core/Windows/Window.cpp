/*
 * Creates windows and dialogs, keeps the states of the menu's actions current and carries chosen
 * actions and keys to a window that takes them. CreateNative hands the object to its widget, and
 * later steps go through handles because a handler may destroy the window. Requests for new states
 * share one pending flag and are served by a posted call; TranslateAccelerator runs the same
 * update at once, so that it searches a current menu. Actions climb from the inside out, while
 * states are set from the outside in, so the innermost window has the last word if overrides call
 * the default first.
 */
#include "Core/Windows/Window.h"

#include "Core/Windows/Controls/EditBox.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/GxWindow.h"
#include "Core/Windows/Menu.h"
#include "Core/Windows/ModalLoop.h"
#include "Core/Windows/Native.h"
#include "Core/Windows/Toolkit.h"

#include <QCursor>
#include <QGuiApplication>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QScreen>
#include <QWidget>
#include <cstring>

namespace Core::Windows {

bool Window::CreateNative(std::unique_ptr<Window> window, WindowHandle parent, const String& title, uint32_t flags,
                          int32_t x, int32_t y, int32_t width, int32_t height) {
    QWidget* host = Native::GetWidget(parent);
    bool isChild = flags & Child;
    // The unique_ptr still owns the object here, so this way out deletes it.
    if (isChild && !host) return false;
    // Only top-level windows own others, so a pane given as parent stands for the window around
    // it.
    if (!isChild && host) host = host->window();
    Window* parentWindow = FromHandle(parent);
    if (isChild && (flags & Borderless) && parentWindow) flags |= parentWindow->flags_ & DirectPainting;

    Window* created = window.release(); // from now on its widget's
    created->flags_ = flags;
    // The screen decides about the DPI, so it must be known before anything is measured.
    QScreen* screen = nullptr;
    if (!isChild) screen = QGuiApplication::screenAt(flags & CentreOnCursor ? QCursor::pos() : QPoint(x, y));
    QWidget* widget = Native::CreateWindowWidget(*created, host, flags, created->modal_, screen);
    WindowHandle handle = *created;
    widget->setWindowTitle(Native::ToQt(title));
    if (isChild) {
        // Default is -1, so a child created without place and size starts at 0, 0 with no extent
        // until it is moved.
        handle.Move(std::max(x, 0), std::max(y, 0), std::max(width, 0), std::max(height, 0));
    } else {
        // Without a given size the window takes three quarters of the work area: 1440 x 780 of
        // 1920 x 1040. A given width of 400 becomes 600 at 144 DPI, unless PhysicalSize keeps it
        // at 400.
        QSize size = widget->screen()->availableSize() * 3 / 4;
        float scale = flags & PhysicalSize ? 1 : handle.GetDpiScale();
        if (width != Default) size.setWidth(int(float(width) * scale));
        if (height != Default) size.setHeight(int(float(height) * scale));
        widget->resize(size);
        // Place starts from the widget's present size, so the resize has to come first.
        created->Place(parent, x, y);
    }

    Event event{handle};
    bool refused;
    {
        Native::Handler handler(handle);
        // A refusal takes both: false returned and handled left set. The default clears handled,
        // which makes its answer count as consent.
        refused = !created->OnCreate(event) && event.handled;
    }
    // This stands outside the scope above, since a running handler would keep the object alive.
    // OnCreate may also have destroyed the window itself, which the next test notices.
    if (refused) handle.Destroy();
    if (!handle) return false;
    if (isChild) widget->show();
    return true;
}

bool Window::OnCreate(Event& event) {
    event.handled = false;
    return true;
}

bool Window::ShowModal(std::unique_ptr<Window> dialog, WindowHandle owner, const String& title, uint32_t flags,
                       int32_t width, int32_t height) {
    Window* window = dialog.get();
    // CreateNative passes this on to the new widget, so it must be set before.
    window->modal_ = true;
    // Remembered before the dialog exists, because showing it moves the focus.
    WindowHandle focus = GetFocus();
    if (!CreateNative(std::move(dialog), owner, title, flags & ~uint32_t(Child), Default, Default, width, height)) {
        return false;
    }
    WindowHandle handle = *window;
    window->Place(owner, Default, Default); // it may have grown to its contents
    {
        ModalLoop loop(handle, owner);
        Native::GetWidget(handle)->setWindowModality(Qt::ApplicationModal);
        handle.Show();
        handle.BringToTop();
        loop.Run();
        // This covers a loop that ended without EndModal. The dialog may be gone by now, so it is
        // looked up by its handle and not through the old pointer.
        if (Window* ended = FromHandle(handle)) ended->modalEnding_ = true;
        QWidget* widget = Native::GetWidget(handle);
        // Asked before hiding, as a hidden window is no longer active. If the user has turned to
        // another window meanwhile, that one is not pushed back.
        bool wasActive = widget && widget->isActiveWindow();
        handle.Show(false);
        if (wasActive) focus.GetTopLevel().BringToTop();
    }
    focus.SetFocus();
    handle.Destroy();
    return true;
}

void Window::EndModal() {
    // The object stays until Run has returned in ShowModal, which then hides and destroys the
    // dialog.
    modalEnding_ = true;
    ModalLoop::End(*this);
}

int32_t Window::GetModalDepth() {
    return ModalScope::depth;
}

int32_t Window::GetEndedModalCount() {
    return ModalScope::ended;
}

Window* Window::FromHandle(WindowHandle window) {
    return dynamic_cast<Window*>(Native::GetObject(window));
}

// Searches children at any depth, and the first button with the command wins. The window must
// still exist.
Controls::PushButton* Window::FindButton(uint16_t command) const {
    for (QWidget* widget : Native::GetWidget(*this)->findChildren<QWidget*>()) {
        auto* button = dynamic_cast<Controls::PushButton*>(SubClassWindow::FromHandle(Native::FindHandle(widget)));
        if (button && button->GetIdentifier() == command) return button;
    }
    return nullptr;
}

void Window::InvokeCommand(uint16_t command) {
    if (Controls::PushButton* button = FindButton(command)) return button->Click();
    Native::Handler handler(*this);
    Event event{*this};
    // Without such a button the window hears the command directly, with no control and
    // notification 0.
    OnCommand(event, WindowHandle(), 0, command);
}

void Window::SetMenu(Menu* menu) {
    menu_ = menu;
    if (menu) {
        menu->AttachTo(*this);
        RequestUserActionUpdate();
    } else {
        Native::SetEdge(*this, Native::Edge::Top, nullptr);
    }
}

void Window::RequestUserActionUpdate() {
    // Several requests before the posted call runs lead to one update. The call is dropped with
    // the window, so capturing this is sound.
    if (std::exchange(userActionUpdatePending_, true)) return;
    PostCallback([this] { UpdateUserActionsNow(); });
}

void Window::UpdateUserActionsNow() {
    // A posted call finds the flag cleared if TranslateAccelerator has updated in the meantime,
    // and then does nothing.
    if (!std::exchange(userActionUpdatePending_, false) || !menu_) return;
    menu_->BeginUpdate();
    WindowHandle focus = GetFocus();
    while (focus && !FromHandle(focus)) focus = focus.GetParent();
    // The focus is often in a control, which is no Window, so the nearest Window around it is
    // asked. Without one, the menu's own window is.
    Window* first = focus ? FromHandle(focus) : this;
    {
        Native::Handler handler(*first);
        Event event{*first};
        first->UpdateUserActions(event, this);
    }
    menu_->EndUpdate();
}

void Window::UpdateUserActions(Event& event, Window* menuWindow) {
    event.handled = false;
    // The nearest Window above is asked first and does the same in turn. For a view in a pane of
    // the main window the states are thus set by the main window, then the pane, then the view.
    for (WindowHandle parent = GetParent(); parent; parent = parent.GetParent()) {
        if (Window* window = FromHandle(parent)) {
            Native::Handler handler(parent);
            Event parentEvent{parent};
            return window->UpdateUserActions(parentEvent, menuWindow);
        }
    }
    // The topmost window was reached. If it is a floating pane, the window with the menu is still
    // to be asked; the walk ends only where the topmost window is menuWindow itself.
    if (this == menuWindow) return;
    Native::Handler handler(*menuWindow);
    Event menuEvent{*this};
    menuWindow->UpdateUserActions(menuEvent, menuWindow);
}

static bool HandleIn(WindowHandle handle, UserAction* action) {
    // Keeps the object alive if the action destroys its own window.
    Native::Handler handler(handle);
    Window* window = Window::FromHandle(handle);
    return window && window->HandleUserAction(action);
}

/// The owner of a floating pane. A modal dialog has none: what lies behind it must not hear anything.
static WindowHandle GetServingOwner(WindowHandle from) {
    WindowHandle owner = from.GetTopLevel().GetOwner().GetTopLevel();
    Window* window = Window::FromHandle(owner);
    return window && window->GetMenu() && !ModalLoop::IsBlocked(owner) ? owner : WindowHandle();
}

void Window::FinishTyping() {
    auto* box = dynamic_cast<Controls::EditBox*>(SubClassWindow::FromHandle(GetFocus()));
    if (box) box->Finish();
}

bool Window::InvokeUserAction(WindowHandle from, UserAction* action) {
    Toolkit::ShowWaitCursor();
    // Both are read before FinishTyping, which may remove the box: its handle would then know
    // neither parent nor owner.
    WindowHandle owner = GetServingOwner(from), around = from.GetParent();
    FinishTyping();
    if (!from) from = around; // the box was there for this text only
    for (WindowHandle window = from; window;) {
        WindowHandle parent = window.GetParent(); // the window may be gone afterwards
        if (HandleIn(window, action)) return true;
        window = parent;
    }
    // The owner comes last, so a floating pane can take an action before the main window does.
    return owner && HandleIn(owner, action);
}

/// Whether somebody writes there.
static bool IsWriting(WindowHandle window) {
    const QWidget* widget = Native::GetWidget(window);
    const auto* line = qobject_cast<const QLineEdit*>(widget);
    const auto* text = qobject_cast<const QPlainTextEdit*>(widget);
    const auto* view = dynamic_cast<const GxWindow*>(Window::FromHandle(window));
    // Read-only text does not count, so there Ctrl+C goes to the action like any other key.
    return (line && !line->isReadOnly()) || (text && !text->isReadOnly()) || (view && view->IsWriting());
}

bool Window::TranslateAccelerator(WindowHandle from, uint16_t key) {
    // Keys start no action in the middle of a drag.
    if (!key || Native::IsMouseHeld()) return false;
    // These are about the text then, and never about the project.
    if ((key == Key::Delete || std::strchr("xcvazyZ", key)) && IsWriting(from)) return false;
    Window* menuWindow = FromHandle(from.GetTopLevel());
    // A window without a menu, such as a floating pane, borrows that of its owner.
    if (menuWindow && !menuWindow->menu_) menuWindow = FromHandle(GetServingOwner(from));
    if (!menuWindow) return false;
    // What the click or edit just before has changed may still be on its way to the menu.
    menuWindow->userActionUpdatePending_ = true;
    // The flag set above forces the update even if nobody asked for one, as it would otherwise
    // return at once.
    menuWindow->UpdateUserActionsNow();
    UserAction* action = menuWindow->menu_->FindActionByKey(key);
    return action && InvokeUserAction(from, action);
}

void Window::NotifyFocusWithin(WindowHandle window, bool gained) {
    for (WindowHandle parent = window.GetParent(); parent; parent = parent.GetParent()) {
        // The handle is captured instead of a pointer, and ancestors that are plain controls drop
        // out when it is looked up.
        parent.PostCallback([parent, gained] {
            if (Window* ancestor = FromHandle(parent)) ancestor->HandleFocusWithin(gained);
        });
    }
}

void Window::HandleFocusWithin(bool gained) {
    Event event{*this};
    OnFocusWithinChanged(event);
    // A loss alone changes no states; the gain that follows elsewhere asks for them. The handler
    // may also have destroyed the window.
    if (!gained || !*this) return;
    if (menu_) {
        // A child without a menu asks for nothing here, because its ancestors get their own call.
        RequestUserActionUpdate();
    } else if (!GetParent()) {
        if (Window* owner = FromHandle(GetServingOwner(*this))) owner->RequestUserActionUpdate();
    }
}

} // namespace Core::Windows
