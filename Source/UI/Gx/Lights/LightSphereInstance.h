/*
 * Holds what one glowing ball needs between frames: the last state seen, the reach derived from
 * it, a hash of the bodies inside, and requests for what is out of date. LightSourceGroup sets its
 * group and slot, and LightSources calls CopyState, then Update, and takes the requests down as it
 * draws.
 */
#pragma once

#include "Model/Base/Fixtures/LightSphere.h"
#include "UI/Gx/Lights/LightBuffer.h"
#include "UI/Gx/Scene/BodyRenderer.h"

namespace UI::Gx {

class LightSourceGroup;

/// A glowing ball on its way to the graphics card; works like LightBeamInstance.
class LightSphereInstance final {
  public:
    using Vector3f = Core::Types::Composite::Vector3f;
    using LightSphere = Model::Base::LightSphere;

    LightSphereInstance(Core::Types::Ref<LightSphere> sphere, const Model::Base::Object& lamp)
        : sphere_(std::move(sphere))
        , lamp_(lamp) {}

    const LightSphere& GetSphere() const { return *sphere_; }
    const Model::Base::Object& GetLamp() const { return lamp_; }

    void CopyState();
    void Update(bool isHidden, bool recheckShadows, const BodyRenderer& bodies);
    // Drops a pending shadow request too; the next Update raises it again if the ball throws
    // light.
    void Invalidate() { areShadowsValid_ = false, requests = {.record = true}; }

    bool IsLit() const;
    LightSphereRecord GetRecord() const;
    const Vector3f& GetPosition() const { return bounds_.center; }
    float GetRange() const { return bounds_.radius; } // metres; 0 when it is too weak to light anything

    LightSourceGroup* group = nullptr;
    // Place in the group's buffer; -1 until the group allocates one.
    int32_t slot = -1;

    struct Requests {
        bool record = false, shadow = false;
    };
    Requests requests;

  private:
    Core::Types::Ref<LightSphere> sphere_;
    // Not owned: the lamp must outlive each use of this reference.
    const Model::Base::Object& lamp_;
    LightSphere::State state_;
    bool isHidden_ = false;
    bool areShadowsValid_ = false;
    BoundingSphere bounds_;
    uint32_t bodyHash_ = 0;
};

} // namespace UI::Gx
