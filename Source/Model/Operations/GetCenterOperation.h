#pragma once

#include "Core/Types/Composite.h"

#include <optional>

namespace Model::Base {
struct ExtentView;
class Object;
} // namespace Model::Base

namespace Model::Operations {

class GetCenterOperation {
  public:
    /// The mean position of the object and all beneath it but its labels, where the view shows them.
    static std::optional<Core::Types::Composite::Vector3f> Run(Base::Object* object, const Base::ExtentView& view);
};

} // namespace Model::Operations
