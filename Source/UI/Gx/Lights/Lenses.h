#pragma once

#include "UI/Gx/Live/Frame.h"

namespace UI::Gx {

/// The faces of lamps, among the surfaces as dark glass and among the luminous bodies with their light; other passes
/// don't show them.
void DrawLenses(const Frame& frame, RenderCommandEncoder& encoder);

} // namespace UI::Gx
