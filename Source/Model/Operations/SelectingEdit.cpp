/*
 * Brackets an edit with two undo steps, one added by the constructor and one by the destructor,
 * each with the selection of that moment. Undo reaches the last step first, which deselects its
 * objects, and ends with the first, which gives back the earlier selection. Redo runs the other
 * way round.
 */
#include "Model/Operations/SelectingEdit.h"

#include "Model/Base/Visitor.h"
#include "Model/Operations/Selection.h"

#include <algorithm>

namespace Model::Base {

namespace {

class SelectingStep final : public DocumentUndo::Step {
  public:
    /// All that is selected: whoever goes on with a part would tear groups and rigs apart.
    SelectingStep(Project& project, bool isLast)
        : project_(project)
        , isLast_(isLast) {
        std::vector<Object*> selected;
        FunctionVisitor collector([&](Object* object) { selected.push_back(object); }, StateFilter::Selected);
        project.VisitObjects(collector);
        // Select goes through the objects in this order, so they are selected again in the
        // sequence in which they were before.
        std::ranges::stable_sort(selected, {}, &Object::selectionNumber);
        for (Object* object : selected) objects_.push_back(object->GetLife());
    }

    void Undo() override { isLast_ ? Select(false) : GiveBack(); }
    void Redo() override { isLast_ ? GiveBack() : Select(false); }

  private:
    void Select(bool selected);
    /// What the user has selected meanwhile stays so alone, but groups with all that has come back to them.
    void GiveBack();

    Project& project_;
    const bool isLast_;
    std::vector<Core::Types::Ref<NodeLife>> objects_;
};

void SelectingStep::Select(bool selected) {
    for (const auto& life : objects_) {
        // A life can be without its node, and such an object is passed over.
        if (DocumentNode* node = life->GetNode()) static_cast<Object*>(node)->SetSelected(selected);
    }
}

void SelectingStep::GiveBack() {
    if (!Selection::Count(project_).selected) return Select(true);
    FunctionVisitor completer(
        [](Object* object) {
            if (object->GetObjectType() != ObjectType::Group) return;
            // If a selected group of three gets its third member back unselected, this selects
            // that member, so that the group is whole again.
            FunctionVisitor joiner([](Object* each) { each->SetSelected(true); }, StateFilter::Unselected);
            Project::VisitObject(joiner, object);
        },
        StateFilter::Selected);
    project_.VisitObjects(completer);
}

} // namespace

SelectingEdit::SelectingEdit(Project& project)
    : project_(project) {
    project.GetUndo().AddStep(std::make_unique<SelectingStep>(project, false));
}

SelectingEdit::~SelectingEdit() {
    project_.GetUndo().AddStep(std::make_unique<SelectingStep>(project_, true));
}

} // namespace Model::Base
