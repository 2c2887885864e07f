#pragma once

#include "UI/Gx/Overlays/PrimitiveFont.h"
#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

/// The widgets of one 3-D view: hands them the host's input and draws them. Everything happens under the view gate.
class GxUiSpace final {
  public:
    using MouseEvent = GxUiWindow::MouseEvent;
    using Color = Core::Types::Color;
    using Image = Core::Imaging::Image;
    using Vector2f = GxUiWindow::Vector2f;
    using Vector2i = GxUiWindow::Vector2i;

    /// Sizes are in 1/96 inch.
    struct Theme {
        uint32_t textHeight = 16;
        uint32_t sliderTrackThickness = 7;
        uint32_t sliderHandleWidth = 6;
        uint32_t sliderHandleHeight = 17;
        uint32_t scrollbarThickness = 14;
        Color hover = {255, 255, 255, 16}; // added
        Color foreground = {255, 255, 255};
        Color trackFill = {128, 128, 128};
        Color track = {0, 0, 0};
        Color selection = {110, 119, 110};
        Color invalidText = {255, 92, 92};
        // Brightness.
        float disabled = 0.4f, normal = 0.75f, hot = 1;
    };
    const Theme theme;

    explicit GxUiSpace(Core::Windows::Window& host);
    GxUiSpace(const GxUiSpace&) = delete;
    /// All windows are gone by then.
    ~GxUiSpace();

    Core::Windows::Window& GetHost() const { return host_; }
    float GetDpiScale() const { return host_.GetDpiScale(); }
    /// Pixels for a size in 1/96 inch.
    int32_t ToPixels(uint32_t size) const { return int32_t(float(size) * GetDpiScale() + 0.5f); }
    /// As high as texts are on this screen, so it is drawn at scale 1. Null when there is no typeface.
    Gx::PrimitiveFont* GetFont(bool isBold = false);
    /// White from transparent to opaque, and all hues.
    const Image* GetAlphaRamp() const { return alphaRamp_.Get(); }
    const Image* GetHueRamp() const { return hueRamp_.Get(); }

    // What the host was told. False when no window used it.
    bool OnMouse(MouseEvent kind, Vector2i position, Vector2f wheel, uint32_t modifiers);
    bool OnKey(uint32_t key, bool down, uint32_t modifiers);
    bool OnCharacter(char16_t character);

    /// How long the caret of a text is shown, and then hidden; ms.
    static constexpr uint32_t CaretBlinkTime = 500;
    /// Whether a caret has come or gone since the last picture.
    bool HasBlinked() const;
    /// Above what the buffer holds.
    void Paint(Gx::PrimitiveBuffer& buffer, uint32_t width, uint32_t height);

    /// The topmost visible window at the position, or null.
    GxUiWindow* FindWindow(Vector2i position) const;
    /// Whether a button is held down that was pressed in the window, or in one that stands in it.
    bool IsPressed(const GxUiWindow& window) const;
    /// Grows with every press of a button, so that what belongs to one can be told.
    uint32_t GetPressCount() const { return pressCount_; }
    /// Of the last press, release, or move without a button.
    Vector2i GetMousePoint() const { return mousePoint_; }
    void SetMousePoint(Vector2i position) { mousePoint_ = position; }

    /// The release went elsewhere: to a dialog that the press has opened, or to a drag and drop.
    void LoseGrab();

    /// Keys go there first; null for nowhere.
    void SetFocus(GxUiWindow* window);
    GxUiWindow* GetFocus() const { return focus_; }

  private:
    friend class GxUiWindow;
    enum class Button : uint8_t { None, Left, Middle, Right };
    static Button GetButton(MouseEvent kind);

    void Forget(GxUiWindow* window);
    bool Press(Button button, MouseEvent kind, Vector2i position, uint32_t modifiers);
    void Release(MouseEvent kind, Vector2i position, uint32_t modifiers);
    template<class F>
    bool OfferUpwards(GxUiWindow* window, F&& offer);
    template<class F>
    bool OfferToAll(F&& offer);

    Core::Windows::Window& host_;
    Core::Types::Ref<Gx::PrimitiveFont> font_, boldFont_;
    Core::Types::Ref<Image> alphaRamp_, hueRamp_;
    std::vector<GxUiWindow*> windows_; // later ones stand above
    Vector2i mousePoint_{-1, -1};
    Button grabButton_ = Button::None;
    GxUiWindow* grab_ = nullptr;
    uint32_t pressCount_ = 0;
    GxUiWindow* focus_ = nullptr;
    uint32_t lastPaint_ = 0;
};

} // namespace UI::Support
