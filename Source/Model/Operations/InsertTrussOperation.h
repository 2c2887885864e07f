#pragma once

#include "Model/Base/Trusses/Truss.h"

namespace Model::Operations {

class InsertTrussOperation {
  public:
    /// Stands a new truss of the type, one of TrussType::GetAll, on the point, and selects it. One step for undo.
    static Base::Truss* Run(Base::Project& project, const Base::TrussType& type,
                            const Core::Types::Composite::Vector3f& point = {});
};

} // namespace Model::Operations
