#pragma once

#include "UI/Gx/Drawing/CommandBuffer.h"

namespace UI::Gx {

namespace Gpu {
class Context;
}

struct MaterialDescription {
    Core::Types::Composite::Vector3f baseColor, emissiveColor; // linear ACEScg
    float roughness = 0, metallic = 0, emissivity = 0, transparency = 0, backprojection = 0, occlusionStrength = 0;
    float fluorescence = 0, tint = 0, frost = 0;
    bool forwardise = false;
    float alphaCutoff = 0;
    Core::Types::Ref<Texture> baseColorTexture, normalTexture, metallicTexture, roughnessTexture, occlusionTexture;
    Core::Types::Ref<Texture> emissiveTexture, fluorescenceTexture;
    MaterialResource::Sampling sampling = MaterialResource::Sampling::Smooth;
    Core::Types::Composite::Vector2f normalScale;
    bool generateTextureCoordinates = false;
    Core::Types::Composite::Matrix4f textureMatrix;

    friend bool operator==(const MaterialDescription&, const MaterialDescription&) = default;
};

struct ShaderDescription {
    ShaderKind kind;
    const char* name;
    /// Null for the plain program, which an empty list is not.
    const char* const* defines = nullptr;
    uint32_t defineCount = 0;
};

/// Makes everything that drawing needs and runs command buffers. Objects are made under the render lock, which each
/// operation takes by itself, and may be dropped anywhere.
class Renderer final : public Core::Destructable {
  public:
    /// Null when the machine can't draw.
    static std::unique_ptr<Renderer> Create();
    ~Renderer() override;

    /// Whoever records and submits holds a Device::Scope of it all the time: the render lock.
    Device& GetDevice() const { return *device_; }

    /// Ready for recording; belongs to the renderer.
    CommandBuffer& AcquireCommandBuffer();

    Core::Types::Ref<VertexBuffer> CreateVertexBuffer(const VertexElementDescriptor& layout, uint32_t size,
                                                      const void* data = nullptr) {
        return VertexBuffer::Create(*device_, layout, size, data);
    }
    Core::Types::Ref<IndexBuffer> CreateIndexBuffer(IndexFormat format, uint32_t size, const void* data = nullptr) {
        return IndexBuffer::Create(*device_, format, size, data);
    }
    Core::Types::Ref<Texture> CreateTexture(const TextureDescription& description,
                                            std::span<const std::byte> pixels = {}) {
        return Texture::Create(*device_, description, pixels);
    }
    Core::Types::Ref<MaterialResource> CreateMaterial(const MaterialDescription& description);
    /// From the shader pack; null when it isn't there or the driver refuses it, which is logged.
    Core::Types::Ref<Shader> CreateShader(const ShaderDescription& description);

    /// Draws since the start, each of which may show many bodies.
    uint32_t GetDrawCount() const;

    /// Material textures are sharper at flat angles, and slower.
    void SetAnisotropicFiltering(bool enabled);

  private:
    friend class CommandBuffer;
    explicit Renderer(Core::Types::Ref<Device> device);
    void Execute(CommandBuffer& commandBuffer);
    void TakeBack(CommandBuffer& commandBuffer);

    Core::Types::Ref<Device> device_;
    std::unique_ptr<Gpu::Context> context_;
    std::mutex buffersLock_;
    std::vector<std::unique_ptr<CommandBuffer>> buffers_;
    std::vector<CommandBuffer*> freeBuffers_;
};

} // namespace UI::Gx
