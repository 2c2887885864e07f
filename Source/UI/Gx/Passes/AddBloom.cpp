/*
 * Adds a soft glow to the picture in Light. Light is shrunk to a quarter, scaled by the bloom
 * amount, and that again to an eighth; both are blurred, the eighth is added to the quarter at
 * nine tenths, and the sum goes back onto Light. Each step reads what an earlier one wrote, so the
 * order matters. An amount of zero or less leaves everything as it was.
 */
#include "UI/Gx/Drawing/GaussianBlur.h"
#include "UI/Gx/Passes/Passes.h"

namespace UI::Gx {

using enum LiveTexture;
using Core::Types::Composite::Vector4f;

void AddBloom(Frame& frame) {
    if (frame.context.camera.bloomAmount <= 0) return;
    const GlobalResources& resources = frame.resources;
    const LiveTextures& textures = frame.textures;
    const PictureSize quarter = frame.size / 4, eighth = frame.size / 8;
    RunPass(frame, {.program = resources.postBloomDownscale,
                    .inputs = {textures[Light]},
                    .parameters = frame.context.camera.bloomAmount * 0.5f,
                    .target = textures[QuarterBloom],
                    .load = LoadAction::Clear,
                    .size = quarter});
    RunPass(frame, {.program = resources.bilinearInterpolation,
                    .inputs = {textures[QuarterBloom]},
                    .target = textures[EighthBloom],
                    .load = LoadAction::Clear,
                    .size = eighth});
    // Blurs a picture in place by way of the temporary one. The radius follows the height without
    // the display scale, so that the glow looks equally wide on dense screens: 600 pixels at scale
    // 2 and 0.025 give 7.5, cut to 7. It stops at 10.
    auto blur = [&](LiveTexture texture, LiveTexture temporary, PictureSize size, float radius) {
        Blur(frame.commandBuffer, resources,
             {.source = textures[texture],
              .temporary = textures[temporary],
              .destination = textures[texture],
              .radius = uint32_t(std::min(float(frame.context.height) / frame.context.displayScale * radius, 10.0f)),
              .width = size.width,
              .height = size.height,
              .clampsToHalfFloats = true});
    };
    blur(QuarterBloom, QuarterBloomBlur, quarter, 0.025f);
    blur(EighthBloom, EighthBloomBlur, eighth, 0.0225f);
    RunPass(frame, {.program = resources.bilinearInterpolationMAD,
                    .inputs = {textures[EighthBloom]},
                    .parameters = std::array{Vector4f{0.9f, 0.9f, 0.9f, 0.9f}, Vector4f()},
                    .target = textures[QuarterBloom],
                    .size = quarter,
                    .blending = Blending::Add});
    RunPass(frame, {.program = resources.bilinearInterpolation,
                    .inputs = {textures[QuarterBloom]},
                    .target = textures[Light],
                    .blending = Blending::Add});
}

} // namespace UI::Gx
