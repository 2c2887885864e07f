#pragma once

#include "UI/Support/Widgets/GxUiWindow.h"

#include <functional>

namespace UI::Support {

class GxUiEditBox;

class GxUiEditBoxHandler {
  public:
    virtual void EditStarted(GxUiEditBox& box) {}
    /// After each change by the user. Invalid text is shown in red and can't be committed.
    virtual bool Validate(GxUiEditBox& box) { return true; }
    virtual void TabPressed(GxUiEditBox& box) {}
    virtual void Commit(GxUiEditBox& box) = 0;
    virtual void Cancel(GxUiEditBox& box) {}
    virtual void EditEnded(GxUiEditBox& box) {}

  protected:
    ~GxUiEditBoxHandler() = default;
};

/// A line of text to edit, aligned to the right. Return commits; Escape and a click elsewhere bring the old text back.
class GxUiEditBox final : public GxUiWindow {
  public:
    GxUiEditBox(GxUiWindow& parent, GxUiEditBoxHandler& handler)
        : GxUiWindow(parent, 0)
        , handler_(handler) {}

    void SetText(const String& text);
    const String& GetText() const { return text_; }
    bool IsTextValid() const { return isValid_; }
    /// The only ones that can be typed; null for all.
    void SetAllowedCharacters(const String& characters) { allowedCharacters_ = characters; }

    Vector2i GetPreferredSize() const override;
    bool OnMouse(MouseEvent kind, Vector2i position, Vector2f wheel, uint32_t modifiers) override;
    bool OnKey(uint32_t key, bool down, uint32_t modifiers) override;
    bool OnCharacter(char16_t character) override;
    void OnFocusGained() override;
    void OnFocusLost() override;
    void OnDraw(Buffer& buffer, DrawState state) override;

  private:
    void MoveCaret(uint32_t to, bool selects);
    bool DeleteSelection();
    void Remove(uint32_t position);
    void HandleTextChange();
    void ShowCaret();
    void RestoreText();
    void Finish(void (GxUiEditBoxHandler::*notice)(GxUiEditBox&), const std::function<void()>& afterwards);

    GxUiEditBoxHandler& handler_;
    String text_ = String::Empty();
    String savedText_ = String::Empty();
    String allowedCharacters_;
    bool isValid_ = true;
    bool isFinishing_ = false; // the focus goes, but the text stays
    uint32_t caret_ = 0;       // UTF-16 units before it
    uint32_t anchor_ = 0;      // where the selection began
    uint32_t lastChange_ = 0;
    int32_t scrollOffset_ = 0;
};

} // namespace UI::Support
