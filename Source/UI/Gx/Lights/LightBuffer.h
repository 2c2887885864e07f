#pragma once

#include "UI/Gx/Drawing/Renderer.h"
#include "UI/Gx/Lights/LightClusterGrid.h"

namespace UI::Gx {

/// A beam of light as the light sources describe it, in ACEScg, world units and radians.
struct LightBeamRecord {
    bool shadowed = false; // throws light
    bool lit = false;      // can be seen
    Core::Types::Composite::Vector3f color;
    float intensity = 0;
    Core::Types::Composite::Vector3f apex, apertureCenter, direction;
    float coneAngle = 0, coneRatio = 0;
    float vortexBleedFrom = 0, vortexBleedTo = 0;
    Core::Types::Composite::Matrix4f clipMatrix, imageTextureMatrix, shadowTextureMatrix;
    bool singleAperture = false; // has a beam image that serves as a mask
    int32_t imageSlice = 0;
    int32_t imageResolutionLog2 = 0;
    bool hasIntensityProfile = false;
    int32_t intensitySlice = 0;
    float apertureExtent = 0;
    bool roundApertures = false, singleIntensity = false, fitsInCircle = false;
    float range = 0;
    Core::Types::Composite::Frustum frustum; // left, right, bottom, top, near, far
    bool multipleBeams = false;
    float inverseCosMaximumAngle = 0, maximumAngleIntensity = 0; // 1 - cos(cone angle), and the light left there
    float aperturesArea = 0;
    float shadowReach = 0; // from the apex
};

/// A lamp that shines in all directions.
struct LightSphereRecord {
    bool lit = false;
    Core::Types::Composite::Vector3f color = {}; // with its intensity
    Core::Types::Composite::Vector3f position = {};
    float radius = 0;
    float range = 0, fadeStart = 0;
    int32_t slot = 0;
};

struct LightBeamAperture {
    Core::Types::Composite::Vector2f center, size;
};

/// A ring, or a part of one.
struct LightBeamApertureShape {
    float innerRatio = 0, startAngle = 0, endAngle = 0;
};

struct LightBeamApertureRecord {
    float red = 0, green = 0, blue = 0, value = 0;
};

struct LightBufferDescription {
    /// Lenses can be seen but light nothing.
    enum class Kind : uint32_t { Lenses, Beams, Spheres };

    Kind kind = Kind::Beams;
    uint32_t capacity = 0; // lights, at most MaximumLightsPerBuffer
    uint32_t aperturesPerLight = 0;
    Core::Types::Ref<Texture> beamIntensities = {}, beamImages = {}, shadowMaps = {};
    bool hasApertureShapes = false;
};

/// The lights of one group: their records here, and packed for the shaders. Used under the render lock.
class LightBuffer final : public LightResources {
  public:
    /// Null when the card has no room.
    static Core::Types::Ref<LightBuffer> Create(Renderer& renderer, const LightBufferDescription& description);

    /// The slot's apertures, at most as many as a light has room for; without shapes they are full. Colours follow.
    void SetApertures(uint32_t slot, std::span<const LightBeamAperture> apertures,
                      std::span<const LightBeamApertureShape> shapes = {});
    void SetApertureColors(uint32_t slot, std::span<const LightBeamApertureRecord> colors);
    void SetRecord(uint32_t slot, const LightBeamRecord& record);
    void SetRecord(uint32_t slot, const LightSphereRecord& record);

    /// Brings the card up to date and finds out which lights reach which part of the view.
    void Update(const Core::Types::Composite::Matrix4f& view, const Core::Types::Composite::Matrix4f& projection);

    /// How many pairs of a light and a tile of the screen it reaches the last update has found.
    uint32_t CountAssignments() const { return assignmentCount_; }

  private:
    /// In the reverse index mapping: this slot's light is dark.
    static constexpr uint32_t NotPacked = 0xFFFFFFFF;

    explicit LightBuffer(const LightBufferDescription& description);
    void UploadBeams();
    void UploadSpheres();
    void AssignClusters();

    struct BeamSlot {
        LightBeamRecord record;
        uint32_t apertureCount = 0;
    };

    LightBufferDescription::Kind kind_;
    uint32_t aperturesPerLight_;
    std::vector<BeamSlot> beams_;
    std::vector<LightSphereRecord> spheres_;
    // By place in the packed array, which is how the shaders count lights.
    std::vector<LightClusterGrid::Light> reach_;
    bool recordsChanged_ = true;
    Core::Types::Composite::Matrix4f view_, projection_;
    uint32_t assignmentCount_ = 0;
};

} // namespace UI::Gx
