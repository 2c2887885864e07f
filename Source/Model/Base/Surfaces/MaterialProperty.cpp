/*
 * Gives a surface its material and lays the picture on it. A mapping is a matrix from the picture,
 * 0 to 1 in both directions, to the body; in products the matrix applied first stands on the left.
 * FitPicture and RefitPicture take the mapping from FindFit, SetMappingInScene derives it from one
 * given in the scene. The surface owns its material, and without one it stores no mapping either.
 */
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
/// other bodies: there it repeats. Walls are read from where their thin axis leads, or with -1 from the other side.
static std::optional<Matrix4f> FindFit(const BoundingBox& bounds, float side) {
    constexpr float Flat = 0.25f; // thickness, by the smaller side
    const Vector3f size = bounds.GetSize(), from = bounds.minimum, to = bounds.maximum;
    auto isFlat = [](float thickness, float a, float b) {
        // A wall of 4 by 2 may be up to 0.5 thick. As both sides must be above 0, at most one of
        // the three tests below can hold, so their order doesn't matter.
        return thickness <= std::min(a, b) * Flat && a > 0 && b > 0;
    };
    if (isFlat(size.z, size.x, size.y)) {
        // For a body from x -2 to 2 the picture runs from -2 to 2; with side -1 it starts at 2 and
        // runs back to -2.
        const float start = side > 0 ? from.x : to.x;
        return Matrix4f{{side * size.x, 0, 0, 0, 0, size.y, 0, 0, 0, 0, side, 0, start, from.y, 0, 1}};
    }
    if (isFlat(size.y, size.x, size.z)) {
        // The bottom of the picture lies at the largest z and its top at the smallest. The side
        // plays no part here.
        return Matrix4f{{size.x, 0, 0, 0, 0, 0, -size.z, 0, 0, 1, 0, 0, from.x, 0, to.z, 1}};
    }
    if (isFlat(size.x, size.y, size.z)) {
        const float start = side > 0 ? to.z : from.z;
        return Matrix4f{{0, 0, -side * size.z, 0, 0, size.y, 0, 0, side, 0, 0, 0, 0, from.y, start, 1}};
    }
    return std::nullopt;
}

void MaterialProperty::SetMaterial(const Base::Material* material, bool undoable) {
    Project* project = GetProject();
    std::unique_ptr<Base::Material> copy;
    // A null material leaves the copy null, which clears the property.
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
    // A placement without an inverse, such as one scaled to 0, leaves the mapping as it was.
    // Otherwise the product leads from the picture to the scene and from there back to the body.
    if (!Material || !fromScene.Invert()) return;
    MappingTransformation.Set(mapping * fromScene, undoable);
    if (MappingStyle == MappingStyles::Automatic) MappingStyle.Set(MappingStyles::Manual, undoable);
}

void MaterialProperty::FitPicture(const BoundingBox& body, const Matrix4f& placement) {
    const Vector3f axis = placement.GetAxis(body.GetSize().x < body.GetSize().z ? 0 : 2).Normalized();
    const Vector3f centre = Vector3f::TransformBy(body.GetCentre(), placement);
    // Walls that lead neither to the middle of the stage nor to the seats are read from their other side.
    const bool isWall = std::abs(axis.y) < 0.7f;
    // The sum is above 0 when the axis points away from the origin. A wall centred at z -5 with
    // its axis towards -z gives 5 and is read from the other side; with its axis towards +z it
    // gives -5 and is not.
    const bool isAway = isWall && axis.x * centre.x + axis.z * centre.z > 0.01f && axis.z < 0.1f;
    const std::optional<Matrix4f> fit = FindFit(body, isAway ? -1 : 1);
    if (!fit) return;
    MappingTransformation.Set(*fit);
    MappingStyle.Set(MappingStyles::Manual);
}

void MaterialProperty::RefitPicture(const BoundingBox& before, const BoundingBox& after, bool undoable) {
    if (!Material || MappingStyle != MappingStyles::Manual) return;
    auto isClose = [](float a, float b) { return std::abs(a - b) < 1e-4f; }; // mirroring rounds
    for (float side : {1.0f, -1.0f}) {
        // The side that FitPicture chose isn't kept, so both are tried. A mapping that no longer
        // equals the old fit was set otherwise and stays, as does that of a body that is flat no
        // more.
        const std::optional<Matrix4f> old = FindFit(before, side), fit = FindFit(after, side);
        if (old && fit && std::ranges::equal(old->m, MappingTransformation.Get().m, isClose))
            return MappingTransformation.Set(*fit, undoable);
    }
}

BoundingBox MaterialProperty::GetMappingExtent(const Matrix4f& placement, const MappingRegion* region) const {
    if (!Material) return {};
    MappingRegion::NormalizedRect rect{0, 0, 1, 1, true};
    if (region) rect = region->GetNormalizedRect();
    Matrix4f toScene = GetMappingInScene(placement);
    BoundingBox extent;
    // All four corners count, as the placement may turn the picture. A region over the upper half
    // has top 0 and bottom 0.5, which gives y 1 and 0.5.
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
    // Nothing follows the flag when there is no material, so reading on would take the next
    // record's data.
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
        // The clone keeps the identifier, so the next object with this material finds it listed
        // and adds no second one. The list gets a copy because the surface takes the one just
        // read.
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
