/*
 * Translates Qt's keys, modifiers and cursor positions into the program's own. GetKeyCode covers
 * the keys without a character, and GetAcceleratorCode builds on it, adding letters, digits and a
 * few signs pressed with Control. Where the layout yields neither a Latin character nor such a
 * sign, the place of the key on the keyboard decides.
 */
#include "Core/Windows/Native.h"
#include "Core/Windows/Window.h"

#include <QCursor>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QWidget>
#include <string_view>

namespace Core::Windows {

uint16_t Native::GetKeyCode(const QKeyEvent& event) {
    int key = event.key();
    // Needs F1 to F12 to be consecutive in Key as they are in Qt: F3 becomes Key::F1 + 2.
    if (key >= Qt::Key_F1 && key <= Qt::Key_F12) return uint16_t(Key::F1 + key - Qt::Key_F1);
    switch (key) {
    case Qt::Key_Shift:
    case Qt::Key_Control:
        return Key::ShiftOrControl;
    case Qt::Key_Backspace:
        return Key::Backspace;
    case Qt::Key_Tab:
    // Qt reports Shift+Tab as Backtab; both give the same code, and Shift has to be read from the
    // modifiers.
    case Qt::Key_Backtab:
        return Key::Tab;
    case Qt::Key_Return:
    case Qt::Key_Enter:
        return Key::Return;
    case Qt::Key_Escape:
        return Key::Escape;
    case Qt::Key_Home:
        return Key::Home;
    case Qt::Key_End:
        return Key::End;
    case Qt::Key_Left:
        return Key::Left;
    case Qt::Key_Right:
        return Key::Right;
    case Qt::Key_Delete:
        return Key::Delete;
    default:
        return Key::None;
    }
}

/// The Latin letter or digit on the key, for layouts that have none there. 0 for other keys.
static int GetLatinKey(const QKeyEvent& event) {
    constexpr struct {
        uint32_t first; // codes of the X server
        std::string_view keys;
    } Rows[] = {{10, "1234567890"}, {24, "QWERTYUIOP"}, {38, "ASDFGHJKL"}, {52, "ZXCVBNM"}};
    for (const auto& row : Rows) {
        // Unsigned, so a code below the row's first wraps to a huge number and fails the same
        // test. Code 26 is no place in the first row (16), but place 2 in the second: E.
        uint32_t place = event.nativeScanCode() - row.first;
        if (place < row.keys.size()) return row.keys[place];
    }
    return 0;
}

uint16_t Native::GetAcceleratorCode(const QKeyEvent& event) {
    uint16_t code = GetKeyCode(event);
    // These are accelerators without Control too; the keys below need it.
    if (code == Key::Return || code == Key::Delete || code == Key::Escape || code >= Key::F1) return code;
    if (!(event.modifiers() & Qt::ControlModifier)) return 0;
    int key = event.key();
    bool isLatin = (key >= Qt::Key_A && key <= Qt::Key_Z) || (key >= Qt::Key_0 && key <= Qt::Key_9);
    // The test for 128 must come before the cast: the Cyrillic key 0x42B would be cut to 0x2B,
    // which is a plus.
    bool isSign = key < 128 && std::string_view("=+,-.").find(char(key)) != std::string_view::npos;
    if (!isLatin && !isSign) key = GetLatinKey(event);
    if (key >= Qt::Key_A && key <= Qt::Key_Z) {
        // The case of the letter carries Shift: Control+S gives 's', Control+Shift+S gives 'S'.
        // Digits and signs come out the same with or without it.
        return uint16_t(event.modifiers() & Qt::ShiftModifier ? key : key - 'A' + 'a');
    }
    // Plus and equals share a key on many keyboards.
    if (key == Qt::Key_Equal) return '+';
    if (key >= Qt::Key_0 && key <= Qt::Key_9) return uint16_t(key);
    return key == '+' || key == ',' || key == '-' || key == '.' ? uint16_t(key) : 0;
}

bool Native::IsMenuFocus(const QEvent& focusEvent) {
    Qt::FocusReason reason = static_cast<const QFocusEvent&>(focusEvent).reason();
    return reason == Qt::PopupFocusReason || reason == Qt::MenuBarFocusReason;
}

bool Native::IsMouseHeld() {
    // A pressed button alone is not enough: once the widget that took the press is hidden, the
    // mouse no longer counts as held.
    return QGuiApplication::mouseButtons() != Qt::NoButton && pressedWidget && pressedWidget->isVisible();
}

uint32_t Native::GetModifiers(int qtModifiers) {
    uint32_t modifiers = 0;
    if (qtModifiers & Qt::ShiftModifier) modifiers |= Window::Shift;
    if (qtModifiers & Qt::ControlModifier) modifiers |= Window::Control;
    if (qtModifiers & Qt::AltModifier) modifiers |= Window::Alt;
    return modifiers;
}

uint32_t Window::GetModifiers() {
    // Asks the system for the present state; keyboardModifiers() would give that of the last event
    // handled.
    return Native::GetModifiers(QGuiApplication::queryKeyboardModifiers().toInt());
}

Vector2i Window::GetCursorPosition() {
    QPoint position = QCursor::pos();
    return {position.x(), position.y()};
}

void Window::SetCursorPosition(Vector2i screenPosition) {
    QCursor::setPos(screenPosition.x, screenPosition.y);
}

} // namespace Core::Windows
