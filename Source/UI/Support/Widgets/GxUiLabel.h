#pragma once

#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

/// Text; what doesn't fit is left out.
class GxUiLabel final : public GxUiWindow {
  public:
    enum class Alignment : uint8_t { Left, Right };
    explicit GxUiLabel(GxUiWindow& parent, Alignment alignment = Alignment::Left)
        : GxUiWindow(parent, 0)
        , alignment_(alignment) {}

    void SetText(const String& text) { lines_ = {text_ = text}; }
    /// On up to four lines that keep within a width in 1/96 inch. They end after spaces.
    void SetText(const String& text, uint32_t width);
    const String& GetText() const { return text_; }

    Vector2i GetPreferredSize() const override;
    void OnDraw(Buffer& buffer, DrawState state) override;

  private:
    Alignment alignment_;
    String text_;
    std::vector<String> lines_;
};

} // namespace UI::Support
