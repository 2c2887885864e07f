/*
 * Connects Qt's widgets to the toolkit's windows: events arrive in the widget, which converts
 * positions, keys and modifiers and calls the matching handler of the Window object. Both sides
 * share the handle that the constructor registers, and the object is looked up through it anew for
 * an event, as a handler may have destroyed it. What a handler reports in Window::Event decides
 * whether a default follows, for example on closing. ArrangeEdges turns border and bars into
 * contents margins, and painting, sizes and mouse positions rely on the client area these leave.
 */
#include "Core/Windows/DpiFont.h"
#include "Core/Windows/Gdi.h"
#include "Core/Windows/GxWindow.h"
#include "Core/Windows/Native.h"
#include "Core/Windows/Window.h"

#include <QApplication>
#include <QMenuBar>
#include <QMouseEvent>
#include <QPainter>
#include <QStatusBar>
#include <map>

namespace Core::Windows {

/// The widget below every toolkit window: turns Qt's events into calls of the window's handlers.
class WindowWidget final : public QWidget {
  public:
    // The border is a line that the widget draws itself. A child has it unless it is Borderless; a
    // top-level window has it only if it is Borderless, since the desktop frames the others.
    WindowWidget(Window& window, QWidget* parent, uint32_t flags, bool modal, QScreen* screen)
        : QWidget(parent, GetWindowFlags(flags, modal, parent))
        , flags_(flags)
        , border_(flags & Window::Borderless ? isWindow() : !isWindow()) {
        setMouseTracking(true);
        setAttribute(Qt::WA_InputMethodEnabled);
        // With NoErase neither Qt nor the palette fills the background first, so the window's own
        // painting has to cover the whole client area.
        setAttribute(Qt::WA_OpaquePaintEvent, flags & Window::NoErase);
        setAutoFillBackground(!(flags & Window::NoErase));
        if (flags & Window::WorkspaceBackground) setBackgroundRole(QPalette::Mid);
        if (screen) setScreen(screen);
        // Only a top-level window sets a font; the widgets inside inherit it, which UpdateDpi
        // relies on when the scale changes.
        if (isWindow()) setFont(DpiFont::Get(uint32_t(logicalDpiX()), false).GetFont());
        // The window and the widget keep the same handle. Handle() finds the window through it, so
        // no handler can run before this line.
        static_cast<WindowHandle&>(window) = handle_ =
            Native::Register(this, &window, dynamic_cast<GxWindow*>(&window));
        if (flags & Window::StatusBar) SetEdge(Native::Edge::Bottom, new QStatusBar(this));
        // SetEdge has done this if there is a status bar, but without one the margins for the
        // border would still be missing.
        ArrangeEdges();
    }

    // Takes ownership of the bar and deletes the one that was at this edge, so a bar must not be
    // set again where it already is. Null just removes the old one.
    void SetEdge(Native::Edge edge, QWidget* bar) {
        delete std::exchange(edges_[size_t(edge)], bar);
        if (!bar) return;
        bar->setParent(this);
        // Qt keeps a child hidden that is added to a parent already on screen, until it is shown
        // explicitly.
        bar->show();
        ArrangeEdges();
    }

    // Starting a timer that already runs replaces it, so a number has at most one entry in the map
    // and the new interval counts from now.
    void StartTimer(uint32_t timer, uint32_t milliseconds) {
        StopTimer(timer);
        timers_[startTimer(int(milliseconds))] = timer;
    }

    void StopTimer(uint32_t timer) {
        // The map is keyed by Qt's id, so the toolkit's number has to be searched for among the
        // values. A number that isn't running changes nothing.
        std::erase_if(timers_, [&](const auto& entry) {
            if (entry.second != timer) return false;
            killTimer(entry.first);
            return true;
        });
    }

  protected:
    /// Calls a handler unless the window is on its way out; true when it did the work.
    template<class F>
    bool Handle(F&& call) {
        Native::Handler handler(handle_);
        Window* window = Window::FromHandle(handle_);
        if (!window) return false;
        // The event is a local, so its result can still be read when the call has destroyed the
        // window.
        Window::Event event{handle_};
        call(*window, event);
        return event.handled;
    }

