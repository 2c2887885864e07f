/*
 * Draws single lines into a 64 by 64 picture and checks which pixels they cover. In Draw a
 * positive width selects two triangles that the vertex program widens, and 0 selects a dashed line
 * primitive. Without perspective, positions from -1 to 1 span the 64 pixels.
 */
#include "UI/Gx/Shaders/ShaderRunner.h"

namespace UI::Gx {

class Line : public ShaderRunner {
  protected:
    static constexpr int Size = 64;

    /// Which pixels are drawn; the projection is that of a camera at the origin with 90 degrees, or flat.
    static std::vector<bool> Draw(const Vector3f& a, const Vector3f& b, float width, bool perspective = false) {
        Matrix4f projection;
        if (perspective) {
            // Depth is 0 at distance 0.1 and 1 at distance 2000, and w becomes -z, the distance
            // before the camera.
            projection[10] = 2000 / (0.1f - 2000), projection[11] = -1;
            projection[14] = 0.1f * projection[10], projection[15] = 0;
        }
        Device::Scope scope(renderer->GetDevice());
        OutputDescriptor output;
        output.color[0].texture = MakeTarget(Size, Size);
        output.color[0].clear = {};
        CommandBuffer& commandBuffer = renderer->AcquireCommandBuffer();
        RenderCommandEncoder encoder(commandBuffer, output);
        encoder.SetTransforms({}, projection);
        VertexElementDescriptor layout;
        layout.Add(VertexSemantic::Position, 3).Add(VertexSemantic::Normal, 3);
        if (width > 0) {
            // Six vertices of two triangles. Each has its own end as the position and the other
            // end in place of the normal, from which the direction follows.
            const Vector3f vertices[] = {a, b, b, a, b, a, b, a, a, b, a, b};
            encoder.SetVertexData(layout, vertices, sizeof vertices);
            encoder.state.vertexProgram = LoadProgram("ViewportColorLineVS");
            encoder.state.fragmentProgram = LoadProgram("ViewportColorLineFS");
            encoder.SetVertexParameterFloat(width);
        } else {
            const Vector3f vertices[] = {a, b, b, a};
            encoder.SetVertexData(layout, vertices, sizeof vertices);
            encoder.state.vertexProgram = LoadProgram("LineStipplingVS");
            encoder.state.fragmentProgram = LoadProgram("LineStipplingFS");
        }
        encoder.SetColorParameters({255, 255, 255, 255}, 0, 0);
        if (width > 0) {
            encoder.Draw(PrimitiveKind::TriangleList, 6);
        } else {
            encoder.Draw(PrimitiveKind::LineList, 2);
        }
        commandBuffer.Submit();
        std::vector<bool> drawn;
        for (const Vector4f& pixel : Read(*output.color[0].texture)) drawn.push_back(pixel.x == 1);
        return drawn;
    }
};

TEST_F(Line, IsAsWideAsAskedFor) {
    // 32 pixels long, and half the width more at each end.
    std::vector<bool> across = Draw({-0.5f, 0, 0.5f}, {0.5f, 0, 0.5f}, 6);
    for (int i = 0; i < Size * Size; ++i) {
        int x = i % Size, y = i / Size;
        // The ends fall on columns 16 and 48, the middle on row 32; half the width of 6 extends
        // this to 13 to 51 and 29 to 35.
        EXPECT_EQ(across[i], x >= 13 && x < 51 && y >= 29 && y < 35) << x << ", " << y;
    }
    // At x = 32.32 and 0.2 wide the line misses the pixel centres at 32.5, so it must be widened
    // to mark a pixel in each row.
    std::vector<bool> hairline = Draw({0.01f, -1, 0.5f}, {0.01f, 1, 0.5f}, 0.2f);
    EXPECT_EQ(std::ranges::count(hairline, true), Size);
}

TEST_F(Line, RunsOutOfThePictureWhenItEndsBehindTheViewer) {
    std::vector<bool> drawn = Draw({0, -0.5f, -5}, {0, -0.5f, 5}, 2, true);
    // The far end is at y = -0.5 / 5 = -0.1, or 35.2 rows down; less half the width that is 34.2,
    // so row 34 is the first. Towards the camera the line runs down past the last row.
    for (int y = 0; y < Size; ++y) EXPECT_EQ(drawn[y * Size + Size / 2], y >= 34) << y;
}

TEST_F(Line, HasDashesOfTheSameLengthInAllDirections) {
    // Five of eight parts are drawn. A diagonal line has as many pixels as a flat one, but is longer.
    auto countEdges = [](const std::vector<bool>& drawn, int step) {
        int edges = 0;
        for (int i = 1; i < Size; ++i) edges += drawn[i * step] != drawn[(i - 1) * step];
        return edges;
    };
    std::vector<bool> flat = Draw({-1, 0.99f, 0.5f}, {1, 0.99f, 0.5f}, 0);
    std::vector<bool> diagonal = Draw({-1, 1, 0.5f}, {1, -1, 0.5f}, 0);
    EXPECT_NEAR(std::ranges::count(flat, true), 40, 2);
    EXPECT_NEAR(std::ranges::count(diagonal, true), 40, 3);
    EXPECT_NEAR(countEdges(flat, 1), 16, 1);
    // Sixteen changes in 64 pixels mean a period of 8 pixels. The diagonal is 90.5 pixels long,
    // which gives about 22.6 changes.
    EXPECT_NEAR(countEdges(diagonal, Size + 1), 16 * std::sqrt(2), 2);
}

} // namespace UI::Gx
