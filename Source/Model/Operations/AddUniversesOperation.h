#pragma once

#include <cstdint>

namespace Model::Base {
class DmxUniverse;
class Project;
} // namespace Model::Base

namespace Model::Operations {

class AddUniversesOperation {
  public:
    /// Counts the universes, but passes over patch bases that are taken, since some may have been deleted.
    static int32_t GetNextNumber(const Base::Project& project);
    /// Their names count on from the first. If that is the next number, each is named after its own number, or there
    /// would be two of a name behind a patch base that is taken.
    static void Run(Base::Project& project, int32_t count, int32_t firstName);
    /// One whose number and name follow the highest number, so that a run of addresses can go on there.
    static Base::DmxUniverse& AddNext(Base::Project& project);
};

} // namespace Model::Operations
