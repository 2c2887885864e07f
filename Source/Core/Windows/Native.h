#pragma once

#include "Core/Concurrency/ViewGate.h"
#include "Core/Windows/WindowHandle.h"

#include <QPointer>
#include <optional>
#include <vector>

class QAbstractButton;
class QEvent;
class QKeyEvent;
class QKeySequence;
class QObject;
class QScreen;
class QString;
class QWidget;

namespace Core::Windows {

class DragAndDropWindow;
class Window;

/// What the toolkit's own sources share about the widgets below them; not for other layers. Main thread only.
class Native {
  public:
    /// Enters a widget with the object that belongs to it and goes with it. A gated window hears of events only between
    /// two frames of the 3-D views.
    static WindowHandle Register(QWidget* widget, DragAndDropWindow* object, bool gated = false);
    static QWidget* GetWidget(WindowHandle window);
    /// The window or control that a widget is or stands in.
    static WindowHandle FindHandle(const QObject* widget);
    /// Null as soon as the window is being destroyed.
    static DragAndDropWindow* GetObject(WindowHandle window);
    /// Also across windows that own each other.
    static bool IsInside(const QWidget* widget, const QWidget* tree);
    // What other threads may ask for.
    static void SetVisible(WindowHandle window, bool visible);
    static void SetDpi(WindowHandle window, uint32_t dpi);
    /// All windows go, as if the user had closed them without a question.
    static void DestroyAll();

    /// Serves posted calls, also those that a modal dialog held back until now.
    static void WakePosted();
    /// With a window, only those of its top-level window and all in it. A busy program gets several clicks at once, and
    /// panes follow through posted calls: so each command begins with this.
    static void ServePosted(WindowHandle window = {});
    /// From any thread.
    static void RequestRepaint(WindowHandle window);

    static QString ToQt(const String& text);
    /// For widgets that would take "&" for a mark of their own.
    static QString ToQtLabel(const String& text);
    /// Underlines a letter whose key is not taken yet, and takes it: the keyboard's way to an entry or button.
    static QString ToQtLabel(const String& text, std::vector<QKeySequence>& taken);
    /// With a key of its own among the buttons of the window.
    static void SetLabel(QAbstractButton& button, const String& text);
    static String FromQt(const QString& text);

    /// The code of Window::OnKey.
    static uint16_t GetKeyCode(const QKeyEvent& event);
    /// The code that user actions have, 0 for none.
    static uint16_t GetAcceleratorCode(const QKeyEvent& event);
    static uint32_t GetModifiers(int qtModifiers);

    /// Menus borrow the focus; as far as windows are concerned it stays where it was.
    static bool IsMenuFocus(const QEvent& focusEvent);
    static inline WindowHandle focusBeforeMenu;
    /// Where the focus will be when the desktop has activated the window.
    static inline WindowHandle pendingFocus;

    /// Whether a window has the mouse, as while something is dragged. What opens then would take it away for good.
    static bool IsMouseHeld();
    /// Qt hears nothing of a release once the widget is gone, such as a menu.
    static inline QPointer<QWidget> pressedWidget;

    /// Lets mouse and keys drive the drag in progress, if any; true when the event is used up.
    static bool DriveDrag(const QEvent& event);
    static void CancelDrag(WindowHandle source);

    enum class Edge { Top, Bottom, Right, BottomScroll };
    /// Lets a bar take a strip of the window; what is left is the client area. The window owns the bar.
    static void SetEdge(Window& window, Edge edge, QWidget* bar);
    static QWidget* CreateWindowWidget(Window& window, QWidget* parent, uint32_t flags, bool modal, QScreen* screen);

    /// Stands around everything that runs on behalf of a window. A window that is destroyed meanwhile, from wherever,
    /// is freed when the outermost call inside it returns.
    class Call {
      public:
        explicit Call(WindowHandle window);
        Call(const Call&) = delete;
        ~Call();

      private:
        friend class Native;
        QWidget* widget_;
        Call* outer_;
        bool destroys_ = false;
        std::vector<QWidget*> doomedWidgets_;
        std::vector<std::unique_ptr<DragAndDropWindow>> doomedObjects_;
    };

    /// The same around calls of an object's virtual operations.
    class Handler {
      public:
        explicit Handler(WindowHandle window);

      private:
        Call call_;
        std::optional<Concurrency::ViewGate::Input> gate_;
    };

  private:
    friend class WindowHandle;
    static void Destroy(WindowHandle window);
};

} // namespace Core::Windows
