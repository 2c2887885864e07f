/*
 * Runs the passes in the order their shared textures need: surfaces are lit before anything is
 * laid over them, and front haze comes last.
 */
#include "UI/Gx/Passes/Passes.h"

namespace UI::Gx {

void DrawScene(Frame& frame) {
    DrawSurfaces(frame);
    FindOpenness(frame);
    LightSurfaces(frame);
    frame.Mark(FrameMark::Surfaces);
    DrawLuminousBodies(frame);
    FindClouds(frame);
    SplitHaze(frame);
    DrawHaze(frame);
    DrawLasers(frame);
    frame.Mark(FrameMark::Haze);
    DrawTransparentBodies(frame);
    AddFrontHaze(frame);
    frame.Mark(FrameMark::TransparentBodies);
}

} // namespace UI::Gx
