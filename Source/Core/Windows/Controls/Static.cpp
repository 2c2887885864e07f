/*
 * Shows plain text in a QLabel that lets the mouse through. The font scale is kept in a member
 * because the measured size and the font on the screen must both follow it.
 */
#include "Core/Windows/Controls/Static.h"

#include "Core/Windows/DpiFont.h"
#include "Core/Windows/Native.h"
#include "Core/Windows/Window.h"

#include <QEvent>
#include <QLabel>

namespace Core::Windows::Controls {

Static* Static::Create(WindowHandle parent, const String& text, bool whiteBackground) {
    QWidget* host = Native::GetWidget(parent);
    if (!host) return nullptr;
    auto* label = new QLabel(host);
    label->setTextFormat(Qt::PlainText); // names typed by users are no markup
    label->setText(Native::ToQt(text));
    label->setAlignment(Qt::AlignLeft | Qt::AlignTop);
    label->setAttribute(Qt::WA_TransparentForMouseEvents);
    Window* window = Window::FromHandle(parent);
    // The parent may be no Window of this library, so the pointer is tested before its flags are
    // read.
    if (whiteBackground || (window && (window->GetFlags() & Window::DirectPainting))) {
        label->setBackgroundRole(QPalette::Base);
        label->setAutoFillBackground(true);
    }
    auto* result = new Static;
    result->Attach(label);
    return result;
}

Vector2i Static::GetPreferredSize() const {
    // Measured at 96 dpi whatever the screen, so the result is in 1/96 inch, while SetFontScale
    // takes the font for the actual dpi.
    return DpiFont::Get(96, false, scale_).MeasureText(GetText()) + Vector2i{2, 1};
}

void Static::SetWrapped() {
    static_cast<QLabel*>(Native::GetWidget(*this))->setWordWrap(true);
}

void Static::SetTextColor(Types::Color color) {
    QWidget* label = Native::GetWidget(*this);
    // A changed copy has to be set again, since the label's own palette can't be altered in place.
    QPalette palette = label->palette();
    palette.setColor(label->foregroundRole(), QColor(color.red, color.green, color.blue));
    label->setPalette(palette);
}

void Static::SetFontScale(float scale) {
    scale_ = scale;
    Native::GetWidget(*this)->setFont(DpiFont::Get(GetDpi(), false, scale).GetFont());
}

} // namespace Core::Windows::Controls
