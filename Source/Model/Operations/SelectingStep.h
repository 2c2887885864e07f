#pragma once

#include "Model/Operations/Selection.h"

namespace Model::Base {

/// With an edit, undo gives back what was selected before it, and redo what was selected after it. So edits that change
/// the selection, or take away what is selected, record it as their first and as their last step.
class SelectingStep final : public DocumentUndo::Step {
  public:
    /// All of it: whoever goes on with a part would tear groups and rigs apart.
    static void Record(Project& project, bool isLast) {
        std::vector<Object*> selected;
        FunctionVisitor collector([&](Object* object) { selected.push_back(object); }, StateFilter::Selected);
        project.VisitObjects(collector);
        std::ranges::stable_sort(selected, {}, &Object::selectionNumber);
        auto step = std::make_unique<SelectingStep>(project, isLast);
        for (Object* object : selected) step->objects_.push_back(object->GetLife());
        project.GetUndo().AddStep(std::move(step));
    }

    SelectingStep(Project& project, bool isLast)
        : project_(project)
        , isLast_(isLast) {}

    void Undo() override { isLast_ ? Select(false) : GiveBack(); }
    void Redo() override { isLast_ ? GiveBack() : Select(false); }

  private:
    void Select(bool selected) {
        for (const auto& life : objects_) {
            if (DocumentNode* node = life->GetNode()) static_cast<Object*>(node)->SetSelected(selected);
        }
    }

    /// What the user has selected meanwhile stays so alone, but groups with all that has come back to them.
    void GiveBack() {
        auto isSelected = [](const auto& life) {
            DocumentNode* node = life->GetNode();
            return node && static_cast<Object*>(node)->Selected;
        };
        if (Selection::Count(project_).selected <= uint32_t(std::ranges::count_if(objects_, isSelected))) {
            return Select(true);
        }
        FunctionVisitor completer(
            [](Object* object) {
                if (object->GetObjectType() != ObjectType::Group) return;
                FunctionVisitor joiner([](Object* each) { each->SetSelected(true); }, StateFilter::Unselected);
                Project::VisitObject(joiner, object);
            },
            StateFilter::Selected);
        project_.VisitObjects(completer);
    }

    Project& project_;
    const bool isLast_;
    std::vector<Core::Types::Ref<NodeLife>> objects_;
};

} // namespace Model::Base
