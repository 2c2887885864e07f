/*
 * Wraps a QLineEdit whose text is filtered by key, checked as a whole and handed to a handler.
 * Every change of the text posts a new check, which sets the colour and reports a changed status.
 * Return and the loss of focus both lead to Commit, which asks the validator first and the handler
 * second. As handlers may destroy the box, the code tests the box after calling them and before
 * using it again.
 */
#include "Core/Windows/Controls/EditBox.h"

#include "Core/Types/Property.h"
#include "Core/Windows/DpiFont.h"
#include "Core/Windows/Native.h"
#include "Core/Windows/Window.h"

#include <QKeyEvent>
#include <QLineEdit>

namespace Core::Windows::Controls {

using Types::Expression;

namespace {

class IntegerValidator final : public EditBoxValidator {
  public:
    String GetAcceptedCharacters() const override { return u"-0123456789"_s; }
    // The filter looks at keys only, so a text such as "1-2" counts as valid and GetInteger has to
    // cope with it.
    int32_t Check(const String&) const override { return 0; }
};

class ExpressionValidator final : public EditBoxValidator {
  public:
    explicit ExpressionValidator(int32_t unitKind)
        : unitKind_(unitKind) {}
    int32_t Check(const String& text) const override {
        int32_t status = Expression::Valid;
        Expression::Check(text, unitKind_, status);
        return status;
    }

  private:
    int32_t unitKind_;
};

} // namespace

class EditBox::Widget final : public QLineEdit {
  public:
    Widget(QWidget* parent, EditBox* box)
        : QLineEdit(parent)
        , box_(box) {}

  protected:
    void keyPressEvent(QKeyEvent* event) override {
        switch (event->key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter: {
            bool taken = box_->Commit(true);
            // An event that isn't accepted goes on to the parent widget, where a dialog can act on
            // it. That happens only when the text was taken and the box still exists; a refused
            // text keeps the key here.
            event->setAccepted(!taken || !*box_);
            return;
        }
        case Qt::Key_Escape:
            if (box_->handler_) box_->handler_->OnEditCancel(box_);
            event->setAccepted(!*box_);
            return;
        }
        // Control signs, as those of Backspace, are no text, and shortcuts may paste anything.
        String text = Native::FromQt(event->text());
        bool typed =
            !text.IsEmpty() && text[0] >= u' ' && text[0] != 127 && !(event->modifiers() & Qt::ControlModifier);
        String accepted = box_->validator_ ? box_->validator_->GetAcceptedCharacters() : String();
        // A null string lets any character through, while one that is empty but not null would
        // block all typing. Only the first character of the key's text is compared.
        if (typed && !accepted.IsNull() && !accepted.Contains(text[0])) return;
        QLineEdit::keyPressEvent(event);
    }

    void mousePressEvent(QMouseEvent* event) override {
        wasPressed_ = true;
        QLineEdit::mousePressEvent(event);
    }
    void mouseDoubleClickEvent(QMouseEvent* event) override {
        // The first of the two clicks opened this box, with its whole text selected.
        if (wasPressed_) QLineEdit::mouseDoubleClickEvent(event);
    }

    void focusOutEvent(QFocusEvent* event) override {
        // A menu takes the focus only for a while, so opening one doesn't end the edit.
        if (!Native::IsMenuFocus(*event)) box_->Finish();
        QLineEdit::focusOutEvent(event);
    }

