/*
 * Runs one drag at a time between windows of the program; current holds it. StartDrag installs it,
 * Native::DriveDrag feeds it mouse and key events, Update asks the window under the mouse for its
 * answer and sets the cursor to match, and Finish delivers the drop or refuses it. Code of a
 * target can end the drag in the middle of a call, so callers keep a shared pointer of their own,
 * and Update compares itself with current before it goes on.
 */
#include "Core/Windows/DragAndDrop.h"

#include "Core/Windows/ModalLoop.h"
#include "Core/Windows/Native.h"
#include "Core/Windows/Toolkit.h"
#include "Core/Windows/Window.h"

#include <QApplication>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>

namespace Core::Windows {

// Targets may open dialogs or destroy the source, which ends the drag while it is being updated.
static std::shared_ptr<DragAndDrop> current;

/// An arrow with a dotted frame behind it.
static QCursor MakeDropCursor(int frameWidth) {
    QPixmap picture(32, 32);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setPen(QPen(Qt::black, 1, Qt::DotLine));
    painter.drawRect(10, 18, frameWidth, 10);
    painter.setPen(Qt::black);
    painter.setBrush(Qt::white);
    painter.drawPolygon(QPolygon({{0, 0}, {0, 16}, {4, 12}, {7, 18}, {9, 17}, {6, 11}, {11, 11}}));
    painter.end();
    return QCursor(picture, 0, 0);
}

static const QCursor& GetCursor(DropEffect effect) {
    // Made at the first use and not at program start, because QPixmap needs an existing
    // application object.
    static const QCursor refused(Qt::ForbiddenCursor), acceptedA = MakeDropCursor(10), acceptedB = MakeDropCursor(20);
    switch (effect) {
    case DropEffect::AcceptedA:
    case DropEffect::AcceptedAHere:
        return acceptedA;
    case DropEffect::AcceptedB:
    case DropEffect::AcceptedBHere:
        return acceptedB;
    default:
        return refused;
    }
}

bool DragAndDropWindow::StartDrag(std::unique_ptr<DragAndDrop> drag) {
    if (current || !drag) return false;
    WindowHandle source = GetWindowHandle();
    current = std::move(drag);
    // The source counts as the first target. As effect_ is still NotAsked, the first Update asks
    // it even if the mouse has not left it.
    current->source_ = current->target_ = source;
    current->position_ = Window::GetCursorPosition();
    if (!source.HasFocus()) source.SetFocus();
    // Pushes one override cursor; Finish takes it off again, so each started drag must reach
    // Finish exactly once.
    QApplication::setOverrideCursor(GetCursor(DropEffect::NotAsked));
    return true;
}

bool DragAndDrop::IsInProgress() {
    return current != nullptr;
}

void DragAndDrop::Cancel() {
    // The temporary copy keeps the drag alive while Finish resets current.
    if (current) std::shared_ptr(current)->Finish(false);
}

void Native::CancelDrag(WindowHandle source) {
    if (current && current->source_ == source) DragAndDrop::Cancel();
}

bool Native::DriveDrag(const QEvent& event) {
    if (!current) return false;
    // Keeps the drag alive to the end of this function, even if a handler finishes it.
    std::shared_ptr<DragAndDrop> drag = current;
    // Done before the switch, so that a release drops at the point of the release. Key events
    // carry no position and use the last one.
    if (event.type() == QEvent::MouseMove || event.type() == QEvent::MouseButtonRelease) {
        const QPoint position = static_cast<const QMouseEvent&>(event).globalPosition().toPoint();
        drag->position_ = {position.x(), position.y()};
    }
    switch (event.type()) {
    case QEvent::MouseButtonRelease:
        // The release of another button is consumed, but the drag goes on.
        if (static_cast<const QMouseEvent&>(event).button() == Qt::LeftButton) drag->Finish(true);
        return true;
    case QEvent::KeyPress:
    case QEvent::KeyRelease: {
        const auto& key = static_cast<const QKeyEvent&>(event);
        if (key.key() == Qt::Key_Escape) {
            drag->Finish(false);
        } else if (!key.isAutoRepeat()) {
            // Keys such as Shift can change a target's answer when pressed or released. Repeats of
            // a held key change nothing and are skipped.
            drag->Update();
        }
        return true;
    }
    case QEvent::MouseMove:
        drag->Update();
        return true;
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::Wheel:
        return true;
    default:
        return false;
    }
}

/// Calls an operation of the target unless that is gone.
template<class F>
static void CallTarget(WindowHandle target, Vector2i position, F&& call) {
    Native::Handler handler(target);
    if (DragAndDropWindow* object = Native::GetObject(target)) {
        call(*object, target.ScreenToClient(position), Window::GetModifiers());
    }
}

void DragAndDrop::Update() {
    WindowHandle under = WindowHandle::FromPoint(position_);
    if (ModalLoop::IsBlocked(under)) under = WindowHandle();
    // Refused, AcceptedA and AcceptedB hold until the mouse reaches another window. The other
    // three values make each update ask again.
    bool ask =
        effect_ == DropEffect::NotAsked || effect_ == DropEffect::AcceptedAHere || effect_ == DropEffect::AcceptedBHere;
    if (under != target_) {
        LeaveTarget();
        target_ = under;
        ask = true;
    }
    if (!ask) return;
    // Stays the answer when there is no DragAndDropWindow under the mouse, or when it is blocked
    // by a modal window.
    DropEffect effect = DropEffect::Refused;
    CallTarget(target_, position_, [&](DragAndDropWindow& target, Vector2i position, uint32_t modifiers) {
        effect = target.QueryDrop(this, position, modifiers);
    });
    // The target may have ended this drag while it was asked. The override cursor is then no
    // longer this drag's to change.
    if (current.get() == this) SetEffect(effect);
}

void DragAndDrop::SetEffect(DropEffect effect) {
    if (effect == effect_) return;
    effect_ = effect;
    QApplication::changeOverrideCursor(GetCursor(effect));
}

void DragAndDrop::LeaveTarget() {
    CallTarget(target_, position_, [](DragAndDropWindow& target, Vector2i, uint32_t) { target.DragLeave(); });
}

// The caller must hold a shared pointer, since resetting current could otherwise delete this
// object right here. Cancel and DriveDrag both do.
void DragAndDrop::Finish(bool released) {
    // From here on the mouse is free again, and a handler may start the next drag.
    current.reset();
    QApplication::restoreOverrideCursor();
    // Relies on the order of the enum: 2 to 5 are the accepting values, Refused and NotAsked lie
    // below. A release before the first Update therefore drops nothing.
    if (released && effect_ >= DropEffect::AcceptedA && effect_ <= DropEffect::AcceptedBHere) {
        Toolkit::ShowWaitCursor();
        CallTarget(target_, position_, [&](DragAndDropWindow& target, Vector2i position, uint32_t modifiers) {
            target.Drop(this, position, modifiers);
        });
        target_.SetFocus();
        if (handler_) handler_->OnDropped(this);
    }
    if (handler_) handler_->OnDragEnded(this);
    // The target hears DragLeave after a drop as well, so it can clear its drag feedback in that
    // one place.
    LeaveTarget();
}

} // namespace Core::Windows
