/*
 * Sets and clears the marked flag of objects, each walk within a write transaction. Marks can be
 * turned into the selection, which uses them up.
 */
#include "Model/Operations/Marking.h"

#include "Model/Base/Object.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Visitor.h"

namespace Model::Base {

void Marking::MarkSubtree(Object* object, bool everyKind) {
    Document::WriteTransactionLock lock(object->GetDocument());
    // Works both ways: without everyKind, whatever isn't scenery loses a mark it had.
    FunctionVisitor visitor([=](Object* each) { each->SetMarked(everyKind || each->IsScenery()); });
    Project::VisitObject(visitor, object);
}

void Marking::ClearAll(Project& project) {
    Document::WriteTransactionLock lock(&project);
    FunctionVisitor visitor([](Object* object) { object->SetMarked(false); }, StateFilter::Marked);
    project.VisitObjects(visitor);
}

void Marking::BecomeSelection(Project& project) {
    Document::WriteTransactionLock lock(&project);
    // Visits unmarked objects as well, since they have to be deselected.
    FunctionVisitor visitor([](Object* object) {
        object->SetSelected(object->Marked);
        if (object->Marked) object->SetMarked(false);
    });
    project.VisitObjects(visitor);
}

} // namespace Model::Base
