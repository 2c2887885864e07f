/*
 * Collects the selected objects once, when the drag is created, and can tell whether they come
 * down to a single fixture directly in the project.
 */
#include "UI/Support/SelectablesDragAndDrop.h"

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/GetSelectionObjectsOperation.h"

namespace UI::Support {

using namespace Model::Base;

SelectablesDragAndDrop::SelectablesDragAndDrop(Project& project)
    : DragAndDrop(Kind)
    , project_(project) {
    Document::ReadTransactionLock lock(&project);
    for (Object* object : Model::Operations::GetSelectionObjectsOperation::Run(project)) {
        const auto* around = dynamic_cast<const Object*>(object->GetParent());
        // An object goes along with its selected parent: when a group and a lamp in it are both
        // selected, only the group is listed.
        if (!around || !around->Selected) objects_.push_back(object);
    }
}

const Fixture* SelectablesDragAndDrop::GetFixture() const {
    if (objects_.size() != 1 || objects_[0]->GetObjectType() != ObjectType::Fixture) return nullptr;
    if (objects_[0]->GetParent() != &project_) return nullptr;
    // The static_cast relies on the object type checked above.
    auto* fixture = static_cast<const Fixture*>(objects_[0]);
    const Fixture::Kinds kind = fixture->GetKind();
    return kind == Fixture::Kinds::Lighting || kind == Fixture::Kinds::Shape ? fixture : nullptr;
}

} // namespace UI::Support
