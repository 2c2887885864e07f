#pragma once

#include "Model/Base/Views/RenderingSettings.h"
#include "UI/Gx/Drawing/CommandBuffer.h"
#include "UI/Gx/Drawing/PictureSize.h"

namespace UI::Gx {

using Quality = Model::Base::RenderingSettings::Qualities;
/// 1920 x 1080 pixels at 16:9 whatever the target's size is, which they fill from the upper left. No project has it.
constexpr Quality FullHd = Quality(16);

/// Of the textures in which a lit picture comes about: at least as many lines as the quality wants, at most 2160.
PictureSize GetLiveTextureSize(PictureSize picture, Quality quality);
/// How fine the pictures are, from 240 lines at 0 to 2160 at 1. Fixed for each of these qualities.
float GetResolutionFactor(Quality quality);
/// These follow the time that pictures take; see AdaptiveResolution.
inline bool IsAutomatic(Quality quality) {
    return quality < Quality::Offline;
}
/// The part of the textures that is drawn.
PictureSize GetRenderSize(PictureSize textures, float resolutionFactor);
/// Haze is soft, so that it can do with fewer pixels than the rest of a coarse picture.
PictureSize GetHazeSize(PictureSize drawn);

/// The steps of a lit picture.
enum class LiveTexture : uint8_t {
    BaseColor,
    Normals,
    Properties, ///< metallic or fluorescence, roughness, occlusion, whether it is fluorescent
    Depth,
    HalfNormals,
    HalfDepth,
    Openness,
    OpennessBlur,
    HalfHaze,
    QuarterHaze,
    QuarterDepth,
    // The haze before transparent bodies, and where these are.
    TransparentDepth,
    FrontHaze,
    TransparentHalfDepth,
    TransparentQuarterDepth,
    FrontHalfHaze,
    FrontQuarterHaze,
    Light,        ///< linear ACEScg, what the camera sees
    BlurredLight, ///< what frosted glass shows
    QuarterBloom,
    QuarterBloomBlur,
    EighthBloom,
    EighthBloomBlur,
    Exposed, ///< gamma 2.2, with the brightness as alpha
    Smoothed,
    /// For passes that draw within a mirror: its marks lie in Depth, and what is attached can't be read. Without
    /// mirrors it is Depth itself.
    DepthCopy,
    Reflections, ///< what the mirrors show, each in its place
    HeatMap,     ///< how much light falls on focus planes, in lux
    Count
};
constexpr uint32_t LiveTextureCount = uint32_t(LiveTexture::Count);

/// What a picture has that needs textures of its own.
struct LiveTextureNeeds {
    bool isOffline = false; ///< finer light, for pictures that may take their time
    bool hasMirrors = false;
    bool hasHaze = false;
    bool hasTransparentBodies = false; ///< or clouds
    bool hasSharpFrontHaze = false;    ///< before these; lasers are, and all haze in offline pictures
    bool hasHeatMap = false;
    bool hasHighRange = false; ///< for an output that shows more than a display
};

/// The textures behind one view's lit pictures.
class LiveTextures final {
  public:
    /// Makes, clears and drops what has changed since the last picture. False when the card is full.
    bool Fit(Renderer& renderer, PictureSize size, const LiveTextureNeeds& needs);

    PictureSize GetSize() const { return size_; }
    /// Null for what the picture doesn't need.
    const Core::Types::Ref<Texture>& operator[](LiveTexture texture) const { return textures_[size_t(texture)]; }

  private:
    PictureSize size_;
    Core::Types::Ref<Texture> textures_[LiveTextureCount];
};

} // namespace UI::Gx
