/*
 * Measures what the command buffer costs on top of plain OpenGL when 2,000 boxes with separate
 * vertex buffers are drawn into a G-buffer. DrawWithCommandBuffers records the draws through
 * RenderCommandEncoder and submits them; DrawInALoop makes the same draws with direct calls.
 * MakeBox and MakePlaces give both the same geometry and positions, and the shaders, target
 * formats and depth test agree as well. A change to one side has to be made on the other, or the
 * ratio no longer compares equal work.
 */
#include "Application/Resources/EmbeddedResources.h"
#include "Benchmarks/Measure.h"
#include "UI/Gx/Drawing/RenderCommandEncoder.h"
#include "UI/Gx/Drawing/Renderer.h"
#include "UI/Gx/Drawing/ShaderPack.h"
#include "UI/Gx/Gpu/OpenGl.h"

#include <random>

using namespace UI::Gx;
using Core::Types::Ref;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

// The pass that fills the G-buffer, with 2,000 boxes, each with a mesh of its own.
constexpr uint32_t BoxCount = 2000, Width = 1280, Height = 720, VertexCount = 36;
// DrawInALoop repeats these formats under their OpenGL names, so the two lists must change
// together.
constexpr TextureFormat ColorFormats[] = {TextureFormat::R11G11B10Float, TextureFormat::R11G11B10Float,
                                          TextureFormat::Rgba8};

// The number of defines is passed separately wherever these arrays are used, 2 here and 3 for the
// fragment shader. A new entry needs a new count in both benchmarks.
const char* const VertexDefines[] = {"DONT_USE_TANGENT_SPACE", "DONT_USE_TEX_COORD_0"};
const char* const FragmentDefines[] = {"DONT_USE_REFLECTION_PLANE_FILTER", "DONT_USE_TANGENT_SPACE",
                                       "DONT_USE_TEX_COORD_0"};

const Matrix4f View = Matrix4f::LookAt({0, 12, 30}, {0, 0, 0}, {0, 1, 0});
// The y scale is 1.78 times the x scale because 1280 / 720 is about 1.78, which keeps the boxes
// from looking stretched.
const Matrix4f Projection = {{1, 0, 0, 0, 0, 1.78f, 0, 0, 0, 0, -1.00005f, -1, 0, 0, -0.1f, 0}};

// Uploaded as raw bytes. Layout and the attribute offsets in DrawInALoop rely on the position
// coming first and the normal right behind it.
struct Vertex {
    Vector3f position, normal;
};
const VertexElementDescriptor Layout =
    VertexElementDescriptor().Add(VertexSemantic::Position, 3).Add(VertexSemantic::Normal, 3);

std::vector<Vertex> MakeBox() {
    std::vector<Vertex> vertices;
    // The lowest bit of face picks the side and face / 2 picks the axis. Face 3, for example, has
    // side 1 and face / 2 = 1, so turn moves the side into z and the face lies at z = 0.5 with the
    // normal (0, 0, 1).
    for (int face = 0; face < 6; ++face) {
        float side = face & 1 ? 1 : -1;
        // Two triangles for each face, so 6 * 6 = 36 vertices, which VertexCount must match.
        // Multiplying v by side reverses the order on the negative faces, so that all triangles
        // run counterclockwise when seen from outside.
        for (auto [u, v] : {std::pair(-1, -side), {1, -side}, {-1, side}, {-1, side}, {1, -side}, {1, side}}) {
            float place[3] = {side, float(u), v};
            auto turn = [&](int axis) { return place[(axis + face / 2) % 3]; };
            // Follows the rotation in turn, which takes the side to x, then z, then y. That is why
            // z comes before y here.
            Vector3f normal = face / 2 == 0   ? Vector3f{side, 0, 0}
                              : face / 2 == 1 ? Vector3f{0, 0, side}
                                              : Vector3f{0, side, 0};
            vertices.push_back({Vector3f{turn(0), turn(1), turn(2)} * 0.5f, normal});
        }
    }
    return vertices;
}

