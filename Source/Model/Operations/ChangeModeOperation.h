#pragma once

#include <cstdint>
#include <vector>

namespace Model::Base {
class FixtureController;
} // namespace Model::Base

namespace Model::Operations {

class ChangeModeOperation {
  public:
    /// The fixtures go on doing what they do, as far as the mode can. Those that need more channels than there is room
    /// for get other addresses. Who shared one goes on sharing.
    static void Run(std::vector<Base::FixtureController*> controllers, int32_t mode);
};

} // namespace Model::Operations
