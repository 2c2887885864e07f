#pragma once

namespace Model::Base {
class Project;
}

namespace Model::Operations {

class SelectByLayerOperation {
  public:
    /// Selects all that is on a layer on which something is selected. Groups follow their members.
    static void Run(Base::Project& project);
};

} // namespace Model::Operations
