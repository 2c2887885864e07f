#pragma once

#include "Model/Base/Fixtures/LightChanges.h"
#include "UI/Gx/Drawing/PictureSize.h"
#include "UI/Gx/Scene/BodyRenderer.h"

namespace Model::Base {
class EffectFixture;
class ReflectionPlane;
class Smoke;
} // namespace Model::Base

namespace UI::Gx {

class BillboardRenderer;
class FillLights;
class LightSources;
class PlotOverlay;

/// A project as the graphics card knows it, shared by all its views. Follows the document by itself: an edit only marks
/// what is out of date, the next frame brings it up to date.
///
/// Every frame, inside the render lock and then the document's read lock:
///
///     ProjectRenderer& scene = ProjectRenderer::Get(project, resources);
///     scene.Prepare(time);
///     ... record the passes and submit them ...
class ProjectRenderer final : public Model::Base::DocumentNodeExtension {
  public:
    static constexpr uint32_t ExtensionKey = 3;

    /// Made with the first frame; goes with the project.
    static ProjectRenderer& Get(Model::Base::Project& project, GlobalResources& resources);
    ~ProjectRenderer();

    /// Follows the document, and lets what moves by itself go on to the simulation's time, in milliseconds. Lights are
    /// costly to follow, and flat views need none. Stills get the best shadows at once.
    void Prepare(uint32_t time, bool isLit = true, bool isStill = false);
    /// What a view shows of the lamps: their light, and signs that tell what they do.
    struct Light {
        bool shines = false, isTold = false;
    };
    /// Grows with everything that changes in the document, moving objects and that much of the light included. Any
    /// thread may ask.
    uint32_t GetRevision(Light light) const {
        uint32_t revision = revision_;
        if (light.shines || light.isTold) revision += Model::Base::LightChanges;
        if (light.shines) revision += Model::Base::LightPictureChanges;
        if (light.isTold) revision += Model::Base::DarkLightChanges;
        return revision;
    }

    Model::Base::Project& GetProject() const { return project_; }
    GlobalResources& GetResources() const { return resources_; }
    BodyRenderer& GetBodies() { return bodies_; }
    PlotOverlay& GetPlotOverlay() { return *plotOverlay_; }
    BillboardRenderer& GetBillboards() { return *billboards_; }
    LightSources& GetLights() { return *lights_; }
    const FillLights& GetFillLights() const { return *fillLights_; }
    // As of the last Prepare, in the order of the document.
    const std::vector<Model::Base::ReflectionPlane*>& GetReflectionPlanes() const { return reflectionPlanes_; }
    const std::vector<Model::Base::Smoke*>& GetSmokes() const { return smokes_; }
    const std::vector<Model::Base::EffectFixture*>& GetEffects() const { return effects_; }

    /// The layers that take part in lighting: those of the first live view that has a layer set. Null for all.
    const Model::Base::FilterSet* GetLightFilter() const;

    /// The sizes of the live views that share the card's time. Each belongs to its view.
    std::vector<std::weak_ptr<const PictureSize>> liveViews;

    void NodeDropped(Model::Base::DocumentNode* node) override;
    void PropertyChanged(Model::Base::DocumentNode* node, uint32_t property, bool restoring) override;
    void ChildChanged(Model::Base::DocumentNode* child, uint32_t property, bool restoring) override;

  private:
    class Synchronization;
    ProjectRenderer(Model::Base::Project& project, GlobalResources& resources);
    void UpdateBodies();

    Model::Base::Project& project_;
    GlobalResources& resources_;
    TextureCache textures_;
    MaterialLibrary materials_;
    BodyRenderer bodies_;
    std::unique_ptr<LightSources> lights_;
    std::unique_ptr<FillLights> fillLights_;
    std::unique_ptr<PlotOverlay> plotOverlay_;
    std::unique_ptr<BillboardRenderer> billboards_;
    std::vector<Model::Base::ReflectionPlane*> reflectionPlanes_;
    std::vector<Model::Base::Smoke*> smokes_;
    std::vector<Model::Base::EffectFixture*> effects_;
    bool hasChanged_ = true, hasNewNodes_ = true, areLightsOutdated_ = true;
    uint32_t time_ = 0, lightTime_ = 0;
    std::atomic<uint32_t> revision_ = 0;
};

} // namespace UI::Gx
