#pragma once

#include "Core/Types/Composite.h"
#include "Model/Base/Visitor.h"

namespace Model::Base {
class DmxUniverseFeedbackBuffer;
class Project;
} // namespace Model::Base

namespace Model::Operations {

class FocusOperation {
  public:
    /// Points the lamps that pass the filter at a place on stage. Those that a console moves leave the levels that take
    /// them there in the feedback; the others are turned by hand.
    static void Run(Base::Project& project, Base::StateFilter which, const Core::Types::Composite::Vector3f& target,
                    Base::DmxUniverseFeedbackBuffer* feedback, bool direct);
};

} // namespace Model::Operations
