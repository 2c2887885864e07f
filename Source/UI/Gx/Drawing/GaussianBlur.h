#pragma once

#include "UI/Gx/Drawing/ScreenPass.h"

namespace UI::Gx {

/// Weights of the samples from -radius to radius, whose sum is 1.
struct GaussianKernel {
    static constexpr uint32_t MaximumRadius = 31;

    explicit GaussianKernel(uint32_t radius);

    uint32_t radius;
    float weights[2 * MaximumRadius + 1];
};

struct BlurDescription {
    Core::Types::Ref<Texture> source, temporary, destination; ///< of one size; source and destination may be the same
    uint32_t destinationSlice = 0;
    uint32_t radius = 0;
    uint32_t width = 0, height = 0; ///< the part in use
    bool clampsToHalfFloats = false;
};
/// First across, then down.
void Blur(CommandBuffer& commandBuffer, const GlobalResources& resources, const BlurDescription& description);

} // namespace UI::Gx
