/*
 * Turns the light texture into display colours. With automatic exposure, Apply first has Measure
 * shrink the picture to a single luminance, from which and the last adapted value a new adapted
 * value is made. The final pass then takes the light and that value together with the settings of
 * camera and output. The two adapted textures swap roles at each measurement, and hasAdapted_
 * tells whether the older one holds a value to go on from. IsAdapting reads back what Measure
 * drew, so the picture has to be submitted before.
 */
#include "UI/Gx/Live/Exposure.h"

#include "Core/Types/ColourScience.h"
#include "UI/Gx/Live/ToneScale.h"

#include <cmath>

namespace UI::Gx {

using enum LiveTexture;
using Core::Types::Ref;
using Core::Types::Composite::Matrix3f;
using Core::Types::Composite::Matrix4f;

Exposure::Exposure(const GlobalResources& resources) {
    auto create = [&](const char* name, uint32_t size) {
        return resources.GetRenderer().CreateTexture(
            {.name = name, .format = TextureFormat::R16Float, .width = size, .height = size});
    };
    // The multiplication binds tighter than the shift, so the sizes are 64 >> 0, 2, 4 and 6, that
    // is 64, 16, 4 and 1.
    for (uint32_t i = 0; i < 4; ++i) luminances_[i] = create("Luminance Buffer", 64 >> 2 * i);
    for (Ref<Texture>& texture : adapted_) texture = create("Luminance Adaptation", 1);
}

void Exposure::Measure(Frame& frame) {
    const GlobalResources& resources = frame.resources;
    auto run = [&](const Ref<Shader>& program, ParameterView parameters, const Ref<Texture>& from,
                   const Ref<Texture>& to, const Ref<Texture>& before = nullptr) {
        // This overload takes the command buffer and not the frame: the targets have sizes of
        // their own, and the frame's size and mirror scissor must not be applied to them.
        RunPass(frame.commandBuffer, resources,
                {.program = program, .inputs = {from, before}, .parameters = parameters, .target = to});
    };
    // The picture may fill only the upper left of Light. The first pass is told which part, so
    // that pixels outside it needn't count.
    run(resources.luminanceInitial, frame.GetUsedPart(), frame.textures[Light], luminances_[0]);
    run(resources.luminanceDownscale, {}, luminances_[0], luminances_[1]);
    run(resources.luminanceDownscale, {}, luminances_[1], luminances_[2]);
    run(resources.luminanceFinal, {}, luminances_[2], luminances_[3]);

    // The first picture shows at once what the eye would get used to.
    std::swap(adapted_[0], adapted_[1]);
    // After the swap adapted_[1] holds the last result and adapted_[0] can be overwritten, as a
    // pass must not read its own target. Without a last result the new luminance takes its place.
    const Ref<Texture>& before = std::exchange(hasAdapted_, true) ? adapted_[1] : luminances_[3];
    run(resources.luminanceAdaptation, frame.context.timeStep, luminances_[3], adapted_[0], before);
}

bool Exposure::IsAdapting() const {
    if (!hasAdapted_) return false;
    uint16_t values[2]; // half floats; those of positive numbers are in their order
    const Texture* textures[] = {adapted_[0].Get(), luminances_[3].Get()};
    for (int i = 0; i < 2; ++i) {
        // A failed read gives the same answer as an exposure that has settled.
        if (!textures[i] || !textures[i]->Read(std::as_writable_bytes(std::span(&values[i], 1)), 0, 0, 1, 1))
            return false;
    }
    constexpr int Invisible = 16; // of 1024 steps from one power of two to the next
    // Comparing the bits makes the limit relative to the brightness: 1.0 is 0x3C00 and 1.015625 is
    // 0x3C10, which differ by 16 and so still count as equal.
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
    // The product applies from left to right: to XYZ, from one white to the other, and back. At
    // 6504 K both whites are the same, so colours stay practically as they are.
    Matrix3f balance = ToXyz * Science::ChromaticAdaptationMatrix(getWhite(kelvins), getWhite(6504)) * FromXyz;
    Matrix4f result;
    // Entry i belongs to row i / 3 and column i % 3, so entry 5 goes to 1 * 4 + 2 = 6. The fourth
    // row and column stay as the constructor leaves them.
    for (int i = 0; i < 9; ++i) result[i / 3 * 4 + i % 3] = balance[i];
    return result;
}

} // namespace

void Exposure::Apply(Frame& frame) {
    if (frame.context.camera.automaticExposure) {
        Measure(frame);
    } else {
        // Once automatic exposure is on again, it starts from the brightness of that moment and
        // not from an old one.
        hasAdapted_ = false;
    }
    const ViewportOptions::Output& output = frame.context.output;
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
                    .colorSpace = int32_t(output.colors),
                    .hueClamp = camera.hueClamp,
                    .whiteBalanceTransform = GetWhiteBalance(camera.colorTemperature),
                    .toneScale = ToneScale(output.middleLuminance, output.peakLuminance).GetParameters()};
    // The block goes to the program as raw bytes, so a change of any member here has to be made
    // there too. The four scalars fill 16 bytes, which puts the matrix at offset 16.
    static_assert(sizeof parameters == 224);
    RunPass(frame, {.program = frame.resources.postExposure,
                    .inputs = {frame.textures[Light], adapted_[0]},
                    .parameters = parameters,
                    .target = frame.textures[Exposed]});
}

} // namespace UI::Gx
