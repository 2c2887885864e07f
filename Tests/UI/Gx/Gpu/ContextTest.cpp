/*
 * Draws small scenes through a Context and compares the pixels read back with values worked out by
 * hand. A test builds draw items with the helpers of GpuTest, changes the state in question, runs
 * a pass that clears and draws, and reads the target. In a picture of the default size, pixels[y *
 * 8 + x] is column x of row y, counted from the top. Parameter blocks, textures and view data
 * reach the shaders at fixed binding numbers, which the shader texts have to repeat exactly.
 */
#include "UI/Gx/Gpu/GpuTest.h"

namespace UI::Gx::Gpu {
namespace {

// Rgba8 pixels as 32-bit numbers, with red in the lowest byte. Black is opaque because a pass
// clears to alpha 1 unless told otherwise.
constexpr uint32_t White = 0xFFFFFFFF, Black = 0xFF000000;

class ContextTest : public GpuTest {
  protected:
    static Ref<Shader> MakeWhite() {
        return MakeFragment("layout(location = 0) out vec4 color;\nvoid main() { color = vec4(1); }\n");
    }
    /// The colour is the first parameter block of the fragment program.
    static Ref<Shader> MakeColored() {
        // The block has 32 bytes, twice what MakeBlock provides, so rest shows what a shader finds
        // past the end of the data.
        return MakeFragment("layout(location = 0) out vec4 color;\n"
                            "layout(std140, binding = 19) uniform ParameterBuffer { vec4 value; vec4 rest; };\n"
                            "void main() { color = value + rest; }\n");
    }
    static ParameterBlock MakeBlock(const Vector4f& color) {
        // The block is built from the address of the colour, so each caller passes one that
        // outlives its draw.
        return {reinterpret_cast<const std::byte*>(&color), sizeof color};
    }
    static size_t Count(const Texture& texture, uint32_t color) {
        // Pixels are read as 32-bit numbers, so the texture needs four bytes per pixel.
        return size_t(std::ranges::count(Read(texture), color));
    }
};

TEST_F(ContextTest, TopRowComesFirst) {
    Ref<Texture> target = MakeTarget(TextureFormat::R32Float);
    // The upper half, each pixel with the number of its row.
    Draw(MakeOutput(target),
         {MakeItem({{-1, 0, 0}, {1, 0, 0}, {-1, 1, 0}, {-1, 1, 0}, {1, 0, 0}, {1, 1, 0}},
                   MakeFragment("layout(location = 0) out float row;\nvoid main() { row = gl_FragCoord.y; }\n"))});
    // gl_FragCoord.y grows downwards from the top and refers to the middle of a pixel: row 0 gives
    // 0.5 and row 3 gives 3.5. Row 4 is below the drawn half and keeps the clear value 0.
    std::vector<float> pixels = Read<float>(*target);
    EXPECT_EQ(pixels[0], 0.5f);
    EXPECT_EQ(pixels[3 * 8], 3.5f);
    EXPECT_EQ(pixels[4 * 8], 0);
}

TEST_F(ContextTest, CullsByWinding) {
    DrawItem item = MakeScreen(MakeWhite()); // counter-clockwise
    // The last member tells whether the triangle shows. It is counter-clockwise, so Back removes
    // it once clockwise counts as front.
    const std::tuple<bool, CullMode, bool> cases[] = {
        {true, CullMode::None, true},   {true, CullMode::Back, true},   {true, CullMode::Front, false},
        {false, CullMode::Back, false}, {false, CullMode::Front, true},
    };
    for (auto [frontCounterClockwise, cull, visible] : cases) {
        item.state.frontCounterClockwise = frontCounterClockwise;
        item.state.cull = cull;
        Ref<Texture> target = MakeTarget(TextureFormat::Rgba8);
        Draw(MakeOutput(target), {item});
        EXPECT_EQ(Read(*target)[0], visible ? White : Black) << frontCounterClockwise << int(cull);
    }
}

// Each comparison meets a buffer cleared to 0.5 with triangles at 0.25, 0.5 and 0.75. Less shows
// just the first and leaves 0.25 behind; a triangle that fails leaves the 0.5.
TEST_F(ContextTest, ComparesDepths) {
    const std::tuple<Compare, bool, bool, bool> cases[] = {
        // nearer, equal, farther
        {Compare::Off, true, true, true},
        {Compare::Always, true, true, true},
        {Compare::NotEqual, true, false, true},
        {Compare::Less, true, false, false},
        {Compare::LessOrEqual, true, true, false},
        {Compare::Greater, false, false, true},
        {Compare::GreaterOrEqual, false, true, true},
    };
    Ref<Shader> white = MakeWhite();
    const DrawItem items[] = {MakeScreen(white, 0.25f), MakeScreen(white, 0.5f), MakeScreen(white, 0.75f)};
    for (auto [compare, nearer, equal, farther] : cases) {
        const bool visible[] = {nearer, equal, farther};
        for (int i = 0; i < 3; ++i) {
            Ref<Texture> target = MakeTarget(TextureFormat::Rgba8), depth = MakeTarget(TextureFormat::Depth32Float);
            OutputDescriptor output = MakeOutput(target, depth);
            output.depth.clear = 0.5f;
            DrawItem item = items[i];
            item.state.depthCompare = compare;
            // OpenGL writes no depth while its depth test is disabled, yet the row for
            // Compare::Off expects the new depth, so Off has to act like Always.
            item.state.depthWrite = true;
            Draw(output, {item});
            EXPECT_EQ(Read(*target)[0], visible[i] ? White : Black) << int(compare) << i;
            EXPECT_EQ(Read<float>(*depth)[0], visible[i] ? 0.25f * float(i + 1) : 0.5f);
        }
    }
}

TEST_F(ContextTest, DepthsOutsideTheRangeAreClipped) {
    Ref<Texture> target = MakeTarget(TextureFormat::Rgba8);
    // Depth in clip space runs from 0 to 1, not from -1 as is the default in OpenGL, so -0.01 is
    // already outside.
    for (float depth : {-0.01f, 1.01f}) {
        Draw(MakeOutput(target), {MakeScreen(MakeWhite(), depth)});
        EXPECT_EQ(Count(*target, White), 0u) << depth;
    }
}

TEST_F(ContextTest, DepthBiasMovesAwayInWholeSteps) {
    Ref<Texture> depth = MakeTarget(TextureFormat::Depth32Float);
    DrawItem item = MakeScreen(nullptr, 0.5f);
    item.state.depthWrite = true;
    // One step is the smallest difference that a number near 0.5 can have.
    for (auto [bias, expected] : {std::pair(1.9f, 0.5f + 0x1p-24f), {4.f, 0.5f + 0x1p-22f}, {0.9f, 0.5f}}) {
        // The fraction of the bias is dropped: 1.9 gives one step of 2^-24, 4 gives four steps,
        // together 2^-22, and 0.9 gives none.
        item.state.depthBias = bias;
        Draw(MakeOutput(nullptr, depth), {item});
        EXPECT_EQ(Read<float>(*depth)[0], expected) << bias;
    }
}

TEST_F(ContextTest, StencilMarksAndTests) {
    Ref<Texture> target = MakeTarget(TextureFormat::Rgba8);
    Ref<Texture> depth = MakeTarget(TextureFormat::Depth32FloatStencil8);
    // Two triangles cover the left half, columns 0 to 3. There is no fragment program, as this
    // pass has no colour target.
    DrawItem mask = MakeItem({{-1, -1, 0}, {0, -1, 0}, {-1, 3, 0}, {-1, 3, 0}, {0, -1, 0}, {0, 3, 0}}, nullptr);
    mask.state.stencil = {.enabled = true, .reference = 3};
    // Both faces get the same operation, so the winding of the triangles does not matter.
    mask.state.stencil.front.pass = mask.state.stencil.back.pass = StencilOperation::Replace;
    OutputDescriptor output = MakeOutput(nullptr, depth);
    output.stencil.texture = depth;
    Draw(output, {mask});

    DrawItem screen = MakeScreen(MakeWhite());
    screen.state.stencil = {.enabled = true, .reference = 3};
    screen.state.stencil.front.compare = screen.state.stencil.back.compare = Compare::Equal;
    output = MakeOutput(target, depth);
    // Keep carries the marks of the first pass into this one, where only pixels that hold 3 pass
    // the test.
    output.stencil = {.texture = depth, .load = LoadAction::Keep};
    Draw(output, {screen});
    std::vector<uint32_t> pixels = Read(*target);
    EXPECT_EQ(pixels[3], White);
    EXPECT_EQ(pixels[4], Black);
}

TEST_F(ContextTest, BlendsEachTargetItsOwnWay) {
    const Vector4f color = {0.5f, 0.25f, 0, 0.5f};
    OutputDescriptor output;
    DrawItem item =
        MakeScreen(MakeFragment("layout(location = 0) out vec4 colors[4];\n"
                                "void main() { for (int i = 0; i < 4; ++i) colors[i] = vec4(0.5, 0.25, 0, 0.5); }\n"));
    using enum BlendFactor;
    // A record lists the operations for colour and alpha, the source factors for colour and alpha,
    // then the destination factors. In the third row red is 0.5 * 0.5 + 0.25 * 0.5 = 0.375 and
    // alpha is 0.5 * 0 + 1 * 1 = 1. The last row takes the larger colour, and its alpha is target
    // minus source, 1 - 0.5.
    const std::pair<BlendRecord, Vector4f> cases[4] = {
        {{}, color},
        {{BlendOperation::Add, BlendOperation::Add, One, One, One, One}, {0.75f, 0.75f, 0.5f, 1.5f}},
        {{BlendOperation::Add, BlendOperation::Add, SourceAlpha, Zero, InverseSourceAlpha, One},
         {0.375f, 0.375f, 0.25f, 1}},
        {{BlendOperation::Maximum, BlendOperation::ReverseSubtract, One, One, One, One}, {0.5f, 0.5f, 0.5f, 0.5f}},
    };
    for (int i = 0; i < 4; ++i) {
        // Float targets keep sums beyond 1, such as the alpha 0.5 + 1 = 1.5 of the second row.
        output.color[i].texture = MakeTarget(TextureFormat::Rgba32Float, 1);
        output.color[i].clear = {0.25f, 0.5f, 0.5f, 1};
        item.state.blend[i] = cases[i].first;
    }
    Draw(output, {item});
    for (int i = 0; i < 4; ++i) EXPECT_EQ(Read<Vector4f>(*output.color[i].texture)[0], cases[i].second) << i;
}

TEST_F(ContextTest, ScissorLimitsDrawsButNoClearing) {
    Ref<Texture> target = MakeTarget(TextureFormat::Rgba8);
    DrawItem item = MakeScreen(MakeWhite());
    // Column 1, row 2, three wide and four high: 12 pixels turn white, and the other 64 - 12 = 52
    // show the clear colour.
    item.state.scissor = {true, 1, 2, 3, 4};
    for (int pass = 0; pass < 2; ++pass) {
        Draw(MakeOutput(target), {item});
        std::vector<uint32_t> pixels = Read(*target);
        EXPECT_EQ(std::ranges::count(pixels, White), 12);
        EXPECT_EQ(std::ranges::count(pixels, Black), 52);
        EXPECT_EQ(pixels[2 * 8 + 1], White);
    }
}

TEST_F(ContextTest, ShadersKnowTheView) {
    Ref<Texture> target = MakeTarget(TextureFormat::Rgba32Float);
    DrawListCommand list;
    // A point in the world, all the way to the screen and back.
    list.view = Matrix4f::LookAt({3, 4, 5}, {0, 1, 0}, {0, 1, 0});
    // Written column by column, so the -1 makes w the distance in front of the camera.
    list.projection = {{2, 0, 0, 0, 0, 2, 0, 0, 0, 0, -1.001f, -1, 0, 0, -0.1f, 0}};
    list.items = {MakeScreen(MakeFragment(
        "layout(location = 0) out vec4 color;\n"
        "layout(std140, binding = 16) uniform ViewDataConstantBuffer { mat4 view, projection,\n"
        "viewProjectionInverse, projectionInverse; vec4 cameraPosition; vec2 viewportSize, viewportScale; };\n"
        "void main() {\n"
        "    vec4 there = projection * view * vec4(1, 2, -3, 1);\n"
        "    vec4 back = viewProjectionInverse * there;\n"
        "    if (gl_FragCoord.x < 1) color = back / back.w;\n"
        "    else if (gl_FragCoord.x < 2) color = cameraPosition;\n"
        "    else color = vec4(viewportSize, viewportScale);\n"
        "}\n"))};
    context->BeginOutput(MakeOutput(target));
    // The size reaches the shader in whole pixels, 6 by 4, while the scale keeps the fraction: 6.5
    // / 8 = 0.8125 and 4 / 8 = 0.5. The helper Draw sets no viewport, so this pass is written out.
    context->SetViewport(0, 0, 6.5f, 4);
    context->Draw(list);
    context->EndOutput();
    std::vector<Vector4f> pixels = Read<Vector4f>(*target);
    // The list was given just a view and a projection, so the inverse and the camera position (3,
    // 4, 5) have to be derived from them.
    const Vector4f expected[] = {{1, 2, -3, 1}, {3, 4, 5, 1}, {6, 4, 0.8125f, 0.5f}};
    for (int i = 0; i < 3; ++i) {
        EXPECT_NEAR(pixels[i].x, expected[i].x, 1e-3);
        EXPECT_NEAR(pixels[i].y, expected[i].y, 1e-3);
        EXPECT_NEAR(pixels[i].z, expected[i].z, 1e-3);
    }
    // Row 4 is the first below the viewport and keeps the clear colour.
    EXPECT_EQ(pixels[4 * 8], (Vector4f{0, 0, 0, 1}));
}

TEST_F(ContextTest, EveryDrawHasItsOwnParameters) {
    Ref<Texture> target = MakeTarget(TextureFormat::Rgba32Float);
    std::vector<Vector4f> colors;
    // The colours are complete before any block takes an address, since a growing vector would
    // move them.
    for (int i = 0; i < 64; ++i) colors.push_back({float(i), float(i * i), 0, 1});
    DrawItem item = MakeScreen(MakeColored());
    std::vector<DrawItem> items;
    for (int i = 0; i < 64; ++i) {
        // Draw i owns one pixel, so the picture lines up with colors: draw 10 fills column 2 of
        // row 1.
        item.state.scissor = {true, i % 8, i / 8, 1, 1};
        item.state.GetParameters(ParameterSlot::Fragment0) = MakeBlock(colors[i]);
        items.push_back(item);
    }
    // Instancing is requested although the parameters differ, so draws merged under one block
    // would show up as repeated colours.
    Draw(MakeOutput(target), items, true);
    EXPECT_EQ(Read<Vector4f>(*target), colors);
}

TEST_F(ContextTest, UnsetParametersAreZero) {
    Ref<Texture> target = MakeTarget(TextureFormat::Rgba32Float, 1);
    const Vector4f two[] = {{1, 2, 3, 4}, {10, 20, 30, 40}};
    DrawItem item = MakeScreen(MakeColored());
    // The longest block is drawn first, so anything it left behind would show in the shorter ones.
    // With 8 bytes the shader sees value = (1, 2, 0, 0) and rest = 0. With none even alpha is 0,
    // which tells the draw from the clear colour.
    auto draw = [&](uint32_t size) {
        item.state.GetParameters(ParameterSlot::Fragment0) = {reinterpret_cast<const std::byte*>(two), size};
        Draw(MakeOutput(target), {item});
        return Read<Vector4f>(*target)[0];
    };
    EXPECT_EQ(draw(32), (Vector4f{11, 22, 33, 44}));
    EXPECT_EQ(draw(8), (Vector4f{1, 2, 0, 0}));
    EXPECT_EQ(draw(0), (Vector4f{0, 0, 0, 0}));
}

TEST_F(ContextTest, LongPassesKeepWhatDrawsShare) {
    // Every list fills a part of the stream, and all draws have one block in common.
    constexpr uint32_t ListCount = 2 * Stream::PartCount, ItemCount = DrawListCommand::MaximumCount;
    // Each draw adds (1, 2, 0, 0) and, by turns, 1 or 3 in blue. That is 2 on average, so an even
    // number of draws gives 2 * Count there. A draw that lost a block would change the sum.
    const Vector4f shared = {1, 2, 0, 0}, others[] = {{0, 0, 1, 0}, {0, 0, 3, 0}};
    DrawItem item = MakeScreen(MakeFragment("layout(location = 0) out vec4 color;\n"
                                            "layout(std140, binding = 19) uniform A { vec4 a; };\n"
                                            "layout(std140, binding = 20) uniform B { vec4 b; };\n"
                                            "void main() { color = a + b; }\n"));
    // Adding leaves a trace of every draw in a single pixel. The sources have alpha 0, so the 1 of
    // the clear colour stays.
    item.state.blend[0] = {BlendOperation::Add, BlendOperation::Add, BlendFactor::One,
                           BlendFactor::One,    BlendFactor::One,    BlendFactor::One};
    item.state.GetParameters(ParameterSlot::Fragment0) = MakeBlock(shared);
    DrawListCommand list;
    for (uint32_t i = 0; i < ItemCount; ++i) {
        // The vertex program of MakeItem reads no blocks, so the two vertex slots add data to each
        // draw without changing the picture.
        for (ParameterSlot slot : {ParameterSlot::Vertex0, ParameterSlot::Vertex1, ParameterSlot::Fragment1}) {
            item.state.GetParameters(slot) = MakeBlock(others[i % 2]);
        }
        list.items.push_back(item);
    }
    Ref<Texture> target = MakeTarget(TextureFormat::Rgba32Float, 1);
    context->BeginOutput(MakeOutput(target));
    for (uint32_t i = 0; i < ListCount; ++i) context->Draw(list);
    context->EndOutput();
    // Floats hold whole numbers exactly up to 2^24, so sums within that range can be compared for
    // equality.
    constexpr float Count = ListCount * ItemCount;
    EXPECT_EQ(Read<Vector4f>(*target)[0], (Vector4f{Count, 2 * Count, 2 * Count, 1}));
}

TEST_F(ContextTest, MergedDrawsLookLikeSingleOnes) {
    DrawItem item = MakeItem({{-0.1f, -0.1f, 0}, {0.13f, -0.07f, 0}, {0, 0.17f, 0}}, MakeWhite());
    std::vector<DrawItem> items;
    for (int i = 0; i < 60; ++i) {
        // Within a run of 20 the matrix is all that differs from item to item.
        item.model = Matrix4f::RotationZ(float(i)) * Matrix4f::Translation(std::sin(float(i)), float(i) / 40 - 0.7f, 0);
        item.state.depthWrite = i / 20 == 1; // two changes of state, so three runs
        items.push_back(item);
    }
    Ref<Texture> single = MakeTarget(TextureFormat::Rgba8, 64), merged = MakeTarget(TextureFormat::Rgba8, 64);
    Draw(MakeOutput(single), items);
    Draw(MakeOutput(merged), items, true);
    // Two empty pictures would be equal as well, so the first must show enough white.
    EXPECT_GT(Count(*single, White), 300u);
    EXPECT_EQ(Read(*single), Read(*merged));
}

TEST_F(ContextTest, ReadsVerticesByTheirLayout) {
    // Four numbers for two vertices, in layouts that differ in everything but the semantics.
    Ref<Shader> vertex =
        Compile(*device, ShaderKind::Vertex,
                "layout(location = 0) in vec2 position;\n"
                "layout(location = 4) in vec2 texCoord;\nlayout(location = 5) in vec4 color;\n"
                "layout(location = 0) out vec4 value;\n"
                "void main() { gl_Position = vec4(position, 0, 1); value = vec4(texCoord, color.zw); }\n");
    Ref<Shader> fragment = MakeFragment("layout(location = 0) in vec4 value;\nlayout(location = 0) out vec4 color;\n"
                                        "void main() { color = value; }\n");
    using enum VertexSemantic;
    // Position is read at location 0 and TexCoord at 4, wherever they lie in the data. The last
    // layout takes TexCoord from a second stream in the same buffer: an offset of 4 bytes skips
    // the 99, and after six floats of positions the second stream begins at 4 + 24 = 28.
    struct {
        VertexElementDescriptor layout;
        std::vector<float> data;
        std::array<uint32_t, 3> offsets;
    } cases[] = {
        {VertexElementDescriptor().Add(Position, 2).Add(TexCoord, 2), {-1, -1, 7, 8, 3, -1, 7, 8, -1, 3, 7, 8}, {}},
        {VertexElementDescriptor().Add(TexCoord, 2).Add(Position, 2), {7, 8, -1, -1, 7, 8, 3, -1, 7, 8, -1, 3}, {}},
        {VertexElementDescriptor().Add(Position, 2).Add(TexCoord, 2, 1),
         {99, -1, -1, 3, -1, -1, 3, 7, 8, 7, 8, 7, 8},
         {4, 28}},
    };
    for (const auto& [layout, data, offsets] : cases) {
        DrawItem item;
        item.state.vertexProgram = vertex;
        item.state.fragmentProgram = fragment;
        item.state.vertexBuffer = VertexBuffer::Create(*device, layout, uint32_t(data.size() * 4), data.data());
        item.state.vertexOffsets = offsets;
        item.range.vertexCount = 3;
        Ref<Texture> target = MakeTarget(TextureFormat::Rgba32Float, 1);
        Draw(MakeOutput(target), {item});
        // No layout feeds location 5, so OpenGL supplies its default (0, 0, 0, 1), whose last two
        // numbers appear here.
        EXPECT_EQ(Read<Vector4f>(*target)[0], (Vector4f{7, 8, 0, 1})); // there is no colour
    }
}

TEST_F(ContextTest, DrawsIndexedVertices) {
    const Vector3f unused = {5, 5, 0};
    DrawItem item = MakeItem({unused, unused, {-1, -1, 0}, {3, -1, 0}, {-1, 3, 0}}, MakeWhite());
    // The 9 lies beyond the five corners and is passed over by firstIndex = 1. The indices 0, 1
    // and 2 then have firstVertex = 2 added and reach the last three corners.
    const uint16_t narrow[] = {9, 0, 1, 2};
    const uint32_t wide[] = {9, 0, 1, 2};
    for (auto indices : {IndexBuffer::Create(*device, IndexFormat::Bits16, sizeof narrow, narrow),
                         IndexBuffer::Create(*device, IndexFormat::Bits32, sizeof wide, wide)}) {
        item.state.indexBuffer = indices;
        item.range = {.firstVertex = 2, .indexCount = 3, .firstIndex = 1};
        Ref<Texture> target = MakeTarget(TextureFormat::Rgba8);
        Draw(MakeOutput(target), {item});
        EXPECT_EQ(Count(*target, White), 64u);
    }
}

TEST_F(ContextTest, NamesOfUniformsChooseTheSampling) {
    // One row: black, white. Read right of the middle of the white texel, and outside.
    const float row[] = {0, 1};
    auto picture = Texture::Create(*device, {.format = TextureFormat::R32Float, .width = 2, .height = 1},
                                   std::as_bytes(std::span(row)));
    // Texel centres lie at 0.25 and 0.75. At 0.7 a linear filter gives white a weight of 0.7 * 2 -
    // 0.5 = 0.9, while a point filter takes it whole. At 1.3 clamping stays on the white edge,
    // repeating reads at 0.3 and gets 0.3 * 2 - 0.5 = 0.1, and the mask and zero clamp samplers
    // give 0.
    const std::tuple<const char*, float, float> cases[] = {
        {"pointSampler", 1, 1},
        {"linearSampler", 0.9f, 1},
        {"repeatingSampler", 0.9f, 0.1f},
        {"maskSampler", 1, 0},
        {"linearZeroClampSampler", 0.9f, 0},
        {"anisotropicSampler", 0.9f, 1},
        {"anisotropicZeroClampSampler", 0.9f, 0},
    };
    for (auto [name, inside, outside] : cases) {
        // The name is all that changes from case to case; the texture and its slot stay the same.
        std::string sampler = std::string("picture_") + name;
        DrawItem item = MakeScreen(
            MakeFragment("layout(location = 0) out vec4 color;\nlayout(binding = 7) uniform sampler2D " + sampler +
                         ";\nvoid main() { color = vec4(textureLod(" + sampler + ", vec2(0.7, 0.5), 0).r, textureLod(" +
                         sampler + ", vec2(1.3, 0.5), 0).r, 0, 1); }\n"));
        item.state.textures[1] = picture;
        Ref<Texture> target = MakeTarget(TextureFormat::Rgba32Float, 1);
        Draw(MakeOutput(target), {item});
        Vector4f color = Read<Vector4f>(*target)[0];
        // The tolerance allows for coarse filter weights, yet is smaller than the 0.1 between
        // point and linear results.
        EXPECT_NEAR(color.x, inside, 0.08) << name;
        EXPECT_NEAR(color.y, outside, 0.08) << name;
    }
}

TEST_F(ContextTest, ResolvesInLinearLight) {
    auto multisampled =
        Texture::Create(*device, {.format = TextureFormat::Bgra8Srgb, .width = 8, .height = 8, .sampleCount = 4});
    ASSERT_TRUE(multisampled);
    OutputDescriptor output = MakeOutput(multisampled);
    output.color[0].resolveTarget = MakeTarget(TextureFormat::Bgra8Srgb);
    // The edge runs through the middle of a column.
    float edge = 0.125f;
    Draw(output,
         {MakeItem({{-1, -1, 0}, {edge, -1, 0}, {-1, 1, 0}, {-1, 1, 0}, {edge, -1, 0}, {edge, 1, 0}}, MakeWhite())});
    std::vector<uint32_t> pixels = Read(*output.color[0].resolveTarget);
    EXPECT_EQ(pixels[3], White);
    // Half the light is 188 once encoded as sRGB; averaging the encoded bytes would give about
    // 128.
    EXPECT_NEAR(pixels[4] & 0xFF, 188, 1); // half the light
    EXPECT_EQ(pixels[5], Black);
}

TEST_F(ContextTest, WritesImagesBesideTargets) {
    Ref<Texture> target = MakeTarget(TextureFormat::R32Uint), map = MakeTarget(TextureFormat::R8Uint);
    OutputDescriptor output = MakeOutput(target);
    output.color[0].clear = {7, 0, 0, 0};
    output.images[0] = {.texture = map, .clear = {5}};
    DrawItem item = MakeScreen(MakeFragment("layout(location = 0) out uint id;\n"
                                            "layout(binding = 1, r8ui) writeonly uniform uimage2D map;\n"
                                            "void main() {\n"
                                            "    id = 70000;\n"
                                            "    imageStore(map, ivec2(gl_FragCoord.y, 1), uvec4(1));\n"
                                            "}\n"));
    // Rows 2 to 4 are drawn, and each fragment stores a 1 in the column numbered like its row, as
    // 2.5 becomes 2. Row 1 of the map, bytes 8 to 15, thus gets ones in columns 2 to 4 and keeps
    // the cleared 5 elsewhere.
    item.state.scissor = {true, 0, 2, 8, 3};
    Draw(output, {item});
    // 70000 does not fit into 16 bits, so the target has to keep all 32.
    EXPECT_EQ(Read(*target)[2 * 8], 70000u);
    EXPECT_EQ(Read(*target)[0], 7u);
    std::vector<uint8_t> bytes = Read<uint8_t>(*map);
    EXPECT_EQ(std::vector(bytes.begin() + 8, bytes.begin() + 16), (std::vector<uint8_t>{5, 5, 1, 1, 1, 5, 5, 5}));
}

TEST_F(ContextTest, MaterialsBringTexturesAndConstants) {
    // The texture has one texel of the given value and one of 0, so that the two samplings give
    // different results between them.
    auto material = [&](float roughness, uint8_t color, MaterialResource::Sampling sampling) {
        MaterialBuffer constants = {};
        constants.roughness = roughness;
        Ref<MaterialResource> result = new MaterialResource;
        result->constants = Buffer::Create(*device, sizeof constants, &constants);
        const uint8_t row[] = {color, 0};
        result->textures[2] = Texture::Create(*device, {.format = TextureFormat::R8, .width = 2, .height = 1},
                                              std::as_bytes(std::span(row)));
        result->sampling = sampling;
        return result;
    };
    // In std140 the two vec4 put roughness at byte 32, so the member of MaterialBuffer has to lie
    // there too.
    DrawItem item = MakeScreen(MakeFragment(
        "layout(location = 0) out vec4 color;\nlayout(binding = 14) uniform sampler2D roughnessTexture;\n"
        "layout(std140, binding = 17) uniform MaterialBuffer { vec4 a, b; float roughness; };\n"
        "void main() { color = vec4(roughness, textureLod(roughnessTexture, vec2(0.375, 0.5), 0).r, 0, 1); }\n"));
    Ref<Texture> target = MakeTarget(TextureFormat::Rgba32Float);
    std::vector<DrawItem> items(2, item);
    items[0].state.material = material(0.5f, 255, MaterialResource::Sampling::Smooth);
    items[1].state.material = material(0.25f, 51, MaterialResource::Sampling::Pixelated);
    // The second draw covers the right half, so pixel 0 shows the first material and pixel 4 the
    // second.
    items[1].state.scissor = {true, 4, 0, 4, 8};
    Draw(MakeOutput(target), items);
    std::vector<Vector4f> pixels = Read<Vector4f>(*target);
    EXPECT_NEAR(pixels[0].x, 0.5f, 1e-6);
    // At 0.375 the smooth filter gives the second texel a weight of 0.375 * 2 - 0.5 = 0.25, which
    // leaves 0.75. The pixelated one takes the first texel whole, 51 / 255 = 0.2, where smoothing
    // would give 0.15.
    EXPECT_NEAR(pixels[0].y, 0.75f, 0.01);
    EXPECT_NEAR(pixels[4].x, 0.25f, 1e-6);
    EXPECT_NEAR(pixels[4].y, 0.2f, 0.01);
}

TEST_F(ContextTest, SortedListsDrawParametersLast) {
    const Vector4f red = {1, 0, 0, 1};
    DrawItem colored = MakeScreen(MakeColored()), white = MakeScreen(MakeWhite());
    colored.state.GetParameters(ParameterSlot::Fragment0) = MakeBlock(red);
    for (bool sorted : {false, true}) {
        Ref<Texture> target = MakeTarget(TextureFormat::Rgba8);
        DrawListCommand list;
        // Both items cover the whole picture, so its colour tells which came last. In list order
        // that is white; sorting puts the item with a parameter block behind the one without.
        list.items = {colored, white};
        list.sorted = sorted;
        context->BeginOutput(MakeOutput(target));
        context->Draw(list);
        context->EndOutput();
        EXPECT_EQ(Read(*target)[0], sorted ? 0xFF0000FF : White);
    }
}

} // namespace
} // namespace UI::Gx::Gpu
