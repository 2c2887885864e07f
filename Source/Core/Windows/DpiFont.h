#pragma once

#include "Core/Windows/WindowHandle.h"

class QFont;

namespace Core::Windows {

/// The user's font for windows at one DPI. Fonts are shared, may be asked for on any thread and live as long as the
/// program.
class DpiFont : public Destructable {
  public:
    static const DpiFont& Get(uint32_t dpi, bool bold, float scale = 1);
    ~DpiFont() override;

    /// On one line.
    Vector2i MeasureText(const String& text) const;
    /// Broken into lines between words.
    Vector2i MeasureWrappedText(const String& text, float width) const;
    int32_t GetHeight() const;
    const QFont& GetFont() const { return *font_; }

  private:
    DpiFont(uint32_t dpi, bool bold, float scale);

    uint32_t dpi_;
    bool bold_;
    float scale_;
    std::unique_ptr<QFont> font_;
};

} // namespace Core::Windows
