/*
 * Draws shapes and text through a PrimitiveBuffer into a small texture and reads it back as an
 * image. A test fills the buffer with a state in pixel coordinates, and Draw renders and submits
 * it. One test compares the whole page with a stored picture, the other compares measured text
 * widths with the pixels that the text really covers.
 */
#include "UI/Gx/Overlays/PrimitiveRenderer.h"

#include "UI/Gx/Overlays/PrimitiveFont.h"
#include "UI/Gx/Picture.h"
#include "UI/Gx/SceneFixture.h"

using namespace UI::Gx;
using Core::Imaging::Image;
using Core::Types::Color;
using Core::Types::Ref;
using State = PrimitiveBuffer::DrawState;

namespace {

// The renderer is made from the resources while the fixture is constructed, so the base class has
// to have them ready by then, before any SetUp.
class PrimitiveRendererTest : public SceneFixture {
  protected:
    static State GetPixelState(uint32_t width, uint32_t height) {
        State state;
        // The left factor acts first: pixels are scaled to a range of 2 and then moved, with y
        // turned over. At a width of 400, x = 0 becomes -1, 200 becomes 0 and 400 becomes 1; y = 0
        // is the upper edge.
        state.projection = Matrix4f::Scaling(2 / float(width), -2 / float(height), 1) * Matrix4f::Translation(-1, 1, 0);
        return state;
    }

    Ref<Image> Draw(PrimitiveBuffer& buffer, uint32_t width, uint32_t height) {
        Device::Scope scope(renderer->GetDevice());
        Ref<Texture> target = MakeTarget(width, height, TextureFormat::Bgra8Srgb);
        OutputDescriptor output;
        output.color[0].texture = target;
        CommandBuffer& commandBuffer = renderer->AcquireCommandBuffer();
        RenderCommandEncoder encoder(commandBuffer, output);
        primitives.Render(encoder, buffer);
        commandBuffer.Submit();
        Ref<Image> image = Image::CreateWithNewId(width, height, false);
        EXPECT_TRUE(target->Read(std::as_writable_bytes(image->GetPixels()), 0, 0, width, height));
        return image;
    }

    PrimitiveRenderer primitives{*resources};
};

} // namespace

TEST_F(PrimitiveRendererTest, DrawsAPage) {
    constexpr uint32_t Width = 400, Height = 300;
    PrimitiveBuffer buffer;
    State state = GetPixelState(Width, Height);
    buffer.AddRectangle(state, 4, 4, 20, 20);
    state.color = {255, 0, 0};
    // The half puts the thin lines on the centres of pixels, so that they don't spread over two.
    buffer.AddRectangleOutline(state, 30.5f, 4.5f, 20, 20);
    state.stippled = true;
    buffer.AddLine(state, {60, 10.5f}, {120, 10.5f});
    state.stippled = false;
    // Later, but below: it has a lower layer than the next.
    state.layer = 2;
    state.color = {0, 0, 255, 128};
    state.blending = PrimitiveBuffer::Blending::Over;
    // Overlaps the green rectangle from 145 to 160 and from 10 to 24; there the picture shows
    // which layer is on top.
    buffer.AddTriangleFan(state, std::array<Vector3f, 4>{{{130, 4}, {160, 4}, {160, 24}, {140, 24}}});
    state.layer = 1;
    state.color = {0, 255, 0};
    buffer.AddRectangle(state, 145, 10, 30, 20);
    state.clip = {.enabled = true, .x = 190, .y = 8, .width = 10, .height = 10};
    // Of this square only the 10 by 10 pixels within the clip may appear.
    buffer.AddRectangle(state, 180, 0, 40, 40);
    state.clip = {};

    state.color = Color::White();
    Ref<PrimitiveFont> font = PrimitiveFont::Create(128), exact = PrimitiveFont::Create(16);
    float y = 30;
    for (float size : {8, 10, 12, 14, 16, 20, 24, 32, 40, 56}) {
        // One font of size 128 serves all sizes by its scale, 0.0625 for 8. The other font is
        // drawn at its own size of 16.
        font->DrawText(buffer, state, u"Front truss, CH 12", {4, y}, size / 128, Width - 4);
        y += size;
    }
    exact->DrawText(buffer, state, u"Front truss, CH 12", {240, 30}, 1);
    exact->DrawRightAlignedText(buffer, state, u"\u00C4rger 50 \u20AC", {Width - 4, 50}, 1);
    exact->DrawCenteredText(buffer, state, u"F stands", {300, 70}, 1);
    exact->DrawCenteredText(buffer, state, u"F stands", {300, 90}, 1, PrimitiveFont::Unlimited, true);
    ExpectPicture(Draw(buffer, Width, Height), "Primitives");
    // Rendering has to use up the buffer, or the next frame would show this page again.
    EXPECT_TRUE(buffer.IsEmpty());
}

TEST_F(PrimitiveRendererTest, MeasuresWhatItDraws) {
    Ref<PrimitiveFont> font = PrimitiveFont::Create(128);
    const std::pair<const char16_t*, float> texts[] = {{u"0", 70},      {u"a", 67}, {u"M", 95},           {u"100", 210},
                                                       {u"CH 12", 335}, {u"", 0},   {u"Front truss", 595}};
    for (auto [text, width] : texts) EXPECT_EQ(font->MeasureText(text, 1), width);
    EXPECT_EQ(font->MeasureText(u"0", 0.09375f), 6.5625f);
    // Two digits take 140; a third would make 210 and exceed the limit of 150.
    EXPECT_EQ(font->MeasureText(u"100", 1, 150), 140);

    PrimitiveBuffer buffer;
    State state = GetPixelState(300, 128);
    font->DrawText(buffer, state, u"100", {0, 0}, 1, 150);
    Ref<Image> image = Draw(buffer, 300, 128);
    uint32_t right = 0;
    // Finds the rightmost column with any red. It has to lie near the end of the second digit, so
    // drawing stops where measuring does.
    for (uint32_t i = 0; i < 300 * 128; ++i) {
        if (image->GetPixels()[i].red) right = std::max(right, i % 300);
    }
    EXPECT_NEAR(right, 133, 3);
}
