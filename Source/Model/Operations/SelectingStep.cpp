/*
 * Stores the selection as an undo step that later gives it back or deselects it. Record belongs at
 * both ends of an edit: the first step gives back on undo and deselects on redo, the last does the
 * opposite.
 */
#include "Model/Operations/SelectingStep.h"

#include "Model/Base/Visitor.h"
#include "Model/Operations/Selection.h"

#include <algorithm>

namespace Model::Base {

void SelectingStep::Record(Project& project, bool isLast) {
    std::vector<Object*> selected;
    FunctionVisitor collector([&](Object* object) { selected.push_back(object); }, StateFilter::Selected);
    project.VisitObjects(collector);
    std::ranges::stable_sort(selected, {}, &Object::selectionNumber);
    auto step = std::make_unique<SelectingStep>(project, isLast);
    for (Object* object : selected) step->objects_.push_back(object->GetLife());
    project.GetUndo().AddStep(std::move(step));
}

void SelectingStep::Select(bool selected) {
    for (const auto& life : objects_) {
        if (DocumentNode* node = life->GetNode()) static_cast<Object*>(node)->SetSelected(selected);
    }
}

void SelectingStep::GiveBack() {
    // Counts in the whole project, not just among the stored objects: a single selected object
    // anywhere means that the stored selection is not put back, and only selected groups are
    // completed.
    if (!Selection::Count(project_).selected) return Select(true);
    FunctionVisitor completer(
        [](Object* object) {
            if (object->GetObjectType() != ObjectType::Group) return;
            FunctionVisitor joiner([](Object* each) { each->SetSelected(true); }, StateFilter::Unselected);
            Project::VisitObject(joiner, object);
        },
        StateFilter::Selected);
    project_.VisitObjects(completer);
}

} // namespace Model::Base
