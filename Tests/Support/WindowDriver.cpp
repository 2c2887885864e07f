/*
 * Drives the toolkit's windows through simulated mouse and keyboard input, and reads back what
 * they show. One shared driver starts on first use and picks one of two ways: an Xvfb server that
 * gets XTest events, or Qt's offscreen platform, where events go straight to the windows. Texts
 * are turned into screen positions by Find(), and clicks, drags and keys are built from a few
 * basic moves that end in Settle(), so the next step meets windows that have caught up. On the
 * offscreen platform the driver itself keeps track of the pressed window and the held modifiers,
 * which a server would do.
 */
#include "Support/WindowDriver.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QApplication>
#include <QComboBox>
#include <QLabel>
#include <QMenu>
#include <QMenuBar>
#include <QRegularExpression>
#include <QScreen>
#include <QTabBar>
#include <QTemporaryFile>
#include <QTest>
#include <QTimer>
#include <csignal>
#include <gtest/gtest.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

// Last, since its macros spoil other headers.
#include <X11/XKBlib.h>
#include <X11/extensions/XTest.h>

using Core::Windows::Toolkit;
using Core::Windows::Vector2i;
using ToolkitWindow = Core::Windows::Window;

static std::unique_ptr<WindowDriver> driver;

WindowDriver& WindowDriver::Get() {
    if (!driver) driver.reset(new WindowDriver);
    return *driver;
}

namespace {

/// The toolkit has to end before the program does.
class EndOfTests final : public testing::Environment {
    void TearDown() override { driver.reset(); }
};
// Registered while static variables are set up, before the tests run; googletest owns and deletes
// the environment. Where no test has asked for the driver, its teardown finds an empty pointer and
// does nothing.
const auto* const endOfTests = testing::AddGlobalTestEnvironment(new EndOfTests);

} // namespace

WindowDriver::WindowDriver() {
    QTemporaryFile screens; // read when the toolkit starts
    qputenv("DBUS_SESSION_BUS_ADDRESS", "disabled:");
    qputenv("QT_NO_XDG_DESKTOP_PORTAL", "1"); // without a bus Qt 6.8 leaks its question
    if (qgetenv("QT_QPA_PLATFORM") == "xcb") {
        StartServer();
    } else {
        screens.open();
        screens.write(R"({"windowFrameMargins": false, "screens": [
            {"name": "96", "x": 0, "y": 0, "width": 1200, "height": 900, "logicalDpi": 96, "logicalBaseDpi": 96, "dpr": 1},
            {"name": "144", "x": 1200, "y": 0, "width": 1800, "height": 1350, "logicalDpi": 144, "logicalBaseDpi": 96,
             "dpr": 1}]})");
        // Qt opens the file by its name, so the text has to leave this object's buffer first.
        screens.flush();
        qputenv("QT_QPA_PLATFORM", "offscreen:configfile=" + screens.fileName().toUtf8());
    }
    // Qt refers to the argument count and list for as long as the application lives, hence a
    // static array and a member instead of locals.
    static char name[] = "test", *arguments[] = {name, nullptr};
    toolkit_ = std::make_unique<Toolkit>(argumentCount_, arguments);
    MoveTo({}); // until Qt knows of a cursor, menus close when clicked
}

WindowDriver::~WindowDriver() {
    // The toolkit is a client of the server and has to go while the server still runs. After that
    // the driver's own connection closes, and waitpid() collects the ended process.
    toolkit_.reset();
    if (!server_) return;
    XCloseDisplay(static_cast<Display*>(display_));
    kill(server_, SIGTERM);
    waitpid(server_, nullptr, 0);
}

/// The server chooses a free display number and tells it through a pipe.
void WindowDriver::StartServer() {
    int ends[2];
    if (pipe(ends) != 0) abort();
    server_ = fork();
    if (server_ == 0) {
        // Ends the server even if the tests crash and the destructor does not run. The setting
        // outlasts the exec below.
        prctl(PR_SET_PDEATHSIG, SIGTERM);
        std::string end = std::to_string(ends[1]);
        execlp("Xvfb", "Xvfb", "-displayfd", end.c_str(), "-screen", "0", "1600x1200x24", "-nolisten", "tcp", nullptr);
        // Reached only if Xvfb could not be started. _exit() skips the exit handlers that the
        // child inherited from the test program.
        _exit(127);
    }
    // While this end stayed open here, the loop below would wait forever for a server that failed
    // to start.
    close(ends[1]);
    std::string number;
    // Blocks until the server writes its number and a line break: "57" becomes the display ":57".
    for (char digit; read(ends[0], &digit, 1) == 1 && digit != '\n';) number += digit;
    close(ends[0]);
    qputenv("DISPLAY", (":" + number).c_str());
    // A connection besides Qt's own, used for the XTest requests and for waiting until the server
    // has handled them.
    display_ = XOpenDisplay(nullptr);
    if (!display_) abort();
}

