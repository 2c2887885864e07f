/*
 * Blurs a texture with two passes, one along each axis, which share one set of weights. Blur
 * builds the kernel, copies it into a uniform block and changes only the direction between the
 * passes. The first pass has read all of the source before the second writes, so source and
 * destination can be the same texture.
 */
#include "UI/Gx/Drawing/GaussianBlur.h"

#include <cmath>

namespace UI::Gx {

using Core::Types::Ref;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector4f;

// Only the member holds the limited radius, hence this-> below; the argument could run past the
// weights. Radius 0 gives a single weight of 1. Weights after the first 2 * radius + 1 are not
// set.
GaussianKernel::GaussianKernel(uint32_t radius)
    : radius(std::min(radius, MaximumRadius)) {
    // The samples beyond the radius would count less than an 8-bit colour can show, and a little more.
    float deviation = 0.7f * float(this->radius + 1) / std::sqrt(2 * std::log(255.0f));
    float sum = 0;
    for (uint32_t i = 0; i <= 2 * this->radius; ++i) {
        float offset = float(i) - float(this->radius);
        sum += weights[i] = std::exp(-offset * offset / (2 * deviation * deviation));
    }
    for (uint32_t i = 0; i <= 2 * this->radius; ++i) weights[i] /= sum;
}

void Blur(CommandBuffer& commandBuffer, const GlobalResources& resources, const BlurDescription& description) {
    const GaussianKernel kernel(description.radius);
    struct {
        int32_t sampleCount;
        alignas(16) Vector2f direction;
        alignas(16) Vector4f offsetsAndWeights[2 * GaussianKernel::MaximumRadius + 1];
    } parameters = {};
    // Both alignments leave padding: the count takes 16 bytes, the direction 16 and the 63 samples
    // 16 each, 1008 together.
    static_assert(sizeof parameters == 1040);
    parameters.sampleCount = int32_t(2 * kernel.radius + 1);
    for (int32_t i = 0; i < parameters.sampleCount; ++i) {
        parameters.offsetsAndWeights[i] = {float(i - int32_t(kernel.radius)), kernel.weights[i], 0, 0};
    }
    const Ref<Shader>& program =
        description.clampsToHalfFloats ? resources.gaussianBlurFP16Clamp : resources.gaussianBlur;
    const Texture& size = *description.source;
    // What lies beyond the part is mixed in at its border.
    const bool isPart = description.width < size.GetWidth() || description.height < size.GetHeight();
    auto run = [&](const Ref<Texture>& source, const Ref<Texture>& destination, uint32_t slice, Vector2f direction) {
        parameters.direction = direction;
        RunPass(commandBuffer, resources,
                {.program = program,
                 .inputs = {source},
                 .parameters = parameters,
                 .target = destination,
                 .slice = slice,
                 .load = isPart ? LoadAction::Clear : LoadAction::Keep,
                 .size = {description.width, description.height}});
    };
    // One step is one texel of the whole texture, even when only a part is in use.
    run(description.source, description.temporary, 0, {1 / float(size.GetWidth()), 0});
    run(description.temporary, description.destination, description.destinationSlice, {0, 1 / float(size.GetHeight())});
}

} // namespace UI::Gx
