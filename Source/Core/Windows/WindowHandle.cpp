/*
 * Carries out what is asked of a handle by looking up its Qt widget anew, so that a handle whose
 * window is gone gets a neutral answer such as a null handle, false or empty text. The focus
 * functions share two remembered handles in Native: SetFocus stores the pending focus, and
 * GetFocus falls back on it or on the focus from before the menu. The conversions at the end carry
 * text to and from Qt and choose the underlined letters of buttons, which GetText takes out again.
 */
#include "Core/Windows/WindowHandle.h"

#include "Core/Windows/DpiFont.h"
#include "Core/Windows/Native.h"

#include <QAbstractButton>
#include <QApplication>
#include <QLabel>
#include <QLineEdit>
#include <QMenuBar>
#include <QPlainTextEdit>
#include <QRegularExpression>
#include <QStatusBar>

namespace Core::Windows {

WindowHandle WindowHandle::GetParent() const {
    QWidget* widget = Native::GetWidget(*this);
    // Qt keeps parent and owner in the same place, and isWindow tells them apart. For a pane in a
    // dialog this gives the dialog, for the dialog itself null; GetOwner answers the other way
    // round.
    return widget && !widget->isWindow() ? Native::FindHandle(widget->parentWidget()) : WindowHandle();
}

WindowHandle WindowHandle::GetOwner() const {
    QWidget* widget = Native::GetWidget(*this);
    return widget && widget->isWindow() ? Native::FindHandle(widget->parentWidget()) : WindowHandle();
}

WindowHandle WindowHandle::GetTopLevel() const {
    QWidget* widget = Native::GetWidget(*this);
    return widget ? Native::FindHandle(widget->window()) : WindowHandle();
}

bool WindowHandle::Contains(WindowHandle other) const {
    return Native::IsInside(Native::GetWidget(other), Native::GetWidget(*this));
}

WindowHandle WindowHandle::FromPoint(Vector2i screenPosition) {
    return Native::FindHandle(QApplication::widgetAt(screenPosition.x, screenPosition.y));
}

void WindowHandle::SetText(const String& text) const {
    QWidget* widget = Native::GetWidget(*this);
    if (auto* label = qobject_cast<QLabel*>(widget)) {
        label->setText(Native::ToQt(text));
    } else if (auto* button = qobject_cast<QAbstractButton*>(widget)) {
        // Buttons get an underlined letter that fits the others in the window, so their stored
        // text differs from the one given here.
        Native::SetLabel(*button, text);
    } else if (auto* edit = qobject_cast<QLineEdit*>(widget)) {
        edit->setText(Native::ToQt(text));
        // What is typed next replaces the whole text.
        edit->selectAll();
    } else if (auto* textEdit = qobject_cast<QPlainTextEdit*>(widget)) {
        // setPlainText would emit textChanged just as typing does, and listeners could not tell
        // the two apart.
        QSignalBlocker onlyTyping(textEdit);
        textEdit->setPlainText(Native::ToQt(text));
    } else if (widget) {
        widget->setWindowTitle(Native::ToQt(text));
    }
}

static QString WithoutMarks(QString label) {
    // A match takes the mark and the character after it, so a doubled mark leaves one: "Save &&
    // E&xit" becomes "Save & Exit".
    static const QRegularExpression mark("&(.)");
    return label.replace(mark, "\\1");
}

String WindowHandle::GetText() const {
    QWidget* widget = Native::GetWidget(*this);
    if (auto* label = qobject_cast<QLabel*>(widget)) return Native::FromQt(label->text());
    // This undoes SetLabel: "R&D" is stored as "&R&&D" and comes back as "R&D".
    if (auto* button = qobject_cast<QAbstractButton*>(widget)) return Native::FromQt(WithoutMarks(button->text()));
    if (auto* edit = qobject_cast<QLineEdit*>(widget)) return Native::FromQt(edit->text());
    if (auto* textEdit = qobject_cast<QPlainTextEdit*>(widget)) return Native::FromQt(textEdit->toPlainText());
    return widget ? Native::FromQt(widget->windowTitle()) : String();
}

const DpiFont& WindowHandle::GetFont(bool bold) const {
    return DpiFont::Get(GetDpi(), bold);
}

void WindowHandle::Move(int32_t x, int32_t y, int32_t width, int32_t height) const {
    QWidget* widget = Native::GetWidget(*this);
    if (!widget) return;
    // Qt counts a child's position from the parent's outer corner, while callers count from its
    // client area. If that begins at 0, 24, a move to 10, 10 sets the geometry to 10, 34.
    QPoint origin = widget->isWindow() ? QPoint() : widget->parentWidget()->contentsRect().topLeft();
    widget->setGeometry(origin.x() + x, origin.y() + y, width, height);
}

Vector2i WindowHandle::GetClientSize() const {
    QWidget* widget = Native::GetWidget(*this);
    if (!widget) return {};
    QRect client = widget->contentsRect();
    // Margins wider than the widget would give a negative size.
    return {std::max(client.width(), 0), std::max(client.height(), 0)};
}

Vector2i WindowHandle::ClientToScreen(Vector2i position) const {
    QWidget* widget = Native::GetWidget(*this);
    if (!widget) return position;
    QPoint screen = widget->mapToGlobal(widget->contentsRect().topLeft() + QPoint(position.x, position.y));
    return {screen.x(), screen.y()};
}

Vector2i WindowHandle::ScreenToClient(Vector2i position) const {
    // The two systems differ only by a shift, so the screen position of the client origin is
    // enough: with the origin at 100, 50 the point 130, 70 becomes 30, 20. Without a window the
    // position comes back unchanged.
    return position - ClientToScreen({});
}

void WindowHandle::Show(bool visible) const {
    if (QWidget* widget = Native::GetWidget(*this)) widget->setVisible(visible);
}

void WindowHandle::BringToTop() const {
    QWidget* widget = Native::GetWidget(*this);
    if (!widget) return;
    widget->raise();
    // A child is only raised above its siblings; the active window stays as it is.
    if (widget->isWindow()) widget->activateWindow();
}

void WindowHandle::SetEnabled(bool enabled) const {
    if (QWidget* widget = Native::GetWidget(*this)) widget->setEnabled(enabled);
}

bool WindowHandle::IsEnabled() const {
    QWidget* widget = Native::GetWidget(*this);
    return widget && widget->isEnabled();
}

void WindowHandle::Invalidate() const {
    if (QWidget* widget = Native::GetWidget(*this)) widget->update();
}

void WindowHandle::SetFocus() const {
    QWidget* widget = Native::GetWidget(*this);
    if (!widget) return;
    // The focus of an inactive window is only remembered, so the window has to come forward.
    if (!widget->isActiveWindow()) {
        // Until Qt reports a focus widget again, GetFocus answers with this one.
        Native::pendingFocus = *this;
        // Activates only while the program already has an active window, so that it does not come
        // forward over another program.
        if (QApplication::activeWindow()) widget->activateWindow();
    }
    widget->setFocus();
}

bool WindowHandle::HasFocus() const {
    // A window that a focused one owns is another window.
    for (WindowHandle focus = GetFocus(); focus; focus = focus.GetParent()) {
        if (focus == *this) return true;
    }
    return false;
}

WindowHandle WindowHandle::GetFocus() {
    QWidget* widget = QApplication::focusWidget();
    if (!widget) return Native::pendingFocus;
    // While the menu bar has the keyboard, the focus from before still counts; otherwise a command
    // chosen there would not find the view it is meant for.
    return qobject_cast<QMenuBar*>(widget) ? Native::focusBeforeMenu : Native::FindHandle(widget);
}

void WindowHandle::SetCapture() const {
    if (QWidget* widget = Native::GetWidget(*this)) widget->grabMouse();
}

void WindowHandle::ReleaseCapture() const {
    QWidget* widget = Native::GetWidget(*this);
    // A capture that another widget holds is left alone.
    if (widget && QWidget::mouseGrabber() == widget) widget->releaseMouse();
}

void WindowHandle::SetCursor(CursorShape shape) const {
    // Indexed by CursorShape, so the order must follow that enum: Move is 4 and gives
    // SizeAllCursor, Hidden is 8 and gives BlankCursor. A new shape needs its entry at the same
    // place.
    static constexpr Qt::CursorShape shapes[] = {
        Qt::ArrowCursor,   Qt::WaitCursor,    Qt::CrossCursor, Qt::PointingHandCursor, Qt::SizeAllCursor,
        Qt::SizeHorCursor, Qt::SizeVerCursor, Qt::IBeamCursor, Qt::BlankCursor,
    };
    if (QWidget* widget = Native::GetWidget(*this)) widget->setCursor(shapes[size_t(shape)]);
}

QString Native::ToQt(const String& text) {
    // The length is passed along, so the text does not end at a null character within it.
    return QString::fromUtf16(text.GetText(), qsizetype(text.GetLength()));
}

QString Native::ToQtLabel(const String& text) {
    // A single mark would underline the next letter; doubled, it is shown as itself.
    return ToQt(text).replace("&", "&&");
}

QString Native::ToQtLabel(const String& text, std::vector<QKeySequence>& taken) {
    const QString label = ToQt(text);
    // The first pass tries only letters and digits that begin a word, the second all of them. With
    // S taken, "Save as" becomes "Save &as", and "Save" becomes "S&ave" in the second pass.
    for (bool startsWord : {true, false}) { // the first letters are found fastest
        for (int i = 0; i < label.size(); ++i) {
            if (!label[i].isLetterOrNumber()) continue;
            if (startsWord && i > 0 && label[i - 1].isLetterOrNumber()) continue;
            QKeySequence key = QKeySequence::mnemonic("&" + label.mid(i, 1));
            if (std::ranges::count(taken, key)) continue;
            // The caller's list grows, so several labels can be given different letters one after
            // the other.
            taken.push_back(key);
            // Both halves are doubled before they are joined, which leaves the new mark single.
            return label.left(i).replace("&", "&&") + "&" + label.mid(i).replace("&", "&&");
        }
    }
    // With no letter free, the label goes without one.
    return ToQtLabel(text);
}

void Native::SetLabel(QAbstractButton& button, const String& text) {
    std::vector<QKeySequence> taken;
    for (const auto* other : button.window()->findChildren<QAbstractButton*>()) {
        // The button's own shortcut is left out, so it can keep its letter when it is labelled
        // again. Buttons labelled earlier have the first choice: after "Save" has taken S, "Send"
        // becomes "S&end".
        if (other != &button) taken.push_back(other->shortcut());
    }
    button.setText(ToQtLabel(text, taken));
}

String Native::FromQt(const QString& text) {
    return String::FromView(std::u16string_view(reinterpret_cast<const char16_t*>(text.utf16()), size_t(text.size())));
}

} // namespace Core::Windows