std::vector<Matrix4f> MakePlaces() {
    // The fixed seed gives both benchmarks the same places, and each run of the program too.
    std::mt19937 random(1);
    auto pick = [&](float from, float to) { return std::uniform_real_distribution(from, to)(random); };
    std::vector<Matrix4f> places;
    for (uint32_t i = 0; i < BoxCount; ++i) {
        // The compiler is free to choose in which order the arguments call pick, so another
        // compiler may place the boxes differently. Both sides use this function, so they still
        // agree.
        places.push_back(Matrix4f::RotationY(pick(0, 6)) *
                         Matrix4f::Translation(pick(-20, 20), pick(-5, 8), pick(-20, 15)));
    }
    return places;
}

void DrawWithCommandBuffers(benchmark::State& state) {
    Core::Resources::SetTable(EmbeddedResources);
    std::unique_ptr<Renderer> renderer = Renderer::Create();
    Device::Scope scope(renderer->GetDevice());
    OutputDescriptor output;
    for (int i = 0; i < 3; ++i) {
        output.color[i].texture =
            renderer->CreateTexture({.format = ColorFormats[i], .width = Width, .height = Height});
    }
    output.depth.texture =
        renderer->CreateTexture({.format = TextureFormat::Depth32Float, .width = Width, .height = Height});
    // What all boxes have in common. Each frame copies it into the encoder, and the inner loop
    // then changes only the vertex buffer and the matrix.
    DrawState common;
    common.vertexProgram = renderer->CreateShader(
        {.kind = ShaderKind::Vertex, .name = "DeferredGBufferVS", .defines = VertexDefines, .defineCount = 2});
    common.fragmentProgram = renderer->CreateShader(
        {.kind = ShaderKind::Fragment, .name = "DeferredGBufferFS", .defines = FragmentDefines, .defineCount = 3});
    common.material = renderer->CreateMaterial({});
    common.depthCompare = Compare::Less;
    common.depthWrite = true;
    std::vector<Vertex> box = MakeBox();
    std::vector<Ref<VertexBuffer>> meshes;
    for (uint32_t i = 0; i < BoxCount; ++i) {
        // The contents are the same for each box, but the buffers are separate, so that each draw
        // needs another one, as in DrawInALoop.
        meshes.push_back(renderer->CreateVertexBuffer(Layout, uint32_t(box.size() * sizeof(Vertex)), box.data()));
    }
    std::vector<Matrix4f> places = MakePlaces();

    for (auto _ : state) {
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        RenderCommandEncoder encoder(buffer, output);
        // Set while the list is still empty, before the first draw goes into it.
        encoder.EmptyDrawList().sorted = encoder.EmptyDrawList().instanced = true;
        encoder.SetTransforms(View, Projection);
        encoder.state = common;
        for (uint32_t i = 0; i < BoxCount; ++i) {
            encoder.state.vertexBuffer = meshes[i];
            encoder.model = places[i];
            encoder.Draw(PrimitiveKind::TriangleList, VertexCount);
        }
        buffer.Submit();
        glFinish();
    }
}

// Creates a texture with a single mip level and attaches it without binding it. The caller owns
// the name that is returned and has to delete it.
GLuint CreateTarget(GLuint framebuffer, GLenum attachment, GLenum format) {
    GLuint texture;
    glCreateTextures(GL_TEXTURE_2D, 1, &texture);
    glTextureStorage2D(texture, 1, format, Width, Height);
    glNamedFramebufferTexture(framebuffer, attachment, texture, 0);
    return texture;
}