/// A desktop activates the last window again when a menu or dialog has closed. Without a server nobody does.
static void ReactivateWindow() {
    static QPointer<QWidget> last;
    QWidget* active = QApplication::activeWindow();
    QWidget* dialog = QApplication::activeModalWidget();
    // Modal dialogs are not remembered, because the window beneath them is the one to return to.
    // The QPointer turns null if that window is deleted.
    if (active && !active->isModal()) last = active;
    QWidget* next = dialog ? dialog : last.data();
    if (active || !next || !next->isVisible() || QApplication::activePopupWidget()) return;
    next->activateWindow();
    QCoreApplication::processEvents();
}

void WindowDriver::Settle() {
    // Several rounds, as handling one event may post others. A server is another process and needs
    // time to answer, so there the rounds add up to at least 20 ms.
    for (int i = 0; i < (HasServer() ? 10 : 3); ++i) {
        if (HasServer()) {
            XSync(static_cast<Display*>(display_), False);
            QCursor::pos(); // asks the server, whose earlier events have then arrived
            usleep(2000);
        }
        QCoreApplication::processEvents();
    }
    if (!HasServer()) ReactivateWindow();
}

bool WindowDriver::WaitFor(const std::function<bool()>& condition) {
    return QTest::qWaitFor(condition, 10000);
}

static QWidget* GetWaitingWidget() {
    QWidget* popup = QApplication::activePopupWidget();
    return popup ? popup : QApplication::activeModalWidget();
}

// Looks again every millisecond until a popup or dialog other than the earlier one is waiting. The
// timer also fires in the event loop that a dialog or menu runs, so the steps can work there while
// the caller is still blocked. The earlier widget is only compared, so it may be gone by then.
static void RunWhenOpen(QWidget* before, std::function<void()> steps) {
    QTimer::singleShot(1, qApp, [before, steps] {
        QWidget* now = GetWaitingWidget();
        if (!now || now == before) return RunWhenOpen(before, steps);
        WindowDriver::Get().Settle();
        steps();
    });
}

void WindowDriver::Then(std::function<void()> steps) {
    // What is open now is noted at once, so it is not mistaken for what opens next. Steps that
    // open a further dialog can therefore call Then() again.
    RunWhenOpen(GetWaitingWidget(), std::move(steps));
}

/// What a person reads: "&Save" underlines the S, and "&&" is one "&".
static QString Plain(QString text) {
    static const QRegularExpression mark("&(.)");
    // Cuts off the shortcut behind the tab, then resolves the marks in one pass: "&Open\tCtrl+O"
    // becomes "Open", and "Save && &Quit" becomes "Save & Quit".
    return text.section('\t', 0, 0).replace(mark, "\\1");
}

std::optional<WindowDriver::Vector2i> WindowDriver::Find(const std::string& text) {
    QString wanted = QString::fromStdString(text);
    auto at = [](const QWidget* widget, const QRect& part) {
        QPoint point = widget->mapToGlobal(part.center());
        return Vector2i{point.x(), point.y()};
    };
    // What lies on top comes first.
    QWidgetList tops = QApplication::topLevelWidgets();
    std::ranges::stable_sort(tops, std::greater(), [](const QWidget* top) {
        // Popups count 2, modal windows 1 and others 0, highest first. An open menu's entry thus
        // wins over the same text in the window behind it.
        return 2 * (top->windowType() == Qt::Popup) + (top->windowModality() != Qt::NonModal);
    });
    for (QWidget* top : tops) {
        QWidgetList widgets = top->findChildren<QWidget*>();
        // findChildren() leaves out the window itself, but an open menu is a top-level widget
        // whose own actions have to be searched.
        widgets.prepend(top);
        for (QWidget* widget : widgets) {
            if (!widget->isVisible()) continue;
            auto* button = qobject_cast<QAbstractButton*>(widget);
            auto* label = qobject_cast<QLabel*>(widget);
            if ((button && Plain(button->text()) == wanted) || (label && label->text() == wanted)) {
                return at(widget, widget->rect());
            }
            auto* box = qobject_cast<QComboBox*>(widget);
            if (box && box->currentText() == wanted) return at(box, box->rect());
            if (auto* tabs = qobject_cast<QTabBar*>(widget)) {
                for (int i = 0; i < tabs->count(); ++i) {
                    if (Plain(tabs->tabText(i)) == wanted) return at(tabs, tabs->tabRect(i));
                }
            }
            if (auto* items = qobject_cast<QAbstractItemView*>(widget)) {
                for (int row = 0; row < items->model()->rowCount(items->rootIndex()); ++row) {
                    QModelIndex item = items->model()->index(row, 0, items->rootIndex());
                    // visualRect() is relative to the viewport, not to the view with its frame and
                    // headers. Only the first column of the rows directly under the root is
                    // searched.
                    if (item.data().toString() == wanted) return at(items->viewport(), items->visualRect(item));
                }
            }
            for (QAction* action : widget->actions()) {
                if (Plain(action->text()) != wanted) continue;
                // Other widgets may carry actions too, but only menus and menu bars can tell where
                // an action is drawn.
                if (auto* menu = qobject_cast<QMenu*>(widget)) return at(menu, menu->actionGeometry(action));
                if (auto* bar = qobject_cast<QMenuBar*>(widget)) return at(bar, bar->actionGeometry(action));
            }
        }
    }
    return {};
}

