#include "Model/Operations/InsertWizardOperation.h"

#include "Core/Translation.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/InsertObjectOperation.h"
#include "Model/Wizards/BlackBox.h"

namespace Model::Operations {

/// A room is looked into from outside, through the backs of its walls.
static void MakeOneSided(Wizards::Wizard& room) {
    Base::Material paint(room.GetProject());
    using Core::operator""_s;
    paint.Name.Load(Core::Translate(u"Wizards"_s, u"BlackBox"_s));
    paint.DoubleSided.Load(false);
    room.GetProject()->FindOrCreateMaterial(paint, true); // undo takes it off the list, too
    for (Wizards::WizardPart* part : room.GetParts()) part->Material.SetMaterial(&paint, false);
}

Wizards::Wizard* InsertWizardOperation::Run(Base::Project& project, const Wizards::WizardFactory::Kind& kind,
                                            const Core::Types::Composite::Vector3f& point) {
    Base::Document::WriteTransactionLock lock(&project);
    std::unique_ptr<Wizards::Wizard> wizard = kind.create(&project);
    Wizards::Wizard* inserted = wizard.get();
    if (kind.number == Wizards::BlackBox::Kind) MakeOneSided(*inserted);
    inserted->BuildBody();
    InsertObjectOperation::Run(project, std::move(wizard), point);
    return inserted;
}

} // namespace Model::Operations
