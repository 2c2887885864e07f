/*
 * Collects a project's selected objects in one visit, leaves out labels and handles and sorts the
 * rest by selection number.
 */
#include "Model/Operations/GetSelectionObjectsOperation.h"

#include "Model/Base/Object.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Visitor.h"

namespace Model::Operations {

std::vector<Base::Object*> GetSelectionObjectsOperation::Run(Base::Project& project) {
    std::vector<Base::Object*> objects;
    Base::FunctionVisitor visitor(
        [&](Base::Object* object) {
            if (!object->IsLabelOrHandle()) objects.push_back(object);
        },
        Base::StateFilter::Selected);
    project.VisitObjects(visitor);
    // Stable, so objects with equal numbers stay in the order of the visit.
    std::ranges::stable_sort(objects, {}, &Base::Object::selectionNumber);
    return objects;
}

} // namespace Model::Operations