  private:
    EditBox* box_;
    bool wasPressed_ = false;
};

EditBox* EditBox::Create(WindowHandle parent, EditBoxHandler* handler, uint32_t flags) {
    QWidget* host = Native::GetWidget(parent);
    if (!host) return nullptr;
    auto* result = new EditBox(handler);
    auto* edit = new Widget(host, result);
    edit->setFrame(flags & ClientEdge);
    edit->setReadOnly(flags & ReadOnly);
    // QLineEdit emits textEdited for the user's changes only, but textChanged for text set by the
    // program as well. So OnEditChanged reports just the user, while the check follows both.
    // Posting lets a handler destroy the box after QLineEdit is done with the signal.
    QObject::connect(edit, &QLineEdit::textEdited, [result] {
        result->PostCallback([result] {
            result->CheckAgain();
            if (*result && result->handler_) result->handler_->OnEditChanged(result);
        });
    });
    QObject::connect(edit, &QLineEdit::textChanged,
                     [result] { result->PostCallback([result] { result->CheckAgain(); }); });
    result->Attach(edit);
    return result;
}

EditBox* EditBox::CreateInteger(WindowHandle parent, EditBoxHandler* handler, uint32_t flags) {
    EditBox* result = Create(parent, handler, flags);
    if (result) result->SetValidator(new IntegerValidator);
    return result;
}

EditBox* EditBox::CreateNumeric(WindowHandle parent, EditBoxHandler* handler, int32_t unitKind, uint32_t flags) {
    EditBox* result = Create(parent, handler, flags);
    if (!result) return nullptr;
    // SetNumber formats with the same kind that the validator checks against.
    result->unitKind_ = unitKind;
    result->SetValidator(new ExpressionValidator(unitKind));
    return result;
}

Vector2i EditBox::GetPreferredSize() const {
    return {4, DpiFont::Get(96, false).GetHeight() + 7};
}

bool EditBox::IsValid() const {
    return !validator_ || validator_->Check(GetText()) == 0;
}

bool EditBox::IsTyped() const {
    // QLineEdit raises this flag when the user edits and clears it in setText.
    return static_cast<QLineEdit*>(Native::GetWidget(*this))->isModified();
}

// Invalid text never gets as far as the handler. Without a handler, valid text counts as taken.
bool EditBox::Commit(bool byReturn) {
    if (!IsValid()) return false;
    bool taken = !handler_ || handler_->OnEditCommitted(this, byReturn);
    if (!taken && *this) ShowStatus(Refused);
    return taken;
}

// This also ends a refusal: after the next change, a valid text takes the status from Refused back
// to 0.
void EditBox::CheckAgain() {
    ShowStatus(validator_ ? validator_->Check(GetText()) : 0);
}

void EditBox::ShowStatus(int32_t status) {
    // An unchanged status stops here, so the two checks that follow one typed character report an
    // error once.
    if (std::exchange(status_, status) == status) return;
    QWidget* edit = Native::GetWidget(*this);
    // A fresh palette has no colours of its own, so for status 0 the inherited text colour
    // returns.
    QPalette palette;
    if (status) palette.setColor(QPalette::Text, Qt::red);
    edit->setPalette(palette);
    if (handler_) handler_->OnEditErrorChanged(this, status);
}

void EditBox::Finish() {
    Window* top = Window::FromHandle(GetTopLevel());
    // When a dialog ends, its edit box loses the focus too. Without this test, cancelling would
    // still commit the text.
    if (!handler_ || !FromHandle(*this) || (top && top->IsModalEnding())) return;
    if (!Commit(false) && *this) handler_->OnEditRejected(this);
}

void EditBox::SetTextAtStart(const String& text) {
    SetText(text);
    // Moving the caret to the start also drops the selection and shows the beginning of a long
    // text.
    static_cast<QLineEdit*>(Native::GetWidget(*this))->home(false);
}

void EditBox::SetInteger(int32_t value) {
    SetText(String::FromInteger(value));
}

int32_t EditBox::GetInteger() const {
    return Types::IntProperty::Parse(GetText());
}

void EditBox::SetNumber(double value) {
    // The value is narrowed to float, so 16777217 is formatted as 16777216.
    SetText(Expression::FormatValue(float(value), unitKind_));
}

void EditBox::SetValidator(Types::Ref<EditBoxValidator> validator) {
    validator_ = std::move(validator);
    // Text that an input method composes doesn't come as keys.
    Native::GetWidget(*this)->setAttribute(Qt::WA_InputMethodEnabled, !validator_);
}

} // namespace Core::Windows::Controls
