#pragma once

#include <vector>

namespace Model::Base {
class Project;
class UniversePatchable;
} // namespace Model::Base

namespace Model::Operations {

class GetSelectionUniversePatchablesOperation {
  public:
    /// The selected devices in the order in which the user selected them.
    static std::vector<Base::UniversePatchable*> Run(Base::Project& project);
};

} // namespace Model::Operations
