#pragma once

#include "Core/Types/Uuid.h"
#include "Core/Windows/WindowHandle.h"
#include "Model/Operations/PatchOperation.h"

#include <set>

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

class PatchRequest {
  public:
    /// Asks for all that is needed, the first time also for universes.
    static void Run(Core::Windows::WindowHandle owner, Model::Base::Project& project,
                    std::vector<Model::Base::UniversePatchable*> devices);
};

class LightWithoutAddressRequest {
  public:
    enum class Purpose { Record, Save };
    /// Says how many lamps would be left out, and offers to patch them. False when the user thinks better of it.
    /// Whoever has gone on without some lamps is asked again only when there are others.
    static bool Run(Core::Windows::WindowHandle owner, Model::Base::Project& project, Purpose purpose,
                    std::set<Core::Types::Uuid>* leftOut = nullptr);
};

} // namespace UI::Dialogs
