#include "UI/Gx/Passes/Passes.h"

namespace UI::Gx {

void DrawScene(Frame& frame) {
    DrawSurfaces(frame);
    FindOpenness(frame);
    LightSurfaces(frame);
    DrawLuminousBodies(frame);
    DrawParticles(frame);
    DrawHaze(frame);
    DrawLasers(frame, LaserPart::BehindTransparentBodies);
    DrawTransparentBodies(frame);
    AddFrontHaze(frame);
    DrawLasers(frame, LaserPart::BeforeTransparentBodies);
}

} // namespace UI::Gx
