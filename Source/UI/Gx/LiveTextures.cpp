/*
 * Sizes the textures of a lit picture and makes them as one set. GetLiveTextureSize depends on the
 * picture and the quality, and GetRenderSize narrows it to the lines that a fixed quality draws.
 * Fit then either keeps the whole set or replaces all of it.
 */
#include "UI/Gx/LiveTextures.h"

#include "UI/Gx/Renderer.h"

namespace UI::Gx {

using Core::Types::Ref;

namespace {

constexpr uint32_t MaximumHeight = 2160, MaximumWidth = 4096;

uint32_t RoundUp(uint32_t size) {
    return (size + 7) / 8 * 8;
}

uint32_t GetMinimumHeight(Quality quality) {
    switch (quality) {
    case Quality::AutomaticQuality:
        return 1080;
    case Quality::AutomaticPerformance:
        return 540;
    case Quality::AutomaticSimple:
        return 240;
    default:
        return 720;
    }
}

/// 0 for those that adapt.
uint32_t GetLineCount(Quality quality) {
    switch (quality) {
    case Quality::Offline:
        return 2160;
    case Quality::Ultra:
        return 1440;
    case Quality::High:
        return 900;
    case Quality::Medium:
        return 720;
    case Quality::Low:
        return 540;
    case Quality::Minimal:
        return 480;
    default:
        return 0;
    }
}

// The rows don't name their textures, so they must stand in the order of LiveTexture. The
// assertion below checks only their number.
constexpr struct {
    const char* name;
    TextureFormat format;
    uint32_t divisor;
} Descriptions[] = {
    {"GBuffer0 (Base Color)", TextureFormat::R11G11B10Float, 1},
    {"GBuffer1 (Normals)", TextureFormat::R11G11B10Float, 1},
    {"GBuffer2 (Met Rough/Fluor Occ Flags)", TextureFormat::Rgba8, 1},
    {"Live Depth/Stencil Buffer", TextureFormat::Depth32Float, 1},
    {"Half Resolution Normals", TextureFormat::R11G11B10Float, 2},
    {"Half Resolution Depth", TextureFormat::Depth32Float, 2},
    {"SSAO Buffer", TextureFormat::R8, 2},
    {"SSAO Processing Buffer", TextureFormat::R8, 2},
    {"Main Live Output", TextureFormat::R11G11B10Float, 1},
    {"Bloom 1/4", TextureFormat::R11G11B10Float, 4},
    {"Bloom 1/4 Processing", TextureFormat::R11G11B10Float, 4},
    {"Bloom 1/8", TextureFormat::R11G11B10Float, 8},
    {"Bloom 1/8 Processing", TextureFormat::R11G11B10Float, 8},
    {"FXAA Buffer", TextureFormat::Rgba8, 1},
    {"FXAA Output Buffer", TextureFormat::Rgba8Srgb, 1},
};
static_assert(std::size(Descriptions) == LiveTextureCount);

/// Those that hold light are finer in pictures that may take their time.
bool HoldsLight(LiveTexture texture) {
    // Relies on the enumeration keeping light and all bloom textures next to each other.
    return texture >= LiveTexture::Light && texture <= LiveTexture::EighthBloomBlur;
}

} // namespace

PictureSize GetLiveTextureSize(PictureSize picture, Quality quality) {
    PictureSize size = picture;
    if (quality == Quality::AutomaticQuality) {
        for (auto [divisor, limit] : {std::pair(3u, 1440u), std::pair(4u, MaximumHeight)}) {
            // The result must stay below the limit: 1080 lines and a third make 1440, which is too
            // many, so the quarter is tried and gives 1350.
            if (picture.height + picture.height / divisor >= limit) continue;
            size = {picture.width + picture.width / divisor, picture.height + picture.height / divisor};
            break;
        }
    }
    if (size.height > MaximumHeight) {
        // The product is taken in 64 bits, and the width shrinks with the height: 5120 x 2880
        // becomes 3840 x 2160.
        size = {uint32_t(uint64_t(size.width) * MaximumHeight / size.height), MaximumHeight};
    }
    uint32_t minimum = GetMinimumHeight(quality);
    if (size.height < minimum) {
        size = {uint32_t(std::min<uint64_t>(MaximumWidth, uint64_t(size.width) * minimum / size.height)), minimum};
    }
    return {RoundUp(size.width), RoundUp(size.height)};
}

PictureSize GetRenderSize(PictureSize textures, Quality quality) {
    uint32_t lines = GetLineCount(quality);
    // Qualities that adapt use the textures whole.
    if (lines == 0) return textures;
    uint64_t width = uint64_t(textures.width) * lines / textures.height;
    // Never more than the textures hold, given that their sides are multiples of 8. 540 lines in
    // 1920 x 1080 give 960 x 544.
    return {RoundUp(uint32_t(std::min<uint64_t>(textures.width, width))), RoundUp(std::min(textures.height, lines))};
}

bool LiveTextures::Fit(CommandBuffer& commandBuffer, PictureSize size, bool isOffline) {
    if (size == size_ && isOffline == isOffline_) return true;
    // Forgotten until all textures exist. If the card fills up midway, the next call with the same
    // size tries again instead of taking the incomplete set for a fitting one.
    size_ = {};
    std::ranges::fill(textures_, nullptr); // makes room first
    for (uint32_t i = 0; i < LiveTextureCount; ++i) {
        auto [name, format, divisor] = Descriptions[i];
        // Changes only this copy of the row's format. The depth test below uses it too, which
        // works because no texture that holds light has a depth format.
        if (isOffline && HoldsLight(LiveTexture(i))) format = TextureFormat::Rgba16Float;
        textures_[i] = commandBuffer.GetRenderer().CreateTexture(
            {.name = name, .format = format, .width = size.width / divisor, .height = size.height / divisor});
        if (!textures_[i]) return false;
        OutputDescriptor output;
        if (format == TextureFormat::Depth32Float) {
            output.depth.texture = textures_[i];
        } else {
            output.color[0] = {.texture = textures_[i], .clear = {0, 0, 0, 0}};
        }
        // Setting the output is enough to clear the new texture; nothing is drawn into it here.
        commandBuffer.Append(SetOutputCommand{output});
    }
    size_ = size;
    isOffline_ = isOffline;
    return true;
}

} // namespace UI::Gx
