#pragma once

#include <cstdint>

namespace Model::Base {
class FixtureController;
} // namespace Model::Base

namespace Model::Operations {

class ChangeModeOperation {
  public:
    /// The fixture goes on doing what it does, as far as the mode can. Where it needs more channels than there is room
    /// for, it gets another address.
    static void Run(Base::FixtureController& controller, int32_t mode);
};

} // namespace Model::Operations
