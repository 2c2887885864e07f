#pragma once

#include "Core/Windows/SubClassWindow.h"

namespace Core::Windows::Controls {

class EditBox;

/// Hears of what happens in an edit box. Any of these may destroy the box.
class EditBoxHandler {
  public:
    /// Escape. In a dialog it then becomes the command 2, unless the box is gone.
    virtual void OnEditCancel(EditBox*) {}
    virtual void OnEditChanged(EditBox*) {}
    /// The text is to be taken over, by Return or because the focus leaves; false refuses it. Return then becomes the
    /// command 1 in a dialog, unless the text was refused or the box is gone.
    virtual bool OnEditCommitted(EditBox*, bool byReturn) { return true; }
    /// 0 when the text is valid again, EditBox::Refused when OnEditCommitted refused it.
    virtual void OnEditErrorChanged(EditBox*, int32_t status) {}
    /// The focus left a text that is invalid or was refused.
    virtual void OnEditRejected(EditBox*) {}

  protected:
    ~EditBoxHandler() = default;
};

/// What may be typed into an edit box, and whether the text as a whole counts.
class EditBoxValidator : public ReferenceCounted {
  public:
    /// Others can't be typed. Null for any.
    virtual String GetAcceptedCharacters() const { return String(); }
    /// 0 for a valid text.
    virtual int32_t Check(const String& text) const = 0;
};

/// One line of text. Invalid text is red, and so is what its handler refused.
class EditBox final : public SubClassWindow {
  public:
    enum Flags : uint32_t { ClientEdge = 1, ReadOnly = 2 };
    static constexpr int32_t Refused = -1;

    static EditBox* Create(WindowHandle parent, EditBoxHandler* handler, uint32_t flags);
    /// Takes digits and the minus sign.
    static EditBox* CreateInteger(WindowHandle parent, EditBoxHandler* handler, uint32_t flags);
    /// Takes expressions of a unit kind of Types::Expression and checks them as they are typed.
    static EditBox* CreateNumeric(WindowHandle parent, EditBoxHandler* handler, int32_t unitKind, uint32_t flags);

    /// In 1/96 inch; the width comes from the layout's weights.
    Vector2i GetPreferredSize() const;

    /// Sets the text, with the caret before it and nothing selected; SetText selects all.
    void SetTextAtStart(const String& text);
    void SetInteger(int32_t value);
    /// The number that the text begins with, kept within the range; 0 when there is none.
    int32_t GetInteger() const;
    /// For numeric boxes: the value with its unit.
    void SetNumber(double value);
    void SetValidator(Types::Ref<EditBoxValidator> validator);
    bool IsValid() const;
    /// Whether the user changed the text, be it to the same.
    bool IsTyped() const;
    /// Hands the text over. False when it is invalid or refused; it then stays, in red.
    bool Commit(bool byReturn);
    /// The same as if the focus left, unless the box or its dialog is closing already.
    void Finish();

  private:
    class Widget;
    explicit EditBox(EditBoxHandler* handler)
        : handler_(handler) {}
    void CheckAgain();
    void ShowStatus(int32_t status);

    EditBoxHandler* handler_;
    int32_t unitKind_ = 0;
    int32_t status_ = 0;
    Types::Ref<EditBoxValidator> validator_;
};

} // namespace Core::Windows::Controls
