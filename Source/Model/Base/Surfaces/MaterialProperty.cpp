#include "Model/Base/Surfaces/MaterialProperty.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/Surfaces/MappingRegion.h"

namespace Model::Base {

using namespace Core;
using Types::Composite::BoundingBox;
using Types::Composite::Vector3f;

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
