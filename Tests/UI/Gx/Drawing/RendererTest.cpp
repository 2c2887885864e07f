/*
 * Records commands, runs them on a real device and checks what comes back as pixels, buffer
 * contents or times. A test acquires a command buffer from the shared renderer, lets a
 * RenderCommandEncoder record state and draws into it, and reads results after Submit. Some tests
 * look at the recorded commands or the encoder's state instead, which has to happen before Submit.
 * The renderer and its two shaders are made once for the whole suite, while the log and the device
 * scope are made anew for each test.
 */
#include "UI/Gx/Drawing/Renderer.h"
#include "UI/Gx/Drawing/RenderCommandEncoder.h"
#include "UI/Gx/Drawing/WindowSurface.h"
#include "UI/Gx/Gpu/GpuTest.h"
#include "UI/Gx/Gpu/OpenGl.h"

namespace UI::Gx {
namespace {

using Core::Types::Ref;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector4f;

class RendererTest : public testing::Test {
  protected:
    static void SetUpTestSuite() {
        renderer = Renderer::Create();
        ASSERT_TRUE(renderer);
        // The matrix takes locations 6 to 9, one for each column. Positions pass through it alone,
        // so the view and projection of an encoder have no effect on what these shaders draw.
        vertex = Compile(renderer->GetDevice(), ShaderKind::Vertex,
                         "layout(location = 0) in vec2 position;\nlayout(location = 6) in mat4 transform;\n"
                         "void main() { gl_Position = transform * vec4(position, 0, 1); }\n");
        fragment = Compile(renderer->GetDevice(), ShaderKind::Fragment,
                           "layout(location = 0) out vec4 color;\n"
                           "layout(std140, binding = 19) uniform ParameterBuffer { vec4 value; };\n"
                           "void main() { color = value; }\n");
    }
    static void TearDownTestSuite() {
        // The shaders were compiled on the renderer's device, so they are released before it.
        vertex = fragment = nullptr;
        renderer.reset();
    }

    RendererTest()
        : scope_(renderer->GetDevice()) {}

    // Float texels keep values above 1, so tests can write numbers such as 5 and compare them
    // exactly.
    static Ref<Texture> MakeTarget(uint32_t width, uint32_t height) {
        return renderer->CreateTexture({.format = TextureFormat::Rgba32Float, .width = width, .height = height});
    }
    static OutputDescriptor MakeOutput(Ref<Texture> target) {
        OutputDescriptor output;
        output.color[0].texture = std::move(target);
        return output;
    }
    static std::vector<Vector4f> Read(const Texture& texture) {
        std::vector<Vector4f> pixels(texture.GetWidth() * texture.GetHeight());
        EXPECT_TRUE(
            texture.Read(std::as_writable_bytes(std::span(pixels)), 0, 0, texture.GetWidth(), texture.GetHeight()));
        return pixels;
    }
    /// Covers everything.
    static Ref<VertexBuffer> MakeTriangle() {
        // The long side runs through (1, 1), so the square from -1 to 1 lies inside the triangle.
        const Vector2f corners[] = {{-1, -1}, {3, -1}, {-1, 3}};
        return renderer->CreateVertexBuffer(Layout, sizeof corners, corners);
    }

    static inline const VertexElementDescriptor Layout = VertexElementDescriptor().Add(VertexSemantic::Position, 2);
    static inline std::unique_ptr<Renderer> renderer;
    static inline Ref<Shader> vertex, fragment;

