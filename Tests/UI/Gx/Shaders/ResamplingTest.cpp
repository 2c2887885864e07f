/*
 * Checks the programs that halve a depth buffer and enlarge a half-size picture with the help of
 * depths. The first one writes depths, so its test sets up a pass with a depth target; the second
 * returns colours and goes through Run.
 */
#include "UI/Gx/Shaders/ShaderRunner.h"

#include <cmath>

namespace UI::Gx {

using Core::Types::Ref;
using Resampling = ShaderRunner;

TEST_F(Resampling, HalvesDepthsIntoACheckerboardOfNearAndFar) {
    struct {
        float depths[4]; // of a block, the upper left first
        float even, odd;
    } cases[] = {{{0.8f, 0.2f, 0.4f, 0.6f}, 0.2f, 0.8f}, {{0.2f, 0.8f, 0.4f, 0.6f}, 0.2f, 0.4f}};
    for (auto [d, even, odd] : cases) {
        // The same block stands twice side by side, so the two results differ by their place in
        // the checkerboard alone.
        Pixels twoBlocks = {{d[0]}, {d[1]}, {d[0]}, {d[1]}, {d[2]}, {d[3]}, {d[2]}, {d[3]}};
        Device::Scope scope(renderer->GetDevice());
        OutputDescriptor output;
        output.depth.texture = MakeTarget(2, 1, TextureFormat::Depth32Float);
        CommandBuffer& commandBuffer = renderer->AcquireCommandBuffer();
        RenderCommandEncoder encoder(commandBuffer, output);
        UseScreenProgram(encoder, "DepthBufferDownsampling2xFS", {MakeTexture(4, 2, twoBlocks)});
        // The program's depth has to be stored whatever the target holds, so the comparison must
        // pass.
        encoder.state.depthCompare = Compare::Always;
        encoder.state.depthWrite = true;
        encoder.Draw(PrimitiveKind::TriangleList, 3);
        commandBuffer.Submit();
        float half[2];
        ASSERT_TRUE(output.depth.texture->Read(std::as_writable_bytes(std::span(half)), 0, 0, 2, 1));
        EXPECT_EQ(half[0], even);
        EXPECT_EQ(half[1], odd);
    }
}

TEST_F(Resampling, EnlargesSmoothlyButNotAcrossEdges) {
    Ref<Texture> colors = MakeTexture(2, 1, {{1, 1, 1, 1}, {0, 0, 0, 1}});
    Ref<Texture> even = MakeTexture(2, 1, {{0.1f}, {0.1f}}), edge = MakeTexture(2, 1, {{0.1f}, {0.9f}});
    Ref<Texture> near = MakeTexture(4, 1, Pixels(4, {0.1f}));
    Pixels smooth = Run("BilateralUpsampling2xFS", {colors, even, near}, 0, 4, 1);
    Pixels sharp = Run("BilateralUpsampling2xFS", {colors, edge, near}, 0, 4, 1);
    // Pixel 1 has its centre a quarter of the way from the first texel's to the second's: 1 - 0.25
    // = 0.75.
    const float bilinear[] = {1, 0.75f, 0.25f, 0};
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(smooth[i].x, bilinear[i], 0.001) << i;
    // Pixel 2 would get 0.25 by distance alone, but the second texel's depth of 0.9 is too far
    // from its own 0.1.
    for (int i = 0; i < 3; ++i) EXPECT_GT(sharp[i].x, 0.98) << i;
}

} // namespace UI::Gx
