/*
 * Blurs a single white texel through a command buffer, reads the texture back and compares each
 * texel with a Gaussian worked out here. Source and destination are one texture, so the result
 * replaces the input.
 */
#include "UI/Gx/Drawing/GaussianBlur.h"

#include "UI/Gx/SceneFixture.h"

#include <cmath>

namespace UI::Gx {

using Core::Types::Ref;
using GaussianBlur = SceneFixture;

TEST_F(GaussianBlur, SpreadsAPointEvenlyAndKeepsItsLight) {
    constexpr int32_t Size = 32, Radius = 7;
    Pixels point(Size * Size);
    // With a radius of 7 the light reaches texels 9 to 23, so no edge of the 32 cuts any off.
    point[16 * Size + 16] = {1, 1, 1, 1};
    Device::Scope scope(renderer->GetDevice());
    Ref<Texture> texture = MakeTexture(Size, Size, point);
    CommandBuffer& commandBuffer = renderer->AcquireCommandBuffer();
    Blur(commandBuffer, *resources,
         {.source = texture,
          .temporary = MakeTexture(Size, Size, Pixels(Size * Size)),
          .destination = texture,
          .radius = Radius,
          .width = Size,
          .height = Size});
    commandBuffer.Submit();
    Pixels blurred = Read(*texture);

    // The 8 is Radius + 1, where the curve would fall to 1/255 without the factor 0.7. With it the
    // deviation is about 1.68.
    const double deviation = 8 / std::sqrt(2 * std::log(255)) * 0.7;
    auto getWeight = [&](int32_t offset) { return std::exp(-offset * offset / (2 * deviation * deviation)); };
    float sum = 0;
    for (int32_t i = 0; i < Size * Size; ++i) {
        int32_t x = i % Size - 16, y = i / Size - 16;
        bool isReached = std::abs(x) <= Radius && std::abs(y) <= Radius;
        double expected = isReached ? getWeight(x) * getWeight(y) : 0;
        EXPECT_NEAR(blurred[i].x / blurred[16 * Size + 16].x, expected, 1e-5) << x << ", " << y;
        sum += blurred[i].x;
    }
    EXPECT_NEAR(sum, 1, 1e-5);
}

} // namespace UI::Gx