void DrawInALoop(benchmark::State& state) {
    Core::Resources::SetTable(EmbeddedResources);
    Ref<Device> device = Device::Create();
    Device::Scope scope(*device);
    GLuint framebuffer, pipeline, vertexArray;
    glCreateFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    const GLenum attachments[] = {GL_COLOR_ATTACHMENT0, GL_COLOR_ATTACHMENT1, GL_COLOR_ATTACHMENT2};
    const GLuint targets[] = {CreateTarget(framebuffer, attachments[0], GL_R11F_G11F_B10F),
                              CreateTarget(framebuffer, attachments[1], GL_R11F_G11F_B10F),
                              CreateTarget(framebuffer, attachments[2], GL_RGBA8),
                              CreateTarget(framebuffer, GL_DEPTH_ATTACHMENT, GL_DEPTH_COMPONENT32F)};
    // A new framebuffer draws only to its first colour attachment. This sends shader outputs 0 to
    // 2 to the three targets.
    glNamedFramebufferDrawBuffers(framebuffer, 3, attachments);
    glViewport(0, 0, Width, Height);

    glCreateProgramPipelines(1, &pipeline);
    // The pipeline takes effect only as long as no program is made current with glUseProgram.
    glBindProgramPipeline(pipeline);
    Ref<Shader> vertex = Shader::Create(*device, ShaderKind::Vertex,
                                        *LoadShaderText(GetShaderResourceName("DeferredGBufferVS", VertexDefines, 2)));
    Ref<Shader> fragment = Shader::Create(
        *device, ShaderKind::Fragment, *LoadShaderText(GetShaderResourceName("DeferredGBufferFS", FragmentDefines, 3)));
    glUseProgramStages(pipeline, GL_VERTEX_SHADER_BIT, vertex->GetName());
    glUseProgramStages(pipeline, GL_FRAGMENT_SHADER_BIT, fragment->GetName());

    // Fields that aren't set below stay zero. The buffers are filled once from these structures
    // and don't change in the loop.
    ViewDataConstantBuffer view = {};
    view.view = View;
    view.projection = Projection;
    view.viewportSize = {Width, Height};
    MaterialBuffer material = {};
    material.baseColor.w = 1;
    GLuint sampler; // as materials have it; it decides how long a pixel takes
    glCreateSamplers(1, &sampler);
    glSamplerParameteri(sampler, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
    for (GLuint unit = 12; unit < 19; ++unit) glBindSampler(unit, sampler);
    GLuint blocks[2];
    glCreateBuffers(2, blocks);
    glNamedBufferStorage(blocks[0], sizeof view, &view, 0);
    glNamedBufferStorage(blocks[1], sizeof material, &material, 0);
    // Each buffer is bound at two binding points, the view at 0 and 16 and the material at 2 and
    // 17. A shader reads the buffer at the number it declares, so these must follow the shaders.
    for (GLuint binding : {0, 16}) glBindBufferBase(GL_UNIFORM_BUFFER, binding, blocks[0]);
    for (GLuint binding : {2, 17}) glBindBufferBase(GL_UNIFORM_BUFFER, binding, blocks[1]);

    glCreateVertexArrays(1, &vertexArray);
    glBindVertexArray(vertexArray);
    for (GLuint location : {0, 1}) {
        // Both attributes read from binding 0, the position at offset 0 and the normal right after
        // it. The stride comes later, with glBindVertexBuffer.
        glVertexArrayAttribFormat(vertexArray, location, 3, GL_FLOAT, false, location * sizeof(Vector3f));
        glVertexArrayAttribBinding(vertexArray, location, 0);
        glEnableVertexArrayAttrib(vertexArray, location);
    }
    std::vector<Vertex> box = MakeBox();
    std::vector<GLuint> meshes(BoxCount);
    glCreateBuffers(BoxCount, meshes.data());
    for (GLuint mesh : meshes) glNamedBufferStorage(mesh, box.size() * sizeof(Vertex), box.data(), 0);
    std::vector<Matrix4f> places = MakePlaces();
    // The same test as Compare::Less on the other side. Depth writes are on by default in OpenGL.
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LESS);

    for (auto _ : state) {
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        for (uint32_t i = 0; i < BoxCount; ++i) {
            glBindVertexBuffer(0, meshes[i], 0, sizeof(Vertex));
            // Attributes 6 to 9 have no array enabled, so each value set here holds for all
            // vertices of the draw. Row 3, for instance, passes elements 12 to 15 of the matrix.
            for (int row = 0; row < 4; ++row) glVertexAttrib4fv(6 + row, &places[i][4 * row]);
            glDrawArrays(GL_TRIANGLES, 0, VertexCount);
        }
        glFinish();
    }
    glDeleteTextures(4, targets);
    glDeleteBuffers(BoxCount, meshes.data());
}

const Measure draw = Measure::AtMost("CommandBuffer::Submit", 1.3, DrawWithCommandBuffers, DrawInALoop);

} // namespace
