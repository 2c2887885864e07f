/*
 * Turns the state of a glowing ball into a record for the graphics card and decides when its
 * shadow must be drawn again. CopyState takes over the state and derives how far the light
 * reaches; Update then hashes the bodies within that reach. Both merely raise requests, so
 * CopyState has to run first.
 */
#include "UI/Gx/Lights/LightSphereInstance.h"

namespace UI::Gx {

using Core::Types::Composite::Vector3f;

namespace {

/// Light that is weaker than this ends.
constexpr float WeakestLight = 0.1f;

} // namespace

void LightSphereInstance::CopyState() {
    LightSphere::State state = sphere_->GetState();
    if (state.ThrowsLight == state_.ThrowsLight && state.Parameters == state_.Parameters) return;
    state_ = state;
    requests.record = true;
    float intensity = state_.Parameters.GetIntensity(), radius = state_.Parameters.Radius;
    // The reach is measured from the surface: intensity 10 with radius 0.2 gives (sqrt(100) - 1) *
    // 0.2 = 1.8.
    BoundingSphere bounds = {state_.Parameters.Transformation.GetTranslation(),
                             intensity < WeakestLight ? 0 : (std::sqrt(intensity / WeakestLight) - 1) * radius};
    // Its colour alone moves no shadow.
    if (bounds.center != bounds_.center || bounds.radius != bounds_.radius) areShadowsValid_ = false;
    bounds_ = bounds;
}

void LightSphereInstance::Update(bool isHidden, bool recheckShadows, const BodyRenderer& bodies) {
    if (std::exchange(isHidden_, isHidden) != isHidden) requests.record = true;
    // While the ball throws no light, invalid shadows stay marked and are looked at when it does
    // again.
    if (!state_.ThrowsLight || (areShadowsValid_ && !recheckShadows)) return;
    uint32_t hash = bodies.HashShadowCasters(bounds_, &lamp_);
    // Bodies that moved elsewhere leave the hash as it was, and the shadow is kept.
    if (std::exchange(bodyHash_, hash) != hash) areShadowsValid_ = false;
    if (!std::exchange(areShadowsValid_, true)) requests.shadow = true;
}

bool LightSphereInstance::IsLit() const {
    const Vector3f& color = state_.Parameters.Color;
    // The weights add up to 1, so white light counts from intensity 0.5, pure blue only from about
    // 9.3.
    float luminance = 0.2722f * color.x + 0.6741f * color.y + 0.0537f * color.z;
    return !isHidden_ && state_.ThrowsLight && luminance * state_.Parameters.GetIntensity() >= 0.5f;
}

LightSphereRecord LightSphereInstance::GetRecord() const {
    if (!IsLit()) return {};
    return {.lit = true,
            .color = state_.Parameters.GetSurfaceLight(),
            .position = bounds_.center,
            .radius = state_.Parameters.Radius,
            .range = bounds_.radius,
            .fadeStart = bounds_.radius / 2,
            .slot = slot};
}

} // namespace UI::Gx
