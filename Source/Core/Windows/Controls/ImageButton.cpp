/*
 * Draws a push button with a picture above its text. The nested widget paints the style's button
 * without a label, then the picture in the size that fits the current DPI, then the text. A click
 * is passed on as the window's command.
 */
#include "Core/Windows/Controls/ImageButton.h"

#include "Core/Windows/DpiFont.h"
#include "Core/Windows/Native.h"

#include <QPainter>
#include <QPushButton>
#include <QStyleOptionButton>

namespace Core::Windows::Controls {

class ImageButton::Widget final : public QPushButton {
  public:
    Widget(QWidget* parent, ImageButton& button, Types::Ref<Imaging::Image> image, uint32_t imageScale)
        : QPushButton(parent)
        , button_(button)
        , size_{int32_t(image->GetWidth() / imageScale), int32_t(image->GetHeight() / imageScale)}
        , images_(Imaging::ScaledImageSet::Create(std::move(image))) {}

    Vector2i GetImageSize() const { return size_; }

  protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        QStyleOptionButton option;
        initStyleOption(&option);
        // The style would otherwise centre the label over the picture; the text is drawn
        // separately at the end.
        option.text.clear();
        style()->drawControl(QStyle::CE_PushButton, &option, &painter, this);
        float scale = button_.GetDpiScale();
        Imaging::PixelSize size{uint32_t(float(size_.x) * scale + 0.5f), uint32_t(float(size_.y) * scale + 0.5f)};
        int textHeight = text().isEmpty() ? 0 : fontMetrics().height();
        // Picture and text are centred as one block: with a height of 80, a picture of 36 and a
        // text line of 16, the picture starts at 14.
        int top = (height() - int(size.height) - textHeight) / 2;
        if (Types::Ref<Imaging::Image> image = images_->Select(size)) {
            // QImage only refers to these pixels, so the image must stay alive until it is drawn.
            // Width and height are those requested, which relies on Select returning exactly that
            // size.
            QImage picture(reinterpret_cast<const uchar*>(image->GetPixels().data()), int(size.width), int(size.height),
                           image->HasAlpha() ? QImage::Format_ARGB32 : QImage::Format_RGB32);
            // The painter keeps this opacity, so the text of a disabled button is dimmed too.
            painter.setOpacity(isEnabled() ? 1 : 0.4);
            painter.drawImage((width() - int(size.width)) / 2, top, picture);
        }
        style()->drawItemText(&painter, QRect(0, top + int(size.height), width(), textHeight), Qt::AlignCenter,
                              palette(), isEnabled(), text(), QPalette::ButtonText);
    }

  private:
    ImageButton& button_;
    // Must stay declared before images_: members are initialised in this order, and images_ takes
    // the image from which the size is read.
    Vector2i size_;
    Types::Ref<Imaging::ScaledImageSet> images_;
};

ImageButton* ImageButton::Create(WindowHandle parent, const String& text, Types::Ref<Imaging::Image> image,
                                 uint32_t imageScale, uint16_t identifier) {
    QWidget* host = Native::GetWidget(parent);
    if (!host || !image) return nullptr;
    auto* result = new ImageButton;
    auto* button = new Widget(host, *result, std::move(image), imageScale);
    button->setText(Native::ToQt(text));
    QObject::connect(button, &QPushButton::clicked, [result] { result->SendCommand(); });
    result->Attach(button, identifier);
    return result;
}

Vector2i ImageButton::GetPreferredSize() const {
    Vector2i image = static_cast<Widget*>(Native::GetWidget(*this))->GetImageSize();
    Vector2i text = GetText().IsEmpty() ? Vector2i{} : DpiFont::Get(96, false).MeasureText(GetText());
    // A picture of 32 by 32 with a text of 40 by 16 gives 73 by 60; here the text decides the
    // width.
    return {std::max(text.x + 33, image.x + 12), text.y + image.y + 12};
}

} // namespace Core::Windows::Controls
