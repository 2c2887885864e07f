#pragma once

#include "UI/Gx/Live/Frame.h"
#include "UI/Gx/Live/Haze.h"

namespace UI::Gx {

// The passes of a lit picture, each in a file of its name. They read what earlier ones have left in the frame's
// textures.

constexpr size_t MaximumMirrorCount = 16;
/// No more than these, for the pictures' sake.
std::vector<Mirror> FindMirrors(const RenderingContext& context, const ProjectRenderer& scene);
/// What each shows, submitted one by one before anything else of the frame.
void DrawMirrors(Frame& frame);

/// All that the view sees, or a mirror of it: the passes from here to the camera's.
void DrawScene(Frame& frame);
/// What they are made of, without any light.
void DrawSurfaces(Frame& frame);
/// Where little ambient light comes in.
void FindOpenness(Frame& frame);
void LightSurfaces(Frame& frame);
void LightFromLamps(Frame& frame);
/// On the surfaces that lie in a mirror.
void AddReflections(Frame& frame);
void DrawLuminousBodies(Frame& frame);
/// Flames, gas and water.
void FindClouds(Frame& frame);
/// Finds out where transparent bodies and clouds begin: haze before them is drawn apart.
void SplitHaze(Frame& frame);
/// The light of lamps in the air.
void DrawHaze(Frame& frame);
/// Lasers there are single rays, and sharp.
void DrawLasers(Frame& frame);
/// Both read it; no haze when it has no smoke.
VolumetricParameters GetVolumetricParameters(const Frame& frame);
/// With the clouds between them.
void DrawTransparentBodies(Frame& frame);
void DrawClouds(Frame& frame, std::span<const ParticleCloud> clouds);
/// Into a pass of the caller's.
void DrawCloudDepth(const Frame& frame, RenderCommandEncoder& encoder);
/// The part of the haze that lies before them.
void AddFrontHaze(Frame& frame);
/// Lays haze of half the size over the picture without crossing the edges of bodies.
void AddHalfHaze(Frame& frame, LiveTexture haze);

// What the camera makes of it; see also Exposure.

void AddBloom(Frame& frame);
/// Softens the edges and fills the target.
void Smooth(Frame& frame, const Core::Types::Ref<Texture>& target);
/// Fills the target with the drawn part of one of the frame's textures.
void Scale(Frame& frame, const Core::Types::Ref<Texture>& source, const Core::Types::Ref<Texture>& target);
/// How much light falls on the focus planes, as colours over the picture.
void DrawHeatMap(Frame& frame, const Core::Types::Ref<Texture>& target);

} // namespace UI::Gx
