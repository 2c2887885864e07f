#pragma once

#include <cstdint>

namespace Model::Base {
class DmxUniverse;
class Project;
} // namespace Model::Base

namespace Model::Operations {

class AddUniversesOperation {
  public:
    /// Follows the highest patch base, since universes before it may have been deleted.
    static int32_t GetNextNumber(const Base::Project& project);
    /// Their names are numbers that count on from the first.
    static void Run(Base::Project& project, int32_t count, int32_t firstName);
    /// One whose name is its number.
    static Base::DmxUniverse& AddNext(Base::Project& project);
};

} // namespace Model::Operations
