#pragma once

#include "Model/Base/Fixtures/LightBeam.h"
#include "Model/RealTime/MechanicalState.h"

namespace Model::Base {

class LightingFixture;
class LightingFixtureLightSource;

/// Makes a fixture's beams of what its mechanics make of the levels. Keeps what an update can take from the one before.
class LightingFixtureBeamDriver {
  public:
    explicit LightingFixtureBeamDriver(const LightingFixture& fixture)
        : fixture_(fixture) {}

    /// After a change of the definition or of a mode: which cells shine through the flags.
    void Configure(std::vector<bool> primaryCells);
    /// Another lens is in use.
    void PhotometryChanged() { photometryChanged_ = true; }
    /// The parts already stand where the state turns them to.
    void Update(const RealTime::MechanicalState& state);

  private:
    using State = RealTime::MechanicalState;
    void FilterCells(const State& state);
    void UpdateBeam(const LightBeam& beam, const LightingFixtureLightSource& source, const State& state,
                    LightBeamRealTimeParameters& parameters) const;
    void UpdateOptics(const State& state, LightBeam::State& beam) const;
    void UpdateWheels(const LightingFixture* carrier, uint32_t first, LightBeamRealTimeParameters& parameters) const;
    void TurnBeam(const LightingFixtureLightSource& source, const State& state,
                  const Core::Types::Composite::Matrix4f& placement, LightBeam::State& beam) const;

    const LightingFixture& fixture_;
    Core::Types::AcesCgColor flagColors_[5];
    std::vector<bool> primaryCells_; // of the first light source, the only one behind the flags
    std::vector<Core::Types::Composite::Vector3f> cellColors_; // as of this update
    bool photometryChanged_ = true;
};

} // namespace Model::Base
