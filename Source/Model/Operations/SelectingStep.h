#pragma once

#include "Model/Operations/Selection.h"

namespace Model::Base {

/// The user goes on with the objects that an edit leaves: with new ones once they are there, else with the originals.
/// The step of the originals is an edit's first, that of the new ones its last.
class SelectingStep final : public DocumentUndo::Step {
  public:
    SelectingStep(Project& project, const std::vector<Object*>& objects, bool areNew)
        : project_(project)
        , areNew_(areNew) {
        for (Object* object : objects) objects_.push_back(object->GetLife());
    }
    /// Of all that is selected: whoever goes on with a part of it would tear groups and rigs apart.
    static void Record(Project& project, bool areNew) {
        std::vector<Object*> selected;
        FunctionVisitor collector([&](Object* object) { selected.push_back(object); }, StateFilter::Selected);
        project.VisitObjects(collector);
        std::ranges::stable_sort(selected, {}, &Object::selectionNumber);
        project.GetUndo().AddStep(std::make_unique<SelectingStep>(project, selected, areNew));
    }

    void Undo() override { Select(!areNew_); }
    void Redo() override { Select(areNew_); }

  private:
    /// What the user has selected meanwhile stays so alone.
    void Select(bool selected) {
        if (selected && Selection::Count(project_).selected) return;
        for (const auto& life : objects_) {
            if (DocumentNode* node = life->GetNode()) Selection::SelectSubtree(static_cast<Object*>(node), selected);
        }
    }

    Project& project_;
    const bool areNew_;
    std::vector<Core::Types::Ref<NodeLife>> objects_;
};

} // namespace Model::Base
