#pragma once

#include "Core/Windows/DragAndDrop.h"
#include "Core/Windows/WindowHandle.h"

namespace Core {
class WindowThread;
}

namespace Core::Windows {

class Gdi;
class Menu;
class UserAction;
namespace Controls {
class PushButton;
}

/// The codes of keys as windows, user actions and settings know them. Letters, digits and signs stand for themselves.
namespace Key {
enum : uint16_t {
    None = 0,
    ShiftOrControl = 1,
    Backspace = 8,
    Tab = 9,
    Return = 13,
    Escape = 27,
    Home = 123,
    End = 124,
    Left = 125,
    Right = 126,
    Delete = 127,
    F1 = 128,
    F12 = 139,
};
}

enum class MouseEvent : uint32_t {
    LeftDown = 0,
    LeftDoubleClick = 1,
    LeftUp = 2,
    MiddleDown = 3,
    MiddleUp = 4,
    RightDown = 5,
    RightUp = 6,
    Move = 7,
    Wheel = 9,
};

/// Where a top-level window stood, to be put back there. In full screen the rectangle is that from before.
struct WindowPlacement {
    enum State : int32_t { Normal = 0, Maximised = 1, FullScreen = 2 };
    Rect bounds;
    int32_t state = Normal;
};

/// Base of every window, pane and dialog. Once created, a window object belongs to the window it stands for and is
/// deleted with it. Main thread only.
class Window : public WindowHandle, public DragAndDropWindow {
  public:
    enum Flags : uint32_t {
        StatusBar = 0x1,
        Child = 0x2,
        Borderless = 0x4,
        TopMost = 0x8,
        CentreOnCursor = 0x10,
        CentreOnParent = 0x20,
        NoMinimiseAndMaximise = 0x40,
        DirectPainting = 0x80, // a white background; borderless children and their labels follow
        PhysicalSize = 0x100,  // the size is in pixels, not in 1/96 inch
        WorkspaceBackground = 0x10000000,
        NoErase = 0x20000000, // the window paints every pixel itself
    };
    static constexpr int32_t Default = -1; // for positions and sizes
    enum Modifiers : uint32_t { Shift = 1, Control = 4, Alt = 8 };

    /// Handlers get it with handled set. The default ones clear it, and whatever is usual then happens.
    struct Event {
        WindowHandle window;
        bool handled = true;
    };

    /// Null, and the object is gone, when OnCreate refuses. A top-level window still has to be shown.
    template<class T>
    static T* Create(std::unique_ptr<T> window, WindowHandle parent, const String& title, uint32_t flags,
                     int32_t x = Default, int32_t y = Default, int32_t width = Default, int32_t height = Default) {
        T* created = window.get();
        return CreateNative(std::move(window), parent, title, flags, x, y, width, height) ? created : nullptr;
    }
    /// A window whose pictures come from that thread. It lives on the main thread like every other.
    template<class T>
    static T* CreateOnThread(std::unique_ptr<T> window, WindowThread* thread, WindowHandle parent, const String& title,
                             uint32_t flags) {
        window->thread_ = thread;
        return Create(std::move(window), parent, title, flags);
    }
    /// Shows a dialog and returns when it has ended and is deleted, so it hands out its results before. The flags say
    /// where it is centred. False when it could not be created.
    static bool ShowModal(std::unique_ptr<Window> dialog, WindowHandle owner, const String& title, uint32_t flags,
                          int32_t width, int32_t height);
    void EndModal();
    /// A modal dialog between EndModal and its destruction, when nothing typed into it counts any more.
    bool IsModalEnding() const { return modalEnding_; }
    /// Dialogs, pop-up menus and file dialogs that are open now, and how many have ended so far.
    static int32_t GetModalDepth();
    static int32_t GetEndedModalCount();

    /// Null for controls and for handles whose window is gone.
    static Window* FromHandle(WindowHandle window);
    WindowHandle GetWindowHandle() const override { return *this; }
    WindowThread* GetThread() const { return thread_; }
    uint32_t GetFlags() const { return flags_; }

    /// The menu bar; the menu belongs to the caller and must outlive the window or be replaced before.
    void SetMenu(Menu* menu);
    Menu* GetMenu() const { return menu_; }
    /// Asks the focused window and its ancestors soon which user actions apply now.
    void RequestUserActionUpdate();
    /// Offers the action to the window, to its ancestors, and to the owner with the menu, once the text that is being
    /// typed somewhere has been taken over. False when nobody took it.
    static bool InvokeUserAction(WindowHandle from, UserAction* action);
    /// Finds the key in the menu that serves the window, and invokes the action.
    static bool TranslateAccelerator(WindowHandle from, uint16_t key);
    /// As if the button with this command had been pressed; nothing while the button is disabled.
    void InvokeCommand(uint16_t command);
    /// Tells the ancestors of a window soon that the focus came to it or left it.
    static void NotifyFocusWithin(WindowHandle window, bool gained);

