#pragma once

#include "Core/Windows/WindowHandle.h"
#include "Model/Operations/PatchOperation.h"

namespace UI::Dialogs {

class PatchDialog {
  public:
    /// Offers the project's settings for patching. Whether the user confirmed them; changes stay in any case.
    static bool Run(Core::Windows::WindowHandle owner, const Model::Operations::PatchOperation& operation);
};

class PatchOverflowDialog {
  public:
    using Overflow = Model::Operations::PatchOperation::PromptHandler::Overflow;
    /// The next universe is null when there is none.
    static Overflow Run(Core::Windows::WindowHandle owner, const Model::Base::DmxUniverse& current,
                        const Model::Base::DmxUniverse* next);
};

} // namespace UI::Dialogs
