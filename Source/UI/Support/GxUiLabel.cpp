/*
 * Draws one line of text, centred vertically and aligned left or right.
 */
#include "UI/Support/GxUiLabel.h"

#include "UI/Support/GxUiSpace.h"

namespace UI::Support {

Core::Types::Composite::Vector2i GxUiLabel::GetPreferredSize() const {
    // Asks for no width of its own, only for the height of a line.
    return {0, ToPixels(GetSpace().theme.textHeight)};
}

void GxUiLabel::OnDraw(Buffer& buffer, DrawState state) {
    Gx::PrimitiveFont* font = GetSpace().GetFont();
    if (!font) return;
    // Whole pixels: height 20 and font height 15 give 2.
    float width = float(GetWidth()), y = float((GetHeight() - int32_t(font->GetHeight())) / 2);
    state.color = Color::White();
    if (alignment_ == Alignment::Left) {
        font->DrawText(buffer, state, text_.View(), {0, y}, 1, width);
    } else {
        font->DrawRightAlignedText(buffer, state, text_.View(), {width, y}, 1, width);
    }
}

} // namespace UI::Support
