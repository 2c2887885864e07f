#pragma once

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Window.h"

#include <vector>

namespace Core::Windows::Controls {
class PushButton;
}

namespace UI::Dialogs {

/// The frame of the small dialogs: controls one below the other, and a row of buttons. A dialog builds its controls in
/// OnBuild and hands out its results in OnConfirm; nothing of it is left when Show returns.
class ModalDialog : public Core::Windows::Window {
  public:
    using String = Core::Types::String;
    using WindowHandle = Core::Windows::WindowHandle;
    using BoxLayout = Core::Windows::BoxLayout;

    enum Commands : uint16_t { Confirm = 1, Cancel = 2, FirstOwn = 100 };

    ~ModalDialog() override;

    bool OnCreate(Event& event) final;
    void OnSize(Event& event, uint16_t width, uint16_t height) final;
    void OnCommand(Event& event, WindowHandle control, uint16_t notification, uint16_t command) final;

  protected:
    virtual void OnBuild() = 0;
    /// The default button or Return. False keeps the dialog open.
    virtual bool OnConfirm() { return true; }
    /// False for messages that only their button or the close box ends.
    virtual bool HasCancel() const { return true; }
    /// A button or check box of the dialog's own.
    virtual void OnOwnCommand(uint16_t command) {}

    struct Button {
        String text;
        uint16_t command;
        /// For what ends the dialog as the default one does.
        bool confirms = false;
    };
    /// The last row. The button that confirms is the default one.
    void AddButtons(std::initializer_list<Button> buttons);
    /// Those that AddButtons made.
    void EnableButton(uint16_t command, bool enabled);

    BoxLayout layout_;

  private:
    std::vector<Core::Windows::Controls::PushButton*> buttons_;
};

} // namespace UI::Dialogs
