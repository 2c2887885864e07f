/*
 * Holds a line of text and its alignment for drawing inside a parent window; SetText copies the
 * string and does nothing else, so asking for a new layout or a redraw is up to the caller.
 */
#pragma once

#include "UI/Support/GxUiWindow.h"

namespace UI::Support {

/// One line of text; what doesn't fit is left out.
class GxUiLabel final : public GxUiWindow {
  public:
    enum class Alignment : uint8_t { Left, Right };
    explicit GxUiLabel(GxUiWindow& parent, Alignment alignment = Alignment::Left)
        : GxUiWindow(parent, 0)
        , alignment_(alignment) {}

    void SetText(const String& text) { text_ = text; }
    const String& GetText() const { return text_; }

    Vector2i GetPreferredSize() const override;
    void OnDraw(Buffer& buffer, DrawState state) override;

  private:
    Alignment alignment_;
    String text_;
};

} // namespace UI::Support
