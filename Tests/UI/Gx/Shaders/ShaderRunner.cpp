/*
 * Sets up the renderer that the shader tests share and gives them helpers to load programs, make
 * textures and read results back. SetUpTestSuite has to succeed first, as the helpers that create
 * something use the renderer without checking it. UseScreenProgram prepares a pass but leaves the
 * draw call to its caller.
 */
#include "UI/Gx/Shaders/ShaderRunner.h"

#include "Application/Resources/EmbeddedResources.h"

namespace UI::Gx {

using Core::Types::Ref;

std::unique_ptr<Renderer> ShaderRunner::renderer;

void ShaderRunner::SetUpTestSuite() {
    Core::Resources::SetTable(EmbeddedResources);
    renderer = Renderer::Create();
    ASSERT_TRUE(renderer);
}

Ref<Shader> ShaderRunner::LoadProgram(const char* name, std::vector<const char*> defines) {
    // The stage follows from the end of the name: FxaaFS is a fragment program,
    // PartialScreenspaceVS a vertex program.
    bool isVertex = std::string_view(name).ends_with("VS");
    Ref<Shader> shader = renderer->CreateShader({.kind = isVertex ? ShaderKind::Vertex : ShaderKind::Fragment,
                                                 .name = name,
                                                 .defines = defines.empty() ? nullptr : defines.data(),
                                                 .defineCount = uint32_t(defines.size())});
    EXPECT_TRUE(shader) << name;
    return shader;
}

Ref<Texture> ShaderRunner::MakeTexture(uint32_t width, uint32_t height, const Pixels& pixels) {
    // A pixel is four floats here, so the list should hold width * height pixels.
    return renderer->CreateTexture({.format = TextureFormat::Rgba32Float, .width = width, .height = height},
                                   std::as_bytes(std::span(pixels)));
}

Ref<Texture> ShaderRunner::MakeTarget(uint32_t width, uint32_t height, TextureFormat format) {
    return renderer->CreateTexture({.format = format, .width = width, .height = height});
}

ShaderRunner::Pixels ShaderRunner::Read(const Texture& texture) {
    Pixels pixels(size_t(texture.GetWidth()) * texture.GetHeight());
    EXPECT_TRUE(texture.Read(std::as_writable_bytes(std::span(pixels)), 0, 0, texture.GetWidth(), texture.GetHeight()));
    return pixels;
}

void ShaderRunner::UseScreenProgram(RenderCommandEncoder& encoder, const char* program,
                                    std::initializer_list<Ref<Texture>> inputs) {
    encoder.state.vertexProgram = LoadProgram("PartialScreenspaceVS");
    encoder.state.fragmentProgram = LoadProgram(program);
    // The first input goes to texture slot 0, the next to slot 1 and so on.
    std::ranges::copy(inputs, encoder.state.textures);
}

} // namespace UI::Gx
