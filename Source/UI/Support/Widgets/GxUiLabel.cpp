/*
 * Shows text on one line, or breaks it into several by measuring it with the space's font. SetText
 * fills lines_, and both the preferred height and the drawing follow from their number.
 */
#include "UI/Support/Widgets/GxUiLabel.h"

#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support {

Core::Types::Composite::Vector2i GxUiLabel::GetPreferredSize() const {
    // A label without lines still asks for the height of one.
    return {0, ToPixels(GetSpace().theme.textHeight) * int32_t(std::max(lines_.size(), size_t(1)))};
}

void GxUiLabel::SetText(const String& text, uint32_t width) {
    constexpr size_t MaximumLineCount = 4;
    // Without a font nothing can be measured, and the text stays on this single line.
    SetText(text);
    Gx::PrimitiveFont* font = GetSpace().GetFont();
    if (!font) return;
    const float limit = float(ToPixels(width));
    lines_.clear();
    std::u16string_view rest = text.View();
    while (!rest.empty()) {
        if (lines_.size() == MaximumLineCount) {
            String& last = lines_.back();
            // Text is left over after the last line, so "red, blue, " becomes "red, blue..".
            last = String::FromView(last.View().substr(0, last.View().find_last_not_of(u" ,") + 1)) + u"..";
            break;
        }
        size_t end = 0;
        for (size_t next = 0; next < rest.size();) {
            // Steps past the next space, or to the end if there is none: for "ab cd" next is 3,
            // then 5.
            next = std::min(rest.find(u' ', next), rest.size() - 1) + 1;
            // The first word is taken even if it is too wide; otherwise end would stay 0 and the
            // outer loop would never finish.
            if (end && font->MeasureText(rest.substr(0, next), 1) > limit) break;
            end = next;
        }
        lines_.push_back(String::FromView(rest.substr(0, end)));
        rest.remove_prefix(end);
    }
}

void GxUiLabel::OnDraw(Buffer& buffer, DrawState state) {
    Gx::PrimitiveFont* font = GetSpace().GetFont();
    if (!font) return;
    // Also keeps the division below from being by zero.
    if (lines_.empty()) return;
    const int32_t height = GetHeight() / int32_t(lines_.size());
    float width = float(GetWidth()), y = float((height - int32_t(font->GetHeight())) / 2);
    state.color = Color::White();
    for (const String& line : lines_) {
        if (alignment_ == Alignment::Left) {
            font->DrawText(buffer, state, line.View(), {0, y}, 1, width);
        } else {
            font->DrawRightAlignedText(buffer, state, line.View(), {width, y}, 1, width);
        }
        y += float(height);
    }
}

} // namespace UI::Support
