#pragma once

#include "Core/Types/Property.h"
#include "Core/Windows/Controls/ComboBox.h"
#include "Core/Windows/Controls/EditBox.h"

class QPainter;

namespace Core::Windows::Controls {

/// How lists and tables show a property's value.
class PropertyCell {
  public:
    using Property = Types::Property;

    static int32_t GetPreferredWidth(const Property& property, uint32_t dpi, int32_t height);
    static void Draw(const Property& property, QPainter& painter, const Rect& rect, uint32_t dpi,
                     Types::Color textColor, bool enabled);
};

/// Lets the user change a property with a control over the place where it is shown.
class PropertyEditor final : EditBoxHandler, ComboBoxHandler {
  public:
    using Property = Types::Property;

    class Host {
      public:
        /// The control is gone. Committed means that the value was taken over, even if it is the old one.
        virtual void OnEditEnded(bool committed) = 0;

      protected:
        ~Host() = default;
    };

    explicit PropertyEditor(Host& host)
        : host_(host) {}

    /// Changed: the property needed no control that stays, and has a new value.
    enum class Result { Refused, Open, Changed };
    /// The cell is in the client area of the window, which then holds the control.
    Result Begin(Property& property, const Window& window, const Rect& cell);
    /// Takes over what was typed, as when the focus leaves.
    void Finish();
    /// Without taking over what was typed.
    void Cancel() { End(false); }

  private:
    void End(bool committed);
    WindowHandle OpenEditBox(const Window& window, const Rect& cell);
    WindowHandle OpenComboBox(const Window& window, const Rect& cell);

    void OnEditCancel(EditBox*) override { End(false); }
    bool OnEditCommitted(EditBox* box, bool byReturn) override;
    void OnEditRejected(EditBox*) override { End(false); }
    void SelectionChanged(ComboBox* box) override;
    void DropDownClosed(ComboBox*) override { End(chosen_); }

    Host& host_;
    Property* property_ = nullptr;
    WindowHandle control_;
    WindowHandle owner_;
    std::vector<Property::Choice> choices_; // as the control offers them
    bool chosen_ = false;
};

} // namespace Core::Windows::Controls
