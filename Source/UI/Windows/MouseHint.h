#pragma once

#include "UI/Windows/SimulatorViewCommands.h"

namespace UI::Windows {

/// What the mouse can do in a view now. The mask is that of what is selected. Under the document's lock.
Core::Types::String GetMouseHint(Model::Base::Project& project, const Model::Base::SimulatorView& view,
                                 const SimulatorViewCommands::Mask& mask);

} // namespace UI::Windows
