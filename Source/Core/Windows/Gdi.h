#pragma once

#include "Core/Types/Color.h"
#include "Core/Windows/WindowHandle.h"

class QPainter;

namespace Core::Windows {

/// What a window draws with while it is painted.
class Gdi {
  public:
    enum Alignment : int32_t { Left = 0, Centre = 1, Right = 2 };
    enum TextMode : int32_t {
        SingleLine = 0, // cut at a word when it doesn't fit
        FitOrWrap = 2,  // one line if it fits, else several
    };

    Gdi(QPainter& painter, uint32_t dpi)
        : painter_(painter)
        , dpi_(dpi) {}

    uint32_t GetDpi() const { return dpi_; }
    void SetBold(bool bold) { bold_ = bold; }
    void SetTextColor(Types::Color color) { textColor_ = color; }

    Vector2i MeasureText(const String& text) const;
    void DrawText(const String& text, const Rect& rect, int32_t alignment, int32_t mode);
    void FillRect(const Rect& rect, Types::Color color);
    /// Stretched into the rectangle. The rows are packed; with alpha the colours are not premultiplied.
    void DrawPixels(const Types::Color* pixels, bool alpha, uint32_t width, uint32_t height, const Rect& destination,
                    bool bottomUp = false);

    static Vector2i MeasureWrappedText(WindowHandle window, const String& text, float width);

  private:
    QPainter& painter_;
    uint32_t dpi_;
    bool bold_ = false;
    Types::Color textColor_;
};

} // namespace Core::Windows
