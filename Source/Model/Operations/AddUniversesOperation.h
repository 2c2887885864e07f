#pragma once

#include <cstdint>

namespace Model::Base {
class DmxUniverse;
class Project;
} // namespace Model::Base

namespace Model::Operations {

class AddUniversesOperation {
  public:
    /// Their names are numbers that count on from the first; their patch bases follow the project's last universe.
    static void Run(Base::Project& project, int32_t count, int32_t firstName);
    /// One whose number and name follow the highest number.
    static Base::DmxUniverse& AddNext(Base::Project& project);
};

} // namespace Model::Operations
