#pragma once

#include "Core/Imaging/Image.h"
#include "Core/Windows/Window.h"

namespace Core::Windows::Controls {

/// A picture that may be clicked.
class ImageBox final : public Window {
  public:
    using Image = Core::Imaging::Image;

    /// The second picture is shown while the button is held; it may be null.
    static ImageBox* Create(WindowHandle parent, Types::Ref<Image> image, Types::Ref<Image> pressedImage = {});

    /// Called when the button is released over the box in which it was pressed.
    std::function<void()> clicked;
    /// Fills the box; otherwise the picture has its own size times the scale.
    bool stretch = true;
    float scale = 1;

    void OnMouse(Event& event, MouseEvent kind, const Vector2i& position, const Vector2f& wheel,
                 uint32_t modifiers) override;
    void OnPaint(Event& event, Gdi& context) override;

  private:
    ImageBox(Types::Ref<Image> image, Types::Ref<Image> pressedImage)
        : image_(std::move(image))
        , pressedImage_(std::move(pressedImage)) {}

    Types::Ref<Image> image_, pressedImage_;
    bool pressed_ = false;
};

} // namespace Core::Windows::Controls
