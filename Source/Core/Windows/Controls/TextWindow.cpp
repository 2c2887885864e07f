/*
 * Sets up a QPlainTextEdit from the given flags and attaches it to a new TextWindow. Its text
 * changes are handed to PostCallback instead of calling the function directly.
 */
#include "Core/Windows/Controls/TextWindow.h"

#include "Core/Windows/Native.h"

#include <QPlainTextEdit>

namespace Core::Windows::Controls {

TextWindow* TextWindow::Create(WindowHandle parent, uint32_t flags, std::function<void()> changed) {
    QWidget* host = Native::GetWidget(parent);
    if (!host) return nullptr;
    auto* edit = new QPlainTextEdit(host);
    edit->setReadOnly(flags & ReadOnly);
    edit->setTabChangesFocus(true);
    edit->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
    if (!(flags & ClientEdge)) edit->setFrameShape(QFrame::NoFrame);
    auto* result = new TextWindow;
    result->Attach(edit);
    // An empty std::function would throw when called, so nothing is connected without one.
    if (changed) {
        QObject::connect(edit, &QPlainTextEdit::textChanged, [result, changed] { result->PostCallback(changed); });
    }
    return result;
}

} // namespace Core::Windows::Controls
