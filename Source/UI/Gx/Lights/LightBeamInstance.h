#pragma once

#include "Model/Base/Fixtures/LightBeam.h"
#include "UI/Gx/Lights/LightBuffer.h"
#include "UI/Gx/Scene/BodyRenderer.h"

namespace UI::Gx {

class LightSourceGroup;

/// What beams must have in common to be drawn together.
struct BeamCategory {
    /// How a beam's picture comes about: from one aperture, from many that lie close enough to pass for one when they
    /// shine alike, or from each by itself.
    enum class Layout : uint8_t { Single, Any, Multi };

    LightBufferDescription::Kind kind = LightBufferDescription::Kind::Beams;
    uint32_t imageResolution = 0, shadowResolution = 128;
    Layout layout = Layout::Single;
    Model::Base::LightBeam::Emission emission = Model::Base::LightBeam::Emission::Light;
    uint32_t aperturesPerLight = 1; ///< room for them, in five steps
    bool hasEffectAxis = false;     ///< the beams of the apertures can be twisted about each other

    bool IsLaser() const { return emission == Model::Base::LightBeam::Emission::Laser; }
    friend bool operator==(const BeamCategory&, const BeamCategory&) = default;
};

/// A beam of light on its way to the graphics card. Every frame takes the beam's newest state, and only what that
/// changes is found anew. The first two steps run on the pool, the rest on the thread that draws.
class LightBeamInstance final {
  public:
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using LightBeam = Model::Base::LightBeam;
    using Parameters = Model::Base::LightBeamRealTimeParameters;

    static constexpr uint32_t MaximumApertures = 512;

    LightBeamInstance(Core::Types::Ref<LightBeam> beam, const Model::Base::Object& lamp);

    const LightBeam& GetBeam() const { return *beam_; }
    const Model::Base::Object& GetLamp() const { return lamp_; }
    const LightBeam::State& GetState() const { return state_; }
    const Parameters& GetParameters() const { return state_.Parameters; }
    const BeamCategory& GetCategory() const { return category_; }

    /// True when the beam now belongs to another category. Its pictures and shadow map take megabytes, so until it is
    /// first seen shining it is one of those that are only lenses.
    bool CopyState(bool isHidden);
    /// With `recheckShadows`, looks for changed bodies in the light although the light itself is as it was.
    void Update(bool isHidden, bool recheckShadows, const BodyRenderer& bodies);
    /// The group has new, empty textures and buffers.
    void Invalidate();

    bool IsHidden() const { return isHidden_; }
    bool IsVisible() const { return !isHidden_ && color_ != Vector3f() && isLit_; }
    bool IsLit() const { return IsVisible() && state_.ThrowsLight; }
    bool DrawsShadow() const { return requests.shadow && IsLit(); } ///< anew in this frame
    /// The shadow that was drawn while something moved would look better now.
    bool CanSharpenShadow() const {
        return !hasSharpShadow && IsLit() && !category_.IsLaser() &&
               category_.kind != LightBufferDescription::Kind::Lenses;
    }

    /// What the record is made of besides the category.
    LightBeamRecord GetRecord() const;
    std::vector<LightBeamApertureRecord> GetApertureColors() const;
    std::vector<LightBeamAperture> GetApertures() const;
    std::vector<LightBeamApertureShape> GetApertureShapes() const; ///< empty unless they are rings

    /// Full angles in degrees; the ratio is to the angle without the beam's effect scale.
    struct Cone {
        float angle = 0, ratio = 1;
    };
    const Cone& GetCone() const { return state_.UsePhotometry ? outerCone_ : edgeCone_; }
    float GetRange() const { return category_.IsLaser() ? 2000 : 500; } // metres
    float GetApexOffset() const { return apexOffset_; }
    /// For a shadow that is drawn in this frame.
    void SetShadowCasters(BodyRenderer::ShadowCasters casters);
    const BodyRenderer::ShadowCasters& GetShadowCasters() const { return shadowCasters_; }
    /// From the apex; no body in the light is farther away.
    float GetShadowReach() const { return shadowReach_; }
    /// Without effects; between both ends of the zoom.
    float GetEdgeAngle() const;
    float GetApertureSize() const { return apertureSize_; }
    Vector2f GetEmitterSize() const;
    /// In the middle of the beam, so many metres from the lens.
    Vector3f GetPointInBeam(float distance) const {
        return apertureCenter_ + (farCenter_ - apertureCenter_).Normalized() * distance;
    }
    /// From the lens to the world: X is to the right in the beam's picture, Y up, Z where it shines.
    Matrix4f GetLensMatrix() const;
    const Matrix4f& GetShadowView() const { return viewMatrix_; }
    const Matrix4f& GetShadowProjection() const { return shadowProjection_; }
    const Matrix4f& GetTextureMatrix() const { return textureMatrix_; }
    const std::vector<Vector3f>& GetColors() const { return apertureColors_; }
    float GetIntensity() const { return intensity_; }
    const Vector3f& GetColor() const { return color_; }

    LightSourceGroup* group = nullptr;
    int32_t slot = -1; ///< in the group's buffer and textures

    /// What the drawing thread has to do; it takes them back.
    struct Requests {
        bool record = false, apertureColors = false, shadow = false, intensity = false, image = false;
    };
    Requests requests;
    bool hasSharpShadow = false; ///< or will have it, if it is drawn in this frame
    uint32_t lastChange = 0;     ///< grows from change to change, over all beams

  private:
    void CompareState(const LightBeam::State& old);
    void UpdateGeometry();
    void UpdateColor();
    float ComputeIntensity() const;
    bool HasPrismaticPicture() const;
    void SetSides(Core::Types::Composite::Frustum& frustum) const;
    uint32_t GetShadowResolution() const;

    Core::Types::Ref<LightBeam> beam_;
    const Model::Base::Object& lamp_;
    BeamCategory category_;
    float apertureSize_ = 0;
    LightBeam::State state_;
    LightBeam::State previousState_; ///< kept for its memory
    uint32_t revision_ = 0;

    struct Valid {
        bool geometry = false, shadow = false, intensity = false, color = false, image = false;
    };
    Valid valid_;
    bool isHidden_ = false;
    bool isLit_ = false; // an aperture isn't black

    Cone edgeCone_, outerCone_;
    float apexOffset_ = 0;
    Vector3f apex_, apertureCenter_, farCenter_;
    Matrix4f viewMatrix_, clipMatrix_, textureMatrix_, shadowProjection_, shadowTextureMatrix_;
    BodyRenderer::Cone bounds_ = {};
    uint32_t bodyHash_ = 0;
    BodyRenderer::ShadowCasters shadowCasters_;
    float shadowReach_ = 0;

    float intensity_ = 0;
    Vector3f color_;
    bool hasUniformColor_ = true;
    bool hasPrismaticPicture_ = false;
    std::vector<Vector3f> apertureColors_;
};

} // namespace UI::Gx
