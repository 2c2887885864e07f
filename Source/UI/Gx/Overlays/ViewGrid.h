#pragma once

#include "UI/Gx/Drawing/GlobalResources.h"
#include "UI/Gx/Drawing/RenderCommandEncoder.h"
#include "UI/Gx/Scene/ViewportOptions.h"

namespace UI::Gx {

struct RenderingContext;

/// The lines and axes behind an orthographic view, where that wants them. Cells too small to be told apart are left
/// out. The encoder has the view's transforms afterwards.
void DrawViewGrid(RenderCommandEncoder& encoder, const RenderingContext& context, const GlobalResources& resources,
                  const GridColors& colors);

} // namespace UI::Gx
