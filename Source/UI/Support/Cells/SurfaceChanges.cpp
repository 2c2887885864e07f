#include "UI/Support/Cells/SurfaceChanges.h"

#include "Core/Translation.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Operations/AssignOperations.h"
#include "Model/Operations/GetSelectionObjectsOperation.h"
#include "Model/Wizards/FlatScreen.h"
#include "UI/Support/Cells/ObjectCells.h"

#include <optional>

namespace UI::Support {

using namespace Model::Base;
using Core::operator""_s;
using Core::Translate;
using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

void ChangeSelected(Project& project, const MaterialProperty& material, uint32_t role,
                    const std::function<void(Material&)>& change) {
    std::unique_ptr<Material> changed =
        material.Material ? material.Material->Clone(&project, false) : std::make_unique<Material>(&project);
    if (!material.Material) changed->Name.Load(Translate(u"MaterialsToolPane"_s, u"NewMaterialName"_s));
    change(*changed);
    Model::Operations::SetMaterialOperation::Run(project, StateFilter::Selected, changed.get(), role);
}

/// From a picture to the surface of a flat body that it fills, upright or with its top away from the audience. None for
/// other bodies: there it repeats.
static std::optional<Matrix4f> FitPicture(const BoundingBox& bounds) {
    constexpr float Flat = 0.25f; // thickness, by the smaller side
    const Vector3f size = bounds.GetSize(), from = bounds.minimum, to = bounds.maximum;
    auto isFlat = [](float thickness, float a, float b) {
        return thickness <= std::min(a, b) * Flat && a > 0 && b > 0;
    };
    if (isFlat(size.z, size.x, size.y)) {
        return Matrix4f{{size.x, 0, 0, 0, 0, size.y, 0, 0, 0, 0, 1, 0, from.x, from.y, 0, 1}};
    }
    if (isFlat(size.y, size.x, size.z)) {
        return Matrix4f{{size.x, 0, 0, 0, 0, 0, -size.z, 0, 0, 1, 0, 0, from.x, 0, to.z, 1}};
    }
    if (isFlat(size.x, size.y, size.z)) {
        return Matrix4f{{0, 0, -size.z, 0, 0, size.y, 0, 0, 1, 0, 0, 0, 0, from.y, to.z, 1}};
    }
    return std::nullopt;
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
            const std::optional<Matrix4f> mapping = FitPicture(GetBounds(*surface.material));
            if (surface.role != role || !mapping) continue;
            surface.material->MappingTransformation.Set(*mapping);
            surface.material->MappingStyle.Set(MaterialProperty::MappingStyles::Manual);
        }
    }
}

} // namespace UI::Support
