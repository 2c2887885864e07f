/*
 * Draws one identifier over all 16 pixels and checks the map in which the fragment program marks
 * it as found inside or outside a rectangle.
 */
#include "UI/Gx/Shaders/ShaderRunner.h"

namespace UI::Gx {

using Selection = ShaderRunner;

TEST_F(Selection, MarksIdentifiersInsideAndOutsideTheRectangle) {
    // Identifier 1543 is row 3, column 7 of a 512 by 512 map. The map for inside comes first and
    // that for outside follows in the same texture, so the second mark is in row 515.
    constexpr uint32_t Columns = 512, Id = 3 * Columns + 7;
    // Pixels go from 0 to 3 each way: the first rectangle holds them all, the second a part, the
    // third none.
    struct {
        Vector4f rectangle;
        bool inside, outside;
    } cases[] = {{{0, 0, 3, 3}, true, false}, {{1, 1, 9, 9}, true, true}, {{4, 0, 9, 9}, false, true}};
    for (auto [rectangle, inside, outside] : cases) {
        Device::Scope scope(renderer->GetDevice());
        OutputDescriptor output;
        output.color[0].texture = MakeTarget(4, 4, TextureFormat::R32Uint);
        output.images[0].texture = MakeTarget(Columns, 2 * Columns, TextureFormat::R8Uint);
        CommandBuffer& commandBuffer = renderer->AcquireCommandBuffer();
        RenderCommandEncoder encoder(commandBuffer, output);
        UseScreenProgram(encoder, "ViewportMultiSelectionFS", {});
        encoder.SetFragmentParameterGrid(Columns, Id);
        encoder.SetParameters(ParameterSlot::Global, rectangle);
        encoder.Draw(PrimitiveKind::TriangleList, 3);
        commandBuffer.Submit();

        std::vector<uint8_t> map(2 * Columns * Columns);
        ASSERT_TRUE(output.images[0].texture->Read(std::as_writable_bytes(std::span(map)), 0, 0, Columns, 2 * Columns));
        EXPECT_EQ(map[Id], inside);
        EXPECT_EQ(map[Columns * Columns + Id], outside);
        // No other cell may be touched.
        EXPECT_EQ(std::ranges::count(map, 0), std::ptrdiff_t(map.size()) - inside - outside);
    }
}

} // namespace UI::Gx
