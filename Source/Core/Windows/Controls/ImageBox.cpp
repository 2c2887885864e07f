/*
 * Draws a picture and treats it as a button: a press captures the mouse and swaps the picture, and
 * a release over the box calls the callback.
 */
#include "Core/Windows/Controls/ImageBox.h"

#include "Core/Windows/Gdi.h"

namespace Core::Windows::Controls {

ImageBox* ImageBox::Create(WindowHandle parent, Types::Ref<Image> image, Types::Ref<Image> pressedImage) {
    return Window::Create(std::unique_ptr<ImageBox>(new ImageBox(std::move(image), std::move(pressedImage))), parent,
                          String(), Child | Borderless);
}

void ImageBox::OnMouse(Event&, MouseEvent kind, const Vector2i& position, const Vector2f&, uint32_t) {
    // The second press of a quick pair arrives as a double click and has to count as a press as
    // well.
    if (kind == MouseEvent::LeftDown || kind == MouseEvent::LeftDoubleClick) {
        // With the capture, a release outside the box still arrives here and ends the pressed
        // state.
        SetCapture();
        pressed_ = true;
        Invalidate();
    } else if (kind == MouseEvent::LeftUp && pressed_) {
        ReleaseCapture();
        pressed_ = false;
        Invalidate();
        if (GetClientBounds().Contains(position) && clicked) clicked();
    }
}

void ImageBox::OnPaint(Event&, Gdi& context) {
    if (GetFlags() & DirectPainting) context.FillRect(GetClientBounds(), Types::Color::White());
    const Image* image = pressed_ && pressedImage_ ? pressedImage_.Get() : image_.Get();
    if (!image) return;
    auto getLength = [this](uint32_t length) {
        // The scaled length is cut to whole units before the DPI scale applies: 25 at scale 0.5
        // gives 12, then 18 at a DPI scale of 1.5.
        return int32_t(float(int32_t(float(length) * scale)) * GetDpiScale() + 0.5f);
    };
    Rect target =
        stretch ? GetClientBounds() : Rect::FromSize(0, 0, getLength(image->GetWidth()), getLength(image->GetHeight()));
    context.DrawPixels(image->GetPixels().data(), image->HasAlpha(), image->GetWidth(), image->GetHeight(), target);
}

} // namespace Core::Windows::Controls
