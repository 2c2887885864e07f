#include "UI/Windows/SelectionDropTarget.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Group.h"
#include "Model/Base/Highlight.h"
#include "Model/Base/Selection.h"
#include "Model/Operations/AssignOperations.h"
#include "Model/Operations/GetSelectionOperationMaskOperation.h"
#include "Model/Operations/ReplaceWithFixtureOperation.h"
#include "UI/Support/SelectablesDragAndDrop.h"

namespace UI::Windows {

using namespace Model::Base;
using namespace Model::Operations;
using Support::SelectablesDragAndDrop;

static bool CanCarry(const Object& object, const LightingFixture& accessory) {
    if (object.GetClassCode() != LightingFixture::ClassCode) return false;
    auto& lamp = static_cast<const LightingFixture&>(object);
    if (lamp.IsAccessory()) return false;
    return accessory.Type == LightingFixture::Types::Yoke ? lamp.AcceptsYoke && !lamp.Yoke
                                                          : lamp.AcceptsFrontMount && !lamp.FrontMount;
}

Object* SelectionDropTarget::FindTaker(const SelectablesDragAndDrop& drag, Object* object) const {
    if (!object || object->Selected) return nullptr;
    if (const LightingFixture* accessory = drag.GetAccessory(); accessory && CanCarry(*object, *accessory)) {
        return object;
    }
    Document::ReadTransactionLock lock(&project_);
    const SelectionOperationMask mask = GetSelectionOperationMaskOperation::Run(project_);
    if (object->GetTrackingMatrix()) {
        return mask.IsEnabled(SelectionCommand::AttachToMotionFixture) ? object : nullptr;
    }
    Object* group = nullptr;
    for (DocumentNode* node = object->GetParent(); node; node = node->GetParent()) {
        if (node->GetClassCode() == Group::ClassCode) group = static_cast<Group*>(node);
    }
    return group && mask.IsEnabled(SelectionCommand::MoveIntoGroup) ? group : nullptr;
}

bool SelectionDropTarget::Hover(const SelectablesDragAndDrop& drag, Object* object) {
    Object* taker = &drag.GetProject() == &project_ ? FindTaker(drag, object) : nullptr;
    if (taker == taker_) return taker;
    Leave();
    taker_ = taker;
    if (taker) {
        Document::WriteTransactionLock lock(&project_);
        FunctionVisitor highlight([](Object* each) { each->SetHighlighted(true); });
        Project::VisitObject(highlight, taker);
    }
    return taker;
}

void SelectionDropTarget::Leave() {
    if (std::exchange(taker_, nullptr)) Highlight::ClearAll(project_);
}

void SelectionDropTarget::Drop(const SelectablesDragAndDrop& drag) {
    if (!taker_) return;
    Document::WriteTransactionLock lock(&project_);
    if (taker_->GetObjectType() == ObjectType::Group) {
        Selection::MoveSelectedIntoGroup(project_, static_cast<Group*>(taker_));
    } else if (taker_->GetTrackingMatrix()) {
        SetMotionFixtureOperation::Run(drag.GetObjects(), taker_);
    } else if (const LightingFixture* accessory = drag.GetAccessory()) {
        // The lamp gets a copy, which stands for the dragged one from now on.
        AttachLightingFixtureOperation::Run(project_, StateFilter::Highlighted, *accessory);
        project_.Objects.Remove(drag.GetObjects()[0]);
    }
    Leave();
}

} // namespace UI::Windows
