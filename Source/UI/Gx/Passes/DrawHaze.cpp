/*
 * Adds the light that lamps and fill lights scatter in haze, all of it by additive passes that
 * share one set of volumetric parameters. At offline quality every group is drawn at full size
 * straight into Light. Otherwise soft light is drawn at a quarter of the haze size and enlarged
 * into the half-size picture, sharper groups are drawn there directly, and AddHalfHaze lays the
 * result onto Light. If the frame splits its haze, each picture has a second one for what lies
 * before transparent bodies. Lasers are left out here, but their pass also uses
 * GetVolumetricParameters.
 */
#include "UI/Gx/Lights/FillLights.h"
#include "UI/Gx/Live/Haze.h"
#include "UI/Gx/Passes/Passes.h"
#include "UI/Gx/Scene/BodyPass.h"

#include "Model/Base/Project/Project.h"

namespace UI::Gx {

using enum LiveTexture;
using Core::Types::Ref;
using Core::Types::Composite::Vector2f;
using Layout = BeamCategory::Layout;

namespace {

// FullHd is tested ahead of the switch, so it wins over any case of equal value. Qualities without
// a case of their own get the default pair.
HazeSampling GetSampling(Quality quality) {
    if (quality == FullHd) return {19, 19};
    switch (quality) {
    case Quality::AutomaticQuality:
        return {27, 40};
    case Quality::AutomaticPerformance:
        return {11, 13};
    case Quality::AutomaticSimple:
    case Quality::Minimal:
        return {9, 9};
    case Quality::Ultra:
        return {27, 36};
    case Quality::High:
        return {19, 25};
    case Quality::Low:
        return {11, 14};
    default:
        return {15, 20};
    }
}

// A single aperture is settled first, whatever the quality. Layout::Any gets its quick variant
// except offline, where each aperture is worked out like in the remaining layouts.
const char* GetApertures(BeamCategory::Layout layout, Quality quality) {
    if (layout == Layout::Single) return "USE_SINGLE_APERTURE_ONLY";
    // Apertures that shine alike pass for one from afar, which is quicker.
    return layout == Layout::Any && quality != Quality::Offline ? "USE_ANY_APERTURE" : "USE_MULTI_APERTURE_ONLY";
}

// Spheres have two ready programs; beams get one of 2 * 3 * 2 variants, picked by the three
// defines. The choice of isSplit has to match the layer's outputs, since a split program serves
// two pictures.
Ref<Shader> GetProgram(Frame& frame, const LightSourceGroup& group, bool isSplit) {
    if (group.IsForSpheres()) {
        return isSplit ? frame.resources.volumetricTransparentOmniLighting : frame.resources.volumetricOmniLighting;
    }
    const BeamCategory& category = group.GetCategory();
    const char* const defines[] = {isSplit ? "TRANSP" : "NO_TRANSP",
                                   GetApertures(category.layout, *frame.context.quality),
                                   category.hasEffectAxis ? "USE_VORTEX" : "DONT_USE_VORTEX"};
    return frame.scene.GetResources().variants.GetVariant({.kind = ShaderKind::Fragment,
                                                           .name = "VolumetricBeamLightingFS",
                                                           .defines = defines,
                                                           .defineCount = uint32_t(std::size(defines))});
}

/// Floods and lights with many lenses take long and are soft, so that few pixels do.
bool IsCoarse(const LightSourceGroup& group, Quality quality) {
    // Chosen groups go to the quarter-size picture, the others to the half-size one. At this
    // quality that means every group.
    if (quality == Quality::AutomaticSimple) return true;
    constexpr float FloodAngle = 90;
    auto isFlood = [](const LightBeamInstance* beam) { return beam->GetCone().angle > FloodAngle; };
    // One beam of 90 degrees or less is enough to keep the group out of this rule, as its edge
    // would show.
    if (!group.IsForSpheres() && std::ranges::all_of(group.GetBeams(), isFlood)) return true;
    // With 19 lenses to a light, a group is coarse at Quality::High but not at
    // Quality::AutomaticQuality, which allows up to 63.
    return group.GetCategory().aperturesPerLight > (quality == Quality::AutomaticQuality ? 63u : 7u);
}

/// One picture of the haze. Where transparent bodies are seen, what lies before them goes into a picture of its own.
struct Layer {
    Ref<Texture> depth, light;
    Ref<Texture> transparentDepth, frontLight; // null without such bodies
    PictureSize size;

