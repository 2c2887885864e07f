#include "Model/Base/Visitor.h"

#include "Model/Base/Fixtures/FrameList.h"
#include "Model/Base/Material.h"
#include "Model/Base/MediaPlayer.h"
#include "Model/Base/Object.h"
#include "Model/Base/Project.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/SimulatorView.h"
#include "Model/Base/TextureGenerator.h"
#include "Model/Base/VideoInput.h"
#include "Model/Plots/Plot.h"
#include "Model/Reports/Report.h"

namespace Model::Base {

bool PassesFilter(StateFilter filter, const Object& object) {
    switch (filter) {
    case StateFilter::Selected:
        return object.Selected;
    case StateFilter::Unselected:
        return !object.Selected;
    case StateFilter::Highlighted:
        return object.Highlighted;
    case StateFilter::Marked:
        return object.Marked;
    case StateFilter::Unmarked:
        return !object.Marked;
    default:
        return true;
    }
}

void Project::VisitObject(Visitor& visitor, Object* object) {
    if (!object) return;
    if (visitor.Filter(object)) visitor.Visit(object);
    bool isGroup = object->GetObjectType() == ObjectType::Group;
    bool isSelectedGroup = isGroup && object->Selected;
    ++visitor.depth_;
    visitor.groupDepth_ += isGroup;
    visitor.selectedGroupDepth_ += isSelectedGroup;
    object->ForEachMember([&](Object* member) { VisitObject(visitor, member); });
    visitor.groupDepth_ -= isGroup;
    visitor.selectedGroupDepth_ -= isSelectedGroup;
    object->ForEachPart([&](Object* part) { VisitObject(visitor, part); });
    --visitor.depth_;
}

void Project::VisitObjects(Visitor& visitor) {
    Objects.Walk([&](Object* object) { VisitObject(visitor, object); });
    SimulatorViews.Walk([&](SimulatorView* view) { VisitObject(visitor, view->Camera.Get()); });
}

void Project::Visit(ProjectVisitor& visitor, bool objectsOnly) {
    Objects.Walk([&](Object* object) { object->Visit(visitor); });
    if (visitor.GetScope() == ProjectVisitor::Scope::Objects) return;
    SimulatorViews.Walk([&](SimulatorView* view) {
        visitor.VisitSimulatorView(view);
        if (Camera* camera = view->Camera.Get()) camera->Visit(visitor);
    });
    if (objectsOnly || visitor.GetScope() != ProjectVisitor::Scope::Project) return;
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
