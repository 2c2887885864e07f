#pragma once

#include "Model/Base/Project/Project.h"

namespace Model::Base {

/// With an edit, undo gives back what was selected before it, and redo what was selected after it. So edits that change
/// the selection, or take away what is selected, record it as their first and as their last step.
class SelectingStep final : public DocumentUndo::Step {
  public:
    /// All of it: whoever goes on with a part would tear groups and rigs apart.
    static void Record(Project& project, bool isLast);

    SelectingStep(Project& project, bool isLast)
        : project_(project)
        , isLast_(isLast) {}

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

} // namespace Model::Base