    // Both pictures get the same load action. The second is attached only if it exists, which is
    // also what picks the split programs.
    OutputDescriptor GetOutput(LoadAction load) const {
        OutputDescriptor output;
        output.color[0] = {.texture = light, .load = load};
        if (frontLight) output.color[1] = {.texture = frontLight, .load = load};
        return output;
    }
};

void ShrinkDepth(Frame& frame, const Ref<Texture>& from, const Ref<Texture>& to, PictureSize size) {
    RunPass(frame,
            {.program = frame.resources.depthBufferDownsampling2x, .inputs = {from}, .target = to, .size = size});
}

/// From the whole picture's.
void ShrinkDepth(Frame& frame) {
    // The haze has a size of its own, so the program is told how many of the frame's pixels go to
    // one of the haze's. The result is half as large as the haze size.
    const PictureSize size = GetHazeSize(frame.size);
    const Vector2f scaling = {float(frame.size.width) / float(size.width),
                              float(frame.size.height) / float(size.height)};
    RunPass(frame, {.program = frame.resources.depthBufferDownsampling,
                    .inputs = {frame.textures[DepthCopy]},
                    .parameters = scaling,
                    .target = frame.textures[HalfDepth],
                    .size = size / 2});
}

/// Lays a picture over one of twice the size without crossing the edges of bodies.
void Enlarge(Frame& frame, const Ref<Texture>& from, const Ref<Texture>& fromDepth, const Ref<Texture>& to,
             const Ref<Texture>& toDepth, PictureSize size) {
    // Adds to what the target holds, so the target must have been cleared or drawn before.
    RunPass(frame, {.program = frame.resources.bilateralUpsampling2x,
                    .inputs = {from, fromDepth, toDepth},
                    .target = to,
                    .size = size,
                    .blending = Blending::Add});
}

/// Long pictures are drawn in pieces, so that the card is never busy for so long that the system takes it for dead.
/// Those of many lenses take longest. Whoever waits for the picture hears of each piece.
void DrawInPieces(Frame& frame, ScreenPass pass, uint32_t aperturesPerLight) {
    // A picture of 1920 by 1080 takes 8 * 5 = 40 pieces of 256, or 15 * 9 = 135 pieces of 128 from
    // 64 lenses on.
    const uint32_t side = aperturesPerLight < 64 ? 256 : 128;
    for (uint32_t y = 0; y < pass.size.height; y += side) {
        for (uint32_t x = 0; x < pass.size.width; x += side) {
            // The last pieces may reach beyond the picture: at a width of 1920 the eighth starts
            // at 1792 and ends at 2048. The pass is a copy, so the caller's keeps its scissor.
            pass.scissor = {
                .enabled = true, .x = int32_t(x), .y = int32_t(y), .width = int32_t(side), .height = int32_t(side)};
            RunPass(frame, pass);
            frame.commandBuffer.Append(FlushCommand());
        }
    }
}

} // namespace

void AddHalfHaze(Frame& frame, LiveTexture haze) {
    const LiveTextures& textures = frame.textures;
    const PictureSize size = GetHazeSize(frame.size);
    // The inverse of the scaling in ShrinkDepth, as this pass goes from the frame's pixels to the
    // haze's. HalfDepth must still be the depth the haze was drawn with, because the edges are
    // found by comparing it with DepthCopy.
    const Vector2f scaling = {float(size.width) / float(frame.size.width),
                              float(size.height) / float(frame.size.height)};
    RunPass(frame, {.program = frame.resources.smoothBilateralUpsampling,
                    .inputs = {textures[haze], textures[HalfDepth], textures[DepthCopy]},
                    .parameters = std::array{scaling, Vector2f{1, 1}},
                    .target = textures[Light],
                    .blending = Blending::Add});
}

// Without haze the parameters come back with their defaults; callers take a smokeCount of 0 as the
// sign to draw nothing.
VolumetricParameters GetVolumetricParameters(const Frame& frame) {
    VolumetricParameters parameters;
    const RenderingContext& context = frame.context;
    if (!FindHaze(frame.scene.GetSmokes(), context.cameraPosition, context.cameraDirection, parameters)) {
        return parameters;
    }
    parameters.fogTime = context.hazeTime;
    if (context.quality == Quality::Offline) {
        parameters.omniSampleCount = parameters.beamSampleCount = parameters.beamBoostSampleCount = 128;
        parameters.beamMaskTextureInvLod = -1;
    } else {
        // The height becomes a factor that is 0 at 240 rows, 0.5 at 1200 and 1 at 2160. It is not
        // clamped here, so it leaves that range for smaller or larger pictures.
        SetSampling(parameters, GetSampling(*context.quality), (float(frame.size.height) - 240) / 1920);
    }
    return parameters;
}

void DrawHaze(Frame& frame) {
    const auto& groups = frame.scene.GetLights().GetGroups();
    const FillLights& fillLights = frame.scene.GetFillLights();
    const bool isFilled = frame.HasFillLight() && !fillLights.IsEmpty();
    auto isSeen = [](const auto& group) { return group->HasLitMember() && !group->GetCategory().IsLaser(); };
    const bool hasBeams = std::ranges::any_of(groups, isSeen);
    if (!hasBeams && !isFilled) return;
    const VolumetricParameters parameters = GetVolumetricParameters(frame);
    if (parameters.smokeCount == 0) return;
    // Haze without structure looks the same while it drifts.
    const bool drifts = hasBeams && frame.scene.GetProject().RenderingSettings->TimeFactor != 0;
    // Only adds to the flag, so drifting found elsewhere, as in a mirror, is not lost. One smoke
    // with y below 1 is enough, but a time factor of 0 rules it out.
    frame.isHazeDrifting |=
        drifts && std::any_of(parameters.smokeParameters, parameters.smokeParameters + parameters.smokeCount,
                              [](const auto& smoke) { return smoke.y < 1; });

    const LiveTextures& textures = frame.textures;
    const Quality quality = *frame.context.quality;
    // Adds one group to a layer. What is there is kept, so groups sum up in any order. Without a
    // split the transparent depth is null and its input stays empty.
    auto draw = [&](const LightSourceGroup& group, const Layer& layer) {
        const ScreenPass pass = {.program = GetProgram(frame, group, bool(layer.frontLight)),
                                 .inputs = {layer.depth, frame.resources.noise, layer.transparentDepth},
                                 .parameters = parameters,
                                 .target = layer.light,
                                 .output = layer.GetOutput(LoadAction::Keep),
                                 .size = layer.size,
                                 .blending = Blending::Add,
                                 .lights = group.GetBuffer()};
        if (quality == Quality::Offline) {
            DrawInPieces(frame, pass, group.GetCategory().aperturesPerLight);
        } else {
            RunPass(frame, pass);
        }
    };
    // The two nulls keep the colours at the sixth input, the same place as in AddFillLight.
    auto fill = [&](const Layer& layer) {
        const GlobalResources& resources = frame.resources;
        RunPass(frame, {.program = layer.frontLight ? resources.volumetricTransparentFillLighting
                                                    : resources.volumetricFillLighting,
                        .inputs = {layer.depth, resources.noise, layer.transparentDepth, nullptr, nullptr,
                                   fillLights.GetColors()},
                        .parameters = parameters,
                        .moreParameters = fillLights.GetParameters(frame.context.camera.fillAmount),
                        .target = layer.light,
                        .output = layer.GetOutput(LoadAction::Keep),
                        .size = layer.size,
                        .blending = Blending::Add});
    };
    // A null here is what turns splitting off: Layer::GetOutput, the choice of programs and the
    // steps for the front picture all go by it.
    auto ifSplit = [&](LiveTexture texture) { return frame.splitsHaze ? textures[texture] : nullptr; };
    if (quality == Quality::Offline) {
        // No depth is shrunk, as the layer has the frame's own size. Light already holds the
        // surfaces, so the haze is added without clearing.
        const Layer whole = {textures[DepthCopy], textures[Light], ifSplit(TransparentDepth), ifSplit(FrontHaze),
                             frame.size};
        for (const auto& group : groups) {
            if (isSeen(group)) draw(*group, whole);
        }
        if (isFilled) fill(whole);
        return;
    }

    // First what is soft at a quarter of the size, then the rest at half.
    const PictureSize size = GetHazeSize(frame.size);
    const Layer half = {textures[HalfDepth], textures[HalfHaze], ifSplit(TransparentHalfDepth), ifSplit(FrontHalfHaze),
                        size / 2};
    const Layer quarter = {textures[QuarterDepth], textures[QuarterHaze], ifSplit(TransparentQuarterDepth),
                           ifSplit(FrontQuarterHaze), size / 4};
    ShrinkDepth(frame);
    // Clears the half-size pictures even if no group is drawn into them directly, since Enlarge
    // adds to them and AddHalfHaze reads them.
    frame.commandBuffer.Append(SetOutputCommand{half.GetOutput(LoadAction::Clear)});

    auto isCoarse = [&](const auto& group) { return isSeen(group) && IsCoarse(*group, quality); };
    if (isFilled || std::ranges::any_of(groups, isCoarse)) {
        // Made from the half-size depth, so it has to follow ShrinkDepth(frame). The transparent
        // half-size depth is not made here and must be ready by now.
        ShrinkDepth(frame, half.depth, quarter.depth, quarter.size);
        if (quarter.frontLight) ShrinkDepth(frame, half.transparentDepth, quarter.transparentDepth, quarter.size);
        frame.commandBuffer.Append(SetOutputCommand{quarter.GetOutput(LoadAction::Clear)});
        if (isFilled) fill(quarter);
        for (const auto& group : groups) {
            if (isCoarse(group)) draw(*group, quarter);
        }
        Enlarge(frame, quarter.light, quarter.depth, half.light, half.depth, half.size);
        if (half.frontLight) Enlarge(frame, quarter.frontLight, quarter.depth, half.frontLight, half.depth, half.size);
    }
    // Together with the loop above this draws each seen group once, in one of the two sizes.
    for (const auto& group : groups) {
        if (isSeen(group) && !isCoarse(group)) draw(*group, half);
    }
    AddHalfHaze(frame, HalfHaze);
    // Only the main picture has been laid onto Light. The front one stays in FrontHalfHaze, and
    // the flag records that it was drawn.
    frame.hasHalfFrontHaze = bool(half.frontLight);
}

} // namespace UI::Gx
