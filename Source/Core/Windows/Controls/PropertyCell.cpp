/*
 * Shows the value of a property in a cell and edits it there. Drawing and measuring hold no state
 * and follow the kind of editor that the property asks for. An edit either happens at once in
 * Begin, as for switches and colours, or leaves an edit box or combo box open that reports back
 * through the handler methods. While an edit runs, property_ is set; the ways out of an open
 * control lead to End, which clears it first and tells the host last.
 */
#include "Core/Windows/Controls/PropertyCell.h"

#include "Core/Windows/ChooseColor.h"
#include "Core/Windows/DpiFont.h"
#include "Core/Windows/Gdi.h"

#include <QApplication>
#include <QPainter>
#include <QStyleOptionButton>

namespace Core::Windows::Controls {

using Editors = Types::Property::Editors;

static constexpr int32_t SwatchWidth = 50;

int32_t PropertyCell::GetPreferredWidth(const Property& property, uint32_t dpi, int32_t height) {
    switch (property.GetEditor()) {
    case Editors::Switch:
        return height;
    case Editors::Color:
        return SwatchWidth;
    default:
        return DpiFont::Get(dpi, false).MeasureText(property.GetDisplayText()).x;
    }
}

void PropertyCell::Draw(const Property& property, QPainter& painter, const Rect& rect, uint32_t dpi,
                        Types::Color textColor, bool enabled) {
    switch (property.GetEditor()) {
    case Editors::Switch: {
        QStyleOptionButton option;
        // The box is as wide as the cell is high: 16 wide in a cell of 40 by 16.
        int side = std::min(rect.GetWidth(), rect.GetHeight());
        option.rect = QRect(rect.left, rect.top, side, rect.GetHeight());
        option.state = property.GetChoice() ? QStyle::State_On : QStyle::State_Off;
        option.state.setFlag(QStyle::State_Enabled, enabled);
        QApplication::style()->drawPrimitive(QStyle::PE_IndicatorCheckBox, &option, &painter);
        break;
    }
    case Editors::Color: {
        Types::Color color = property.GetColor();
        painter.setPen(Qt::black);
        painter.setBrush(QColor(color.red, color.green, color.blue));
        // The pen adds one pixel to each extent, so 48 becomes 49 and the frame ends inside the 50
        // that GetPreferredWidth promises.
        painter.drawRect(rect.left + 1, rect.top + 1, SwatchWidth - 2, rect.GetHeight() - 3);
        painter.setBrush(Qt::NoBrush); // the frame of the current cell would take it
        break;
    }
    default:
        Gdi gdi(painter, dpi);
        gdi.SetTextColor(textColor);
        gdi.DrawText(property.GetDisplayText(), rect, Gdi::Left, Gdi::SingleLine);
    }
}

PropertyEditor::Result PropertyEditor::Begin(Property& property, const Window& window, const Rect& cell) {
    // An edit that still runs is dropped first, so the host hears of its end before the new one
    // starts.
    End(false);
    switch (property.GetEditor()) {
    case Editors::None:
        return Result::Refused;
    case Editors::Switch:
        property.Choose(!property.GetChoice());
        return Result::Changed;
    case Editors::Color: {
        Types::Color color = property.GetColor();
        // A local copy, so that the test after the dialog can see whether the window is gone
        // before it reads a member.
        WindowHandle owner = window;
        // Marks the edit as running during the dialog. If End is called meanwhile it clears this,
        // and the colour is then not set on a property that may be gone.
        property_ = &property;
        const bool isChosen = ChooseColor::Show(owner, color);
        // Meanwhile the window may have closed, or have built its rows anew.
        if (!owner || !std::exchange(property_, nullptr) || !isChosen) return Result::Refused;
        property.SetColor(color);
        return Result::Changed;
    }
    default:
        property_ = &property;
        owner_ = window;
        chosen_ = false;
        control_ = property.GetEditor() == Editors::Choice ? OpenComboBox(window, cell) : OpenEditBox(window, cell);
        return control_ ? Result::Open : Result::Refused;
    }
}

WindowHandle PropertyEditor::OpenEditBox(const Window& window, const Rect& cell) {
    Editors kind = property_->GetEditor();
    EditBox* box = kind == Editors::Integer      ? EditBox::CreateInteger(window, this, 0)
                   : kind == Editors::Expression ? EditBox::CreateNumeric(window, this, property_->GetUnitKind(), 0)
                                                 : EditBox::Create(window, this, 0);
    if (!box) return {};
    box->Move(cell.left, cell.top, cell.GetWidth(), cell.GetHeight());
    box->BringToTop();
    box->SetText(property_->GetText());
    box->SetFocus();
    return *box;
}

WindowHandle PropertyEditor::OpenComboBox(const Window& window, const Rect& cell) {
    ComboBox* box = ComboBox::Create(window, this, false);
    if (!box) return {};
    int32_t index = 0;
    // Kept as they are now, because SelectionChanged finds the value by the index of the item.
    choices_ = property_->GetChoices();
    for (const Property::Choice& choice : choices_) {
        box->AddItem(std::make_unique<ComboBoxItem>(choice.label));
        if (choice.value == property_->GetChoice()) box->SetSelectedIndex(index);
        ++index;
    }
    // It keeps its height, centred on the cell.
    int32_t own = int32_t(float(box->GetPreferredSize().y) * window.GetDpiScale());
    // With a preferred height of 24 at a scale of 1.5, own is 36. Over a cell of 20 the box then
    // starts 8 pixels above it.
    int32_t height = std::max(own, cell.GetHeight());
    box->Move(cell.left, cell.top - (height - cell.GetHeight()) / 2, cell.GetWidth(), height);
    box->BringToTop();
    box->SetFocus();
    box->ShowDropDown();
    return *box;
}

void PropertyEditor::Finish() {
    if (control_ == WindowHandle()) return; // the list scrolls below a colour's dialog
    // This may commit through OnEditCommitted and end the edit there, in which case the End below
    // finds no property and does nothing.
    if (auto* box = dynamic_cast<EditBox*>(SubClassWindow::FromHandle(control_))) box->Finish();
    End(false);
}

bool PropertyEditor::OnEditCommitted(EditBox* box, bool byReturn) {
    if (!property_) return true;
    // What was merely looked at is no choice for others that are selected.
    const bool isTyped = box->IsTyped();
    // Whoever hears of the change may end the edit, and the property with it.
    if (isTyped && !property_->EnterText(box->GetText())) return !property_;
    // Return counts as a commitment even for untouched text, while leaving the box counts only if
    // something was typed.
    End(byReturn || isTyped);
    return true;
}

void PropertyEditor::SelectionChanged(ComboBox* box) {
    if (!property_ || box->GetSelectedIndex() < 0) return;
    // Set before the property tells others of its change. DropDownClosed passes it on, so a list
    // closed without a choice is not committed.
    chosen_ = true;
    property_->Choose(choices_[size_t(box->GetSelectedIndex())].value);
}

void PropertyEditor::End(bool committed) {
    // Cleared before anything else, so that calls that come back while the control goes find no
    // edit and return.
    Property* property = std::exchange(property_, nullptr);
    if (!property) return;
    property->OnEditEnded();
    // Who left by clicking elsewhere stays there.
    bool hadFocus = control_.HasFocus();
    // The focus had to be asked for above, since a destroyed control can no longer tell.
    std::exchange(control_, WindowHandle()).Destroy();
    if (hadFocus) owner_.SetFocus();
    host_.OnEditEnded(committed);
}

} // namespace Core::Windows::Controls
