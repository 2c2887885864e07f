#pragma once

#include "Model/Wizards/WizardFactory.h"

namespace Model::Operations {

class InsertWizardOperation {
  public:
    /// Stands a new object of the kind on the point, a room on the floor below it, on the current drawing layer, and
    /// selects it. One step for undo.
    static Wizards::Wizard* Run(Base::Project& project, const Wizards::WizardFactory::Kind& kind,
                                const Core::Types::Composite::Vector3f& point = {});
};

} // namespace Model::Operations
