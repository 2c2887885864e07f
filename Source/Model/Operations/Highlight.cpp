/*
 * Counts, clears and sets the highlighted flag by walking the project's objects with visitors. The
 * two methods that write hold a write transaction for the whole walk, while counting takes no lock
 * of its own.
 */
#include "Model/Operations/Highlight.h"

#include "Model/Base/Object.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Visitor.h"

namespace Model::Base {

Highlight::Counts Highlight::Count(Project& project) {
    Counts counts;
    FunctionVisitor visitor(
        [&](Object* object) {
            ++counts.highlighted;
            counts.highlightedAtTop += visitor.GetDepth() == 0;
            counts.objects += !object->IsLabelOrHandle();
            counts.motionFixtures += object->GetTrackingMatrix() != nullptr;
        },
        StateFilter::Highlighted);
    project.VisitObjects(visitor);
    return counts;
}

void Highlight::ClearAll(Project& project) {
    Document::WriteTransactionLock lock(&project);
    FunctionVisitor visitor([](Object* object) { object->SetHighlighted(false); }, StateFilter::Highlighted);
    project.VisitObjects(visitor);
}

void Highlight::CopySelection(Project& project) {
    Document::WriteTransactionLock lock(&project);
    // No filter here: what is highlighted but no longer selected has to be reached, too, to lose
    // its flag.
    FunctionVisitor visitor([](Object* object) { object->SetHighlighted(object->Selected); });
    project.VisitObjects(visitor);
}

} // namespace Model::Base
