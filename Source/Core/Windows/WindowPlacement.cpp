#include "Core/Windows/Native.h"
#include "Core/Windows/Window.h"

#include <QCursor>
#include <QGuiApplication>
#include <QScreen>
#include <QStyle>
#include <QWidget>
#include <xcb/xcb.h>

namespace Core::Windows {

/// What the desktop draws around a window. Before the window is shown, its owner's frame is the best guess, then the
/// toolkit's own idea of a title bar.
static QMargins GetFrame(const QWidget& widget) {
    const QWidget* known = widget.isVisible() || !widget.parentWidget() ? &widget : widget.parentWidget()->window();
    if (!known->isVisible() && !(widget.windowFlags() & Qt::FramelessWindowHint)) {
        return QMargins(1, widget.style()->pixelMetric(QStyle::PM_TitleBarHeight), 1, 1);
    }
    QRect outer = known->frameGeometry(), inner = known->geometry();
    return QMargins(inner.left() - outer.left(), inner.top() - outer.top(), outer.right() - inner.right(),
                    outer.bottom() - inner.bottom());
}

/// Moves the window with its frame into the work area of its monitor. Top and left win when it is too large.
static QRect FitToMonitor(const QRect& bounds, const QWidget& widget) {
    QScreen* screen = QGuiApplication::screenAt(bounds.center());
    if (!screen) screen = widget.screen();
    QRect area = screen->availableGeometry().marginsRemoved(GetFrame(widget));
    QRect fitted = bounds;
    fitted.moveTop(std::max(std::min(fitted.top(), area.bottom() + 1 - fitted.height()), area.top()));
    fitted.moveLeft(std::max(std::min(fitted.left(), area.right() + 1 - fitted.width()), area.left()));
    return fitted;
}

/// The largest window that can be seen as a whole.
static QSize GetRoom(const QWidget& widget) {
    return widget.screen()->availableGeometry().marginsRemoved(GetFrame(widget)).size();
}

void Window::Place(WindowHandle parent, int32_t x, int32_t y) {
    QWidget* widget = Native::GetWidget(*this);
    QRect bounds(QPoint(x, y), widget->size().boundedTo(GetRoom(*widget)));
    if (flags_ & (CentreOnCursor | CentreOnParent)) {
        QWidget* host = Native::GetWidget(parent);
        QPoint centre = host ? host->window()->geometry().center() : QPoint();
        bounds.moveCenter(flags_ & CentreOnCursor ? QCursor::pos() : centre);
        bounds = FitToMonitor(bounds, *widget);
    } else if (x == Default || y == Default) {
        widget->resize(bounds.size()); // and the desktop chooses the place
        return;
    }
    widget->setGeometry(bounds);
}

void Window::SetMinimumSizeFunction(std::function<Vector2i()> function) {
    minimumSize_ = std::move(function);
    ApplyMinimumSize();
}

void Window::ApplyMinimumSize() {
    QWidget* widget = Native::GetWidget(*this);
    if (!widget || !minimumSize_) return;
    Vector2i client = minimumSize_();
    QSize size = QSize(client.x, client.y) + widget->size() - widget->contentsRect().size();
    // Qt lets the window grow to it, and no further shrink.
    widget->setMinimumSize(size.boundedTo(GetRoom(*widget)));
}

void Window::FollowDpi(uint32_t before, uint32_t now) {
    QWidget* widget = Native::GetWidget(*this);
    if (!widget || movingToBounds_) return;
    widget->setMinimumSize(0, 0);
    if (!fullScreen_ && !widget->isMaximized()) widget->resize(widget->size() * double(now) / double(before));
    ApplyMinimumSize();
}

WindowPlacement Window::GetBounds() const {
    QWidget* widget = Native::GetWidget(*this);
    if (!widget) return {};
    if (fullScreen_) return {boundsBeforeFullScreen_, WindowPlacement::FullScreen};
    QRect bounds = widget->isMaximized() ? widget->normalGeometry() : widget->geometry();
    return {Rect(bounds.left(), bounds.top(), bounds.left() + bounds.width(), bounds.top() + bounds.height()),
            widget->isMaximized() ? WindowPlacement::Maximised : WindowPlacement::Normal};
}

void Window::SetBounds(const WindowPlacement& placement) {
    QWidget* widget = Native::GetWidget(*this);
    if (!widget) return;
    if (placement.bounds.valid) {
        const Rect& bounds = placement.bounds;
        QRect fitted(bounds.left, bounds.top, bounds.right - bounds.left, bounds.bottom - bounds.top);
        movingToBounds_ = true;
        widget->setGeometry(FitToMonitor(fitted, *widget));
        movingToBounds_ = false;
    }
    if (placement.state == WindowPlacement::Maximised) widget->setWindowState(Qt::WindowMaximized);
    if (placement.state == WindowPlacement::FullScreen) SetFullScreen(true);
}

void Window::SetFullScreen(bool on) {
    QWidget* widget = Native::GetWidget(*this);
    if (!widget || on == fullScreen_) return;
    if (on) {
        boundsBeforeFullScreen_ = GetBounds().bounds;
        fullScreen_ = true;
        widget->setWindowState(Qt::WindowFullScreen);
        widget->setGeometry(widget->screen()->geometry()); // where no window manager does it
    } else {
        fullScreen_ = false;
        widget->setWindowState(Qt::WindowNoState);
        const Rect& bounds = boundsBeforeFullScreen_;
        widget->setGeometry(bounds.left, bounds.top, bounds.right - bounds.left, bounds.bottom - bounds.top);
    }
}

Rect Window::GetClientBounds() const {
    Vector2i size = GetClientSize();
    return Rect::FromSize(0, 0, size.x, size.y);
}

void Window::StoreCursorPosition() {
    relativeMouse_ = true;
}

void Window::RestoreCursorPosition() {
    if (!std::exchange(relativeMouse_, false)) return;
    warpOffset_ = {};
    QCursor::setPos(anchor_.x, anchor_.y);
}

/// From wherever the cursor is by then, so that what the mouse moves meanwhile is not lost.
static void MoveCursorBy(Vector2i distance) {
    auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    if (x11 && x11->connection()) { // a program without a display has the first alone
        xcb_warp_pointer(x11->connection(), XCB_NONE, XCB_NONE, 0, 0, 0, 0, int16_t(distance.x), int16_t(distance.y));
        xcb_flush(x11->connection());
    } else {
        QCursor::setPos(QCursor::pos() + QPoint(distance.x, distance.y));
    }
}

/// Brings the cursor back towards its anchor in steps, and reports the position as if that had not happened. The
/// event's own position may be older than the last step.
Vector2i Window::MoveRelative(Vector2i position) {
    if (!relativeMouse_) return position;
    constexpr int32_t Step = 10;
    Vector2i cursor = GetCursorPosition(), moved = cursor;
    auto pull = [](int32_t& coordinate, int32_t anchor) {
        if (coordinate < anchor - Step) coordinate += Step;
        if (coordinate > anchor + Step) coordinate -= Step;
    };
    pull(moved.x, anchor_.x);
    pull(moved.y, anchor_.y);
    if (moved != cursor) {
        warpOffset_ = warpOffset_ + moved - cursor;
        MoveCursorBy(moved - cursor);
    }
    return ScreenToClient(moved) - warpOffset_;
}

bool Window::IsBeyondDragThreshold(Vector2i distance) const {
    float threshold = 4 * GetDpiScale();
    return float(std::abs(distance.x)) > threshold || float(std::abs(distance.y)) > threshold;
}

} // namespace Core::Windows
