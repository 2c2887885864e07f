/*
 * Keeps what draws a project in step with it, as an extension of the project itself. Notices of
 * changes only set flags and count a revision; the work waits for Prepare, which a view calls with
 * its time. Prepare first brings the bodies up to date, then the lights and at last the fill
 * lights, which build on both. Views that share a time share the results.
 */
#include "UI/Gx/Scene/ProjectRenderer.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingShape.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Platform/Clock.h"
#include "UI/Gx/Billboards/BillboardRenderer.h"
#include "UI/Gx/Lights/FillLights.h"
#include "UI/Gx/Lights/LightSources.h"
#include "UI/Gx/Overlays/PlotOverlay.h"

namespace UI::Gx {

using Model::Base::DocumentNode;
using Model::Base::Project;

/// Gives new objects what draws them.
class ProjectRenderer::Synchronization final : public Model::Base::ProjectVisitor {
  public:
    explicit Synchronization(ProjectRenderer& renderer)
        : ProjectVisitor(Model::Base::StateFilter::All, Scope::Objects)
        , renderer_(renderer) {}

    void VisitObject(Model::Base::Object* object) override {
        // Each change of structure visits the whole project again, so objects that already have
        // their instances are passed over; otherwise their bodies would be added twice.
        if (object->FindExtension(BodyRenderInstance::ExtensionKey)) return;
        for (const Model::Base::ObjectBody& body : object->GetBodies()) renderer_.bodies_.Add(body);
    }
    void VisitLightingFixture(Model::Base::LightingFixture* fixture) override {
        // Comes before the test in VisitObject, so the beams are set anew on every visit, for
        // known fixtures too.
        renderer_.lights_->SetBeams(*fixture, fixture->Beams);
        VisitObject(fixture);
    }
    void VisitLightingShape(Model::Base::LightingShape* shape) override {
        renderer_.lights_->SetSphere(*shape, shape->GetLightSphere());
        VisitObject(shape);
    }
    void VisitReflectionPlane(Model::Base::ReflectionPlane* plane) override {
        // Planes, effects and smokes are only listed, and get no body instances here.
        renderer_.reflectionPlanes_.push_back(plane);
    }
    void VisitEffectFixture(Model::Base::EffectFixture* fixture) override { renderer_.effects_.push_back(fixture); }
    void VisitSmoke(Model::Base::Smoke* smoke) override { renderer_.smokes_.push_back(smoke); }

  private:
    ProjectRenderer& renderer_;
};

ProjectRenderer::ProjectRenderer(Project& project, GlobalResources& resources)
    : DocumentNodeExtension(ExtensionKey)
    , project_(project)
    , resources_(resources)
    , textures_(resources.GetRenderer(), "Shared Texture Cache")
    , materials_(resources.GetRenderer(), textures_)
    , bodies_(resources, materials_)
    , lights_(std::make_unique<LightSources>(*this, textures_))
    , fillLights_(std::make_unique<FillLights>(resources))
    , plotOverlay_(std::make_unique<PlotOverlay>(resources))
    , billboards_(std::make_unique<BillboardRenderer>(resources)) {
    project_.AddExtension(this);
}

ProjectRenderer::~ProjectRenderer() = default;

// The resources only matter for the first call on a project; later calls return the renderer that
// is already there. It must be made with new, as NodeDropped deletes it.
ProjectRenderer& ProjectRenderer::Get(Project& project, GlobalResources& resources) {
    if (auto* extension = project.FindExtension(ExtensionKey)) return static_cast<ProjectRenderer&>(*extension);
    return *new ProjectRenderer(project, resources);
}

void ProjectRenderer::NodeDropped(DocumentNode*) {
    delete this;
}

void ProjectRenderer::PropertyChanged(DocumentNode*, uint32_t, bool) {
    hasChanged_ = true;
    ++revision_;
}

void ProjectRenderer::ChildChanged(DocumentNode*, uint32_t property, bool) {
    hasChanged_ = true;
    ++revision_;
    // Only a change of structure calls for another visit; for other changes, updating the known
    // bodies is enough.
    if (property == Model::Base::NodeChange::StructureChanged) hasNewNodes_ = true;
}

// The first live view with solid faces and a layer set decides for all views. Live views without a
// set are skipped, and null means that nothing is hidden.
const Model::Base::FilterSet* ProjectRenderer::GetLightFilter() const {
    for (const Model::Base::SimulatorView* view : project_.SimulatorViews) {
        bool isLive = view->GetModelSpace() == Model::Base::ModelSpace::Live && view->HasSolidFaces();
        if (isLive && view->LayerSet) return view->LayerSet.Get();
    }
    return nullptr;
}

void ProjectRenderer::Prepare(uint32_t time, bool isLit, bool isStill) {
    // The views of one tick share all this.
    const bool isNewTick = std::exchange(time_, time) != time;
    if (isNewTick) textures_.Trim(Platform::GetMilliseconds()); // still pictures have times of their own
    // Must come before UpdateBodies, which clears hasChanged_. The flag is kept through unlit
    // calls until a lit one has updated the lights.
    areLightsOutdated_ |= hasChanged_;
    if (hasChanged_ || (isNewTick && bodies_.HasLiveMaterials())) UpdateBodies();
    // An unlit call stops before lightTime_ is touched, so a lit view later in the same tick still
    // updates the lights. A still picture updates them each time.
    if (!isLit || (std::exchange(lightTime_, time) == time && !areLightsOutdated_ && !isStill)) return;
    const Model::Base::FilterSet* filter = GetLightFilter();
    lights_->Update(filter, areLightsOutdated_, time, isStill);
    fillLights_->Update(*lights_, bodies_, filter, areLightsOutdated_);
    areLightsOutdated_ = false;
}

void ProjectRenderer::UpdateBodies() {
    if (hasNewNodes_) {
        // The visit appends to these lists, so they start empty; this also drops pointers to
        // objects that have left the project.
        reflectionPlanes_.clear();
        smokes_.clear();
        effects_.clear();
        Synchronization synchronization(*this);
        project_.Visit(synchronization, true);
        plotOverlay_->Update(project_);
        billboards_->Update(project_);
    }
    // After the visit, so that instances just added get their first update and enter the lists.
    bodies_.Update(project_, GetLightFilter());
    hasChanged_ = hasNewNodes_ = false;
}

} // namespace UI::Gx
