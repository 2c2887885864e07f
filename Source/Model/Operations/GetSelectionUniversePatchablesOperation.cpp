#include "Model/Operations/GetSelectionUniversePatchablesOperation.h"

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Operations/GetSelectionObjectsOperation.h"

namespace Model::Operations {

std::vector<Base::UniversePatchable*> GetSelectionUniversePatchablesOperation::Run(Base::Project& project) {
    std::vector<Base::UniversePatchable*> devices;
    for (Base::Object* object : GetSelectionObjectsOperation::Run(project)) {
        if (object->GetObjectType() == Base::ObjectType::Fixture) {
            const auto& controllers = static_cast<Base::Fixture*>(object)->Controllers;
            if (!controllers.IsEmpty()) devices.push_back(controllers[0]);
        } else if (auto* device = dynamic_cast<Base::UniversePatchable*>(object)) {
            devices.push_back(device);
        }
    }
    return devices;
}

} // namespace Model::Operations
