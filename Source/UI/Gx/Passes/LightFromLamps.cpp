/*
 * Adds the light of each lamp group to Light, with one pass per group that reads what DrawSurfaces
 * has left. Particles and transparent bodies bind the same light buffers later without updating
 * them, so this has to run before them for each view.
 */
#include "UI/Gx/Lights/LightSources.h"
#include "UI/Gx/Passes/Passes.h"

namespace UI::Gx {

using enum LiveTexture;
using Core::Types::Ref;
using Layout = BeamCategory::Layout;

namespace {

Ref<Shader> GetProgram(Frame& frame, const LightSourceGroup& group) {
    // Spheres are tested first, and the category is asked only for beams. Lasers have a fixed
    // program; other beams get a variant, such as USE_SINGLE_APERTURE_ONLY with DONT_USE_VORTEX
    // for a single layout without an effect axis.
    if (group.IsForSpheres()) return frame.resources.deferredOmniLightShading;
    const BeamCategory& category = group.GetCategory();
    if (category.IsLaser()) return frame.resources.deferredLaserShading;
    const char* const defines[] = {category.layout == Layout::Single ? "USE_SINGLE_APERTURE_ONLY"
                                                                     : "USE_MULTI_APERTURE_ONLY",
                                   category.hasEffectAxis ? "USE_VORTEX" : "DONT_USE_VORTEX"};
    return frame.scene.GetResources().variants.GetVariant({.kind = ShaderKind::Fragment,
                                                           .name = "DeferredBeamLightShadingFS",
                                                           .defines = defines,
                                                           .defineCount = uint32_t(std::size(defines))});
}

} // namespace

void LightFromLamps(Frame& frame) {
    const LiveTextures& textures = frame.textures;
    for (const auto& group : frame.scene.GetLights().GetGroups()) {
        if (!group->GetBuffer()) continue;
        // The lenses of screens need it too, though they light nothing.
        group->GetBuffer()->Update(frame.context.viewMatrix, frame.context.projectionMatrix);
        if (!group->HasLitMember()) continue;
        // The program reads DepthCopy because Depth itself is bound to the pass.
        RunPass(frame, {.program = GetProgram(frame, *group),
                        .inputs = {textures[DepthCopy], textures[BaseColor], textures[Normals], textures[Properties]},
                        .target = textures[Light],
                        .bodies = textures[Depth],
                        .blending = Blending::Add,
                        .lights = group->GetBuffer()});
    }
}

} // namespace UI::Gx
