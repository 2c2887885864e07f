/*
 * Edits one line of text with a caret and a selection, which spans from anchor_ to caret_. Gaining
 * focus saves the text; keys and characters then change it, and each change passes through
 * HandleTextChange for validation. Losing focus restores the saved text unless Finish is running,
 * which is how Return keeps what was typed. Drawing measures each UTF-16 unit and scrolls just
 * enough to keep the caret in view.
 */
#include "UI/Support/Widgets/GxUiEditBox.h"

#include "Platform/Clock.h"
#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support {

using namespace Core::Windows;

void GxUiEditBox::SetText(const String& text) {
    text_ = text.IsNull() ? String::Empty() : text;
    caret_ = anchor_ = HasFocus() ? text_.GetLength() : 0;
}

Core::Types::Composite::Vector2i GxUiEditBox::GetPreferredSize() const {
    return {0, ToPixels(GetSpace().theme.textHeight)};
}

void GxUiEditBox::ShowCaret() {
    // OnDraw counts the blinking from here, so the caret is visible right after a key.
    lastChange_ = Platform::GetMilliseconds();
}

void GxUiEditBox::OnFocusGained() {
    // Saved before EditStarted, so that Escape brings back this text even if the handler sets
    // another one for editing.
    savedText_ = text_;
    handler_.EditStarted(*this);
    isValid_ = true;
    scrollOffset_ = 0;
    anchor_ = 0;
    // Selects the whole text, so the first character typed replaces it. This comes after
    // EditStarted because the length may have changed there.
    caret_ = text_.GetLength();
    ShowCaret();
}

void GxUiEditBox::OnFocusLost() {
    // The handler still sees the typed text here, as it is restored only afterwards.
    handler_.EditEnded(*this);
    if (!isFinishing_) RestoreText();
}

void GxUiEditBox::RestoreText() {
    SetText(savedText_);
    isValid_ = true;
}

// --- input ---

bool GxUiEditBox::OnMouse(MouseEvent kind, Vector2i, Vector2f, uint32_t) {
    if (kind == MouseEvent::LeftDown) GetSpace().SetFocus(this);
    return kind == MouseEvent::LeftDown || kind == MouseEvent::LeftUp;
}

/// Without Shift, the first key only ends the selection.
void GxUiEditBox::MoveCaret(uint32_t to, bool selects) {
    if (selects) {
        caret_ = to;
    } else if (anchor_ != caret_) {
        // The caret stays put. With "abc" selected up to a caret at 3, Left only drops the
        // selection, and the next Left moves to 2.
        anchor_ = caret_;
    } else {
        caret_ = anchor_ = to;
    }
    ShowCaret();
}

bool GxUiEditBox::DeleteSelection() {
    auto [from, to] = std::minmax(caret_, anchor_);
    if (from == to) return false;
    // Here from and to are references to caret_ and anchor_, so the text has to be removed before
    // either is assigned.
    text_.Remove(from, to - from);
    caret_ = anchor_ = from;
    return true;
}

void GxUiEditBox::Remove(uint32_t position) {
    if (!DeleteSelection()) {
        // Backspace at the start passes 0 - 1, which wraps to the largest uint32_t and ends here,
        // as does Delete at the end. Nothing is validated then.
        if (position >= text_.GetLength()) return;
        text_.Remove(position, 1);
        caret_ = anchor_ = position;
    }
    HandleTextChange();
}

// Both positions have to stay within the text, since OnDraw uses caret_ as an index.
void GxUiEditBox::HandleTextChange() {
    isValid_ = handler_.Validate(*this);
    // The handler may have set another text.
    caret_ = std::min(caret_, text_.GetLength());
    anchor_ = std::min(anchor_, text_.GetLength());
    ShowCaret();
}

void GxUiEditBox::Finish(void (GxUiEditBoxHandler::*notice)(GxUiEditBox&), const std::function<void()>& afterwards) {
    // Stays set through both calls, so OnFocusLost keeps the text if either of them moves the
    // focus.
    isFinishing_ = true;
    (handler_.*notice)(*this);
    afterwards();
    isFinishing_ = false;
}

