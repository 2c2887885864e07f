/*
 * Shows a modal Qt message box with the caller's buttons and turns the clicked one back into its
 * index in the caller's list, returning only once the box has closed.
 */
#include "Core/Windows/Dialogs/MessageBox.h"

#include "Core/Windows/ModalLoop.h"
#include "Core/Windows/Native.h"

#include <QMessageBox>
#include <QPushButton>

namespace Core::Windows::Dialogs {

int32_t MessageBox::Show(WindowHandle owner, const String& title, const String& text, Icon icon,
                         std::initializer_list<String> buttons) {
    static constexpr QMessageBox::Icon icons[] = {QMessageBox::Information, QMessageBox::Question, QMessageBox::Warning,
                                                  QMessageBox::Critical};
    QMessageBox box(icons[size_t(icon)], Native::ToQt(title), Native::ToQt(text), QMessageBox::NoButton,
                    Native::GetWidget(owner));
    box.setTextFormat(Qt::PlainText);
    QList<QAbstractButton*> added;
    std::vector<QKeySequence> taken;
    // Buttons of one role stay in the order of their addition.
    for (const String& button : buttons) {
        added += box.addButton(Native::ToQtLabel(button, taken), QMessageBox::ActionRole);
    }
    if (!added.isEmpty()) {
        box.setDefaultButton(static_cast<QPushButton*>(added.first()));
        box.setEscapeButton(added.last());
    }
    // Lives until the function returns, so it covers the whole run of the box.
    ModalScope scope(owner);
    box.exec();
    int32_t chosen = int32_t(added.indexOf(box.clickedButton()));
    // indexOf gives -1 when the clicked button is not one of the added ones, and that counts as
    // the last: with three buttons the result is 2. An empty list gives -1.
    return chosen < 0 ? int32_t(added.size()) - 1 : chosen;
}

} // namespace Core::Windows::Dialogs
