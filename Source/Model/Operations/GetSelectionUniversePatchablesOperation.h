#pragma once

#include <vector>

namespace Model::Base {
class Project;
class UniversePatchable;
} // namespace Model::Base

namespace Model::Operations {

class GetSelectionUniversePatchablesOperation {
  public:
    /// The selected devices in the order in which the user selected them. Then follow heads that are patched apart from
    /// their lamps and have no address yet: nothing could turn or colour them.
    static std::vector<Base::UniversePatchable*> Run(Base::Project& project);
};

} // namespace Model::Operations