    bool event(QEvent* event) override {
        switch (event->type()) {
        case QEvent::WindowActivate:
            // Keys always have a receiver.
            if (isWindow() && !focusWidget()) setFocus();
            break;
        case QEvent::ScreenChangeInternal:
            // Later, since the move that brought the window here would undo a new size.
            if (isWindow()) handle_.PostCallback([this] { UpdateDpi(); });
            break;
        default:
            break;
        }
        // The cases above only add to Qt's own work: this call is what distributes events to the
        // handlers below.
        return QWidget::event(event);
    }

    void resizeEvent(QResizeEvent*) override {
        // Has to come first, because contentsRect follows from the margins that this sets for the
        // new size.
        ArrangeEdges();
        // Bars larger than the window make the rest negative, and a width of -3 would turn into
        // 65533 as uint16_t.
        QSize size = contentsRect().size().expandedTo(QSize(0, 0));
        Handle([&](Window& w, Window::Event& e) { w.OnSize(e, uint16_t(size.width()), uint16_t(size.height())); });
    }

    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        QRect client = contentsRect();
        if (border_) {
            painter.setPen(palette().color(QPalette::Dark));
            // A pen one pixel wide draws the right and bottom lines just outside the rectangle's
            // size. For a widget of 100 by 50 the rectangle is therefore 99 by 49, and the line
            // covers columns 0 and 99 and rows 0 and 49.
            painter.drawRect(rect().adjusted(0, 0, -1, -1));
        }
        // Set only after the border is drawn, which lies outside the client area and would be cut
        // off.
        painter.setClipRect(client);
        // A GxWindow shows its latest picture and gets no OnPaint.
        if (auto* view = dynamic_cast<GxWindow*>(Native::GetObject(handle_))) {
            PaintPicture(painter, client, view->TakePicture());
            return;
        }
        // From here on (0, 0) is the client area's corner, as handlers expect. The fill below
        // moves its rectangle back for the same reason.
        painter.translate(client.topLeft());
        Gdi context(painter, handle_.GetDpi());
        bool painted = Handle([&](Window& w, Window::Event& e) { w.OnPaint(e, context); });
        if (!painted && (flags_ & Window::DirectPainting)) {
            painter.fillRect(client.translated(-client.topLeft()), palette().base());
        }
    }

    // Stretches the picture over the client area, so the two may differ in size, as they can while
    // a window is being resized. Black stands in until there is a picture.
    static void PaintPicture(QPainter& painter, const QRect& client, const FrameImage& picture) {
        if (picture.pixels.empty()) {
            painter.fillRect(client, Qt::black);
            return;
        }
        // QImage uses the pixels in place without copying them, so the picture must outlive the
        // drawing. Rows follow each other without gaps: 640 pixels take 2560 bytes.
        QImage image(picture.pixels.data(), int(picture.width), int(picture.height), int(picture.width) * 4,
                     picture.format == FrameImage::Bgra ? QImage::Format_RGB32 : QImage::Format_RGBX8888);
        painter.drawImage(client, image);
    }

    void closeEvent(QCloseEvent* event) override {
        // An accepted event would let Qt close the widget by itself; here the window's handler
        // decides, and after it the code below.
        event->ignore();
        Window* window = Window::FromHandle(handle_);
        // Only where a button could cancel, the close box drops what is being typed.
        if (window && !window->FindButton(2)) Window::FinishTyping();
        if (Handle([](Window& w, Window::Event& e) { w.OnClose(e); })) return;
        // Looked up again because OnClose may have destroyed the window without marking the event
        // as handled.
        window = Window::FromHandle(handle_);
        if (window && window->modal_) {
            window->EndModal();
        } else {
            handle_.Destroy();
        }
    }

    void focusInEvent(QFocusEvent* event) override { HandleFocus(*event); }
    void focusOutEvent(QFocusEvent* event) override { HandleFocus(*event); }
    // Gaining and losing the focus lead to the same handler, which isn't told which of them it
    // was. Focus that only moves because of a menu is not reported.
    void HandleFocus(const QFocusEvent& event) {
        if (Native::IsMenuFocus(event)) return;
        Handle([](Window& w, Window::Event& e) { w.OnFocusChanged(e); });
    }

    // Outside dialogs Tab is a key like others.
    bool focusNextPrevChild(bool next) override {
        Window* top = Window::FromHandle(handle_.GetTopLevel());
        // Not hasFocus, which is also true while a control inside has it in this window's stead.
        bool isOwnKey = QApplication::focusWidget() == this && !(top && top->modal_);
        // On false Qt goes on to deliver Tab through keyPressEvent; on true it has moved the focus
        // and the key is used up.
        return !isOwnKey && QWidget::focusNextPrevChild(next);
    }

