#pragma once

#include "Core/CriticalSection.h"
#include "Core/Types/Composite.h"
#include "Model/Base/Fixtures/LightChanges.h"

namespace Model::Base {

struct LightSphereRealTimeParameters {
    Core::Types::Composite::Matrix4f Transformation; ///< to the world
    Core::Types::Composite::Vector3f Color;          ///< ACEScg
    float Lumen = 0;
    float Radius = 0;

    /// What leaves each square metre into each steradian, in lumens.
    float GetIntensity() const { return Radius > 0 ? Lumen / (4 * Core::Types::Pi * Radius * Radius) : 0; }
    Core::Types::Composite::Vector3f GetSurfaceLight() const { return Color * GetIntensity(); }
    friend bool operator==(const LightSphereRealTimeParameters&, const LightSphereRealTimeParameters&) = default;
};

/// A glowing ball as the renderer sees it. The shape's mechanics write it, and it outlives the shape for as long as
/// somebody draws it.
class LightSphere final : public Core::ReferenceCounted {
  public:
    struct State {
        bool ThrowsLight = false;
        LightSphereRealTimeParameters Parameters;
    };

    explicit LightSphere(bool throwsLight)
        : state_{throwsLight, {}} {}

    void SetThrowsLight(bool throwsLight) {
        Core::CriticalSectionGuard guard(lock_);
        state_.ThrowsLight = throwsLight;
        ++LightChanges;
    }
    void SetParameters(const LightSphereRealTimeParameters& parameters) {
        Core::CriticalSectionGuard guard(lock_);
        if (state_.Parameters == parameters) return;
        state_.Parameters = parameters;
        ++LightChanges;
    }
    State GetState() const {
        Core::CriticalSectionGuard guard(lock_);
        return state_;
    }

  private:
    mutable Core::CriticalSection lock_;
    State state_;
};

} // namespace Model::Base
