#pragma once

#include "UI/Gx/Lights/LightBeamTextureRenderer.h"
#include "UI/Gx/Lights/LightSourceGroup.h"
#include "UI/Gx/Lights/ShadowMapRenderer.h"

namespace UI::Gx {

class ProjectRenderer;

/// The lights of one object. It watches the object; LightSources forgets it once the object is gone.
class LightSourceInstance final : public Model::Base::DocumentNodeExtension {
  public:
    static constexpr uint32_t ExtensionKey = 5;

    explicit LightSourceInstance(Model::Base::Object& lamp);
    ~LightSourceInstance();

    const Model::Base::Object& GetLamp() const { return lamp_; }

    void NodeDropped(Model::Base::DocumentNode* node) override {}
    void PropertyChanged(Model::Base::DocumentNode* node, uint32_t property, bool restoring) override {}
    void ChildChanged(Model::Base::DocumentNode* child, uint32_t property, bool restoring) override {}

    std::vector<std::unique_ptr<LightBeamInstance>> beams;
    std::vector<std::unique_ptr<LightSphereInstance>> spheres;

  private:
    Model::Base::Object& lamp_;
};

/// All that gives light in a project, sorted into groups for the passes that draw it. Used by the thread that draws,
/// inside a frame.
class LightSources final {
  public:
    using Object = Model::Base::Object;

    LightSources(ProjectRenderer& scene, TextureCache& textures);

    // Tell what an object shines with now. Beams that are the same as before stay as they are.
    void SetBeams(Object& lamp, std::span<const Core::Types::Ref<Model::Base::LightBeam>> beams);
    void SetSphere(Object& lamp, Core::Types::Ref<Model::Base::LightSphere> sphere);

    /// Once a frame: takes over what the mechanics have done, and draws the shadows and pictures that this changes.
    /// Lights that the filter leaves out are dark; null has all. `haveBodiesChanged`: their shadows may have.
    /// Shadows are drawn quickly while anything moves, and once more when it has come to rest or the picture is a
    /// still.
    void Update(const Model::Base::FilterSet* filter, bool haveBodiesChanged, uint32_t time, bool isStill = false);
    /// Whether shadows wait for that.
    bool AreShadowsRough() const;

    const std::vector<std::unique_ptr<LightSourceInstance>>& GetInstances() const { return instances_; }
    const std::vector<std::unique_ptr<LightSourceGroup>>& GetGroups() const { return groups_; }
    uint32_t GetShadowMapCount() const { return shadowMapCount_; } ///< drawn since the start

  private:
    LightSourceInstance& GetInstance(Object& lamp);
    template<class T>
    void Enter(T& light, const BeamCategory& category);
    void Remove(LightSourceInstance& instance);
    void DrawChanges();
    bool DrawChanges(LightBeamInstance& beam, CommandBuffer& commandBuffer);
    bool DrawChanges(LightSphereInstance& sphere, CommandBuffer& commandBuffer);

    ProjectRenderer& scene_;
    LightBeamTextureRenderer beamTextures_;
    ShadowMapRenderer shadowMaps_;
    uint32_t shadowMapCount_ = 0, lastChange_ = 0;
    bool hadMotion_ = false;  // shadows moved in the last picture
    uint32_t motionTime_ = 0; // when they came to rest, in milliseconds
    std::vector<std::unique_ptr<LightSourceGroup>> groups_;
    std::vector<std::unique_ptr<LightSourceInstance>> instances_;
};

} // namespace UI::Gx
