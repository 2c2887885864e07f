/*
 * Declares a picture button and the interface that hears its clicks. The button keeps its size
 * unscaled and converts it when asked, so it follows the DPI scale of its space.
 */
#pragma once

#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

class GxUiButton;

class GxUiButtonHandler {
  public:
    virtual void ButtonClicked(GxUiButton& button) = 0;

  protected:
    // Protected, so nobody can delete a handler through this interface; the button doesn't own it.
    ~GxUiButtonHandler() = default;
};

/// A picture to press. Nothing is drawn without one.
class GxUiButton final : public GxUiWindow {
  public:
    using Image = Core::Imaging::Image;
    /// The size is in 1/96 inch.
    GxUiButton(GxUiWindow& parent, Vector2i size, Ref<Image> image, GxUiButtonHandler& handler, const String& hint = {})
        : GxUiWindow(parent, 0)
        , handler_(handler)
        , size_(size)
        , image_(std::move(image))
        , hint_(hint) {}

    // A null image leaves only the hover highlight.
    void SetImage(Ref<Image> image) { image_ = std::move(image); }
    void SetEnabled(bool enabled) { isEnabled_ = enabled; }
    bool IsEnabled() const { return isEnabled_; }

    String GetHint() const override { return hint_; }
    Vector2i GetPreferredSize() const override;
    bool OnMouse(MouseEvent kind, Vector2i position, Vector2f wheel, uint32_t modifiers) override;
    void OnDraw(Buffer& buffer, DrawState state) override;

  private:
    // Held by reference, so the handler has to exist for as long as clicks can arrive.
    GxUiButtonHandler& handler_;
    Vector2i size_;
    Ref<Image> image_;
    const String hint_;
    bool isEnabled_ = true;
    // True from a press while enabled until the next release, wherever the cursor is by then.
    bool isPressed_ = false;
};

} // namespace UI::Support
