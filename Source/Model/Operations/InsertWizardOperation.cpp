#include "Model/Operations/InsertWizardOperation.h"

#include "Model/Base/Layer.h"
#include "Model/Base/Selection.h"

namespace Model::Operations {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

Wizards::Wizard* InsertWizardOperation::Run(Base::Project& project, const Wizards::WizardFactory::Kind& kind,
                                            const Vector3f& point) {
    Base::Document::WriteTransactionLock lock(&project);
    std::unique_ptr<Wizards::Wizard> created = kind.create(&project);
    Wizards::Wizard* wizard = created.get();
    wizard->BuildBody();
    // Some kinds have their origin in the middle.
    float bottom = wizard->GetExtent({}).minimum.y;
    wizard->Transformation.Load(Matrix4f::Translation(point - Vector3f{0, bottom, 0}));
    wizard->Layer.Set(project.CurrentDrawingLayer.Get(), false);
    project.Objects.Insert(std::move(created));
    Base::Selection::Clear(project);
    Base::Selection::SelectSubtree(wizard, true);
    return wizard;
}

} // namespace Model::Operations
