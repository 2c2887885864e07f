#include "Core/Windows/Toolkit.h"

#include "Core/Log.h"
#include "Core/Windows/ModalLoop.h"
#include "Core/Windows/Native.h"
#include "Core/Windows/SubClassWindow.h"
#include "Core/Windows/Window.h"

#include <QApplication>
#include <QKeyEvent>
#include <QMenuBar>
#include <QPushButton>
#include <QTimer>
#include <clocale>
#include <thread>
#include <xcb/xcb.h>

namespace Core::Windows {

static std::thread::id mainThread;

namespace {

/// Every event of every widget passes here first.
class Application final : public QApplication, public Destructable {
  public:
    using QApplication::QApplication;

    bool notify(QObject* receiver, QEvent* event) override {
        if (!receiver->isWidgetType() || !Toolkit::IsMainThread()) return QApplication::notify(receiver, event);
        if (Native::DriveDrag(*event)) return true;

        WindowHandle window = Native::FindHandle(receiver);
        Native::Call call(window);
        if (event->type() == QEvent::KeyPress) return HandleKey(receiver, static_cast<QKeyEvent&>(*event), window);
        if (event->type() == QEvent::ShortcutOverride && Native::IsMouseHeld()) {
            event->accept(); // so that Alt and a letter open no menu
            return true;
        }
        if (event->type() == QEvent::MouseButtonPress) Native::pressedWidget = static_cast<QWidget*>(receiver);

        bool result = QApplication::notify(receiver, event);
        bool itself = Native::GetWidget(window) == receiver;
        switch (event->type()) {
        case QEvent::Show:
        case QEvent::Hide:
            if (itself) Native::SetVisible(window, event->type() == QEvent::Show);
            break;
        case QEvent::FocusIn:
        case QEvent::FocusOut:
            if (Native::IsMenuFocus(*event)) {
                // The bar itself loses it when the next menu opens. Menus of other windows don't take it from there.
                const bool isForBar = static_cast<QFocusEvent*>(event)->reason() == Qt::MenuBarFocusReason;
                if (event->type() == QEvent::FocusOut && isForBar && !qobject_cast<QMenuBar*>(receiver)) {
                    Native::focusBeforeMenu = window;
                }
                break;
            }
            if (event->type() == QEvent::FocusIn) Native::pendingFocus = WindowHandle();
            if (!DragAndDrop::IsInProgress()) {
                Window::NotifyFocusWithin(window, event->type() == QEvent::FocusIn);
            }
            break;
        default:
            break;
        }
        return result;
    }

    bool event(QEvent* event) override {
        if (event->type() != QEvent::User) return QApplication::event(event);
        Native::ServePosted();
        return true;
    }

  private:
    bool HandleKey(QObject* receiver, QKeyEvent& event, WindowHandle window) {
        // Controls come after the accelerators, windows before them.
        uint16_t accelerator = event.isAutoRepeat() ? 0 : Native::GetAcceleratorCode(event);
        if (qobject_cast<QMenuBar*>(receiver)) {
            // It keeps the focus after its menu was closed. A shortcut means who had it before, and gives it back:
            // otherwise the next letters would open menus. While a menu is open, the bar still has to know who that
            // was.
            bool isOwn = !accelerator || accelerator == Key::Escape || accelerator == Key::Return ||
                         QApplication::activePopupWidget();
            QWidget* before = isOwn ? nullptr : Native::GetWidget(WindowHandle::GetFocus());
            if (before) before->setFocus(Qt::MenuBarFocusReason);
            QWidget* focused = QApplication::focusWidget();
            if (before && focused && focused != receiver) return notify(focused, &event);
        } else if (SubClassWindow::FromHandle(window) && Window::TranslateAccelerator(window, accelerator)) {
            return true;
        }
        bool result = QApplication::notify(receiver, &event);
        // A key that reaches this point unused has been refused by the control and by everything around it.
        bool unused = !event.isAccepted() && static_cast<QWidget*>(receiver)->window() == GetDialogWidget();
        return (unused && HandleDialogKey(event, window)) || result;
    }

    static QWidget* GetDialogWidget() { return Native::GetWidget(ModalLoop::GetDialog()); }

    static bool HandleDialogKey(const QKeyEvent& event, WindowHandle window) {
        uint16_t key = Native::GetKeyCode(event);
        if (key != Key::Return && key != Key::Escape) return false;
        auto* focused = qobject_cast<QPushButton*>(Native::GetWidget(window));
        if (key == Key::Return && focused) {
            focused->click();
        } else {
            Window::FromHandle(ModalLoop::GetDialog())->InvokeCommand(key == Key::Return ? 1 : 2);
        }
        return true;
    }
};

} // namespace

/// Qt would end the program without a word to the user.
static bool HasDisplay() {
    if (qgetenv("QT_QPA_PLATFORM") != "xcb") return true;
    xcb_connection_t* connection = xcb_connect(nullptr, nullptr);
    bool connected = !xcb_connection_has_error(connection);
    xcb_disconnect(connection);
    return connected;
}

Toolkit::Toolkit(int& argumentCount, char** arguments) {
    mainThread = std::this_thread::get_id();
    // Views move the cursor, which only X11 allows; Wayland desktops offer that too.
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "xcb");
    // Positions are physical pixels; the toolkit scales its sizes itself.
    qputenv("QT_ENABLE_HIGHDPI_SCALING", "0");
    if (!HasDisplay()) {
        Log(LogLevel::Error, u"Core::Windows::Toolkit::Toolkit"_s, u"There is no display."_s);
        return;
    }
    auto application = std::make_unique<Application>(argumentCount, arguments);
    std::setlocale(LC_NUMERIC, "C");
    application->setStyle("Fusion");
    application->setQuitOnLastWindowClosed(false);
    application_ = std::move(application);
}

Toolkit::~Toolkit() {
    if (!application_) return;
    Native::DestroyAll();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

int Toolkit::Run() {
    return QApplication::exec();
}

void Toolkit::Quit(int code) {
    Post([code] { QCoreApplication::exit(code); });
}

void Toolkit::Post(std::function<void()> call) {
    QMetaObject::invokeMethod(qApp, std::move(call), Qt::QueuedConnection);
}

bool Toolkit::IsMainThread() {
    return std::this_thread::get_id() == mainThread;
}

void Toolkit::ShowWaitCursor() {
    static bool isShown = false;
    if (std::exchange(isShown, true)) return;
    QApplication::setOverrideCursor(Qt::WaitCursor);
    // Timers come after all that has been posted.
    QTimer::singleShot(1, qApp, [] {
        isShown = false;
        QApplication::restoreOverrideCursor();
    });
}

} // namespace Core::Windows
