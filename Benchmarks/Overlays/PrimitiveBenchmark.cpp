/*
 * Times how long PrimitiveRenderer takes to draw 2000 labels, a box with a short text, against a
 * plain draw of as many quads of like sizes. Both functions build their own Page, which holds a
 * renderer, its shared resources and a 1280 by 720 target. DrawLabels builds its labels anew
 * inside the timed loop, while DrawQuads prepares vertices and texture beforehand and then repeats
 * the same draw call.
 */
#include "Application/Resources/EmbeddedResources.h"
#include "Benchmarks/Measure.h"
#include "UI/Gx/Drawing/GlobalResources.h"
#include "UI/Gx/Drawing/RenderCommandEncoder.h"
#include "UI/Gx/Gpu/OpenGl.h"
#include "UI/Gx/Overlays/PrimitiveFont.h"
#include "UI/Gx/Overlays/PrimitiveRenderer.h"

using namespace UI::Gx;
using Core::Types::Ref;
using Core::Types::Composite::Matrix4f;

namespace {

// Labels as they stand at the lamps of a large plot: a box with a text in it.
constexpr uint32_t LabelCount = 2000, Columns = 40, Width = 1280, Height = 720;
constexpr std::u16string_view Text = u"CH 128";
// One box and five glyphs per label: "CH 128" has six characters with the blank, so 2000 * 6 =
// 12,000 quads.
constexpr uint32_t QuadCount = LabelCount * 6; // a blank has none

// The members are destroyed in reverse order, so the resources go while the renderer they were
// made from still exists.
struct Page {
    Page() {
        Core::Resources::SetTable(EmbeddedResources);
        renderer = Renderer::Create();
        resources = GlobalResources::Create(*renderer);
        output.color[0].texture =
            renderer->CreateTexture({.format = TextureFormat::Bgra8Srgb, .width = Width, .height = Height});
    }

    std::unique_ptr<Renderer> renderer;
    std::unique_ptr<GlobalResources> resources;
    OutputDescriptor output;
};

void DrawLabels(benchmark::State& state) {
    Page page;
    // Declared right after the page, the scope ends after the font and the buffer below are
    // released but before the renderer goes.
    Device::Scope scope(page.renderer->GetDevice());
    PrimitiveRenderer primitives(*page.resources);
    Ref<PrimitiveFont> font = PrimitiveFont::Create(12);
    PrimitiveBuffer buffer;
    auto draw = [&] {
        CommandBuffer& commandBuffer = page.renderer->AcquireCommandBuffer();
        RenderCommandEncoder encoder(commandBuffer, page.output);
        PrimitiveBuffer::DrawState label;
        label.projection = Matrix4f::Scaling(2.0f / Width, -2.0f / Height, 1) * Matrix4f::Translation(-1, 1, 0);
        for (uint32_t i = 0; i < LabelCount; ++i) {
            float x = float(i % Columns) * 32, y = float(i / Columns) * 14;
            label.color = {40, 40, 40};
            buffer.AddRectangle(label, x, y, 31, 13);
            // The text lies one layer from its box; stepping back afterwards keeps the number from
            // climbing through the 2000 labels.
            ++label.layer;
            label.color = {255, 255, 255};
            font->DrawText(buffer, label, Text, {x, y}, 0.8f);
            --label.layer;
        }
        primitives.Render(encoder, buffer);
        commandBuffer.Submit();
        // Waits for the graphics card, so that the measured time includes the drawing and not just
        // the handing over of commands.
        glFinish();
    };
    draw(); // the typeface's texture is made once
    for (auto _ : state) draw();
}

/// As many quads of the same sizes, which never change.
void DrawQuads(benchmark::State& state) {
    Page page;
    Device::Scope scope(page.renderer->GetDevice());
    std::vector<float> vertices;
    for (uint32_t i = 0; i < QuadCount; ++i) {
        uint32_t label = i / 6, part = i % 6;
        // Part 0 is the box, 31 by 13; parts 1 to 5 are glyphs, 5 pixels apart. Quad 13 is part 1
        // of label 2 and starts at x = 64 + 5 = 69.
        float x = float(label % Columns) * 32 + (part ? float(part) * 5 : 0), y = float(label / Columns) * 14;
        float width = part ? 8 : 31, height = part ? 11 : 13;
        for (auto [u, v] : {std::pair(0, 0), {1, 0}, {0, 1}, {1, 0}, {1, 1}, {0, 1}}) {
            float right = x + float(u) * width, bottom = y + float(v) * height;
            // From pixels to clip space: x = 640 becomes 0, and y = 0 becomes 1, the upper edge.
            // The five floats per vertex must match the layout below.
            vertices.insert(vertices.end(), {right * 2 / Width - 1, 1 - bottom * 2 / Height, 0, float(u), float(v)});
        }
    }
    auto layout = VertexElementDescriptor().Add(VertexSemantic::Position, 3).Add(VertexSemantic::TexCoord, 2);
    Ref<VertexBuffer> buffer =
        page.renderer->CreateVertexBuffer(layout, uint32_t(vertices.size() * sizeof(float)), vertices.data());
    std::vector<std::byte> texels(256 * 64 * 4, std::byte(128));
    Ref<Texture> texture = page.renderer->CreateTexture(
        {.format = TextureFormat::Bgra8Srgb, .width = 256, .height = 64, .mipCount = 0}, texels);
    texture->GenerateMipmaps();
    auto draw = [&] {
        CommandBuffer& commandBuffer = page.renderer->AcquireCommandBuffer();
        RenderCommandEncoder encoder(commandBuffer, page.output);
        encoder.state.vertexProgram = page.resources->uiTexture.vertex;
        encoder.state.fragmentProgram = page.resources->uiTexture.fragment;
        encoder.state.vertexBuffer = buffer;
        encoder.state.textures[0] = texture;
        encoder.SetBlendState(Blending::Over);
        encoder.SetColorParameters({255, 255, 255}, 0, 1);
        encoder.Draw(PrimitiveKind::TriangleList, QuadCount * 6);
        commandBuffer.Submit();
        glFinish();
    };
    draw();
    for (auto _ : state) draw();
}

const Measure labels = Measure::AtMost("PrimitiveRenderer", 3, DrawLabels, DrawQuads);

} // namespace