    void keyPressEvent(QKeyEvent* event) override {
        if (!HandleKey(*event, true)) return;
        // As the character of a key, in addition to the key itself.
        QString text = event->key() == Qt::Key_Delete ? QString() : event->text();
        // Only ever accepts, so a key that HandleKey found used stays used even if nobody wants
        // its character.
        if (HandleText(text)) event->accept();
    }
    void keyReleaseEvent(QKeyEvent* event) override {
        // Qt reports a held key as pairs of release and press. Without the repeated releases the
        // window sees several downs and a single up at the end.
        if (!event->isAutoRepeat()) HandleKey(*event, false);
    }
    /// Leaves unused keys to the dialog around. False when the event was meant for a control inside.
    bool HandleKey(QKeyEvent& event, bool down) {
        event.ignore();
        // Qt passes a key that a control inside has ignored on to its parent, so it can arrive
        // here without this window having the focus.
        if (!hasFocus()) return false;
        bool used = Handle([&](Window& w, Window::Event& e) {
            w.OnKey(e, Native::GetKeyCode(event), down, Native::GetModifiers(event.modifiers().toInt()));
        });
        // Accelerators come second, so a window can claim a key for itself, and holding the key
        // down doesn't repeat the command.
        if (!used && down && !event.isAutoRepeat()) {
            used = Window::TranslateAccelerator(handle_, Native::GetAcceleratorCode(event));
        }
        event.setAccepted(used);
        return true;
    }
    // Only finished text counts; what is still being composed is not passed on.
    void inputMethodEvent(QInputMethodEvent* event) override { HandleText(event->commitString()); }
    // Calls OnChar for each UTF-16 unit, so U+1F600 arrives as two calls, 0xD83D and 0xDE00. One
    // used unit is enough for true, and the others are still delivered.
    bool HandleText(const QString& text) {
        bool used = false;
        for (QChar character : text) {
            used |= Handle([&](Window& w, Window::Event& e) { w.OnChar(e, character.unicode()); });
        }
        return used;
    }
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override {
        // Without this answer Qt may keep input methods switched off for a plain widget.
        return query == Qt::ImEnabled ? QVariant(true) : QWidget::inputMethodQuery(query);
    }

    void mousePressEvent(QMouseEvent* event) override {
        HandleButton(*event, MouseEvent::LeftDown, MouseEvent::MiddleDown, MouseEvent::RightDown);
    }
    // Only the left button has a double click. With the others the second press is one more
    // ordinary press, so downs and ups stay in pairs.
    void mouseDoubleClickEvent(QMouseEvent* event) override {
        HandleButton(*event, MouseEvent::LeftDoubleClick, MouseEvent::MiddleDown, MouseEvent::RightDown);
    }
    void mouseReleaseEvent(QMouseEvent* event) override {
        HandleButton(*event, MouseEvent::LeftUp, MouseEvent::MiddleUp, MouseEvent::RightUp);
        // Follows the handler for the release, so the window has seen the button go up before a
        // menu opens.
        if (event->button() == Qt::RightButton) HandleContextMenu();
    }
    void HandleButton(const QMouseEvent& event, MouseEvent left, MouseEvent middle, MouseEvent right) {
        switch (event.button()) {
        case Qt::LeftButton:
            return HandleMouse(event, left);
        case Qt::MiddleButton:
            return HandleMouse(event, middle);
        case Qt::RightButton:
            return HandleMouse(event, right);
        default:
            return;
        }
    }
    void mouseMoveEvent(QMouseEvent* event) override { HandleMouse(*event, MouseEvent::Move); }
    void HandleMouse(const QMouseEvent& event, MouseEvent kind) {
        // From the widget's to the client area's coordinates: with a border and no bar on top,
        // (10, 10) becomes (9, 9).
        QPoint point = event.position().toPoint() - contentsRect().topLeft();
        Handle([&](Window& w, Window::Event& e) {
            Vector2i position{point.x(), point.y()};
            // In a busy program the cursor is elsewhere by now.
            if (!w.relativeMouse_) w.anchor_ = handle_.ClientToScreen(position);
            // Only movements go through MoveRelative; presses and releases keep the event's own
            // position.
            if (kind == MouseEvent::Move) position = w.MoveRelative(position);
            w.OnMouse(e, kind, position, {}, Native::GetModifiers(event.modifiers().toInt()));
        });
    }

