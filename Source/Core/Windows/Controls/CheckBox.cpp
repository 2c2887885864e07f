/*
 * Puts a QCheckBox into the parent's widget and turns its clicks into the command of the window
 * attached to it.
 */
#include "Core/Windows/Controls/CheckBox.h"

#include "Core/Windows/Native.h"

#include <QCheckBox>

namespace Core::Windows::Controls {

CheckBox* CheckBox::Create(WindowHandle parent, const String& text, uint16_t identifier, bool whiteBackground) {
    QWidget* host = Native::GetWidget(parent);
    if (!host) return nullptr;
    auto* box = new QCheckBox(host);
    Native::SetLabel(*box, text);
    if (whiteBackground) {
        box->setBackgroundRole(QPalette::Base);
        box->setAutoFillBackground(true);
    }
    auto* result = new CheckBox;
    // Qt emits clicked for the user's action but not for setChecked, so SetChecked sends no
    // command.
    QObject::connect(box, &QCheckBox::clicked, [result] { result->SendCommand(); });
    result->Attach(box, identifier);
    return result;
}

Vector2i CheckBox::GetPreferredSize() const {
    QSize size = Native::GetWidget(*this)->sizeHint();
    // The hint is divided by the DPI scale and rounded: 31 at a scale of 1.5 becomes 21.
    float scale = GetDpiScale();
    return {int32_t(float(size.width()) / scale + 0.5f), int32_t(float(size.height()) / scale + 0.5f)};
}

bool CheckBox::IsChecked() const {
    return static_cast<QCheckBox*>(Native::GetWidget(*this))->isChecked();
}

void CheckBox::SetChecked(bool checked) {
    static_cast<QCheckBox*>(Native::GetWidget(*this))->setChecked(checked);
}

} // namespace Core::Windows::Controls
