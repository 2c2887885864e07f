#include "UI/Support/Cells/SurfaceChanges.h"

#include "Core/Translation.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Operations/AssignOperations.h"
#include "Model/Operations/GetSelectionObjectsOperation.h"
#include "Model/Wizards/FlatScreen.h"
#include "UI/Support/Cells/ObjectCells.h"

namespace UI::Support {

using namespace Model::Base;
using Core::operator""_s;
using Core::Translate;
using Core::Types::Composite::BoundingBox;

void ChangeSelected(Project& project, const MaterialProperty& material, uint32_t role,
                    const std::function<void(Material&)>& change) {
    std::unique_ptr<Material> changed =
        material.Material ? material.Material->Clone(&project, false) : std::make_unique<Material>(&project);
    if (!material.Material) changed->Name.Load(Translate(u"MaterialsToolPane"_s, u"NewMaterialName"_s));
    change(*changed);
    Model::Operations::SetMaterialOperation::Run(project, StateFilter::Selected, changed.get(), role);
}

static BoundingBox GetBounds(const MaterialProperty& surface) {
    const DocumentNode* owner = surface.Material.GetOwner();
    if (owner->GetClassCode() == Model::Wizards::WizardPart::ClassCode) {
        return static_cast<const Model::Wizards::WizardPart*>(owner)->Body->GetBounds({});
    }
    return owner->GetClassCode() == Static::ClassCode ? static_cast<const Static*>(owner)->Body->GetBounds({})
                                                      : BoundingBox();
}

void ShowOnSelected(Project& project, const MaterialProperty& material, uint32_t role,
                    const std::function<void(Material&)>& setPicture) {
    constexpr float ScreenLuminance = 300; // nits
    const bool isOnScreen = dynamic_cast<const Model::Wizards::FlatScreen*>(material.Material.GetOwner()->GetParent());
    Document::WriteTransactionLock lock(&project);
    ChangeSelected(project, material, role, [&](Material& changed) {
        setPicture(changed);
        changed.BaseColor.Load(Core::Types::Color::White());
        changed.Width.Load(1);
        changed.Height.Load(1);
        if (isOnScreen) changed.Luminance.Load(ScreenLuminance);
    });
    for (Object* object : Model::Operations::GetSelectionObjectsOperation::Run(project)) {
        for (const Surface& surface : GetSurfaces(*object)) {
            if (surface.role == role) surface.material->FitPicture(GetBounds(*surface.material));
        }
    }
}

} // namespace UI::Support
