/*
 * Ties the parts of a project together: it reacts to changes in its lists and their items, ends
 * played looks, numbers and connects universes, and leads visitors through the contents. Changes
 * arrive through the two Notify functions, which update derived values before the base class gets
 * the news. Changes to the scene are only marked there and announced once by WriteEnded. Live data
 * is likewise marked as pending and handed out by ApplyLiveData.
 */
#include "Model/Base/Project/Project.h"

#include "Core/Translation.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Fixtures/FrameList.h"
#include "Model/Base/Fixtures/PhotometricDataImageCache.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Live/MediaPlayer.h"
#include "Model/Base/Live/TextureGenerator.h"
#include "Model/Base/Live/VideoInput.h"
#include "Model/Base/Object.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Scene.h"
#include "Model/Base/Project/Snapshot.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Surfaces/Material.h"
#include "Model/Base/Views/RenderingSettings.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Base/Visitor.h"
#include "Model/Plots/Plot.h"
#include "Model/Reports/Report.h"
#include "Model/Wizards/PanelMasks.h"
#include "Platform/Clock.h"

#include <set>

namespace Model::Base {

using Core::operator""_s;
using Communication::Base::CommunicationManager;

// Members are initialised in the order of their declaration, so images_ must be declared ahead of
// bodyModels_, which is built from it.
Project::Project()
    : images_(new ImageStore)
    , bodyModels_(new BodyModelStore(images_))
    , beamImages_(new PhotometricDataImageCache)
    , panelMasks_(std::make_unique<Wizards::PanelMasks>()) {
    RenderingSettings.Set(std::make_unique<Base::RenderingSettings>(this), false);
}

// Attaches the project before it is registered as a handler, so the communication manager doesn't
// meet a half-built one. The destructor goes the other way and takes the handler out first.
std::unique_ptr<Project> Project::Create() {
    std::unique_ptr<Project> project(new Project);
    project->Attach(nullptr, false, false);
    if (CommunicationManager* manager = CommunicationManager::GetCurrent()) manager->AddHandler(project.get());
    return project;
}

Project::~Project() {
    if (CommunicationManager* manager = CommunicationManager::GetCurrent()) manager->RemoveHandler(this);
    // While everything still stands: steps own removed objects, and those refer to others.
    GetUndo().Clear();
    // Detaching happens inside a write group of its own, opened only after the undo steps are
    // gone.
    BeginWrite(BeginMode::NewGroup);
    Detach(true);
    EndWrite(EndMode::Commit);
}

void Project::NotifyPropertyChanged(uint32_t property, Change change) {
    if (property == Layers.GetIdentifier()) {
        // Any change of the list may shift the places, so all are numbered again, and before the
        // base class hears of it.
        for (uint32_t i = 0; i < Layers.GetCount(); ++i) Layers[i]->listIndex = i;
    } else if (property == DmxUniverses.GetIdentifier()) {
        ConnectUniversesByNumber();
        for (uint32_t i = 0; i < DmxUniverses.GetCount(); ++i) DmxUniverses[i]->listPosition = int32_t(i);
    }
    Document::NotifyPropertyChanged(property, change);
}

void Project::NotifyChildChanged(DocumentNode* child, uint32_t property, Change change) {
    // Only the property code is compared, not the type of the child. The codes handled here must
    // therefore be unique among all classes of children.
    switch (property) {
    case DmxUniverse::NameProperty:
    case DmxUniverse::PatchBaseProperty:
    case DmxUniverse::BlockAutoConnectionProperty:
        ConnectUniversesByNumber();
        break;
    case DmxUniverse::LocalLevelsChanged:
    case DmxUniverse::RemoteLevelsChanged:
        lastLevelChange = Platform::GetMilliseconds();
        break;
    // Any change of selection clears this mark, so a mark set before the change is lost.
    case Selectable::SelectedProperty:
        selectedFromConsole = false;
        break;
    case Object::AppearanceChanged:
        if (sceneChangedPending_) break;
        // Cameras, smoke, focus planes and reflection planes don't count as a change of the scene.
        // The cast requires that only objects send this code.
        switch (static_cast<Object*>(child)->GetObjectType()) {
        case ObjectType::Camera:
        case ObjectType::Smoke:
        case ObjectType::FocusPlane:
        case ObjectType::ReflectionPlane:
            break;
        default:
            sceneChangedPending_ = true;
        }
        break;
    }
    Document::NotifyChildChanged(child, property, change);
}

void Project::WriteEnded(bool, uint8_t) {
    // While announcements are suppressed the mark stays set, so the change isn't lost but
    // announced by the first write that ends afterwards.
    if (!sceneChangedPending_ || suppressSceneChanged) return;
    // Cleared before the announcement, so a write that ends during it doesn't announce the same
    // change again.
    sceneChangedPending_ = false;
    NotifyPropertyChanged(SceneChanged, {});
}

// The cast is unchecked: the node must be a scene.
void Project::SetStage(DocumentNode* scene) {
    static_cast<Scene*>(scene)->SwitchTo();
}

// Handles only a snapshot whose duration is 0, and leaves one with a duration playing. Without a
// played snapshot it does nothing.
void Project::TakeOverPlayedLook() {
    if (!PlayedSnapshot || PlayedSnapshot->Duration) return;
    WriteTransactionLock lock(this);
    PlayedSnapshot.Set(nullptr, false);
    // Whoever takes back what ended it keeps the light.
    GetUndo().RecordBefore(Core::Translate(u"LightControl"_s, u"PlayedLook"_s), [this] {
        for (DmxUniverse* universe : DmxUniverses) universe->TakeOverOverrides();
    });
}

// A snapshot without duration is taken over by the call below, which clears PlayedSnapshot and so
// ends this function early. One with a duration goes on: its overrides are dropped and the
// fixtures are brought to rest.
void Project::EndPlaying() {
    TakeOverPlayedLook();
    if (!PlayedSnapshot) return;
    WriteTransactionLock lock(this);
    PlayedSnapshot.Set(nullptr, false);
    for (DmxUniverse* universe : DmxUniverses) universe->SetOverrides({}, {});
    // The edit asks what lamps do, and must not find them on their way back.
    class Arrival final : public ProjectVisitor {
      public:
        void VisitFixture(Fixture* fixture) override {
            fixture->GetMechanical().Arrive();
            fixture->MechanicalChanged(fixture->GetMechanical());
        }
    } arrival;
    // With objectsOnly the visit stops before materials, reports and plots, which have nothing to
    // arrive.
    Visit(arrival, true);
}

void Project::UniversesChanged() {
    ReadTransactionLock lock(this);
    ConnectUniversesByName();
    ConnectUniversesByNumber();
}

void Project::MediaStreamsChanged() {
    /// Those who wait for a stream look again whether it is there.
    class Reconnection final : public ProjectVisitor {
      public:
        void VisitMaterial(Material* material) override { material->GetVideoBroker().Subscribe(); }
        void VisitFixture(Fixture* fixture) override { fixture->RecreateVideoStream(); }
    } reconnection;
    ReadTransactionLock lock(this);
    Visit(reconnection);
}

void Project::ResolveReferences(ProjectDeserializationContext& context) {
    if (context.HasFailed()) return; // it still names objects that were dropped
    class Resolver final : public Visitor {
      public:
        explicit Resolver(ProjectDeserializationContext& context)
            : context_(context) {}
        void Visit(Object* object) override { object->ResolveReferences(context_); }

      private:
        ProjectDeserializationContext& context_;
    } resolver(context);
    // Uses the walk that enters groups and parts, so nested objects are resolved as well as those
    // at the top.
    VisitObjects(resolver);
}

void Project::AddDefaultSmoke() {
    auto smoke = std::make_unique<Smoke>(this);
    smoke->AutoSize.Load(true);
    smoke->Width.Load(40);
    smoke->Height.Load(20);
    smoke->Depth.Load(30);
    smoke->Transformation.Load(Core::Types::Composite::Matrix4f::Translation(0, 10, 0));
    Objects.Add(std::move(smoke));
}

// Makes up to two copies: one for the project's list, if the identifier isn't there yet, and one
// that the caller owns. A listed material with the same identifier is left as it is, even if its
// values differ.
std::unique_ptr<Material> Project::FindOrCreateMaterial(const Material& material, bool undoable) {
    if (!Materials.FindItem(material.GetIdentifier())) {
        std::unique_ptr<Material> listed = material.Clone(this);
        undoable ? Materials.Insert(std::move(listed)) : Materials.Add(std::move(listed));
    }
    return material.Clone(this);
}

// Gives each universe without a number the lowest free one and leaves existing numbers alone. With
// 1 and 3 in use, three others get 2, 4 and 5, in the order of the list comparer; equal ones keep
// their order in the project.
void Project::NumberUniverses() {
    std::set<int32_t> used;
    std::vector<DmxUniverse*> unnumbered;
    for (DmxUniverse* universe : DmxUniverses) {
        if (universe->PatchBase) {
            used.insert(universe->PatchBase);
        } else {
            unnumbered.push_back(universe);
        }
    }
    std::ranges::stable_sort(
        unnumbered, [](DmxUniverse* a, DmxUniverse* b) { return DmxUniverse::ListSortComparer().Compare(a, b) < 0; });
    int32_t number = 0;
    for (DmxUniverse* universe : unnumbered) {
        // The number only rises, so those given out here needn't be entered in the used ones.
        do ++number;
        while (used.contains(number));
        universe->PatchBase.Set(number, false);
    }
}

void Project::ConnectUniversesByName() {
    for (DmxUniverse* universe : DmxUniverses) universe->ConnectByName();
}

void Project::ConnectUniversesByNumber() {
    for (DmxUniverse* universe : DmxUniverses) universe->ConnectByNumber();
}

void Project::ApplyLiveData() {
    // The mark is taken back before the work starts, so data that arrives meanwhile sets it again
    // and isn't lost for the next call.
    if (!liveDataPending_.exchange(false)) return;
    DmxUniverses.Walk([](DmxUniverse* universe) { universe->AnnounceReceivedLevels(); });
    // What a receiver does may add or remove others.
    for (size_t i = 0; i < liveDataReceivers_.size(); ++i) liveDataReceivers_[i]->ApplyLiveData();
}

// --- visitors ---

void Project::VisitObject(Visitor& visitor, Object* object) {
    // A simulator view without a camera leads here with null.
    if (!object) return;
    // The filter decides about this object alone; its members and parts are walked even if it is
    // refused.
    if (visitor.Filter(object)) visitor.Visit(object);
    bool isGroup = object->GetObjectType() == ObjectType::Group;
    // Remembered in advance, so that the counter drops by what it rose, even if the visitor
    // changes the selection on the way.
    bool isSelectedGroup = isGroup && object->Selected;
    // The counters rise after the object's own visit, so it sees the depth of its surroundings.
    // For a selected group at the top, the group is visited at depths 0, 0, 0 and a member at 1,
    // 1, 1.
    ++visitor.depth_;
    visitor.groupDepth_ += isGroup;
    visitor.selectedGroupDepth_ += isSelectedGroup;
    if (isGroup) object->ForEachMember([&](Object* member) { VisitObject(visitor, member); });
    // The group counters drop before the parts are walked, since a part isn't a member: a part of
    // that group sees 1, 0, 0.
    visitor.groupDepth_ -= isGroup;
    visitor.selectedGroupDepth_ -= isSelectedGroup;
    object->ForEachPart([&](Object* part) { VisitObject(visitor, part); });
    --visitor.depth_;
}

void Project::VisitObjects(Visitor& visitor) {
    Objects.Walk([&](Object* object) { VisitObject(visitor, object); });
    SimulatorViews.Walk([&](SimulatorView* view) { VisitObject(visitor, view->Camera.Get()); });
}

// Widens in stages: the objects, then the simulator views with their cameras, then the rest of the
// project. The visitor's scope can end it after either of the first two, objectsOnly only after
// the second.
void Project::Visit(ProjectVisitor& visitor, bool objectsOnly) {
    Objects.Walk([&](Object* object) { object->Visit(visitor); });
    if (visitor.GetScope() == ProjectVisitor::Scope::Objects) return;
    SimulatorViews.Walk([&](SimulatorView* view) {
        visitor.VisitSimulatorView(view);
        if (Camera* camera = view->Camera.Get()) camera->Visit(visitor);
    });
    if (objectsOnly || visitor.GetScope() != ProjectVisitor::Scope::Project) return;
    // Inputs and players are passed only to visitors that take everything, not to those that
    // filter by state.
    if (visitor.GetFilter() == StateFilter::All) {
        VideoInputs.Walk([&](VideoInput* input) { visitor.VisitVideoInput(input); });
        MediaPlayers.Walk([&](MediaPlayer* player) { visitor.VisitMediaPlayer(player); });
    }
    TextureGenerators.Walk([&](TextureGenerator* generator) { visitor.VisitTextureGenerator(generator); });
    Materials.Walk([&](Material* material) { visitor.VisitMaterial(material); });
    FrameLists.Walk([&](FrameList* list) { list->Visit(visitor); });
    Gobos.Walk([&](Gobo* gobo) { visitor.VisitGobo(gobo); });
    Reports.Walk([&](Reports::Report* report) { visitor.VisitReport(report); });
    Plots.Walk([&](Plots::Plot* plot) {
        visitor.VisitPlot(plot);
        plot->Items.Walk([&](Plots::PlotItem* item) { item->Accept(visitor); });
    });
}

} // namespace Model::Base
