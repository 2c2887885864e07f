#pragma once

#include "UI/Gx/Gpu/Device.h"

#include <span>

namespace UI::Gx::Gpu {

enum class TextureKind : uint32_t { Plain, Array, Volume, CubeArray = 4 };

enum class TextureFormat : uint32_t {
    Depth32Float = 1,
    Depth32FloatStencil8,
    Rgba32Float,
    Rg32Float,
    R32Float,
    R32Uint,
    Rgba16Float,
    R16Float,
    Rgba8,
    Rgba8Srgb,
    Bgra8, // the order of Core::Types::Color
    Bgra8Srgb,
    R11G11B10Float,
    R8,
    R8Uint
};

struct TextureDescription {
    const char* name = ""; // for debuggers
    TextureKind kind = TextureKind::Plain;
    TextureFormat format = TextureFormat::Rgba8;
    uint32_t width = 0, height = 0, depth = 1;
    uint32_t mipCount = 1;  // 0 for the full chain
    uint32_t arraySize = 1; // cubes for a cube array
    uint32_t sampleCount = 1;
};

/// A texture of any kind; each can be drawn into, sampled and read back. All operations enter the device.
class Texture final : public Core::ReferenceCounted {
  public:
    /// The pixels fill the first level of every slice, packed, top row first. Null when the description makes no
    /// texture, there is no memory, or pixels are missing.
    static Core::Types::Ref<Texture> Create(Device& device, const TextureDescription& description,
                                            std::span<const std::byte> pixels = {});
    ~Texture() override;

    uint32_t GetName() const { return name_; }
    TextureKind GetKind() const { return description_.kind; }
    TextureFormat GetFormat() const { return description_.format; }
    uint32_t GetWidth() const { return description_.width; }
    uint32_t GetHeight() const { return description_.height; }
    uint32_t GetMipCount() const { return description_.mipCount; }
    bool HasDepth() const {
        return GetFormat() == TextureFormat::Depth32Float || GetFormat() == TextureFormat::Depth32FloatStencil8;
    }
    /// Of one texel in Write and Read.
    uint32_t GetBytesPerPixel() const;

    /// OpenGL's name of the format.
    uint32_t GetStorageFormat() const;

    /// Replaces the first level of every slice; false when the byte count isn't that of the texture.
    bool Write(std::span<const std::byte> pixels);
    /// Waits for the drawing and copies a rectangle of the first level in packed rows. False when it isn't within the
    /// texture, or the destination is too small.
    bool Read(std::span<std::byte> destination, uint32_t x, uint32_t y, uint32_t width, uint32_t height,
              uint32_t slice = 0) const;
    /// From the first level of the slice.
    void GenerateMipmaps(uint32_t slice = 0);

  private:
    Texture(Device& device, const TextureDescription& description);

    Core::Types::Ref<Device> device_;
    TextureDescription description_;
    uint32_t target_ = 0;
    uint32_t name_ = 0;
};

} // namespace UI::Gx::Gpu
