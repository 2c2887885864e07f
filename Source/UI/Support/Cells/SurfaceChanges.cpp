/*
 * Gives the surfaces of one role on the selected objects a new look, working on copies of their
 * materials. ChangeSelected makes one copy for each material it meets, while ShowOnSelected puts a
 * single new material with a picture on all of them and then lays the picture on each. Both hold
 * one write transaction from start to end.
 */
#include "UI/Support/Cells/SurfaceChanges.h"

#include "Core/Translation.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Operations/AssignOperations.h"
#include "Model/Operations/GetSelectionObjectsOperation.h"
#include "Model/Wizards/FlatScreen.h"
#include "Model/Wizards/Panel.h"
#include "UI/Support/Cells/ObjectCells.h"

#include <optional>
#include <tuple>
#include <unordered_map>

namespace UI::Support {

using namespace Model::Base;
using Core::operator""_s;
using Core::Translate;
using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Matrix4f;

/// A new material like this one, null for a plain one.
static std::unique_ptr<Material> Copy(Project& project, const Material* material) {
    std::unique_ptr<Material> copy = material ? material->Clone(&project, false) : std::make_unique<Material>(&project);
    if (!material) copy->Name.Load(Translate(u"MaterialsToolPane"_s, u"NewMaterialName"_s));
    return copy;
}

// Three surfaces of one material and two without any lead to two calls of the function. Those
// without a material share the entry under the default identifier, and so one new material.
void ChangeSelected(Project& project, uint32_t role, const std::function<bool(Material&)>& change) {
    Document::WriteTransactionLock lock(&project);
    // Declared after the lock, so the copies end while it is still held.
    std::unordered_map<Core::Types::Uuid, std::unique_ptr<Material>> changed; // what looks alike goes on doing so
    for (Object* object : Model::Operations::GetSelectionObjectsOperation::Run(project)) {
        for (const Surface& surface : GetSurfaces(*object)) {
            if (surface.role != role) continue;
            const Material* old = surface.material->Material.Get();
            auto [at, isNew] = changed.try_emplace(old ? old->GetIdentifier() : Core::Types::Uuid());
            std::unique_ptr<Material>& copy = at->second;
            if (isNew) {
                copy = Copy(project, old);
                if (old) copy->TextureGenerator.SetNode(old->TextureGenerator.GetNode(), false);
                // The empty entry stays in the map, so further surfaces of this material are
                // skipped without asking again.
                if (!change(*copy)) copy = nullptr;
            }
            if (!copy) continue;
            surface.material->SetMaterial(copy.get(), true);
            if (!old && object->GetObjectType() == ObjectType::Wizard) {
                surface.material->MappingTransformation.Set(object->GetDefaultMaterialMapping(*copy));
            }
        }
    }
}

// An owner that is neither a wizard part nor a static object gives a default box.
static BoundingBox GetBounds(const MaterialProperty& surface) {
    const DocumentNode* owner = surface.Material.GetOwner();
    if (auto* part = As<Model::Wizards::WizardPart>(owner)) return part->Body->GetBounds({});
    auto* drawing = As<Static>(owner);
    return drawing ? drawing->Body->GetBounds({}) : BoundingBox();
}

/// Where the user laid the picture that it shows, maybe one over a whole wall of panels.
static std::optional<Matrix4f> FindPicture(const MaterialProperty& surface) {
    const Material* material = surface.Material.Get();
    const bool isLaid =
        material && surface.MappingStyle == MaterialProperty::MappingStyles::Manual &&
        (!material->VideoStream.Get().name.IsEmpty() || material->TextureGenerator || material->Image.Get());
    // Returned by value, so it still tells the old place after the surface has changed.
    return isLaid ? std::optional<Matrix4f>(surface.MappingTransformation) : std::nullopt;
}

bool HasFront(const Object& object) {
    return dynamic_cast<const Model::Wizards::FlatScreen*>(&object) ||
           dynamic_cast<const Model::Wizards::Panel*>(&object);
}

void ShowOnSelected(Project& project, const MaterialProperty& material, uint32_t role,
                    const std::function<void(Material&)>& setPicture) {
    constexpr float ScreenLuminance = 300; // nits
    // Decided once, by the surface handed in, and not for each selected object.
    const bool isOnScreen = dynamic_cast<const Model::Wizards::FlatScreen*>(material.Material.GetOwner()->GetParent());
    Document::WriteTransactionLock lock(&project);
    std::unique_ptr<Material> changed = Copy(project, material.Material.Get());
    setPicture(*changed);
    // Set after the callback, so white and the size of 1 by 1 win over whatever it sets there.
    changed->BaseColor.Load(Core::Types::Color::White());
    changed->Width.Load(1);
    changed->Height.Load(1);
    if (isOnScreen) changed->Luminance.Load(ScreenLuminance);
    // Gathered before the operation, because FindPicture needs the old material, which the
    // operation replaces.
    std::vector<std::tuple<const Object*, MaterialProperty*, std::optional<Matrix4f>>> surfaces;
    for (Object* object : Model::Operations::GetSelectionObjectsOperation::Run(project)) {
        for (const Surface& surface : GetSurfaces(*object)) {
            if (surface.role == role) surfaces.push_back({object, surface.material, FindPicture(*surface.material)});
        }
    }
    Model::Operations::SetMaterialOperation::Run(project, StateFilter::Selected, changed.get(), role);
    // If two of three surfaces had a picture laid by hand, those two get their own matrix back,
    // and the third has the picture fitted to its bounds.
    for (const auto& [object, surface, place] : surfaces) {
        if (place) {
            surface->MappingTransformation.Set(*place);
            surface->MappingStyle.Set(MaterialProperty::MappingStyles::Manual);
        } else {
            // What has a front is read from there, wherever that leads.
            surface->FitPicture(GetBounds(*surface), HasFront(*object) ? Matrix4f() : object->Transformation);
        }
    }
}

} // namespace UI::Support