    void leaveEvent(QEvent*) override {
        // Other windows are not told that the mouse left. For a GxWindow it is a move to (-1, -1),
        // a point outside the client area, which bypasses HandleMouse and so leaves the anchor
        // alone.
        if (!dynamic_cast<GxWindow*>(Native::GetObject(handle_))) return;
        Handle([](Window& w, Window::Event& e) { w.OnMouse(e, MouseEvent::Move, {-1, -1}, {}, 0); });
    }

    void wheelEvent(QWheelEvent* event) override {
        // The wheel belongs to the window under the cursor, which takes the focus unless that is there already.
        Vector2i cursor = Window::GetCursorPosition();
        QWidget* focus = Native::GetWidget(WindowHandle::GetFocus());
        if (!focus || !focus->rect().contains(focus->mapFromGlobal(QPoint(cursor.x, cursor.y)))) handle_.SetFocus();
        // Qt reports 120 for one step of a usual wheel, which gives 2 here. Finer wheels give
        // fractions: 15 becomes 0.25.
        float notches = float(event->angleDelta().y()) / 60;
        Handle([&](Window& w, Window::Event& e) {
            w.OnMouse(e, MouseEvent::Wheel, handle_.ScreenToClient(cursor), {notches, notches},
                      Native::GetModifiers(event->modifiers().toInt()));
        });
        event->ignore(); // for the windows around
    }

    void contextMenuEvent(QContextMenuEvent* event) override {
        // With the mouse, the menu comes when the button is released.
        if (event->reason() != QContextMenuEvent::Mouse) HandleContextMenu();
    }
    void HandleContextMenu() {
        Vector2i cursor = Window::GetCursorPosition();
        // Goes from this window outwards through its parents. The cursor is read once before, so
        // all of them get the same point, each in its own coordinates.
        for (WindowHandle window = handle_; window; window = window.GetParent()) {
            Native::Handler handler(window);
            Window::Event event{window};
            Window* object = Window::FromHandle(window);
            if (object) object->OnContextMenu(event, window.ScreenToClient(cursor));
        }
    }

    void timerEvent(QTimerEvent* event) override {
        auto timer = timers_.find(event->timerId());
        if (timer == timers_.end()) return QWidget::timerEvent(event);
        // The number is copied into the lambda, since the handler may stop or restart this timer
        // and so remove the map's entry.
        Handle([id = timer->second](Window& w, Window::Event& e) { w.OnTimer(e, id); });
    }

  private:
    // The constructor passes its parent pointer as isOwned, so a top-level window that has a
    // parent becomes a dialog even if it isn't modal.
    static Qt::WindowFlags GetWindowFlags(uint32_t flags, bool modal, bool isOwned) {
        if (flags & Window::Child) return {};
        // Desktops keep dialogs above their owners, and no other kind.
        Qt::WindowFlags result = modal || isOwned ? Qt::Dialog : Qt::Window;
        if (flags & Window::Borderless) {
            result |= Qt::FramelessWindowHint;
        } else if (modal || (flags & Window::NoMinimiseAndMaximise)) {
            // CustomizeWindowHint drops the default title bar, so the parts to keep are named one
            // by one; the buttons to minimise and maximise are left out.
            result |=
                Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint | Qt::WindowCloseButtonHint;
        }
        if (flags & Window::TopMost) result |= Qt::WindowStaysOnTopHint;
        return result;
    }