  private:
    FailingLog log_;
    Device::Scope scope_;
};

TEST_F(RendererTest, ListsOfAnyLengthKeepTheirOrderAndView) {
    // Each draw covers one pixel of a row, by its model matrix alone.
    constexpr uint32_t Count = DrawListCommand::MaximumCount + 1;
    // One draw more than a list can hold forces a second list, which must carry on with the state
    // of the first.
    Ref<Texture> target = MakeTarget(Count, 1);
    CommandBuffer& buffer = renderer->AcquireCommandBuffer();
    {
        RenderCommandEncoder encoder(buffer, MakeOutput(target));
        // Set on the first list, before anything is drawn; the check below finds it on the list
        // that follows the split as well.
        encoder.EmptyDrawList().instanced = true;
        encoder.SetTransforms(Matrix4f::Translation(1, 2, 3), Matrix4f::Scaling(2, 2, 2));
        // Two triangles form a strip from 0 to 1 in x that covers the full height.
        const Vector2f corners[] = {{0, -1}, {1, -1}, {0, 3}, {0, 3}, {1, -1}, {1, 3}};
        encoder.SetVertexData(Layout, corners, sizeof corners);
        encoder.state.vertexProgram = vertex;
        encoder.state.fragmentProgram = fragment;
        encoder.SetParameters(ParameterSlot::Fragment0, Vector4f{1, 2, 3, 4});
        encoder.SetBlendState(Blending::Add);
        for (uint32_t i = 0; i < Count; ++i) {
            // Scales the strip to the width of a pixel and then moves it to pixel i: it runs from
            // 2i / Count - 1 to 2(i + 1) / Count - 1.
            encoder.model =
                Matrix4f::Scaling(2.f / Count, 1, 1) * Matrix4f::Translation(2.f * float(i) / Count - 1, 0, 0);
            encoder.Draw(PrimitiveKind::TriangleList, 6);
        }
    }
    const auto* last = std::get_if<DrawListCommand>(&buffer.GetCommands().back());
    ASSERT_TRUE(last);
    // The first MaximumCount draws fill the list before this one, which leaves a single draw here.
    EXPECT_EQ(last->items.size(), 1u);
    EXPECT_TRUE(last->instanced);
    EXPECT_EQ(last->view, Matrix4f::Translation(1, 2, 3));
    EXPECT_EQ(last->projection, Matrix4f::Scaling(2, 2, 2));
    buffer.Submit();
    EXPECT_EQ(Read(*target), std::vector(Count, Vector4f{1, 2, 3, 5})); // once each, onto an alpha of 1
}

// Changes the same vertex buffer and parameter slot between draws. If the uploads ran ahead of the
// draws, the second draw would see the last vertices and leave its 2 in the target.
TEST_F(RendererTest, DrawsSeeWhatWasRecordedBeforeThem) {
    Ref<Texture> target = MakeTarget(4, 2);
    Ref<VertexBuffer> vertices = MakeTriangle();
    CommandBuffer& buffer = renderer->AcquireCommandBuffer();
    RenderCommandEncoder encoder(buffer, MakeOutput(target));
    encoder.state.vertexProgram = vertex;
    encoder.state.fragmentProgram = fragment;
    encoder.state.vertexBuffer = vertices;
    encoder.SetParameters(ParameterSlot::Fragment0, Vector4f{1, 1, 1, 1});
    encoder.Draw(PrimitiveKind::TriangleList, 3);
    // Zeros put all three corners on one point, so the next draw covers no pixel.
    encoder.SetVertexBufferData(vertices, std::vector<std::byte>(3 * sizeof(Vector2f))); // nowhere
    encoder.SetParameters(ParameterSlot::Fragment0, Vector4f{2, 2, 2, 2});
    encoder.Draw(PrimitiveKind::TriangleList, 3);
    const Vector2f everything[] = {{-1, -1}, {3, -1}, {-1, 3}};
    const auto bytes = std::as_bytes(std::span(everything));
    encoder.SetVertexBufferData(vertices, {bytes.begin(), bytes.end()});
    // Limits the third draw to the last two texels of the first row, which is why 3 appears at
    // places 2 and 3 of the eight values.
    encoder.SetViewport(2, 0, 2, 1);
    encoder.SetParameters(ParameterSlot::Fragment0, Vector4f{3, 3, 3, 3});
    encoder.Draw(PrimitiveKind::TriangleList, 3);
    buffer.Submit();
    std::vector<Vector4f> pixels = Read(*target);
    std::vector<float> values;
    for (const Vector4f& pixel : pixels) values.push_back(pixel.x);
    EXPECT_EQ(values, (std::vector<float>{1, 1, 3, 3, 1, 1, 1, 1}));
}

TEST_F(RendererTest, ParameterBlocksHaveTheirFixedForms) {
    CommandBuffer& buffer = renderer->AcquireCommandBuffer();
    RenderCommandEncoder encoder(buffer, {});
    // The second argument gives nothing but the type to read. The size is checked before the bytes
    // are copied, so a block of another layout fails here rather than giving odd numbers.
    auto get = [&]<class T>(ParameterSlot slot, T) {
        const ParameterBlock& block = encoder.state.GetParameters(slot);
        T values;
        EXPECT_EQ(block.size, sizeof values);
        std::memcpy(&values, block.data, sizeof values);
        return values;
    };
    // The 6 is returned and also stands third in the block.
    EXPECT_EQ(encoder.SetFragmentParameterGrid(4, 10), 6u);
    EXPECT_EQ(get(ParameterSlot::Fragment0, std::array<uint32_t, 4>()), (std::array<uint32_t, 4>{2, 2, 6, 10}));

    // An extent with a zero side has no reciprocal, so the scale stays at 1. With 4 by 2 it
    // becomes 1/4 and -1/2, where the minus turns y over. The 7 follows the 16 numbers of the
    // matrix. Reading once from Vertex0 and once from Fragment0 shows that both slots are filled.
    encoder.SetPixelScaleParameters({4, 0}, 7);
    auto scale = get(ParameterSlot::Vertex0, std::array<float, 17>());
    EXPECT_EQ(scale[0], 1);
    encoder.SetPixelScaleParameters({4, 2}, 7);
    scale = get(ParameterSlot::Fragment0, scale);
    EXPECT_EQ(scale[0], 0.25f);
    EXPECT_EQ(scale[5], -0.5f);
    EXPECT_EQ(scale[16], 7);

    // Colors become linear but alpha does not: 188 turns into about 0.5029, while 51 is simply 51
    // / 255 = 0.2. The last value is an integer kept in a float's place; read as a float, the bits
    // of -1 are a NaN, which equals nothing, so the bits are compared.
    encoder.SetColorParameters({255, 188, 0, 51}, 1, -1);
    auto color = get(ParameterSlot::Fragment0, std::array<float, 6>());
    EXPECT_EQ(color[0], 1);
    EXPECT_NEAR(color[1], 0.5029f, 1e-4);
    EXPECT_EQ(color[3], 0.2f);
    EXPECT_EQ(std::bit_cast<int32_t>(color[5]), -1);

    // Blocks never cross into another one's memory, however many there are.
    std::vector<ParameterBlock> blocks;
    // Each block takes 2000 bytes, 60000 in all. They are checked after the last copy, so that a
    // later block written over an earlier one would show.
    std::array<uint32_t, 500> block;
    for (uint32_t i = 0; i < 30; ++i) {
        block.fill(i);
        blocks.push_back(buffer.CopyParameters(block));
    }
    for (uint32_t i = 0; i < 30; ++i) {
        std::memcpy(&block, blocks[i].data, blocks[i].size);
        EXPECT_EQ(std::ranges::count(block, i), 500);
    }
    buffer.Submit();
}

// Global parameters survive a reset, whereas those of Fragment0 are emptied. The scissor goes back
// to the encoder's default rather than to none, and the model matrix to a new one.
TEST_F(RendererTest, ResettingKeepsOnlyWhatOutlivesADraw) {
    CommandBuffer& buffer = renderer->AcquireCommandBuffer();
    RenderCommandEncoder encoder(buffer, {});
    encoder.SetParameters(ParameterSlot::Global, 1.f);
    encoder.SetParameters(ParameterSlot::Fragment0, 1.f);
    encoder.defaultScissor = {true, 1, 2, 3, 4};
    encoder.model = Matrix4f::Scaling(2, 2, 2);
    encoder.ResetState();
    EXPECT_EQ(encoder.state.GetParameters(ParameterSlot::Global).size, 4u);
    EXPECT_EQ(encoder.state.GetParameters(ParameterSlot::Fragment0).size, 0u);
    EXPECT_EQ(encoder.state.scissor, encoder.defaultScissor);
    EXPECT_EQ(encoder.model, Matrix4f());
    buffer.Submit();
}

TEST_F(RendererTest, FluorescenceTakesTheMetallicTexturesPlace) {
    Ref<Texture> texture = MakeTarget(1, 1);
    auto read = [](const MaterialDescription& description) {
        Ref<MaterialResource> material = renderer->CreateMaterial(description);
        MaterialBuffer constants;
        // Reads the constants straight from the GPU buffer, so the test sees what shaders would
        // get.
        glGetNamedBufferSubData(material->constants->GetName(), 0, sizeof constants, &constants);
        return constants;
    };
    MaterialDescription description;
    description.transparency = 0.25f;
    description.metallicTexture = texture;
    MaterialBuffer constants = read(description);
    EXPECT_EQ(constants.baseColor.w, 0.75f);
    EXPECT_EQ(constants.useMetallicTexture, 1u);
    EXPECT_EQ(constants.useFluorescenceTexture, 0u);
    // The metallic texture is still set in the description; the fluorescence texture wins when
    // both are there.
    description.fluorescenceTexture = texture;
    constants = read(description);
    EXPECT_EQ(constants.useMetallicTexture, 0u);
    EXPECT_EQ(constants.useFluorescenceTexture, 1u);
}

// The second picture has four pixels like the texture but another shape, so comparing the amount
// of data would not be enough. Pictures that don't fit leave the earlier color in place.
TEST_F(RendererTest, PicturesReplaceTexturesOfTheirSize) {
    using Core::Imaging::Image;
    Ref<Texture> texture = renderer->CreateTexture({.format = TextureFormat::Bgra8Srgb, .width = 2, .height = 2});
    auto upload = [&](uint32_t width, uint32_t height, Core::Types::Color color) {
        Ref<Image> image = Image::CreateWithNewId(width, height, true);
        std::ranges::fill(image->GetPixels(), color);
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        buffer.Append(SetTextureDataCommand{texture, image});
        buffer.Submit();
        Core::Types::Color pixels[4];
        texture->Read(std::as_writable_bytes(std::span(pixels)), 0, 0, 2, 2);
        return pixels[3];
    };
    const Core::Types::Color color(1, 2, 3, 4);
    EXPECT_EQ(upload(2, 2, color), color);
    EXPECT_EQ(upload(4, 1, {}), color);
    EXPECT_EQ(upload(2, 1, {}), color);
}

// A surface without a size has no frame to give. A size set during a frame leaves that frame at 5
// by 3, and the next BeginFrame takes it up.
TEST_F(RendererTest, WindowsGetTheirFramesAsPictures) {
    WindowSurface surface(*renderer);
    EXPECT_FALSE(surface.BeginFrame());
    surface.Resize(5, 3);
    Ref<Texture> target = surface.BeginFrame();
    ASSERT_TRUE(target);
    surface.Resize(7, 7); // comes with the next frame
    OutputDescriptor output = MakeOutput(target);
    // The clear color is linear and the picture is sRGB, so 0.5029 comes out as 188. Making the
    // encoder is enough to record the clear; nothing is drawn.
    output.color[0].clear = {1, 0.5029f, 0, 1};
    CommandBuffer& buffer = renderer->AcquireCommandBuffer();
    RenderCommandEncoder encoder(buffer, output);
    buffer.Submit();
    Ref<Core::Imaging::Image> picture = surface.ReadFrame();
    ASSERT_TRUE(picture);
    ASSERT_EQ(picture->GetWidth(), 5u);
    ASSERT_EQ(picture->GetHeight(), 3u);
    EXPECT_EQ(picture->GetPixels().back(), Core::Types::Color(255, 188, 0));
    EXPECT_EQ(surface.BeginFrame()->GetWidth(), 7u);
}

// There is nothing to read before the first run, and each run can be read once.
TEST_F(RendererTest, TimersReportMarksInTheirOrder) {
    Ref<Timer> timer = new Timer(renderer->GetDevice());
    Timer::Results results;
    EXPECT_FALSE(timer->Read(results));
    timer->Begin();
    CommandBuffer& buffer = renderer->AcquireCommandBuffer();
    RenderCommandEncoder encoder(buffer, MakeOutput(MakeTarget(64, 64)));
    buffer.Append(InsertTimestampCommand{timer, 3});
    buffer.Submit();
    timer->End();
    ASSERT_TRUE(timer->Read(results));
    EXPECT_FALSE(timer->Read(results));
    EXPECT_GT(results.processorTime, 0);
    EXPECT_EQ(results.sinceFirst[0], 0);
    // Marks that were not set are NaN. Mark 3 therefore counts from mark 0 as its previous one,
    // which makes both of its times equal.
    EXPECT_TRUE(std::isnan(results.sinceFirst[1]));
    EXPECT_GT(results.sinceFirst[3], 0);
    EXPECT_EQ(results.sincePrevious[3], results.sinceFirst[3]);
}

} // namespace
} // namespace UI::Gx
