#pragma once

#include "UI/Support/ControlPane/FixtureWindow.h"

namespace UI::Support::ControlPane {

enum class LightCommand : uint8_t {
    On,
    Off,
    Home,   ///< white light that nothing shapes
    HomeAll ///< the same, pointed to the middle
};

/// On everything that the fixtures of the window can do.
void ApplyLightCommand(FixtureWindow& window, LightCommand command);

} // namespace UI::Support::ControlPane
