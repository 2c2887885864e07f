#include "UI/Gx/Haze.h"
#include "UI/Gx/Lights/LightSources.h"
#include "UI/Gx/Passes/Passes.h"

#include "Model/Base/Project.h"

namespace UI::Gx {

using enum LiveTexture;
using Core::Types::Ref;
using Layout = BeamCategory::Layout;

namespace {

HazeSampling GetSampling(Quality quality) {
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

Ref<Shader> GetProgram(Frame& frame, const LightSourceGroup& group) {
    if (group.IsForSpheres()) return frame.resources.volumetricOmniLighting;
    constexpr const char* Apertures[] = {"USE_SINGLE_APERTURE_ONLY", "USE_ANY_APERTURE", "USE_MULTI_APERTURE_ONLY"};
    const BeamCategory& category = group.GetCategory();
    const char* const defines[] = {"NO_TRANSP", Apertures[size_t(category.layout)],
                                   category.hasEffectAxis ? "USE_VORTEX" : "DONT_USE_VORTEX"};
    return frame.scene.GetResources().variants.GetVariant({.kind = ShaderKind::Fragment,
                                                           .name = "VolumetricBeamLightingFS",
                                                           .defines = defines,
                                                           .defineCount = uint32_t(std::size(defines))});
}

/// Lights with many lenses take long and are soft, so that few pixels do.
bool IsCoarse(const LightSourceGroup& group, Quality quality) {
    if (quality == Quality::AutomaticSimple) return true;
    return group.GetCategory().aperturesPerLight > (quality == Quality::AutomaticQuality ? 63u : 7u);
}

VolumetricParameters GetParameters(const Frame& frame) {
    VolumetricParameters parameters;
    const RenderingContext& context = frame.context;
    if (!FindHaze(frame.scene.GetSmokes(), context.cameraPosition, context.cameraDirection, parameters)) {
        return parameters;
    }
    // The structure repeats itself, and large numbers are coarse.
    const Model::Base::RenderingSettings& settings = *frame.scene.GetProject().RenderingSettings.Get();
    parameters.fogTime = float(std::fmod(double(context.time) / 1000 * settings.TimeFactor, 100.0));
    if (context.quality == Quality::Offline) {
        parameters.omniSampleCount = parameters.beamSampleCount = parameters.beamBoostSampleCount = 128;
        parameters.beamMaskTextureInvLod = -1;
    } else {
        SetSampling(parameters, GetSampling(*context.quality), (float(frame.size.height) - 240) / 1920);
    }
    return parameters;
}

} // namespace

void DrawHaze(Frame& frame) {
    const auto& groups = frame.scene.GetLights().GetGroups();
    auto isSeen = [](const auto& group) { return group->HasLitMember() && !group->GetCategory().IsLaser(); };
    if (std::ranges::none_of(groups, isSeen)) return;
    const VolumetricParameters parameters = GetParameters(frame);
    if (parameters.smokeCount == 0) return;
    // Haze without structure looks the same while it drifts.
    frame.isMoving |= std::any_of(parameters.smokeParameters, parameters.smokeParameters + parameters.smokeCount,
                                  [](const auto& smoke) { return smoke.y < 1; });

    const LiveTextures& textures = frame.textures;
    const Quality quality = *frame.context.quality;
    auto draw = [&](const LightSourceGroup& group, const Ref<Texture>& depth, const Ref<Texture>& target,
                    PictureSize size) {
        RunPass(frame, {.program = GetProgram(frame, group),
                        .inputs = {depth, frame.resources.noise},
                        .parameters = parameters,
                        .target = target,
                        .size = size,
                        .adds = true,
                        .lights = group.GetBuffer()});
    };
    if (quality == Quality::Offline) {
        for (const auto& group : groups) {
            if (isSeen(group)) draw(*group, textures[DepthCopy], textures[Light], frame.size);
        }
        return;
    }

    // First the coarse ones at a quarter of the size, then the others at half, each laid over the next finer picture
    // without crossing the edges of bodies.
    const PictureSize half = frame.size / 2, quarter = frame.size / 4;
    auto clear = [&](const Ref<Texture>& texture) {
        OutputDescriptor output;
        output.color[0] = {.texture = texture};
        frame.commandBuffer.Append(SetOutputCommand{output});
    };
    auto shrinkDepth = [&](const Ref<Texture>& from, const Ref<Texture>& to, PictureSize size) {
        RunPass(frame,
                {.program = frame.resources.depthBufferDownsampling2x, .inputs = {from}, .target = to, .size = size});
    };
    auto enlarge = [&](const Ref<Texture>& from, const Ref<Texture>& fromDepth, const Ref<Texture>& to,
                       const Ref<Texture>& toDepth, PictureSize size) {
        RunPass(frame, {.program = frame.resources.bilateralUpsampling2x,
                        .inputs = {from, fromDepth, toDepth},
                        .target = to,
                        .size = size,
                        .adds = true});
    };
    shrinkDepth(textures[DepthCopy], textures[HalfDepth], half);
    clear(textures[HalfHaze]);
    bool hasCoarse = false;
    for (const auto& group : groups) {
        if (!isSeen(group) || !IsCoarse(*group, quality)) continue;
        if (!std::exchange(hasCoarse, true)) {
            shrinkDepth(textures[HalfDepth], textures[QuarterDepth], quarter);
            clear(textures[QuarterHaze]);
        }
        draw(*group, textures[QuarterDepth], textures[QuarterHaze], quarter);
    }
    if (hasCoarse) {
        enlarge(textures[QuarterHaze], textures[QuarterDepth], textures[HalfHaze], textures[HalfDepth], half);
    }
    for (const auto& group : groups) {
        if (isSeen(group) && !IsCoarse(*group, quality)) draw(*group, textures[HalfDepth], textures[HalfHaze], half);
    }
    enlarge(textures[HalfHaze], textures[HalfDepth], textures[Light], textures[DepthCopy], frame.size);
}

} // namespace UI::Gx
