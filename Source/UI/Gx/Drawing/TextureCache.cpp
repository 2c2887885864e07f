/*
 * Turns pictures into textures and keeps them in a map by picture, content and mipmaps. Get
 * compares the size and revision it noted last time with the picture's, and only on a difference
 * converts the pixels and writes or creates the texture. Trim supplies the clock that Get stamps
 * entries with, and drops entries that have gone unused.
 */
#include "UI/Gx/Drawing/TextureCache.h"

#include "Core/Imaging/Resize.h"

namespace UI::Gx {

using Core::Imaging::Image;
using Core::Imaging::PixelSize;
using Core::Types::Color;
using Core::Types::Ref;

namespace {

// Keeps the proportions: 16384 x 4 becomes 8192 x 2. A side never drops to 0, so 20000 x 1 becomes
// 8192 x 1. The product is taken in 64 bits, because a side of 524288 or more times 8192 no longer
// fits 32.
PixelSize LimitSize(PixelSize size) {
    uint32_t longer = std::max(size.width, size.height);
    if (longer <= TextureCache::MaximumSize) return size;
    auto reduce = [&](uint32_t side) {
        return std::max(1u, uint32_t(uint64_t(side) * TextureCache::MaximumSize / longer));
    };
    return {reduce(size.width), reduce(size.height)};
}

/// Reduced, or one channel of it.
std::vector<std::byte> Convert(const Image& image, PixelSize size, TextureCache::Content content) {
    using Content = TextureCache::Content;
    PixelSize imageSize{image.GetWidth(), image.GetHeight()};
    std::span<const Color> pixels = image.GetPixels();
    size_t count = size_t(size.width) * size.height;
    if (content == Content::Color || content == Content::Numbers) {
        std::vector<std::byte> texels(count * sizeof(Color));
        if (content == Content::Color) {
            Core::Imaging::ResizeBgra(pixels.data(), imageSize, reinterpret_cast<Color*>(texels.data()), size);
        } else {
            Core::Imaging::ResizeChannels(reinterpret_cast<const uint8_t*>(pixels.data()), imageSize,
                                          reinterpret_cast<uint8_t*>(texels.data()), size, 4);
        }
        return texels;
    }
    // Any content that gets here and is neither Blue nor Green takes red.
    uint8_t Color::*channel = content == Content::Blue    ? &Color::blue
                              : content == Content::Green ? &Color::green
                                                          : &Color::red;
    // The channel is taken out at full size first, so that only one byte for each pixel has to be
    // resized.
    std::vector<std::byte> texels(pixels.size());
    std::ranges::transform(pixels, texels.begin(), [&](const Color& pixel) { return std::byte(pixel.*channel); });
    if (size == imageSize) return texels;
    std::vector<std::byte> reduced(count);
    Core::Imaging::ResizeChannels(reinterpret_cast<const uint8_t*>(texels.data()), imageSize,
                                  reinterpret_cast<uint8_t*>(reduced.data()), size, 1);
    return reduced;
}

// Sampling an sRGB format gives linear values, which colours need. Numbers have the same four
// bytes but must reach the shader unchanged.
TextureFormat GetFormat(TextureCache::Content content) {
    return content == TextureCache::Content::Color     ? TextureFormat::Bgra8Srgb
           : content == TextureCache::Content::Numbers ? TextureFormat::Bgra8
                                                       : TextureFormat::R8;
}

} // namespace

Ref<Texture> TextureCache::Get(const Image& image, Content content, Mipmaps mipmaps) {
    // Creates an empty entry when the key is new. Its size of 0 x 0 differs from that of any
    // picture with pixels, so the comparison below leads on to creation.
    Entry& entry = entries_[{image.GetIdentifier(), content, mipmaps}];
    entry.lastUse = now_;
    bool hasSameSize = entry.width == image.GetWidth() && entry.height == image.GetHeight();
    if (hasSameSize && entry.revision == image.GetRevision()) return entry.texture;

    const PixelSize imageSize{image.GetWidth(), image.GetHeight()}, size = LimitSize(imageSize);
    std::span<const std::byte> texels = std::as_bytes(image.GetPixels());
    // Declared out here because texels may point into it until the upload is done. Unreduced
    // colours and numbers need no copy and go up straight from the picture.
    std::vector<std::byte> converted;
    const bool isWhole = content == Content::Color || content == Content::Numbers;
    if (!isWhole || !(size == imageSize)) texels = converted = Convert(image, size, content);
    // LimitSize depends on nothing but the picture's size, so an unchanged size means that the
    // texture's size fits too.
    if (hasSameSize && entry.texture) {
        entry.texture->Write(texels);
    } else {
        entry.texture = renderer_.CreateTexture({.name = name_,
                                                 .format = GetFormat(content),
                                                 .width = size.width,
                                                 .height = size.height,
                                                 .mipCount = mipmaps == Mipmaps::Yes ? 0u : 1u},
                                                texels);
    }
    if (entry.texture && mipmaps == Mipmaps::Yes) entry.texture->GenerateMipmaps();
    // Noted even when creation gave null: the same picture then gets null again without another
    // attempt, until it changes or Trim drops the entry.
    entry.width = image.GetWidth();
    entry.height = image.GetHeight();
    entry.revision = image.GetRevision();
    return entry.texture;
}

void TextureCache::Trim(uint32_t now) {
    now_ = now;
    std::erase_if(entries_, [&, found = false](const auto& item) mutable {
        const Entry& entry = item.second;
        // The map itself holds one reference, so a count above 1 means that someone else keeps the
        // texture.
        bool isKept = entry.texture && entry.texture->GetReferenceCount() > 1;
        // Once found is set nothing else matches, which limits a call to one entry. The unsigned
        // difference survives the clock's wrap: a last use at 4294967290 and a now of 19995 are
        // 20001 ms apart.
        return !found && (found = !isKept && now - entry.lastUse > Lifetime);
    });
}

} // namespace UI::Gx
