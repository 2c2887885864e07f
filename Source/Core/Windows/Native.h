#pragma once

#include "Core/Windows/WindowHandle.h"

class QFont;
class QObject;
class QKeyEvent;
class QString;
class QWidget;

namespace Core::Windows {

class DragAndDropWindow;
class SubClassWindow;
class Window;

/// What the toolkit's own sources share about the widgets below them; not for other layers. Main thread only.
class Native {
  public:
    /// Enters a widget with the object that belongs to it, which Destroy will delete.
    static WindowHandle Register(QWidget* widget, DragAndDropWindow* object);
    static QWidget* GetWidget(WindowHandle window);
    /// The window or control that the widget is or stands in.
    static WindowHandle FindHandle(const QObject* widget);
    static DragAndDropWindow* GetObject(WindowHandle window);
    /// Read by other threads.
    static void SetVisible(WindowHandle window, bool visible);
    static void SetDpi(WindowHandle window, uint32_t dpi);

    static QString ToQt(const String& text);
    /// For places where Qt would take "&" for a mark of its own.
    static QString ToQtLabel(const String& text);
    static String FromQt(const QString& text);

    /// Codes of Window::OnKey and of user actions, 0 for none.
    static uint16_t GetKeyCode(const QKeyEvent& event);
    static uint16_t GetAcceleratorCode(const QKeyEvent& event);

    /// Runs posted calls that a modal dialog no longer holds back.
    static void WakePosted();

    /// Stands around everything that runs on behalf of a window. A window destroyed meanwhile, from wherever, is freed
    /// when the outermost call inside it returns.
    class Call {
      public:
        explicit Call(WindowHandle window);
        Call(const Call&) = delete;
        ~Call();

      private:
        friend class Native;
        QWidget* widget_;
        Call* outer_;
        std::vector<std::unique_ptr<DragAndDropWindow>> objects_;
        std::vector<QWidget*> widgets_;
    };

    /// The same for calls of virtual operations, which a 3-D view takes only between two frames.
    class Handler;

  private:
    friend class WindowHandle;
    friend class Application;
    struct Entry;
    struct Table;
    static Table& GetTable();
};

} // namespace Core::Windows
