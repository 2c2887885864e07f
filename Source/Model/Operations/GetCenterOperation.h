#pragma once

#include "Core/Types/Composite.h"

#include <optional>

namespace Model::Base {
class Object;
}

namespace Model::Operations {

class GetCenterOperation {
  public:
    /// The mean position of the object and all beneath it.
    static std::optional<Core::Types::Composite::Vector3f> Run(Base::Object* object);
};

} // namespace Model::Operations
