#pragma once

#include <vector>

namespace Model::Base {
class Object;
class Project;
} // namespace Model::Base

namespace Model::Operations {

class GetSelectionObjectsOperation {
  public:
    /// The selected objects in the order in which the user selected them, without labels and handles.
    static std::vector<Base::Object*> Run(Base::Project& project);
};

} // namespace Model::Operations
