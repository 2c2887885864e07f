/*
 * Answers a patch operation's two questions by running a dialog for each and returning its result
 * unchanged.
 */
#pragma once

#include "UI/Dialogs/PatchDialogs.h"

namespace UI::PromptHandlers {

/// Lets the user answer in dialogs.
class PatchPromptHandler final : public Model::Operations::PatchOperation::PromptHandler {
  public:
    using PatchOperation = Model::Operations::PatchOperation;
    using DmxUniverse = Model::Base::DmxUniverse;

    explicit PatchPromptHandler(Core::Windows::WindowHandle owner)
        : owner_(owner) {}

    bool ConfirmPatch(const PatchOperation& operation) override { return Dialogs::PatchDialog::Run(owner_, operation); }
    // Only the universes reach this dialog, not the operation. A null next is passed on as it is,
    // so the dialog has to cope with it.
    Overflow ResolveOverflow(const PatchOperation&, const DmxUniverse& current, const DmxUniverse* next) override {
        return Dialogs::PatchOverflowDialog::Run(owner_, current, next);
    }

  private:
    Core::Windows::WindowHandle owner_;
};

} // namespace UI::PromptHandlers