bool WindowDriver::Click(const std::string& text) {
    std::optional<Vector2i> position = Find(text);
    if (position) Click(*position);
    return position.has_value();
}

void WindowDriver::Click(Vector2i position, int button) {
    MoveTo(position);
    PressButton(button);
    ReleaseButton(button);
}

void WindowDriver::Click(WindowHandle window, Vector2i position, int button) {
    Click(window.ClientToScreen(position), button);
}

void WindowDriver::ClickAtOnce(Vector2i position) {
    const QPoint point(position.x, position.y);
    QWindow* window = QGuiApplication::topLevelAt(point);
    // The last value names the buttons still held after the event: the left one at the press, none
    // at the release. sendEvent() delivers at once and there is no Settle(), so posted events stay
    // waiting. One of the program's windows has to lie under the position.
    for (auto [type, held] : {std::pair(QEvent::MouseButtonPress, Qt::LeftButton), {QEvent::MouseButtonRelease, {}}}) {
        QMouseEvent event(type, window->mapFromGlobal(point), point, Qt::LeftButton, held, Qt::NoModifier);
        QCoreApplication::sendEvent(window, &event);
    }
}

void WindowDriver::DoubleClick(WindowHandle window, Vector2i position) {
    Click(window, position);
    // Busy machines and Qt's test functions put more time between clicks than a double click has.
    const int interval = QApplication::doubleClickInterval();
    QApplication::setDoubleClickInterval(60'000);
    Click(window, position);
    // Put back, or later separate clicks on one spot would count as double clicks.
    QApplication::setDoubleClickInterval(interval);
}

// Each click settles, so a submenu is open before its entry is looked for. A missing item ends the
// walk and leaves the menus opened so far as they are.
bool WindowDriver::Menu(std::initializer_list<std::string> path) {
    for (const std::string& item : path) {
        if (!Click(item)) return false;
    }
    return true;
}

void WindowDriver::Drag(Vector2i from, Vector2i to, int steps) {
    MoveTo(from);
    PressButton();
    for (int i = 1; i <= steps; ++i) {
        // Multiplies before dividing, so rounding does not add up and the last step hits the
        // target exactly. From 0 to 25 in 10 steps x goes 2, 5, 7 and so on up to 25.
        MoveTo({from.x + (to.x - from.x) * i / steps, from.y + (to.y - from.y) * i / steps});
    }
    ReleaseButton();
}

// Where the button went down, which gets everything until it comes up.
static QPointer<QWindow> pressed;

static QWindow* GetTarget() {
    return pressed ? pressed.get() : QGuiApplication::topLevelAt(QCursor::pos());
}

// Numbers follow X: 1 is left, 2 is middle, and the rest count as right.
static Qt::MouseButton ToQt(int button) {
    return button == 1 ? Qt::LeftButton : button == 2 ? Qt::MiddleButton : Qt::RightButton;
}

static Qt::KeyboardModifiers ToQt(uint32_t modifiers) {
    Qt::KeyboardModifiers result;
    result.setFlag(Qt::ShiftModifier, modifiers & ToolkitWindow::Shift);
    result.setFlag(Qt::ControlModifier, modifiers & ToolkitWindow::Control);
    result.setFlag(Qt::AltModifier, modifiers & ToolkitWindow::Alt);
    return result;
}

void WindowDriver::MoveTo(Vector2i position) {
    if (HasServer()) {
        // Screen -1 means the one the pointer is on. The request may wait in Xlib's buffer until
        // XSync() in Settle() sends it.
        XTestFakeMotionEvent(static_cast<Display*>(display_), -1, position.x, position.y, 0);
    } else {
        QCursor::setPos(position.x, position.y);
    }
    Settle();
}

void WindowDriver::MoveBy(Vector2i distance) {
    XTestFakeRelativeMotionEvent(static_cast<Display*>(display_), distance.x, distance.y, 0);
    Settle();
}

void WindowDriver::PressButton(int button) {
    if (HasServer()) {
        XTestFakeButtonEvent(static_cast<Display*>(display_), unsigned(button), True, 0);
    } else if ((pressed = GetTarget())) {
        QTest::mousePress(pressed, ToQt(button), ToQt(heldModifiers_), pressed->mapFromGlobal(QCursor::pos()));
    }
    Settle();
}

void WindowDriver::ReleaseButton(int button) {
    if (HasServer()) {
        XTestFakeButtonEvent(static_cast<Display*>(display_), unsigned(button), False, 0);
    } else if (QWindow* window = GetTarget()) {
        // Cleared before the release is delivered, because its handler may open a menu or dialog
        // whose steps press elsewhere before this call returns.
        pressed = nullptr;
        QTest::mouseRelease(window, ToQt(button), ToQt(heldModifiers_), window->mapFromGlobal(QCursor::pos()));
    }
    Settle();
}

void WindowDriver::TurnWheel(int notches) {
    if (HasServer()) {
        for (int i = 0; i < std::abs(notches); ++i) {
            // X reports the wheel as buttons, 4 for up and 5 for down, with one press and release
            // per notch.
            PressButton(notches > 0 ? 4 : 5);
            ReleaseButton(notches > 0 ? 4 : 5);
        }
    } else if (QWindow* window = GetTarget()) {
        QPointF global = QCursor::pos();
        // Qt counts eighths of a degree, 120 to a notch of 15 degrees. Here all notches go in one
        // event: -2 gives -240.
        QWheelEvent event(window->mapFromGlobal(global), global, QPoint(), QPoint(0, 120 * notches), Qt::NoButton,
                          ToQt(heldModifiers_), Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(window, &event);
    }
    Settle();
}

void WindowDriver::Type(const std::string& text) {
    for (char character : text) {
        // For Latin-1 characters the X symbol equals the character code. The cast keeps codes
        // above 127 from turning negative.
        KeySym symbol = uint8_t(character);
        bool shifted = character >= 'A' && character <= 'Z';
        if (auto* display = static_cast<Display*>(display_)) {
            // Asks what the key gives without Shift. On a US keyboard "!" shares its key with "1",
            // so the symbols differ and Shift is needed; without a server only capitals get it.
            shifted = XkbKeycodeToKeysym(display, XKeysymToKeycode(display, symbol), 0, 0) != symbol;
        }
        Press(XKeysymToString(symbol), shifted * ToolkitWindow::Shift);
    }
}

// Modifiers go down before the key and come up after it, as events of their own, so the window
// sees the same sequence as from a hand.
void WindowDriver::Press(const std::string& key, uint32_t modifiers) {
    static constexpr std::pair<uint32_t, const char*> keys[] = {
        {ToolkitWindow::Shift, "Shift_L"}, {ToolkitWindow::Control, "Control_L"}, {ToolkitWindow::Alt, "Alt_L"}};
    for (auto [modifier, name] : keys) {
        if (modifiers & modifier) HoldKey(name, true);
    }
    HoldKey(key, true);
    HoldKey(key, false);
    for (auto [modifier, name] : keys) {
        if (modifiers & modifier) HoldKey(name, false);
    }
}

void WindowDriver::HoldKey(const std::string& key, bool down) {
    KeySym symbol = XStringToKeysym(key.c_str());
    if (HasServer()) {
        auto* display = static_cast<Display*>(display_);
        XTestFakeKeyEvent(display, XKeysymToKeycode(display, symbol), down, 0);
        Settle();
        return;
    }
    static const std::map<std::string, std::pair<Qt::Key, uint32_t>> named = {
        {"Return", {Qt::Key_Return, 0}},
        {"Escape", {Qt::Key_Escape, 0}},
        {"Tab", {Qt::Key_Tab, 0}},
        {"BackSpace", {Qt::Key_Backspace, 0}},
        {"Delete", {Qt::Key_Delete, 0}},
        {"Left", {Qt::Key_Left, 0}},
        {"Right", {Qt::Key_Right, 0}},
        {"Up", {Qt::Key_Up, 0}},
        {"Down", {Qt::Key_Down, 0}},
        {"F5", {Qt::Key_F5, 0}},
        {"space", {Qt::Key_Space, 0}},
        {"Shift_L", {Qt::Key_Shift, ToolkitWindow::Shift}},
        {"Control_L", {Qt::Key_Control, ToolkitWindow::Control}},
        {"Alt_L", {Qt::Key_Alt, ToolkitWindow::Alt}},
    };
    Qt::Key code;
    QString typed;
    if (auto found = named.find(key); found != named.end()) {
        code = found->second.first;
        // Changed before the event is sent, so the press of Shift already carries Shift and its
        // release no longer does. Mouse presses and the wheel read the same member, which makes a
        // click with a held key work.
        heldModifiers_ = down ? heldModifiers_ | found->second.second : heldModifiers_ & ~found->second.second;
    } else {
        // Keys outside the table have to be plain ASCII characters, whose X symbol is also their
        // code: "exclam" gives "!".
        code = QTest::asciiToKey(char(symbol));
        typed = QChar(char16_t(symbol));
    }
    // A key is let go even where the window has closed at its press.
    QWidget* receiver = QApplication::activePopupWidget();
    if (!receiver) receiver = QApplication::activeWindow();
    // The modifiers are already up to date here, so one that is let go without a window does not
    // stay held.
    if (!receiver) return;
    QTest::simulateEvent(receiver->windowHandle(), down, code, ToQt(heldModifiers_), typed, false);
    Settle();
}

std::vector<int32_t> WindowDriver::GetScreens() const {
    std::vector<int32_t> starts;
    for (const QScreen* screen : QGuiApplication::screens()) starts.push_back(screen->geometry().left());
    // Sorted by position, since Qt lists the primary screen first wherever it stands. The
    // offscreen layout gives 0 and 1200.
    std::ranges::sort(starts);
    return starts;
}

// Finds the Qt widget by its title, as the first visible top-level window that matches. Windows
// open at the same time therefore need different titles.
static QWidget* GetTopLevel(WindowDriver::WindowHandle window) {
    QString title = QString::fromStdString(window.GetTopLevel().GetText().ToNative());
    for (QWidget* top : QApplication::topLevelWidgets()) {
        if (top->isVisible() && top->windowTitle() == title) return top;
    }
    return nullptr;
}

/// What the window shows of its client area.
static QImage Grab(WindowDriver::WindowHandle window) {
    QWidget* top = GetTopLevel(window);
    if (!top) return {};
    Vector2i origin = window.ClientToScreen({}), size = window.GetClientSize();
    // The client area is carried over the screen into the top-level widget's coordinates. grab()
    // lets the widget paint itself, so windows lying over it do not show.
    return top->grab(QRect(top->mapFromGlobal(QPoint(origin.x, origin.y)), QSize(size.x, size.y))).toImage();
}

void WindowDriver::Screenshot(WindowHandle window, const std::string& name) {
    Settle();
    if (!qEnvironmentVariableIsSet("LUMIVEX_SCREENSHOTS")) return;
    // An empty handle stands for whatever has the focus.
    if (!window) window = WindowHandle::GetFocus();
    // The server's screen shows open menus as well.
    QImage image = HasServer() ? QGuiApplication::primaryScreen()->grabWindow().toImage() : Grab(window);
    image.save(qEnvironmentVariable("LUMIVEX_SCREENSHOTS") + "/" + QString::fromStdString(name) + ".png");
}

std::set<uint32_t> WindowDriver::GetColors(WindowHandle window) {
    Settle();
    QImage image = Grab(window);
    std::set<uint32_t> colors;
    for (int y = 0; y < image.height(); ++y) {
        // Drops the alpha byte, so 0xFF336699 is stored as 0x336699. Without a matching window the
        // image is empty and so is the set.
        for (int x = 0; x < image.width(); ++x) colors.insert(image.pixel(x, y) & 0xFFFFFF);
    }
    return colors;
}

uint32_t WindowDriver::GetPixel(WindowHandle window, Vector2i position) {
    Settle();
    // The position counts from the corner of the client area and has to lie within it, in a
    // visible window.
    return Grab(window).pixel(position.x, position.y) & 0xFFFFFF;
}

bool WindowDriver::ShowsWaitCursor() const {
    // Only a cursor set for the whole application counts, not one that a single widget has.
    const QCursor* cursor = QApplication::overrideCursor();
    return cursor && cursor->shape() == Qt::WaitCursor;
}

void WindowDriver::Close(WindowHandle window) {
    // Closes the top-level window even if the handle is that of a control in it. close() sends a
    // close event, which the window may refuse.
    if (QWidget* top = GetTopLevel(window)) top->close();
    Settle();
}
