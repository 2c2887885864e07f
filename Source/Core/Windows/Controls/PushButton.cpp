#include "Core/Windows/Controls/PushButton.h"

#include "Core/Windows/DpiFont.h"
#include "Core/Windows/Native.h"

#include <QPushButton>

namespace Core::Windows::Controls {

PushButton* PushButton::Create(WindowHandle parent, const String& text, uint16_t identifier, bool isDefault) {
    QWidget* host = Native::GetWidget(parent);
    if (!host) return nullptr;
    auto* button = new QPushButton(host);
    Native::SetLabel(*button, text);
    button->setDefault(isDefault);
    auto* result = new PushButton;
    QObject::connect(button, &QPushButton::clicked, [result] { result->SendCommand(); });
    result->Attach(button, identifier);
    return result;
}

Vector2i PushButton::GetPreferredSize() const {
    Vector2i text = DpiFont::Get(96, false).MeasureText(GetText());
    return {std::max(text.x + 28, 75), text.y + 8};
}

void PushButton::Click() {
    static_cast<QPushButton*>(Native::GetWidget(*this))->click();
}

} // namespace Core::Windows::Controls
