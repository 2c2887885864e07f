#pragma once

#include <cstdint>

namespace Model::Base {
class Project;
}

namespace Model::Operations {

class AddUniversesOperation {
  public:
    /// Their names are numbers that count on from the first; their patch bases follow the project's last universe.
    static void Run(Base::Project& project, int32_t count, int32_t firstName);
};

} // namespace Model::Operations
