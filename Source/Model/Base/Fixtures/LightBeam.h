#pragma once

#include "Communication/Base/LaserImage.h"
#include "Core/CriticalSection.h"
#include "Model/Base/Fixtures/LightBeamRealTimeParameters.h"
#include "Model/Base/Fixtures/LightChanges.h"

namespace Model::Base {

/// How light leaves a lamp. Files have these numbers; tables by aperture type follow them. Without a name are an oval
/// and a band (5, 6), a rectangle that stretches with the beam (8) and two rings (9, 10).
namespace ApertureTypes {
enum : uint32_t {
    Sharp = 0,
    Rectangle = 1,
    Soft = 2,
    Fresnel = 3,
    Par = 4,
    LedStrip = 7,
    Beam = 11,
    Panel = 12,
    Line = 21
};
}

/// The shapes through which light leaves a lamp, as the numbers of aperture types sort them.
enum class ApertureFamily : uint8_t { None, Circle, Rectangle, Ring, Line };
ApertureFamily GetApertureFamily(uint32_t apertureType);

/// One light source as it is seen. Apart from its state it never changes; the mechanics write the state and the
/// renderer copies it, each under the beam's lock. Shared, for the renderer may still draw a beam that its fixture has
/// replaced.
class LightBeam final : public Core::ReferenceCounted {
  public:
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    struct ApertureConfiguration {
        Vector2f Center = {};
        /// Diameter; width and height; inner and outer diameter with the start and end angle in degrees; length.
        float DimA = 0, DimB = 0, DimC = 0, DimD = 0;
        uint16_t Cell = 0;

        /// Of the rectangle about the beam's axis that the aperture reaches; 0 for types without a shape.
        Vector2f GetExtent(uint32_t apertureType) const;
        float GetArea(uint32_t apertureType) const;
    };

    /// What the light is for.
    enum class Emission : int32_t { None, Light, Projector, VideoSurface, Laser };

    struct Description {
        uint32_t apertureType = 0;
        std::vector<ApertureConfiguration> configurations = {};
        int32_t hostAxisIndex = -1; ///< the axis that turns this beam alone; -1 for none
        float hostAxisRange = 0;
        Vector3f surfaceSize = {}; ///< width in x, height in z; 0 to follow the apertures
        Emission emission = Emission::Light;
        float pictureAspect = 1; ///< width through height
        bool throwsLight = true;
    };

    struct State {
        bool UsePhotometry = true; ///< the light reaches as far as it was measured, not only to its edge angle
        bool ThrowsLight = true;
        Vector3f Position, Direction = {0, -1, 0}, Normal = {0, 0, -1};
        Core::Types::Ref<Core::Imaging::Image> VideoPicture;
        uint32_t VideoPictureCount = 0;
        Core::Types::Ref<Communication::Base::LaserImage> LaserPicture;
        uint32_t LaserPictureCount = 0;
        LightBeamRealTimeParameters Parameters;
    };

    explicit LightBeam(Description description);

    const uint32_t ApertureType;
    const std::vector<ApertureConfiguration> Configurations;
    const int32_t HostAxisIndex;
    const float HostAxisRange;
    const Vector3f SurfaceSize;
    const Emission EmissionKind;
    const float PictureAspect;

    // These follow from the apertures.
    float TotalArea = 0;
    float MaxExtent = 0;
    bool Symmetric = false;  ///< about as wide as high
    bool Concentric = false; ///< round, and all within one circle
    bool MultiCell = false;

    void SetRealTimeParameters(const LightBeamRealTimeParameters& parameters);
    LightBeamRealTimeParameters GetRealTimeParameters() const;
    /// The frames of the moment; at most one is not null.
    void SetPictures(Core::Types::Ref<Core::Imaging::Image> video,
                     Core::Types::Ref<Communication::Base::LaserImage> laser);
    /// Copies the state if it has changed since the revision, which then becomes the present one; 0 is older than all.
    bool GetNewState(State& state, uint32_t& revision) const;
    /// Calls the function with the state while the beam is locked.
    template<class Function>
    void ChangeState(Function change) {
        Core::CriticalSectionGuard guard(lock_);
        const bool wasLit = IsLit(state_.Parameters);
        const Core::Types::Composite::Matrix4f place = state_.Parameters.Transformation;
        change(state_);
        ++revision_;
        const bool isSeen = wasLit || IsLit(state_.Parameters) || place != state_.Parameters.Transformation;
        ++(isSeen ? LightChanges : DarkLightChanges);
    }

    bool IsLit(const LightBeamRealTimeParameters& parameters) const;
    /// Whether all apertures have one colour, and which.
    bool GetUniformColour(const LightBeamRealTimeParameters& parameters, Vector3f* colour = nullptr) const;

  private:
    mutable Core::CriticalSection lock_;
    State state_;
    uint32_t revision_ = 1;
};

} // namespace Model::Base
