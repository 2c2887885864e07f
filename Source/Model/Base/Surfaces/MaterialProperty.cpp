#include "Model/Base/Surfaces/MaterialProperty.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/Surfaces/MappingRegion.h"

#include <optional>

namespace Model::Base {

using namespace Core;
using Types::Composite::BoundingBox;
using Types::Composite::Matrix4f;
using Types::Composite::Vector3f;

/// From a picture to the surface of a flat body that it fills, upright or with its top away from the audience. None for
/// other bodies: there it repeats.
static std::optional<Matrix4f> FindFit(const BoundingBox& bounds) {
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

void MaterialProperty::SetMaterial(const Base::Material* material, bool undoable) {
    Project* project = GetProject();
    std::unique_ptr<Base::Material> copy;
    if (material) copy = project ? project->FindOrCreateMaterial(*material, undoable) : material->Clone(nullptr);
    Material.Set(std::move(copy), undoable);
}

void MaterialProperty::CopyFrom(const MaterialProperty& source) {
    SetMaterial(source.Material.Get(), false);
    MappingStyle.Set(source.MappingStyle, false);
    MappingTransformation.Set(source.MappingTransformation, false);
}

void MaterialProperty::SetMappingInScene(const Matrix4f& placement, const Matrix4f& mapping, bool undoable) {
    Matrix4f fromScene = placement;
    if (!Material || !fromScene.Invert()) return;
    MappingTransformation.Set(mapping * fromScene, undoable);
    if (MappingStyle == MappingStyles::Automatic) MappingStyle.Set(MappingStyles::Manual, undoable);
}

void MaterialProperty::FitPicture(const BoundingBox& body) {
    const std::optional<Matrix4f> fit = FindFit(body);
    if (!fit) return;
    MappingTransformation.Set(*fit);
    MappingStyle.Set(MappingStyles::Manual);
}

void MaterialProperty::RefitPicture(const BoundingBox& before, const BoundingBox& after, bool undoable) {
    if (!Material || MappingStyle != MappingStyles::Manual || FindFit(before) != MappingTransformation.Get()) return;
    if (const std::optional<Matrix4f> fit = FindFit(after)) MappingTransformation.Set(*fit, undoable);
}

BoundingBox MaterialProperty::GetMappingExtent(const Matrix4f& placement, const MappingRegion* region) const {
    if (!Material) return {};
    MappingRegion::NormalizedRect rect{0, 0, 1, 1, true};
    if (region) rect = region->GetNormalizedRect();
    Matrix4f toScene = GetMappingInScene(placement);
    BoundingBox extent;
    for (float x : {rect.left, rect.right}) {
        // Pictures are measured from the top.
        for (float y : {rect.top, rect.bottom}) extent.Include(Vector3f::TransformBy({x, 1 - y, 0}, toScene));
    }
    return extent;
}

void MaterialProperty::Accept(ProjectVisitor& visitor) const {
    if (Material && visitor.GetScope() == ProjectVisitor::Scope::Project) visitor.VisitMaterial(Material.Get());
}

void MaterialProperty::StreamFields(StreamArchive& archive) {
    bool hasMaterial = bool(Material);
    archive(hasMaterial);
    if (!hasMaterial) return;
    if (!archive.IsReading()) {
        Material->WriteStream(archive.GetWritingContext(), archive.GetWriter());
    } else if (auto material =
                   Base::Material::ReadStream(archive.GetReadingContext(), archive.GetReader(), GetProject())) {
        Material.Set(std::move(material), false);
    } else {
        return;
    }
    archive(MappingStyle);
    archive(MappingTransformation);
}

void MaterialProperty::TreeFields(TreeArchive& archive) {
    if (!archive.IsReading()) {
        if (!Material) return;
        Material->WriteTree(archive.GetWritingContext(), archive.GetWritableNode());
    } else {
        const auto* node = archive.GetNode().FindChild(Core::Types::String::FromLiteral(Base::Material::TreeName));
        if (!node) return;
        auto material = Base::Material::ReadTree(archive.GetReadingContext(), *node, GetProject());
        if (!material) return;
        // Such files need not list their materials.
        Project* project = GetProject();
        if (project && !archive.Since(SoftwareVersion::FirstBinary) &&
            !project->Materials.FindItem(material->GetIdentifier())) {
            project->Materials.Add(material->Clone(project));
        }
        Material.Set(std::move(material), false);
    }
    archive(u"MappingStyle"_s, MappingStyle);
    archive(u"MappingTransformation"_s, MappingTransformation);
}

} // namespace Model::Base
