#pragma once

#include "Model/Base/Project/Project.h"

namespace Model::Base {

/// Undo of an edit gives back what was selected before it, and redo what was selected after it. So an edit that changes
/// the selection, or takes away what is selected, holds one of these from its first step to its last, within its
/// transaction.
class SelectingEdit final {
  public:
    explicit SelectingEdit(Project& project);
    SelectingEdit(const SelectingEdit&) = delete;
    ~SelectingEdit();

  private:
    Project& project_;
};

} // namespace Model::Base
