#pragma once

#include "Model/Base/Fixtures/LightingFixtureOptics.h"

namespace Model::Base {

/// One emitter of a fixture: where its light comes out, which colours it can make, and through which lenses.
class LightingFixtureLightSource final : public Stored<LightingFixtureLightSource, ProjectItem> {
  public:
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using XyyColor = Core::Types::XyyColor;
    using Colors = Core::Types::Collections::ValBuffer<XyyColor>;

    static constexpr uint32_t ClassCode = 0x30000;
    static constexpr uint32_t ActiveOpticsProperty = 0x30002;
    static constexpr auto TreeName = u"LightSource";

    enum class Kinds : uint32_t { None, Lamp, VideoProjector, Laser, VideoSurface };
    /// Where on its part the light leaves.
    enum class Locations : uint32_t { Front, Back, Custom };

    /// An opening, which shows one cell of the fixture. See LightBeam::ApertureConfiguration.
    struct Aperture {
        uint32_t Cell = 0;
        Vector2f Center;
        float DimA = 0, DimB = 0, DimC = 0, DimD = 0;
        friend bool operator==(const Aperture&, const Aperture&) = default;
    };

    explicit LightingFixtureLightSource(Project* project)
        : Stored(project, ClassCode) {}

    uint32_t ApertureType = 0;
    Kinds Kind = Kinds::None;
    int32_t HostPartIndex = 0; ///< the part of the fixture that carries it
    Locations Location = Locations::Front;
    // In the frame of that part.
    Vector3f CustomLocationCenter;
    Vector3f CustomLocationDirection{0, -1, 0};
    Vector3f CustomLocationNormal{0, 0, 1};
    uint32_t VideoResolutionWidth = 1920, VideoResolutionHeight = 1200;
    uint32_t CellMode = 0; ///< 1: its layers dim separately
    XyyColor WhiteColor = GetDefaultWhite();
    XyyColor RedColor{0.64007455f, 0.32997051f, 0.2126f};
    XyyColor GreenColor{0.29999998f, 0.59999996f, 0.7152f};
    XyyColor BlueColor{0.15001662f, 0.06000665f, 0.0722f};
    Colors AuxiliaryColors;
    uint32_t RgbModeModel = 0;
    float EmitterValues[4] = {0, 0.85f, 0, 0.85f}; ///< range of the chromaticities that it is told: x, then y
    uint32_t LampTechnology = 0;                   ///< 1: responds like a lamp of the lens's rating

    DocumentNodeList<LightingFixtureOptics> Optics{this, 0x30001};
    DocumentProperty<int32_t> ActiveOptics{this, ActiveOpticsProperty, -1};
    std::vector<Aperture> Apertures;

    std::unique_ptr<LightingFixtureLightSource> Clone(Project* target) const;
    bool HasApertureForCell(uint32_t cell) const;
    /// Null when there is none.
    LightingFixtureOptics* GetActiveOptics() const;
    void UpdateOpticsDistinctNames();

    // Before version 230000009 the auxiliary colours were the fixture's: it hands them on once it has read its sources.
    static constexpr uint32_t FirstWithColors = 230000009;
    void StreamFields(StreamArchive& archive);

    using Stored::ReadTree;
    /// With what the node lacks when it is old.
    static std::unique_ptr<LightingFixtureLightSource> ReadTree(ProjectDeserializationContext& context,
                                                                const Core::IO::BlockTree& node, Project* project,
                                                                int32_t hostPartIndex, const Colors& auxiliaryColors);
    void TreeFields(TreeArchive& archive);
    void FinishReading();

  private:
    static XyyColor GetDefaultWhite();
    float GetWhiteTemperature() const;
    void SetWhiteTemperature(float kelvins);
};

} // namespace Model::Base
