/*
 * Wraps a QPushButton whose clicks are passed on through SendCommand. A confirming button takes
 * the focus by Tab only, and its widget reads that same focus policy to decide whether an EditBox
 * being typed in must commit before a press goes through.
 */
#include "Core/Windows/Controls/PushButton.h"

#include "Core/Windows/Controls/EditBox.h"
#include "Core/Windows/DpiFont.h"
#include "Core/Windows/Native.h"

#include <QEvent>
#include <QPushButton>

namespace Core::Windows::Controls {

class PushButton::Widget final : public QPushButton {
  public:
    using QPushButton::QPushButton;

  protected:
    bool event(QEvent* event) override {
        const QEvent::Type type = event->type();
        const bool isPressed =
            type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick || type == QEvent::Shortcut;
        // When the commit is refused the press counts as handled and Qt never sees it, so no click
        // follows. A double click is included because Qt sends it in place of the second press.
        return (isPressed && focusPolicy() == Qt::TabFocus && !TakeTypedText()) || QPushButton::event(event);
    }

  private:
    static bool TakeTypedText() {
        auto* box = dynamic_cast<EditBox*>(SubClassWindow::FromHandle(WindowHandle::GetFocus()));
        return !box || box->Commit(false);
    }
};

PushButton* PushButton::Create(WindowHandle parent, const String& text, uint16_t identifier, bool isDefault) {
    QWidget* host = Native::GetWidget(parent);
    if (!host) return nullptr;
    auto* button = new Widget(host);
    Native::SetLabel(*button, text);
    button->setDefault(isDefault);
    auto* result = new PushButton;
    QObject::connect(button, &QPushButton::clicked, [result] { result->SendCommand(); });
    result->Attach(button, identifier);
    if (isDefault) result->SetConfirming();
    return result;
}

void PushButton::SetConfirming() {
    // A click that took the focus would end the typing, and a refused text be gone.
    Native::GetWidget(*this)->setFocusPolicy(Qt::TabFocus);
}

Vector2i PushButton::GetPreferredSize() const {
    Vector2i text = DpiFont::Get(96, false).MeasureText(GetText());
    // A text 40 wide and 15 high gives 75 by 23, as 68 is under the least width.
    return {std::max(text.x + 28, 75), text.y + 8};
}

void PushButton::Click() {
    static_cast<QPushButton*>(Native::GetWidget(*this))->click();
}

} // namespace Core::Windows::Controls
