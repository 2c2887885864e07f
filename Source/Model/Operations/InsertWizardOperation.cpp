#include "Model/Operations/InsertWizardOperation.h"

#include "Model/Operations/InsertObjectOperation.h"

namespace Model::Operations {

Wizards::Wizard* InsertWizardOperation::Run(Base::Project& project, const Wizards::WizardFactory::Kind& kind,
                                            const Core::Types::Composite::Vector3f& point) {
    std::unique_ptr<Wizards::Wizard> wizard = kind.create(&project);
    Wizards::Wizard* inserted = wizard.get();
    inserted->BuildBody();
    InsertObjectOperation::Run(project, std::move(wizard), point);
    return inserted;
}

} // namespace Model::Operations
