/*
 * Runs the two shaders of ambient light on tiny made-up buffers and compares the pixels with
 * values worked out on the processor. One test checks the brightness of a single surface, the
 * other where the openness drops beside a step in depth.
 */
#include "UI/Gx/Shaders/ShaderRunner.h"

#include <cmath>

namespace UI::Gx {

using Core::Types::Ref;
using AmbientLight = ShaderRunner;

TEST_F(AmbientLight, ShinesOnASurface) {
    // A grey surface that faces the viewer at the origin, with half of its surroundings open.
    Ref<Texture> depth = MakeTexture(1, 1, {{0.5f}}), baseColor = MakeTexture(1, 1, {{0.5f, 0.5f, 0.5f, 1}});
    Ref<Texture> normal = MakeTexture(1, 1, {{0.5f, 0.5f, 0, 1}});
    Ref<Texture> material = MakeTexture(1, 1, {{0, 0.5f, 0.8f, 0}}), open = MakeTexture(1, 1, {{0.5f}});
    Vector4f light = Run("DeferredAmbientShadingSSAOFS", {depth, baseColor, normal, material, open},
                         Vector4f{100, 50, 0, 0}, 1, 1)[0];
    double reflected = 0.5 * 0.977 + 0.0115467 * std::sqrt(0.75) + 0.0003;
    // This comes to about 22.35. Green is half of it, because the light passed in is 100 and 50,
    // and blue stays 0 for want of blue light.
    EXPECT_NEAR(light.x, 100 * reflected * (0.6 + 0.1) * (0.6 + 0.4 * 0.5) * 0.8, 0.01);
    EXPECT_NEAR(light.y, light.x / 2, 0.01);
    EXPECT_EQ(light.z, 0);
}

/// Two walls that face the viewer, the left one 0.3 nearer, in the upper left part of the buffers.
TEST_F(AmbientLight, IsLessBesideANearerWall) {
    constexpr uint32_t Size = 64;
    Matrix4f projection;
    projection[10] = 2000 / (0.1f - 2000), projection[11] = -1, projection[14] = 0.1f * projection[10],
    projection[15] = 0;
    // The depth that the projection gives at a distance: about 0.98005 at 5 and 0.98118 at 5.3.
    auto getDepth = [&](float distance) { return -projection[10] + projection[14] / distance; };
    auto render = [&](uint32_t allocated) {
        // Outside the used part the depth stays 0, which is the near plane. A sample taken there
        // by mistake would look like a very near wall and darken the edge.
        Pixels depths(allocated * allocated, {0}), normals(allocated * allocated, {0.5f, 0.5f, 1, 1});
        for (uint32_t i = 0; i < Size * Size; ++i) {
            // The walls fill a square of Size pixels, but the rows are as long as the allocated
            // buffer, hence the two different factors.
            depths[i / Size * allocated + i % Size].x = getDepth(i % Size < Size / 2 ? 5 : 5.3f);
        }
        Device::Scope scope(renderer->GetDevice());
        OutputDescriptor output;
        output.color[0].texture = MakeTarget(allocated, allocated);
        CommandBuffer& commandBuffer = renderer->AcquireCommandBuffer();
        RenderCommandEncoder encoder(commandBuffer, output);
        encoder.SetTransforms({}, projection);
        UseScreenProgram(encoder, "SSAOFS",
                         {MakeTexture(allocated, allocated, depths), MakeTexture(allocated, allocated, normals)});
        // The share of the buffer that is used in each direction: 1 for 64 pixels, 0.5 for 128.
        float used = float(Size) / float(allocated);
        encoder.SetParameters(ParameterSlot::Fragment0, Vector2f{used, used});
        encoder.Draw(PrimitiveKind::TriangleList, 3);
        commandBuffer.Submit();
        Pixels pixels = Read(*output.color[0].texture), open;
        for (uint32_t i = 0; i < Size * Size; ++i) open.push_back(pixels[i / Size * allocated + i % Size]);
        return open;
    };
    Pixels open = render(Size);
    // Averages four columns over the full height, 256 pixels, which evens out differences between
    // single pixels.
    auto getMean = [&](uint32_t firstColumn) {
        float sum = 0;
        for (uint32_t i = 0; i < Size * 4; ++i) sum += open[i / 4 * Size + firstColumn + i % 4].x;
        return sum / (Size * 4);
    };
    EXPECT_EQ(getMean(4), 1);
    // These columns, 32 to 35, are the first ones of the farther wall, right beside the step. The
    // nearer wall and the columns from 56 on have to stay fully open.
    EXPECT_LT(getMean(Size / 2), 0.9);
    EXPECT_EQ(getMean(Size - 8), 1);
    EXPECT_EQ(render(2 * Size), open) << "the unused part of the buffers counts";
}

} // namespace UI::Gx
