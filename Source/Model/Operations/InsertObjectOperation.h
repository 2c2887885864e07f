#pragma once

#include "Core/Types/Composite.h"

#include <memory>

namespace Model::Base {
class Object;
class Project;
} // namespace Model::Base

namespace Model::Operations {

class InsertObjectOperation {
  public:
    /// Stands a new object, which has its body, on the point or beside what stands there of its kind, on the current
    /// drawing layer, and selects it alone. One step for undo.
    static void Run(Base::Project& project, std::unique_ptr<Base::Object> object,
                    const Core::Types::Composite::Vector3f& point = {});
};

} // namespace Model::Operations
