/*
 * Creates the shared programs, pictures, noise and vertex buffers. Create runs the constructor,
 * whose member initialisers call Load for each program; a failure there is only noted in
 * complete_, and Create turns it into null at the end. Pictures go through LoadImage or
 * CreatePicture and do not affect that result.
 */
#include "UI/Gx/Drawing/GlobalResources.h"

#include "UI/Gx/Drawing/EmbeddedImage.h"
#include "UI/Gx/Drawing/NoiseVolume.h"

namespace UI::Gx {

using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::Composite::Vector3f;

namespace {

Ref<Texture> CreateNoise(Renderer& renderer) {
    std::vector<uint8_t> bytes = GenerateNoiseVolume();
    return renderer.CreateTexture({.name = "Volumetric noise",
                                   .kind = TextureKind::Volume,
                                   .format = TextureFormat::R8,
                                   .width = NoiseVolumeSize,
                                   .height = NoiseVolumeSize,
                                   .depth = NoiseVolumeSize},
                                  std::as_bytes(std::span(bytes)));
}

Ref<VertexBuffer> CreateMaterialMappingBox(Renderer& renderer) {
    const Vector3f lines[] = {{0, 0, 0}, {1, 0, 0}, {1, 0, 0}, {1, 1, 0}, {1, 1, 0}, {0, 1, 0},
                              {0, 1, 0}, {0, 0, 0}, {0, 0, 0}, {1, 1, 0}, {1, 0, 0}, {0, 1, 0}};
    return renderer.CreateVertexBuffer(VertexElementDescriptor().Add(VertexSemantic::Position, 3), sizeof lines, lines);
}

// The corners go lower left, lower right, upper left, upper right, as a strip needs them. With up
// = {0, 0, 1} the last is {1, 0, 1}. The texture's v is 1 at the bottom and 0 at the top.
Ref<VertexBuffer> CreateQuad(Renderer& renderer, const Vector3f& up) {
    struct {
        Vector3f position;
        float u, v;
    } const corners[] = {{{0, 0, 0}, 0, 1}, {{1, 0, 0}, 1, 1}, {up, 0, 0}, {up + Vector3f{1, 0, 0}, 1, 0}};
    return renderer.CreateVertexBuffer(
        VertexElementDescriptor().Add(VertexSemantic::Position, 3).Add(VertexSemantic::TexCoord, 2), sizeof corners,
        corners);
}

} // namespace

// Noise is declared after the programs, so complete_ is final here, and the volume is not
// generated for resources that Create will drop anyway.
GlobalResources::GlobalResources(Renderer& renderer)
    : renderer_(renderer)
    , noise(complete_ ? CreateNoise(renderer) : nullptr)
    , materialMappingBox(CreateMaterialMappingBox(renderer))
    , quadXY(CreateQuad(renderer, {0, 1, 0}))
    , quadXZ(CreateQuad(renderer, {0, 0, 1})) {}

std::unique_ptr<GlobalResources> GlobalResources::Create(Renderer& renderer) {
    // Declared before the resources, so that it also covers their destruction when creation fails.
    Device::Scope scope(renderer.GetDevice());
    std::unique_ptr<GlobalResources> resources(new GlobalResources(renderer));
    return resources->complete_ && resources->noise ? std::move(resources) : nullptr;
}

Ref<Shader> GlobalResources::Load(ShaderKind kind, const std::string& name) {
    Ref<Shader> program = renderer_.CreateShader({.kind = kind, .name = name.c_str()});
    // Once false it stays false, though the remaining programs are still loaded.
    complete_ = complete_ && program;
    return program;
}

Ref<Image> GlobalResources::LoadImage(const char* name) {
    return LoadEmbeddedImage("Images/" + std::string(name) + ".png");
}

Ref<Texture> GlobalResources::CreatePicture(const char* name) {
    Ref<Image> image = LoadImage(name);
    if (!image) return nullptr;
    Ref<Texture> texture = renderer_.CreateTexture({.name = name,
                                                    .format = TextureFormat::Bgra8Srgb,
                                                    .width = image->GetWidth(),
                                                    .height = image->GetHeight(),
                                                    .mipCount = 0},
                                                   std::as_bytes(image->GetPixels()));
    // The image supplies only the largest level; the smaller ones are made from it.
    if (texture) texture->GenerateMipmaps();
    return texture;
}

} // namespace UI::Gx
