/*
 * Walks the project twice under one write lock: the first walk gathers the layers of what is
 * selected, the second selects whatever lies on one of them. Groups are settled as the second walk
 * leaves them.
 */
#include "Model/Operations/SelectByLayerOperation.h"

#include "Model/Base/Group.h"
#include "Model/Base/Layer.h"
#include "Model/Base/Project.h"
#include "Model/Base/ProjectVisitor.h"

#include <set>

namespace Model::Operations {

using namespace Base;

namespace {

class Collector final : public ProjectVisitor {
  public:
    Collector()
        : ProjectVisitor(StateFilter::Selected) {}
    void VisitObject(Object* object) override {
        // Objects without a layer add nothing, so the set holds no null and Selector passes over
        // them without a test of its own.
        if (object->Layer) layers.insert(object->Layer.Get());
    }
    std::set<const Layer*> layers;
};

class Selector final : public ProjectVisitor {
  public:
    explicit Selector(const std::set<const Layer*>& layers)
        : layers_(layers) {}
    void VisitObject(Object* object) override {
        if (layers_.contains(object->Layer.Get())) object->SetSelected(true);
    }
    void LeaveGroup(Group* group) override {
        // Of three members, three select the group and none deselects it; one or two leave it as
        // it was.
        uint32_t selected = group->CountSelectedMembers();
        if (selected == group->Members.GetCount()) {
            group->SetSelected(true);
        } else if (selected == 0) {
            group->SetSelected(false);
        }
    }

  private:
    // Refers to the collector's set, which has to outlive this visitor.
    const std::set<const Layer*>& layers_;
};

} // namespace

void SelectByLayerOperation::Run(Project& project) {
    Document::WriteTransactionLock lock(&project);
    Collector collector;
    project.Visit(collector, true);
    Selector selector(collector.layers);
    project.Visit(selector, true);
}

} // namespace Model::Operations
