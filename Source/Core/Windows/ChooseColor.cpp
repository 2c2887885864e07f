/*
 * Shows Qt's own modal colour dialog over an owner window and passes the choice back through the
 * caller's colour.
 */
#include "Core/Windows/ChooseColor.h"

#include "Core/Windows/ModalLoop.h"
#include "Core/Windows/Native.h"

#include <QColorDialog>

namespace Core::Windows {

bool ChooseColor::Show(WindowHandle owner, Types::Color& color) {
    QColorDialog dialog(QColor(color.red, color.green, color.blue), Native::GetWidget(owner));
    dialog.setOption(QColorDialog::DontUseNativeDialog);
    ModalScope scope(owner);
    if (dialog.exec() != QDialog::Accepted) return false;
    QColor chosen = dialog.selectedColor();
    // Only red, green and blue went into the dialog, so the caller's alpha is carried over.
    color = Types::Color(uint8_t(chosen.red()), uint8_t(chosen.green()), uint8_t(chosen.blue()), color.alpha);
    return true;
}

} // namespace Core::Windows
