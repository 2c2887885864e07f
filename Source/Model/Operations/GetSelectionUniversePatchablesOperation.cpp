/*
 * Turns the ordered selection into a list of patchable devices. A fixture gives its first
 * controller at its own place in that order; its other controllers wait in a second list, which is
 * appended at the end. Other objects count if they are patchable themselves.
 */
#include "Model/Operations/GetSelectionUniversePatchablesOperation.h"

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Operations/GetSelectionObjectsOperation.h"

namespace Model::Operations {

std::vector<Base::UniversePatchable*> GetSelectionUniversePatchablesOperation::Run(Base::Project& project) {
    std::vector<Base::UniversePatchable*> devices, further;
    for (Base::Object* object : GetSelectionObjectsOperation::Run(project)) {
        if (object->GetObjectType() == Base::ObjectType::Fixture) {
            const auto& controllers = static_cast<Base::Fixture*>(object)->Controllers;
            for (Base::FixtureController* controller : controllers) {
                // The first one is listed even if it already has a universe.
                if (controller == controllers[0]) {
                    devices.push_back(controller);
                } else if (!controller->Patch.Universe) {
                    further.push_back(controller);
                }
            }
        } else if (auto* device = dynamic_cast<Base::UniversePatchable*>(object)) {
            devices.push_back(device);
        }
    }
    devices.insert(devices.end(), further.begin(), further.end());
    return devices;
}

} // namespace Model::Operations
