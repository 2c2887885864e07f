#pragma once

#include "Model/Base/Fixtures/DmxUniverseFeedbackBuffer.h"

#include <memory>
#include <span>

namespace Model::Base {
class Fixture;
} // namespace Model::Base

namespace Model::Operations {

/// Light that the user sets by hand, as one step for undo from the first change of a gesture to its last. Each change
/// is made between Begin and End.
class LightGesture final {
  public:
    using String = Core::Types::String;

    /// The name is what undo takes back.
    LightGesture(Base::Project& project, String name);

    /// Of these fixtures, and of what hangs on them. A still look that drives any of them gives way.
    void Begin(std::span<Base::Fixture* const> fixtures);
    /// Lets the universes take the levels that the change asks for.
    void End(const Base::DmxUniverseFeedbackBuffer& feedback);

  private:
    struct Step;

    void Keep(Base::Fixture& fixture);

    Base::Project& project_;
    const String name_;
    std::shared_ptr<Step> step_;
    uint64_t state_ = 0; ///< of the document after the last change
};

} // namespace Model::Operations
