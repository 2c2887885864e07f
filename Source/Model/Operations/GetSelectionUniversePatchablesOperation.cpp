#include "Model/Operations/GetSelectionUniversePatchablesOperation.h"

#include "Model/Base/Object.h"
#include "Model/Base/UniversePatchable.h"
#include "Model/Operations/GetSelectionObjectsOperation.h"

namespace Model::Operations {

std::vector<Base::UniversePatchable*> GetSelectionUniversePatchablesOperation::Run(Base::Project& project) {
    std::vector<Base::UniversePatchable*> devices;
    for (Base::Object* object : GetSelectionObjectsOperation::Run(project)) {
        if (auto* device = dynamic_cast<Base::UniversePatchable*>(object)) devices.push_back(device);
    }
    return devices;
}

} // namespace Model::Operations