    /// Puts the bars along the edges and leaves the rest as the client area.
    void ArrangeEdges() {
        // Each bar takes its part from what the ones before left. With a border, 200 by 100 pixels
        // leave rows 1 to 98; a status bar 20 high then takes rows 79 to 98, the client area ends
        // at row 78, and the bottom margin is 21.
        QRect client = rect();
        if (border_) client.adjust(1, 1, -1, -1);
        // A menu bar breaks into more rows when it is narrow, so its height depends on the width
        // it is about to get.
        auto heightOf = [&](QWidget* bar) {
            return bar->hasHeightForWidth() ? bar->heightForWidth(client.width()) : bar->sizeHint().height();
        };
        if (QWidget* bar = edges_[size_t(Native::Edge::Top)]) {
            bar->setGeometry(client.left(), client.top(), client.width(), heightOf(bar));
            client.setTop(client.top() + bar->height());
        }
        // The order matters: the status bar lies at the very bottom and the scroll bar right above
        // it.
        for (Native::Edge edge : {Native::Edge::Bottom, Native::Edge::BottomScroll}) {
            QWidget* bar = edges_[size_t(edge)];
            if (!bar) continue;
            client.setBottom(client.bottom() - heightOf(bar));
            bar->setGeometry(client.left(), client.bottom() + 1, client.width(), heightOf(bar));
        }
        // Comes last, so that it spans only the height between the bars above and below.
        if (QWidget* bar = edges_[size_t(Native::Edge::Right)]) {
            client.setRight(client.right() - bar->sizeHint().width());
            bar->setGeometry(client.right() + 1, client.top(), bar->sizeHint().width(), client.height());
        }
        setContentsMargins(client.left(), client.top(), width() - 1 - client.right(), height() - 1 - client.bottom());
    }

    void UpdateDpi() {
        uint32_t before = handle_.GetDpi(), now = uint32_t(logicalDpiX());
        // Ends here for screens of equal scale, and for a second posted call after the first has
        // done the work.
        if (now == before) return;
        Native::SetDpi(handle_, now);
        // Handles rather than pointers, because a handler called below may destroy some of these
        // windows; FromHandle then finds nothing.
        std::vector<WindowHandle> children;
        for (QWidget* child : findChildren<QWidget*>()) {
            // The search also finds owned dialogs, which are top-level windows and follow their
            // own screen.
            if (child->window() != this) continue;
            // Else it keeps the font that it began with.
            if (!child->testAttribute(Qt::WA_SetFont)) child->setFont(QFont());
            // A window may be made of several widgets.
            const WindowHandle handle = Native::FindHandle(child);
            if (Native::GetWidget(handle) == child) children.push_back(handle);
        }
        // All windows know the new value before the first handler runs, so a handler may ask any
        // of them.
        for (WindowHandle child : children) Native::SetDpi(child, now);
        // Controls inherit the font.
        setFont(DpiFont::Get(now, false).GetFont());
        // The top-level window goes first, its children after it.
        Handle([&](Window& window, Window::Event&) { window.FollowDpi(before, now); });
        for (WindowHandle child : children) {
            Native::Handler handler(child);
            if (Window* window = Window::FromHandle(child)) window->OnDpiChanged(before, now);
        }
    }

    WindowHandle handle_;
    uint32_t flags_;
    // Read by paintEvent, which draws the line, and by ArrangeEdges, which keeps one pixel free
    // for it on each side.
    bool border_;
    // Indexed by Native::Edge, with null where there is no bar.
    QWidget* edges_[4] = {};
    // From Qt's timer id to the number that the window knows.
    std::map<int, uint32_t> timers_;
};

// The constructor registers the widget, so the window has its handle when this returns.
QWidget* Native::CreateWindowWidget(Window& window, QWidget* parent, uint32_t flags, bool modal, QScreen* screen) {
    return new WindowWidget(window, parent, flags, modal, screen);
}

// The window must have its widget by now. The bar's ownership passes to that widget.
void Native::SetEdge(Window& window, Edge edge, QWidget* bar) {
    static_cast<WindowWidget*>(GetWidget(window))->SetEdge(edge, bar);
}

void Window::SetStatusText(const String& text) {
    QWidget* widget = Native::GetWidget(*this);
    // Searches direct children only, or the status bar of a window inside could be taken for this
    // one's. Without a bar the text is dropped.
    if (auto* bar = widget ? widget->findChild<QStatusBar*>(QString(), Qt::FindDirectChildrenOnly) : nullptr) {
        bar->showMessage(Native::ToQt(text));
    }
}

void Window::StartTimer(uint32_t timer, uint32_t milliseconds) {
    if (QWidget* widget = Native::GetWidget(*this)) static_cast<WindowWidget*>(widget)->StartTimer(timer, milliseconds);
}

void Window::StopTimer(uint32_t timer) {
    if (QWidget* widget = Native::GetWidget(*this)) static_cast<WindowWidget*>(widget)->StopTimer(timer);
}

} // namespace Core::Windows