bool GxUiEditBox::OnKey(uint32_t key, bool down, uint32_t modifiers) {
    bool selects = modifiers & Window::Shift;
    uint32_t length = text_.GetLength();
    switch (key) {
    case Key::Left:
        if (down) MoveCaret(caret_ - (caret_ > 0), selects);
        return true;
    case Key::Right:
        if (down) MoveCaret(std::min(caret_ + 1, length), selects);
        return true;
    case Key::Home:
        if (down) MoveCaret(0, selects);
        return true;
    case Key::End:
        if (down) MoveCaret(length, selects);
        return true;
    case Key::Backspace:
        if (down) Remove(caret_ - 1); // before the start there is nothing
        return true;
    case Key::Delete:
        if (down) Remove(caret_);
        return true;
    case Key::Tab:
        if (down) handler_.TabPressed(*this);
        return true;
    case Key::Return:
        // Invalid text can't be committed, but the key is still used up.
        if (down && isValid_) {
            Finish(&GxUiEditBoxHandler::Commit, [this] {
                // If the box keeps the focus, a later Escape returns to the committed text rather
                // than the one before it.
                if (HasFocus()) savedText_ = text_;
            });
        }
        return true;
    case Key::Escape:
        if (!down) {
            Finish(&GxUiEditBoxHandler::Cancel, [this] {
                // Has to be done here, because OnFocusLost doesn't restore while Finish runs.
                RestoreText();
                if (HasFocus()) GetSpace().SetFocus(nullptr);
            });
        }
        return true;
    default:
        return false;
    }
}

bool GxUiEditBox::OnCharacter(char16_t character) {
    bool isControl = character < ' ' || character == 127;
    // Control characters and those not allowed are used up without being inserted; OnKey does the
    // work of Backspace, Tab and Return.
    if (isControl || (!allowedCharacters_.IsNull() && !allowedCharacters_.Contains(character))) return true;
    // Leaves the caret where the selection began, which is where the character goes.
    DeleteSelection();
    text_.Insert(caret_, String::FromCharacter(character));
    anchor_ = ++caret_;
    HandleTextChange();
    return true;
}

// --- drawing ---

void GxUiEditBox::OnDraw(Buffer& buffer, DrawState state) {
    const GxUiSpace::Theme& theme = GetSpace().theme;
    Gx::PrimitiveFont* font = GetSpace().GetFont();
    if (!font) return;
    bool hasFocus = HasFocus();
    int32_t line = ToPixels(1), width = GetWidth(), height = GetHeight();
    if (hasFocus) {
        state.color = Color::White();
        buffer.AddRectangleOutline(state, float(-line), float(-line), float(width + 2 * line),
                                   float(height + 2 * line));
    } else if (IsCursorInside()) {
        state.color = theme.hover;
        state.blending = Buffer::Blending::AddByAlpha;
        buffer.AddRectangle(state, 0, 0, float(width), float(height));
        // Otherwise the text would be added to the background too.
        state.blending = Buffer::Blending::Off;
    }
    ++state.layer;

    std::u16string_view text = text_.View();
    std::vector<int32_t> ends = {0}; // where each unit begins, and the last one ends
    for (size_t i = 0; i < text.size(); ++i) {
        // Widths are rounded one by one, so 7.4 and 7.6 give ends of 0, 7 and 15. Text, selection
        // and caret share these positions.
        ends.push_back(ends.back() + int32_t(font->MeasureText(text.substr(i, 1), 1) + 0.5f));
    }
    int32_t total = ends.back(), caret = ends[caret_];
    if (total > width) {
        // Where the caret would be with the old offset. With a width of 100, a total of 150 and
        // offset 0, a caret at 0 gives -50, so the offset becomes 50 and the text starts at 0.
        int32_t visibleCaret = scrollOffset_ - total + width + caret;
        if (visibleCaret < 0) scrollOffset_ = total - width - caret;
        if (visibleCaret > width) scrollOffset_ = total - caret;
    } else {
        scrollOffset_ = 0;
    }
    int32_t start = width - total + scrollOffset_;
    float top = float((height - int32_t(font->GetHeight())) / 2), lineHeight = float(font->GetHeight());

    auto [selectedFrom, selectedTo] = std::minmax(caret_, anchor_);
    DrawState selection = state;
    selection.color = theme.selection;
    // The selection was copied with the lower layer, so the text lies above it.
    ++state.layer;
    for (size_t i = 0; i < text.size(); ++i) {
        int32_t x = start + ends[i], advance = ends[i + 1] - ends[i];
        // A unit that would be cut by either edge is left out whole.
        if (x < 0 || x + advance > width) continue;
        if (hasFocus && i >= selectedFrom && i < selectedTo) {
            buffer.AddRectangle(selection, float(x), top, float(advance), lineHeight);
        }
        state.color = isValid_ ? Color::White() : theme.invalidText;
        font->DrawText(buffer, state, text.substr(i, 1), {float(x), top}, 1);
    }
    // Visible for the first half of each blink cycle.
    bool isCaretShown = hasFocus && (Platform::GetMilliseconds() - lastChange_) % (2 * GxUiSpace::CaretBlinkTime) <
                                        GxUiSpace::CaretBlinkTime;
    int32_t x = start + caret;
    if (!isCaretShown || x < 0 || x > width) return;
    state.color = Color::White();
    buffer.AddRectangle(state, float(std::max(x - 1, 0)), top, float(line), lineHeight);
}

} // namespace UI::Support
