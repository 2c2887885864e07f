#pragma once

#include "Model/Base/Fixtures/Fixture.h"

namespace Model::Base {
class LightingFixture;
}

namespace UI::Support {

/// What can be set by hand on fixtures of one type, in the modes that are in use. Never changes: another mode has a
/// summary of its own. Elements are cells or axes, counted from 1.
class FixtureFeatures {
  public:
    using Fixture = Model::Base::Fixture;
    using Uuid = Core::Types::Uuid;
    using Elements = std::vector<uint16_t>;
    using Emitter = Model::RealTime::MechanicalParameters::Emitter;

    /// What two fixtures share that have the same features.
    struct Identity {
        Uuid libraryIdentifier;
        uint32_t libraryRevision = 0, librarySchemeRevision = 0;
        bool hasBarndoors = false;
        bool hasIrisAccessory = false;
        bool hasSlotGobo = false;
        bool isManuallyFocusable = false;
        int32_t framingShutters = 0;
        std::vector<Uuid> modes;
        friend bool operator==(const Identity&, const Identity&) = default;
    };

    /// Of one of the two layers that a light source's cells are coloured in. Each element is in one list at most but
    /// for those of the shutter.
    struct Layer {
        Elements dimmers; ///< white alone
        Elements emitters, directs;
        Elements cmy, hsi, xyy, temperatures;
        Elements shutters;
        bool areShuttersContiguous = false;
        // Whether all cells of the mix have these as well.
        bool emitterHasLevel = false, emitterHasIntensity = false;
        bool cmyHasLevel = false, cmyHasIntensity = false;
        float minimumTemperature = 0, maximumTemperature = 0; ///< kelvins
    };
    struct LightSource {
        Emitter emitter;
        std::unique_ptr<Model::RealTime::MechanicalColorimetry> colorimetry;
        Layer layers[2];
        float minimumStrobeFrequency = 0, maximumStrobeFrequency = 0; ///< hertz
        bool filamentAngle = false;
        bool zoom = false, isZoomControlled = false;
        bool segment = false, scale = false, keystone = false, shift = false;
    };
    struct Wheel {
        bool hasGobos = false; ///< pictures or prisms in frames
        bool scrolls = false;  ///< one long picture
    };

    explicit FixtureFeatures(const Fixture& fixture);
    bool Matches(const Fixture& fixture) const { return identity == GetIdentity(fixture); }

    const Identity identity;
    bool blinder = false;
    std::vector<LightSource> lightSources;
    std::vector<Wheel> wheels;
    bool cyanFlag = false, magentaFlag = false, yellowFlag = false, warmFlag = false, coldFlag = false;

    bool framingShutters = false, areFramingShuttersControlled = false;
    bool framingShutterAngles = false;
    bool framingShutterRotation = false;
    float minimumFramingRotation = 0, maximumFramingRotation = 0; ///< degrees

    bool iris = false, isIrisControlled = false;
    bool focus = false, isFocusControlled = false;
    bool frost = false;
    Elements pan, tilt, pitch;

    // Of fixtures without light.
    bool motionX = false, motionY = false, motionZ = false;
    bool rotation = false;
    bool pump = false, valve = false;

  private:
    using Command = Model::RealTime::MechanicalCommand;
    using Commands = std::vector<Command>;

    static Identity GetIdentity(const Fixture& fixture);
    LightSource& AddLightSource(const Fixture& fixture, const Commands& commands, const Elements& cells);
    void AddLightSources(const Model::Base::LightingFixture& fixture, const Commands& commands);
    void FindFramingShutters(const Model::Base::LightingFixture& fixture, const Commands& commands);
    void FindAxes(const Fixture& fixture, const Commands& commands);
};

/// One summary for each type and set of modes. Main thread, while the document is read.
class FixtureFeaturesCache final {
  public:
    /// Stays as long as the cache.
    const FixtureFeatures& Get(const Model::Base::Fixture& fixture);

  private:
    std::vector<std::unique_ptr<FixtureFeatures>> summaries_;
};

} // namespace UI::Support
