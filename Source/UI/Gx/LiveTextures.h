#pragma once

#include "Model/Base/RenderingSettings.h"
#include "UI/Gx/CommandBuffer.h"

namespace UI::Gx {

struct PictureSize {
    uint32_t width = 0, height = 0;

    PictureSize operator/(uint32_t divisor) const { return {width / divisor, height / divisor}; }
    friend bool operator==(const PictureSize&, const PictureSize&) = default;
};

using Quality = Model::Base::RenderingSettings::Qualities;

/// Of the textures in which a lit picture comes about: at least as many lines as the quality wants, at most 2160.
PictureSize GetLiveTextureSize(PictureSize picture, Quality quality);
/// The part of them that is drawn. The qualities that don't adapt have a fixed number of lines.
PictureSize GetRenderSize(PictureSize textures, Quality quality);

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
    Light, ///< linear ACEScg, what the camera sees
    QuarterBloom,
    QuarterBloomBlur,
    EighthBloom,
    EighthBloomBlur,
    Exposed, ///< gamma 2.2, with the brightness as alpha
    Smoothed
};
constexpr uint32_t LiveTextureCount = 15;

/// The textures behind one view's lit pictures.
class LiveTextures final {
  public:
    /// Makes them anew when the size or the format has changed, with everything cleared. False when the card is full.
    bool Fit(CommandBuffer& commandBuffer, PictureSize size, bool isOffline);

    PictureSize GetSize() const { return size_; }
    const Core::Types::Ref<Texture>& operator[](LiveTexture texture) const { return textures_[size_t(texture)]; }

  private:
    PictureSize size_;
    bool isOffline_ = false;
    Core::Types::Ref<Texture> textures_[LiveTextureCount];
};

} // namespace UI::Gx
