/*
 * Creates textures with storage of a fixed size and moves pixels in and out of their first level.
 * The description decides everything: its kind gives the OpenGL target and the number of layers,
 * its format picks a row of a table, and the constructor allocates from both. A texture without a
 * name is one whose allocation failed, and Create never hands it out. Writing leaves the smaller
 * levels as they were, so a texture that has them needs GenerateMipmaps afterwards.
 */
#include "UI/Gx/Gpu/Texture.h"

#include "Core/Log.h"
#include "UI/Gx/Gpu/OpenGl.h"

#include <algorithm>
#include <bit>

namespace UI::Gx::Gpu {

using Core::operator""_s;
using Core::Types::Ref;

namespace {

struct Format {
    GLenum storage;
    GLenum components, type; // of the pixels in Write and Read
    uint32_t bytes;
};

// Indexed by the value of TextureFormat, so the rows must keep the order of that enum; the empty
// row stands for 0, which it doesn't use. Bgra8 has the same storage as Rgba8 and differs only in
// the byte order of the pixels passed in and out. With Depth32FloatStencil8 only the depth is
// transferred, hence 4 bytes.
constexpr Format Formats[] = {
    {},
    {GL_DEPTH_COMPONENT32F, GL_DEPTH_COMPONENT, GL_FLOAT, 4},
    {GL_DEPTH32F_STENCIL8, GL_DEPTH_COMPONENT, GL_FLOAT, 4},
    {GL_RGBA32F, GL_RGBA, GL_FLOAT, 16},
    {GL_RG32F, GL_RG, GL_FLOAT, 8},
    {GL_R32F, GL_RED, GL_FLOAT, 4},
    {GL_R32UI, GL_RED_INTEGER, GL_UNSIGNED_INT, 4},
    {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT, 8},
    {GL_R16F, GL_RED, GL_HALF_FLOAT, 2},
    {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, 4},
    {GL_SRGB8_ALPHA8, GL_RGBA, GL_UNSIGNED_BYTE, 4},
    {GL_RGBA8, GL_BGRA, GL_UNSIGNED_BYTE, 4},
    {GL_SRGB8_ALPHA8, GL_BGRA, GL_UNSIGNED_BYTE, 4},
    {GL_R11F_G11F_B10F, GL_RGB, GL_UNSIGNED_INT_10F_11F_11F_REV, 4},
    {GL_R8, GL_RED, GL_UNSIGNED_BYTE, 1},
    {GL_R8UI, GL_RED_INTEGER, GL_UNSIGNED_BYTE, 1},
};

const Format& GetFormat(TextureFormat format) {
    return Formats[uint32_t(format)];
}

GLenum GetTarget(const TextureDescription& description) {
    switch (description.kind) {
    case TextureKind::Plain:
        return description.sampleCount > 1 ? GL_TEXTURE_2D_MULTISAMPLE : GL_TEXTURE_2D;
    case TextureKind::Array:
        return GL_TEXTURE_2D_ARRAY;
    case TextureKind::Volume:
        return GL_TEXTURE_3D;
    case TextureKind::CubeArray:
        return GL_TEXTURE_CUBE_MAP_ARRAY;
    }
    return GL_NONE;
}

/// Pictures that lie behind each other.
uint32_t GetLayerCount(const TextureDescription& description) {
    switch (description.kind) {
    case TextureKind::Array:
        return description.arraySize;
    case TextureKind::Volume:
        return description.depth;
    case TextureKind::CubeArray:
        // OpenGL counts the faces of cube arrays as layers: 2 cubes have 12, and layer 7 is the
        // second face of the second cube.
        return 6 * description.arraySize;
    default:
        return 1;
    }
}

} // namespace

Texture::Texture(Device& device, const TextureDescription& description)
    : device_(&device)
    , description_(description)
    , target_(GetTarget(description)) {
    // A reference, so that the count worked out below lands in the description, where GetMipCount
    // and GenerateMipmaps find it.
    uint32_t &levels = description_.mipCount, width = description.width, height = description.height;
    uint32_t layers = GetLayerCount(description);
    if (levels == 0) {
        // Depth counts only for a volume, since the layers of an array don't shrink from level to
        // level. For 1920 x 1080 the longest side has 11 bits, which makes 11 levels, from 1920
        // down to 1.
        uint32_t longest = std::max({width, height, target_ == GL_TEXTURE_3D ? layers : 1});
        levels = uint32_t(std::bit_width(longest));
    }
    GLenum storage = Gpu::GetFormat(description.format).storage;
    glCreateTextures(target_, 1, &name_);
    if (target_ == GL_TEXTURE_2D_MULTISAMPLE) {
        glTextureStorage2DMultisample(name_, description.sampleCount, storage, width, height, true);
    } else if (target_ == GL_TEXTURE_2D) {
        glTextureStorage2D(name_, levels, storage, width, height);
    } else {
        glTextureStorage3D(name_, levels, storage, width, height, layers);
    }
    if (glGetError() != GL_NO_ERROR) {
        glDeleteTextures(1, &name_);
        // Tells Create that it failed, and the destructor that there is nothing to release.
        name_ = 0;
        using Core::Types::String;
        Core::Log(Core::LogLevel::Error, u"UI::Gx::Gpu::Texture"_s,
                  String(u"The graphics card has no room for '{0}' of {1} x {2} pixels."_s)
                      .Arg(description.name)
                      .Arg(width)
                      .Arg(height));
        return;
    }
    glObjectLabel(GL_TEXTURE, name_, -1, description.name);
}

Ref<Texture> Texture::Create(Device& device, const TextureDescription& description, std::span<const std::byte> pixels) {
    Device::Scope scope(device);
    Ref<Texture> texture = new Texture(device, description);
    // On failure the only reference goes away here, and the texture with it.
    if (!texture->name_ || (!pixels.empty() && !texture->Write(pixels))) return nullptr;
    return texture;
}

Texture::~Texture() {
    if (name_) device_->Release(Device::ObjectKind::Texture, name_);
}

uint32_t Texture::GetBytesPerPixel() const {
    return Gpu::GetFormat(description_.format).bytes;
}

uint32_t Texture::GetStorageFormat() const {
    return Gpu::GetFormat(description_.format).storage;
}

bool Texture::Write(std::span<const std::byte> pixels) {
    uint32_t width = description_.width, height = description_.height, layers = GetLayerCount(description_);
    // Widening the first factor makes the whole product 64 bits wide. In 32 bits, 32768 x 32768
    // pixels of 4 bytes would wrap to 0 and match an empty span. Multisampled textures take no
    // pixels from memory at all.
    if (description_.sampleCount > 1 || pixels.size() != uint64_t(width) * height * layers * GetBytesPerPixel()) {
        return false;
    }
    Device::Scope scope(*device_);
    const Format& format = Gpu::GetFormat(description_.format);
    if (target_ == GL_TEXTURE_2D) {
        glTextureSubImage2D(name_, 0, 0, 0, width, height, format.components, format.type, pixels.data());
    } else {
        glTextureSubImage3D(name_, 0, 0, 0, 0, width, height, layers, format.components, format.type, pixels.data());
    }
    return true;
}

bool Texture::Read(std::span<std::byte> destination, uint32_t x, uint32_t y, uint32_t width, uint32_t height,
                   uint32_t slice) const {
    uint64_t size = uint64_t(width) * height * GetBytesPerPixel();
    // The sums are 64 bits wide, so that an x near the top of the range can't wrap round and pass.
    // The size must also fit the signed 32-bit GLsizei that the call below takes.
    if (description_.sampleCount > 1 || uint64_t(x) + width > description_.width ||
        uint64_t(y) + height > description_.height || slice >= GetLayerCount(description_) ||
        size > destination.size() || size > INT32_MAX) {
        return false;
    }
    Device::Scope scope(*device_);
    const Format& format = Gpu::GetFormat(description_.format);
    glGetTextureSubImage(name_, 0, x, y, slice, width, height, 1, format.components, format.type, GLsizei(size),
                         destination.data());
    return device_->Check();
}

void Texture::GenerateMipmaps(uint32_t slice) {
    Device::Scope scope(*device_);
    // Here the driver makes the whole chain, and the slice is ignored: the levels of a volume
    // shrink in depth too, so its slices can't be handled one by one.
    if (target_ == GL_TEXTURE_2D || target_ == GL_TEXTURE_3D) {
        glGenerateTextureMipmap(name_);
        return;
    }
    // Drivers know only how to do all slices at once, which takes long where one changes.
    const bool isLimited = glIsEnabled(GL_SCISSOR_TEST);
    // The scissor test would clip the blits below, so it is off until the end and then put back as
    // the caller had it.
    glDisable(GL_SCISSOR_TEST);
    const auto [from, to] = device_->GetCopyFramebuffers();
    // A side stops at 1 while the other goes on shrinking: with 256 x 64, level 7 is 2 x 1, though
    // 64 >> 7 is 0.
    auto getSide = [](uint32_t side, uint32_t level) { return GLint(std::max(side >> level, 1u)); };
    // Each level is drawn from the one before it, so the order matters. Source and target are
    // different levels of the same texture, which OpenGL allows.
    for (uint32_t level = 1; level < description_.mipCount; ++level) {
        glNamedFramebufferTextureLayer(from, GL_COLOR_ATTACHMENT0, name_, GLint(level - 1), GLint(slice));
        glNamedFramebufferTextureLayer(to, GL_COLOR_ATTACHMENT0, name_, GLint(level), GLint(slice));
        glBlitNamedFramebuffer(from, to, 0, 0, getSide(description_.width, level - 1),
                               getSide(description_.height, level - 1), 0, 0, getSide(description_.width, level),
                               getSide(description_.height, level), GL_COLOR_BUFFER_BIT, GL_LINEAR);
    }
    // The device's copy framebuffers are shared; an attachment left behind would keep the
    // texture's memory alive after its deletion.
    for (GLuint framebuffer : {from, to}) glNamedFramebufferTexture(framebuffer, GL_COLOR_ATTACHMENT0, 0, 0);
    if (isLimited) glEnable(GL_SCISSOR_TEST);
}

} // namespace UI::Gx::Gpu
