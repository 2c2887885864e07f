#pragma once

#include <cstdint>
#include <vector>

namespace Model::Base {
class FixtureController;
} // namespace Model::Base

namespace Model::Operations {

class ChangeModeOperation {
  public:
    struct Change {
        Base::FixtureController* controller;
        int32_t mode;
    };
    /// The fixtures go on doing what they do, as far as the mode can. Those that need more channels than there is room
    /// for get other addresses. Who shared one goes on sharing.
    static void Run(std::vector<Change> changes);
};

} // namespace Model::Operations