    void SetStatusText(const String& text);

    /// Rings OnTimer again and again until the timer is stopped.
    void StartTimer(uint32_t timer, uint32_t milliseconds);
    void StopTimer(uint32_t timer);

    /// The function gives the smallest client size in pixels, usually what the root layout measures. The window grows
    /// to it at once and again when it comes to a screen with another DPI.
    void SetMinimumSizeFunction(std::function<Vector2i()> function);
    WindowPlacement GetBounds() const;
    void SetBounds(const WindowPlacement& placement);
    void SetFullScreen(bool on);
    Rect GetClientBounds() const;

    /// Until RestoreCursorPosition, mouse positions run on without end while the cursor stays where this window last
    /// heard of it.
    void StoreCursorPosition();
    void RestoreCursorPosition();
    bool IsBeyondDragThreshold(Vector2i distance) const;
    static uint32_t GetModifiers();
    static Vector2i GetCursorPosition();
    static void SetCursorPosition(Vector2i screenPosition);

    // Called by the toolkit.
    virtual bool OnCreate(Event& event);
    /// The window has got or lost the focus; HasFocus tells which.
    virtual void OnFocusChanged(Event& event) { event.handled = false; }
    virtual void OnFocusWithinChanged(Event& event) { event.handled = false; }
    virtual void OnTimer(Event& event, uint32_t timer) { event.handled = false; }
    /// A button of this window was pressed. Return and Escape in a dialog are the commands 1 and 2.
    virtual void OnCommand(Event& event, WindowHandle control, uint16_t notification, uint16_t command) {
        event.handled = false;
    }
    /// Call the default, then set the states of the actions that this window serves.
    virtual void UpdateUserActions(Event& event, Window* menuWindow);
    virtual bool HandleUserAction(UserAction* action) { return false; }
    /// One notch of the wheel is 2. When the mouse leaves a 3-D view, this gets a last move to (-1, -1).
    virtual void OnMouse(Event& event, MouseEvent kind, const Vector2i& position, const Vector2f& wheel,
                         uint32_t modifiers) {
        event.handled = false;
    }
    virtual void OnContextMenu(Event& event, const Vector2i& position) { event.handled = false; }
    virtual void OnKey(Event& event, uint32_t key, bool down, uint32_t modifiers) { event.handled = false; }
    virtual void OnChar(Event& event, char16_t character) { event.handled = false; }
    virtual void OnSize(Event& event, uint16_t width, uint16_t height) { event.handled = false; }
    /// Of child windows, once the font and the size of their top-level window have followed.
    virtual void OnDpiChanged(uint32_t before, uint32_t now) {}
    virtual void OnPaint(Event& event, Gdi& context) { event.handled = false; }
    /// Not handled, the window is destroyed, or a modal dialog ends.
    virtual void OnClose(Event& event) { event.handled = false; }
    virtual void OnDestroy(Event& event) { event.handled = false; }

  private:
    friend class WindowWidget;
    friend class Native;
    friend class Menu;
    static bool CreateNative(std::unique_ptr<Window> window, WindowHandle parent, const String& title, uint32_t flags,
                             int32_t x, int32_t y, int32_t width, int32_t height);
    void Place(WindowHandle parent, int32_t x, int32_t y);
    void HandleFocusWithin(bool gained);
    void UpdateUserActionsNow();
    Controls::PushButton* FindButton(uint16_t command) const;
    static void FinishTyping();
    Vector2i MoveRelative(Vector2i position);
    void ApplyMinimumSize();
    void FollowDpi(uint32_t before, uint32_t now);

    uint32_t flags_ = 0;
    WindowThread* thread_ = nullptr;
    Menu* menu_ = nullptr;
    bool userActionUpdatePending_ = false;
    bool modal_ = false;
    bool modalEnding_ = false;
    std::function<Vector2i()> minimumSize_;
    bool fullScreen_ = false;
    Rect boundsBeforeFullScreen_;
    bool movingToBounds_ = false;
    bool relativeMouse_ = false;
    Vector2i anchor_;     // on the screen: where the last mouse event was that was not relative
    Vector2i warpOffset_; // by which the cursor was moved back towards the anchor so far
};

} // namespace Core::Windows
