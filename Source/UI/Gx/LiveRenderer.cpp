#include "UI/Gx/LiveRenderer.h"

#include "Core/Types/ColourScience.h"
#include "Platform/Clock.h"
#include "UI/Gx/BodyPass.h"
#include "UI/Gx/GaussianBlur.h"
#include "UI/Gx/ToneScale.h"

#include <cmath>

namespace UI::Gx {

using enum LiveTexture;
using Core::Types::Ref;
using Core::Types::Composite::Matrix3f;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Core::Types::Composite::Vector4f;

LiveRenderer::LiveRenderer(const GlobalResources& resources)
    : resources_(resources) {
    auto create = [&](const char* name, uint32_t size) {
        return resources.GetRenderer().CreateTexture(
            {.name = name, .format = TextureFormat::R16Float, .width = size, .height = size});
    };
    for (uint32_t i = 0; i < 4; ++i) luminances_[i] = create("Luminance Buffer", 64 >> 2 * i);
    for (Ref<Texture>& texture : adaptedLuminance_) texture = create("Luminance Adaptation", 1);
}

void LiveRenderer::Render(CommandBuffer& commandBuffer, RenderingContext& context, ProjectRenderer& scene,
                          const Ref<Texture>& target) {
    const Quality quality = *context.quality;
    const PictureSize size = GetLiveTextureSize({context.width, context.height}, quality);
    if (!textures_.Fit(commandBuffer, size, quality == Quality::Offline)) return;
    renderSize_ = GetRenderSize(size, quality);
    const Frame frame{commandBuffer, context, scene};

    DrawSurfaces(frame);
    DrawLight(frame);
    DrawLuminousBodies(frame);

    if (context.camera.bloomAmount > 0) AddBloom(frame);
    MeasureLuminance(frame);
    Expose(frame);
    Smooth(frame, target);
}

/// Of the textures' sides.
Vector2f LiveRenderer::GetUsedPart() const {
    PictureSize size = textures_.GetSize();
    return {float(renderSize_.width) / float(size.width), float(renderSize_.height) / float(size.height)};
}

// --- the scene ---

void LiveRenderer::DrawSurfaces(const Frame& frame) {
    OutputDescriptor output;
    output.color[0].texture = textures_[BaseColor];
    output.color[1] = {.texture = textures_[Normals], .clear = {0.5f, 0.5f, 0.5f, 1}}; // no normal, no surface
    output.color[2].texture = textures_[Properties];
    output.depth.texture = textures_[Depth];
    RenderCommandEncoder encoder(frame.commandBuffer, output);
    encoder.SetViewport(0, 0, float(renderSize_.width), float(renderSize_.height));
    encoder.SetTransforms(frame.context.viewMatrix, frame.context.projectionMatrix);
    frame.context.pass = PassType::GBuffer;
    BodyPass(encoder, frame.context, frame.scene).Draw();
}

void LiveRenderer::FindOpenness(const Frame& frame) {
    const Ref<Texture>& openness = textures_[Openness];
    if (frame.context.quality == Quality::AutomaticSimple) {
        OutputDescriptor output;
        output.color[0] = {.texture = openness, .clear = {1, 1, 1, 1}};
        frame.commandBuffer.Append(SetOutputCommand{output});
        return;
    }
    const PictureSize half = renderSize_ / 2;
    auto draw = [&](ScreenPass& pass, const Ref<Shader>& program, std::initializer_list<Ref<Texture>> inputs) {
        pass.LimitTo(half.width, half.height);
        pass.Draw(program, inputs);
    };
    {
        ScreenPass pass(frame.commandBuffer, resources_, textures_[HalfDepth]);
        draw(pass, resources_.depthBufferDownsamplingPoint, {textures_[Depth]});
    }
    {
        ScreenPass pass(frame.commandBuffer, resources_, textures_[HalfNormals]);
        draw(pass, resources_.pointInterpolation, {textures_[Normals]});
    }
    {
        ScreenPass pass(frame.commandBuffer, resources_, openness);
        pass.encoder.SetTransforms(frame.context.viewMatrix, frame.context.projectionMatrix);
        pass.SetParameters(GetUsedPart());
        draw(pass, resources_.ssao, {textures_[HalfDepth], textures_[HalfNormals]});
    }
    auto smooth = [&](const Ref<Texture>& from, const Ref<Texture>& to, Vector2f direction) {
        ScreenPass pass(frame.commandBuffer, resources_, to);
        pass.SetParameters(direction);
        draw(pass, resources_.ssaoProcessing, {textures_[HalfDepth], textures_[HalfNormals], from});
    };
    smooth(openness, textures_[OpennessBlur], {1 / float(openness->GetWidth()), 0});
    smooth(textures_[OpennessBlur], openness, {0, 1 / float(openness->GetHeight())});
}

void LiveRenderer::DrawLight(const Frame& frame) {
    const CameraViewParameters& camera = frame.context.camera;
    const bool hasAmbientLight = camera.ambientIntensity > 0.001f;
    if (hasAmbientLight) FindOpenness(frame);

    // Every kind of light adds to what is there.
    ScreenPass pass(frame.commandBuffer, resources_, textures_[Light], LoadAction::Clear);
    pass.encoder.SetViewport(0, 0, float(renderSize_.width), float(renderSize_.height));
    pass.encoder.SetTransforms(frame.context.viewMatrix, frame.context.projectionMatrix);
    pass.Add();
    const Ref<Texture>&depth = textures_[Depth], &baseColor = textures_[BaseColor], &normals = textures_[Normals],
          &properties = textures_[Properties];
    if (hasAmbientLight) {
        Vector3f light = camera.ambientColor * (100 * camera.ambientIntensity);
        pass.SetParameters(Vector4f{light.x, light.y, light.z, 0});
        pass.Draw(resources_.deferredAmbientShadingSSAO, {depth, baseColor, normals, properties, textures_[Openness]});
    }
}

void LiveRenderer::DrawLuminousBodies(const Frame& frame) {
    OutputDescriptor output;
    output.color[0] = {.texture = textures_[Light], .load = LoadAction::Keep};
    output.depth = {.texture = textures_[Depth], .load = LoadAction::Keep};
    RenderCommandEncoder encoder(frame.commandBuffer, output);
    encoder.SetViewport(0, 0, float(renderSize_.width), float(renderSize_.height));
    encoder.SetTransforms(frame.context.viewMatrix, frame.context.projectionMatrix);
    frame.context.pass = PassType::Forward;
    BodyPass(encoder, frame.context, frame.scene).Draw();
}

// --- the camera ---

void LiveRenderer::AddBloom(const Frame& frame) {
    const PictureSize quarter = renderSize_ / 4, eighth = renderSize_ / 8;
    {
        ScreenPass pass(frame.commandBuffer, resources_, textures_[QuarterBloom], LoadAction::Clear);
        pass.LimitTo(quarter.width, quarter.height);
        pass.SetParameters(frame.context.camera.bloomAmount * 0.5f);
        pass.Draw(resources_.postBloomDownscale, {textures_[Light]});
    }
    {
        ScreenPass pass(frame.commandBuffer, resources_, textures_[EighthBloom], LoadAction::Clear);
        pass.LimitTo(eighth.width, eighth.height);
        pass.Draw(resources_.bilinearInterpolation, {textures_[QuarterBloom]});
    }
    auto blur = [&](LiveTexture texture, LiveTexture temporary, PictureSize size, float radius) {
        Blur(frame.commandBuffer, resources_,
             {.source = textures_[texture],
              .temporary = textures_[temporary],
              .destination = textures_[texture],
              .radius = uint32_t(std::min(float(frame.context.height) * radius, 10.0f)),
              .width = size.width,
              .height = size.height,
              .clampsToHalfFloats = true});
    };
    blur(QuarterBloom, QuarterBloomBlur, quarter, 0.025f);
    blur(EighthBloom, EighthBloomBlur, eighth, 0.0225f);

    ScreenPass pass(frame.commandBuffer, resources_, textures_[Light]);
    pass.LimitTo(renderSize_.width, renderSize_.height);
    pass.Add();
    pass.Draw(resources_.bilinearInterpolation, {textures_[QuarterBloom]});
    pass.SetParameters(std::array{Vector4f{0.9f, 0.9f, 0.9f, 0.9f}, Vector4f()});
    pass.Draw(resources_.bilinearInterpolationMAD, {textures_[EighthBloom]});
}

void LiveRenderer::MeasureLuminance(const Frame& frame) {
    const uint32_t now = Platform::GetMilliseconds();
    const float elapsed = float(now - std::exchange(lastFrameTime_, now)) / 1000;
    if (!frame.context.camera.automaticExposure) {
        hasAdapted_ = false;
        return;
    }
    auto run = [&](const Ref<Shader>& program, const auto& parameters, std::initializer_list<Ref<Texture>> from,
                   const Ref<Texture>& to) {
        ScreenPass pass(frame.commandBuffer, resources_, to);
        pass.SetParameters(parameters);
        pass.Draw(program, from);
    };
    run(resources_.luminanceInitial, GetUsedPart(), {textures_[Light]}, luminances_[0]);
    run(resources_.luminanceDownscale, 0, {luminances_[0]}, luminances_[1]);
    run(resources_.luminanceDownscale, 0, {luminances_[1]}, luminances_[2]);
    run(resources_.luminanceFinal, 0, {luminances_[2]}, luminances_[3]);

    // The first picture shows at once what the eye would get used to.
    std::swap(adaptedLuminance_[0], adaptedLuminance_[1]);
    const Ref<Texture>& before = std::exchange(hasAdapted_, true) ? adaptedLuminance_[1] : luminances_[3];
    run(resources_.luminanceAdaptation, elapsed, {luminances_[3], before}, adaptedLuminance_[0]);
}

bool LiveRenderer::IsAdapting() const {
    if (!hasAdapted_) return false;
    uint16_t values[2]; // half floats; those of positive numbers are in their order
    const Texture* textures[] = {adaptedLuminance_[0].Get(), luminances_[3].Get()};
    for (int i = 0; i < 2; ++i) {
        if (!textures[i] || !textures[i]->Read(std::as_writable_bytes(std::span(&values[i], 1)), 0, 0, 1, 1))
            return false;
    }
    constexpr int Invisible = 16; // of 1024 steps from one power of two to the next
    return std::abs(values[0] - values[1]) > Invisible;
}

namespace {

/// For ACEScg colours: what is white at the temperature comes out neutral.
Matrix4f GetWhiteBalance(float kelvins) {
    namespace Science = Core::Types::ColourScience;
    constexpr Matrix3f ToXyz = {
        {0.6624542f, 0.2722287f, -0.0055746f, 0.1340042f, 0.6740818f, 0.0040607f, 0.1561877f, 0.0536895f, 1.0103391f}};
    constexpr Matrix3f FromXyz = {{1.6410234f, -0.6636629f, 0.0117219f, -0.3248033f, 1.6153316f, -0.0082844f,
                                   -0.2364247f, 0.0167563f, 0.9883949f}};
    auto getWhite = [](float temperature) {
        return Science::XyyToXyz(Science::TemperatureToChromaticity(temperature));
    };
    Matrix3f balance = ToXyz * Science::ChromaticAdaptationMatrix(getWhite(kelvins), getWhite(6504)) * FromXyz;
    Matrix4f result;
    for (int i = 0; i < 9; ++i) result[i / 3 * 4 + i % 3] = balance[i];
    return result;
}

} // namespace

void LiveRenderer::Expose(const Frame& frame) {
    constexpr float MiddleLuminance = 7.5f, PeakLuminance = 100; // of a display, cd/m2
    const CameraViewParameters& camera = frame.context.camera;
    const struct {
        float exposureCompensation;
        uint32_t autoExposure;
        int32_t colorSpace;
        float hueClamp;
        Matrix4f whiteBalanceTransform;
        ToneScale::Parameters toneScale;
    } parameters = {.exposureCompensation = camera.exposure,
                    .autoExposure = camera.automaticExposure,
                    .colorSpace = 0,
                    .hueClamp = camera.hueClamp,
                    .whiteBalanceTransform = GetWhiteBalance(camera.colorTemperature),
                    .toneScale = ToneScale(MiddleLuminance, PeakLuminance).GetParameters()};
    static_assert(sizeof parameters == 224);
    ScreenPass pass(frame.commandBuffer, resources_, textures_[Exposed]);
    pass.LimitTo(renderSize_.width, renderSize_.height);
    pass.SetParameters(parameters);
    pass.Draw(resources_.postExposure, {textures_[Light], adaptedLuminance_[0]});
}

void LiveRenderer::Smooth(const Frame& frame, const Ref<Texture>& target) {
    const PictureSize size = textures_.GetSize(), picture = {frame.context.width, frame.context.height};
    const bool fits = size == picture && renderSize_ == size;
    {
        ScreenPass pass(frame.commandBuffer, resources_, fits ? target : textures_[Smoothed]);
        pass.SetParameters(1.0f); // brightness
        if (!fits) pass.LimitTo(renderSize_.width, renderSize_.height);
        pass.Draw(resources_.fxaa.fragment, {textures_[Exposed]});
    }
    if (fits) return;
    // A little more than half a pixel inside, so that nothing from beyond the used part is mixed in.
    const Vector2f last = {(float(renderSize_.width) - 0.55f) / float(size.width),
                           (float(renderSize_.height) - 0.55f) / float(size.height)};
    ScreenPass pass(frame.commandBuffer, resources_, target);
    pass.SetParameters(std::array{GetUsedPart(), last});
    pass.Draw(resources_.bilinearScaling, {textures_[Smoothed]});
}

void LiveRenderer::CopyDepth(CommandBuffer& commandBuffer, const Ref<Texture>& target) const {
    ScreenPass pass(commandBuffer, resources_, target);
    pass.SetParameters(GetUsedPart());
    pass.Draw(resources_.bilinearDepthInterpolation, {textures_[Depth]});
}

} // namespace UI::Gx
