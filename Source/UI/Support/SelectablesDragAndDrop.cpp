#include "UI/Support/SelectablesDragAndDrop.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project.h"

namespace UI::Support {

using namespace Model::Base;

SelectablesDragAndDrop::SelectablesDragAndDrop(Project& project, Origin origin)
    : DragAndDrop(Kind)
    , project_(project)
    , origin_(origin) {
    Document::ReadTransactionLock lock(&project);
    for (Object* object : project.Objects) {
        if (object->Selected) objects_.push_back(object);
    }
}

const LightingFixture* SelectablesDragAndDrop::GetAccessory() const {
    if (objects_.size() != 1 || objects_[0]->GetClassCode() != LightingFixture::ClassCode) return nullptr;
    auto* lamp = static_cast<const LightingFixture*>(objects_[0]);
    return lamp->IsAccessory() ? lamp : nullptr;
}

} // namespace UI::Support
