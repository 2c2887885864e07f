#include "UI/Gx/Passes/Passes.h"

namespace UI::Gx {

void DrawScene(Frame& frame) {
    DrawSurfaces(frame);
    FindOpenness(frame);
    LightSurfaces(frame);
    DrawLuminousBodies(frame);
    DrawHaze(frame);
    DrawTransparentBodies(frame);
    AddFrontHaze(frame);
}

} // namespace UI::Gx
