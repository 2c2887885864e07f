#pragma once

#include "Model/Base/Fixtures/IesData.h"
#include "Model/Base/Fixtures/PhotometricDataImage.h"

namespace Model::Base {

/// How the beams of one type of aperture fall off.
struct BeamProfile {
    /// By how much its picture is wider than the field angle that makers state.
    static float GetAngleFactor(uint32_t apertureType);
    /// Whether its picture follows the aspect ratio.
    static bool IsStretched(uint32_t apertureType);

    struct Edges {
        float edgeFraction;  ///< of the intensity, at the angle itself
        float outerAngle;    ///< a wider one
        float outerFraction; ///< at that
    };
    static Edges GetEdges(uint32_t apertureType, float angle);
};

/// How the picture of a measured beam ends.
enum class BeamFade : uint32_t { None, Narrow, Wide, Outer };

/// Makes the pictures of beams, each once. Only the thread that writes the document asks.
class PhotometricDataImageCache final : public Core::ReferenceCounted {
  public:
    template<class T>
    using Ref = Core::Types::Ref<T>;

    /// The usual beam of an aperture, up to its edge or on to the outer one. The aspect ratio is width by height.
    Ref<PhotometricDataImage> GetProfileImage(uint32_t apertureType, float aspectRatio, bool toOuterEdge);
    /// Full angles in degrees; the picture spans the outer one.
    Ref<PhotometricDataImage> GetIesImage(const IesData& data, float innerAngle, float outerAngle, BeamFade fade);

  private:
    template<class Draw>
    Ref<PhotometricDataImage> Get(const Core::Types::Uuid& identifier, Draw&& draw);

    std::vector<Ref<PhotometricDataImage>> images_;
};

} // namespace Model::Base
