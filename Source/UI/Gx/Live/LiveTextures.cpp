/*
 * Decides how large the textures behind a lit picture are and how much of them is drawn, and keeps
 * the set of them in step with what the picture needs. GetLiveTextureSize gives the size to
 * allocate. GetRenderSize then picks a part of it and GetHazeSize a part of that, so that a finer
 * or coarser picture needs no new textures. Fit goes through Descriptions, where a row's index is
 * also its texture's place in textures_, and replaces only what no longer matches.
 */
#include "UI/Gx/Live/LiveTextures.h"

#include "UI/Gx/Drawing/Renderer.h"

namespace UI::Gx {

using Core::Types::Ref;

namespace {

constexpr uint32_t MaximumHeight = 2160, MaximumWidth = 4096;

uint32_t RoundUp(uint32_t size) {
    // Multiples of 8 divide without remainder by each divisor in Descriptions, so the coarser
    // textures cover the same area exactly. 1350 becomes 1352, while 1080 stays.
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

using Needs = LiveTextureNeeds;

/// Chosen by what the picture needs.
constexpr TextureFormat LightFormat = TextureFormat(0), MarkedDepthFormat = TextureFormat(100),
                        PictureFormat = TextureFormat(101), SmoothPictureFormat = TextureFormat(102);

using enum LiveTexture;
constexpr struct {
    LiveTexture texture;
    const char* name;
    TextureFormat format;
    uint32_t divisor;
    bool Needs::*need = nullptr; // or null for all pictures
} Descriptions[] = {
    {BaseColor, "GBuffer0 (Base Color)", TextureFormat::R11G11B10Float, 1},
    {Normals, "GBuffer1 (Normals)", TextureFormat::R11G11B10Float, 1},
    {Properties, "GBuffer2 (Met Rough/Fluor Occ Flags)", TextureFormat::Rgba8, 1},
    {Depth, "Live Depth/Stencil Buffer", MarkedDepthFormat, 1},
    {HalfNormals, "Half Resolution Normals", TextureFormat::R11G11B10Float, 2},
    {HalfDepth, "Half Resolution Depth", TextureFormat::Depth32Float, 2},
    {Openness, "SSAO Buffer", TextureFormat::R8, 2},
    {OpennessBlur, "SSAO Processing Buffer", TextureFormat::R8, 2},
    {HalfHaze, "Half Resolution Color", TextureFormat::R11G11B10Float, 2, &Needs::hasHaze},
    {QuarterHaze, "Quarter Resolution Color", TextureFormat::R11G11B10Float, 4, &Needs::hasHaze},
    {QuarterDepth, "Quarter Resolution Depth", TextureFormat::Depth32Float, 4, &Needs::hasHaze},
    {TransparentDepth, "Transparent Depth 1/1", TextureFormat::Depth32Float, 1, &Needs::hasSharpFrontHaze},
    {FrontHaze, "Volumetric Full Res 2", LightFormat, 1, &Needs::hasSharpFrontHaze},
    {TransparentHalfDepth, "Transparent Depth 1/2", TextureFormat::Depth32Float, 2, &Needs::hasTransparentBodies},
    {TransparentQuarterDepth, "Transparent Depth 1/4", TextureFormat::Depth32Float, 4, &Needs::hasTransparentBodies},
    {FrontHalfHaze, "Half Resolution Color 2", TextureFormat::R11G11B10Float, 2, &Needs::hasTransparentBodies},
    {FrontQuarterHaze, "Quarter Resolution Color 2", TextureFormat::R11G11B10Float, 4, &Needs::hasTransparentBodies},
    {Light, "Main Live Output", LightFormat, 1},
    {BlurredLight, "Blurred Opaque", LightFormat, 4, &Needs::hasTransparentBodies},
    {QuarterBloom, "Bloom 1/4", LightFormat, 4},
    {QuarterBloomBlur, "Bloom 1/4 Processing", LightFormat, 4},
    {EighthBloom, "Bloom 1/8", LightFormat, 8},
    {EighthBloomBlur, "Bloom 1/8 Processing", LightFormat, 8},
    {Exposed, "FXAA Buffer", PictureFormat, 1},
    {Smoothed, "FXAA Output Buffer", SmoothPictureFormat, 1},
    {DepthCopy, "Live Depth Buffer Read", TextureFormat::R32Float, 1, &Needs::hasMirrors},
    {Reflections, "Reflections", TextureFormat::Rgba16Float, 1, &Needs::hasMirrors},
    {HeatMap, "Heat Map", TextureFormat::Rgba16Float, 1, &Needs::hasHeatMap},
};
static_assert(std::size(Descriptions) == LiveTextureCount);
// With less_equal as the order, equal neighbours fail too. As the number of rows is checked as
// well, row i can only describe LiveTexture(i), which Fit relies on.
static_assert(std::ranges::is_sorted(Descriptions, std::less_equal(), [](const auto& row) { return row.texture; }));

// Light, marked depth and the two picture formats are placeholders in the table and have to be
// replaced here before a texture is created or compared.
TextureFormat GetFormat(TextureFormat format, const Needs& needs) {
    if (format == LightFormat) return needs.isOffline ? TextureFormat::Rgba16Float : TextureFormat::R11G11B10Float;
    if (format == PictureFormat) return needs.hasHighRange ? TextureFormat::Rgba16Float : TextureFormat::Rgba8;
    if (format == SmoothPictureFormat)
        return needs.hasHighRange ? TextureFormat::Rgba16Float : TextureFormat::Rgba8Srgb;
    if (format != MarkedDepthFormat) return format;
    return needs.hasMirrors ? TextureFormat::Depth32FloatStencil8 : TextureFormat::Depth32Float;
}

} // namespace

PictureSize GetLiveTextureSize(PictureSize picture, Quality quality) {
    if (quality == FullHd) return {1920, 1080};
    PictureSize size = picture;
    if (quality == Quality::AutomaticQuality) {
        // Draws more pixels than are shown: a third more lines if that stays below 1440, else a
        // quarter more if that stays below 2160. 1920 x 1080 would reach 1440 exactly, so it gets
        // the quarter and becomes 2400 x 1350. From 1728 lines on, neither applies.
        for (auto [divisor, limit] : {std::pair(3u, 1440u), std::pair(4u, MaximumHeight)}) {
            if (picture.height + picture.height / divisor >= limit) continue;
            size = {picture.width + picture.width / divisor, picture.height + picture.height / divisor};
            break;
        }
    }
    if (size.height > MaximumHeight) {
        size = {uint32_t(uint64_t(size.width) * MaximumHeight / size.height), MaximumHeight};
    }
    uint32_t minimum = GetMinimumHeight(quality);
    if (size.height < minimum) {
        // The width has a limit of its own, at which a very wide picture loses its proportions:
        // 1000 x 100 with a minimum of 720 lines would be 7200 wide and becomes 4096 x 720. The
        // height is a divisor here and must not be 0.
        size = {uint32_t(std::min<uint64_t>(MaximumWidth, uint64_t(size.width) * minimum / size.height)), minimum};
    }
    return {RoundUp(size.width), RoundUp(size.height)};
}

float GetResolutionFactor(Quality quality) {
    // Each factor is the wanted number of lines less 240, divided by 1920: 0.4375 gives 1080
    // lines, 0.34375 gives 900. All are exact in binary, so GetRenderSize loses no line when it
    // cuts off the fraction.
    if (quality == FullHd) return 0.4375f;
    switch (quality) {
    case Quality::Ultra:
        return 0.625f;
    case Quality::High:
        return 0.34375f;
    case Quality::Medium:
        return 0.25f;
    case Quality::Low:
        return 0.15625f;
    case Quality::Minimal:
        return 0.125f;
    default:
        return 1;
    }
}

PictureSize GetRenderSize(PictureSize textures, float resolutionFactor) {
    const float lines = 240 + 1920 * resolutionFactor;
    const auto width = uint32_t(lines * float(textures.width) / float(textures.height));
    // Rounding after the limit can't exceed textures whose sides are multiples of 8. In 2400 x
    // 1352, a factor of 0.25 gives 720 lines and a width of 1278, which becomes 1280.
    return {RoundUp(std::min(textures.width, width)), RoundUp(std::min(textures.height, uint32_t(lines)))};
}

PictureSize GetHazeSize(PictureSize drawn) {
    constexpr float WholeFrom = 240 + 1920 * 0.15625f; // lines
    // 0 at 240 lines, where haze gets half the width and height, and 1 from 540 lines on, where it
    // gets all of them. 392 lines lie about midway and give 296.
    const float share = std::clamp((float(drawn.height) - 240) / (WholeFrom - 240), 0.0f, 1.0f);
    auto scale = [&](uint32_t size) { return RoundUp(uint32_t(float(size) * (0.5f + 0.5f * share))); };
    return {scale(drawn.width), scale(drawn.height)};
}

bool LiveTextures::Fit(Renderer& renderer, PictureSize size, const LiveTextureNeeds& needs) {
    auto isNeeded = [&](uint32_t i) { return !Descriptions[i].need || needs.*Descriptions[i].need; };
    auto getDescription = [&](uint32_t i) {
        const auto& row = Descriptions[i];
        return TextureDescription{.name = row.name,
                                  .format = GetFormat(row.format, needs),
                                  .width = size.width / row.divisor,
                                  .height = size.height / row.divisor};
    };
    // Makes room first.
    for (uint32_t i = 0; i < LiveTextureCount; ++i) {
        const Ref<Texture>& texture = textures_[i];
        if (!texture) continue;
        const TextureDescription wanted = getDescription(i);
        // Dropping before anything is created keeps old and new textures from taking up the card
        // together. A DepthCopy that merely stands for Depth goes as well, or it would keep a
        // replaced Depth alive.
        if (!isNeeded(i) || texture->GetFormat() != wanted.format || texture->GetWidth() != wanted.width ||
            texture->GetHeight() != wanted.height) {
            textures_[i] = nullptr;
        }
    }
    CommandBuffer& commandBuffer = renderer.AcquireCommandBuffer();
    size_ = size;
    bool hasRoom = true;
    for (uint32_t i = 0; i < LiveTextureCount && hasRoom; ++i) {
        if (textures_[i] || !isNeeded(i)) continue;
        textures_[i] = renderer.CreateTexture(getDescription(i));
        hasRoom = bool(textures_[i]);
        if (!hasRoom) break;
        // A new texture becomes the output once, with nothing drawn, to be cleared. Those that
        // were kept retain their contents.
        OutputDescriptor output;
        if (textures_[i]->HasDepth()) {
            output.depth.texture = textures_[i];
        } else {
            output.color[0] = {.texture = textures_[i], .clear = {0, 0, 0, 0}};
        }
        commandBuffer.Append(SetOutputCommand{output});
    }
    // Also reached when the card is full: the textures made until then stay for the next call,
    // which won't clear them again.
    commandBuffer.Submit();
    if (!needs.hasMirrors) textures_[size_t(LiveTexture::DepthCopy)] = textures_[size_t(LiveTexture::Depth)];
    return hasRoom;
}

} // namespace UI::Gx
