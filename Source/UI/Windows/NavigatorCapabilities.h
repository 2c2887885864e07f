#pragma once

#include "Model/Base/Views/SimulatorView.h"

namespace UI::Windows {

/// What the navigator offers for the selection in a view, as Navigator::Capability. The project is locked for reading.
uint32_t GetNavigatorCapabilities(Model::Base::Project& project, const Model::Base::SimulatorView& view,
                                  bool isPlotOnly, bool isMappingMaterial);

} // namespace UI::Windows
