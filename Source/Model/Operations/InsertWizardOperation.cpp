#include "Model/Operations/InsertWizardOperation.h"

#include "Core/Translation.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/InsertObjectOperation.h"
#include "Model/Wizards/BlackBox.h"
#include "Model/Wizards/Panel.h"

namespace Model::Operations {

/// What some kinds are nothing without: rooms are looked into from outside, through the backs of their walls, and tiles
/// of LEDs only shine in a colour.
static void Paint(Wizards::Wizard& wizard, uint32_t kind) {
    const bool isRoom = kind == Wizards::BlackBox::Kind;
    if (!isRoom && kind != Wizards::Panel::Kind) return;
    Base::Material paint(wizard.GetProject());
    using Core::operator""_s;
    paint.Name.Load(Core::Translate(u"Wizards"_s, isRoom ? u"BlackBox"_s : u"Panel"_s));
    if (isRoom) paint.DoubleSided.Load(false);
    if (!isRoom) paint.BaseColor.Load(Core::Types::Color::White());
    wizard.GetProject()->FindOrCreateMaterial(paint, true); // undo takes it off the list, too
    for (Wizards::WizardPart* part : wizard.GetParts()) {
        if (part->TakesMaterial()) part->Material.SetMaterial(&paint, false);
    }
}

Wizards::Wizard* InsertWizardOperation::Run(Base::Project& project, const Wizards::WizardFactory::Kind& kind,
                                            const Core::Types::Composite::Vector3f& point) {
    Base::Document::WriteTransactionLock lock(&project);
    std::unique_ptr<Wizards::Wizard> wizard = kind.create(&project);
    Wizards::Wizard* inserted = wizard.get();
    Paint(*inserted, kind.number);
    inserted->BuildBody();
    // Rooms stand around stages, not on them.
    const float height = kind.number == Wizards::BlackBox::Kind ? 0 : point.y;
    InsertObjectOperation::Run(project, std::move(wizard), {point.x, height, point.z});
    return inserted;
}

} // namespace Model::Operations
