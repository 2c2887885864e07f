/*
 * Finds which object would take the dragged ones while the mouse moves over a view, and carries
 * out the drop. Hover asks FindTaker, keeps the answer in taker_ and highlights it. Drop then
 * works on that stored taker and on whatever is highlighted, so without a successful Hover before
 * it nothing happens. Leave forgets the taker and clears the highlight; the other two call it as
 * well.
 */
#include "UI/Windows/SelectionDropTarget.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Operations/AssignOperations.h"
#include "Model/Operations/GetSelectionOperationMaskOperation.h"
#include "Model/Operations/Highlight.h"
#include "Model/Operations/ReplaceWithFixtureOperation.h"
#include "Model/Operations/SelectingEdit.h"
#include "Model/Operations/Selection.h"
#include "UI/Support/SelectablesDragAndDrop.h"

namespace UI::Windows {

using namespace Model::Base;
using namespace Model::Operations;
using Support::SelectablesDragAndDrop;

using Drops = ReplaceWithFixtureOperation::Drops;

/// Drawings and models are what lamps stand on: only lamps give way to a lamp.
static Drops GetDrop(const SelectablesDragAndDrop& drag, const Object& object) {
    const Fixture* fixture = drag.GetFixture();
    // A locked layer counts here because Drop takes the dragged lamp out of the project.
    if (!fixture || object.GetObjectType() != ObjectType::Fixture || (fixture->Layer && fixture->Layer->Locked)) {
        return Drops::Nothing;
    }
    // One of the same type would change nothing there, and be gone itself.
    const auto& type = fixture->library.identifier;
    // Lamps without a valid identifier never count as the same type.
    const bool isSameType = type.IsValid() && static_cast<const Fixture&>(object).library.identifier == type;
    return isSameType ? Drops::Nothing : ReplaceWithFixtureOperation::GetDrop(object, *fixture);
}

Object* SelectionDropTarget::FindTaker(const SelectablesDragAndDrop& drag, Object* object) const {
    if (!object || object->Selected) return nullptr;
    const bool isDrop = GetDrop(drag, *object) != Drops::Nothing;
    // Asked before the groups, so a lamp inside a group still gets its accessory.
    if (isDrop && drag.GetFixture()->IsAccessory()) return object;
    Document::ReadTransactionLock lock(&project_);
    const SelectionOperationMask mask = GetSelectionOperationMaskOperation::Run(project_);
    if (object->GetTrackingMatrix()) {
        return mask.IsEnabled(SelectionCommand::AttachToMotionFixture) ? object : nullptr;
    }
    // The walk goes up to the root and keeps the last group found: with a lamp in group A and A in
    // group B, B takes the drop.
    Object* group = nullptr;
    for (DocumentNode* node = object->GetParent(); node; node = node->GetParent()) {
        if (auto* around = As<Group>(node)) group = around;
    }
    if (group) return mask.IsEnabled(SelectionCommand::MoveIntoGroup) ? group : nullptr;
    return isDrop ? object : nullptr;
}

bool SelectionDropTarget::Hover(const SelectablesDragAndDrop& drag, Object* object) {
    Object* taker = &drag.GetProject() == &project_ ? FindTaker(drag, object) : nullptr;
    // Ends here on most mouse moves, without a write transaction.
    if (taker == taker_) return taker;
    // Has to come before the assignment, for it empties taker_ and clears every highlight.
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
    if (auto* group = As<Group>(taker_)) {
        Selection::MoveSelectedIntoGroup(project_, group);
    } else if (taker_->GetTrackingMatrix()) {
        SetMotionFixtureOperation::Run(drag.GetObjects(), taker_);
    } else {
        // A copy goes there, which stands for the dragged one from now on. That one leaves first, or its address would
        // be in the way; undo keeps it.
        const Fixture& fixture = *drag.GetFixture();
        // Settled while the dragged lamp is still in the project.
        const bool isAttached = GetDrop(drag, *taker_) == Drops::Attaches;
        project_.EndPlaying(); // which reaches only what is on stage
        const SelectingEdit selecting(project_);
        project_.Objects.Remove(drag.GetObjects()[0]);
        if (isAttached) {
            AttachLightingFixtureOperation::Run(project_, StateFilter::Highlighted,
                                                static_cast<const LightingFixture&>(fixture));
        } else {
            ReplaceWithFixtureOperation::Run(project_, StateFilter::Highlighted, fixture);
        }
    }
    // Comes last, since the operations above find their target by its highlight.
    Leave();
}

} // namespace UI::Windows
