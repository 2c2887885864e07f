#pragma once

#include "Model/Base/Surfaces/Material.h"

namespace Model::Base {

class MappingRegion;
class ProjectVisitor;

/// The material of an object or of a part of one, and how its textures lie on the surface. All three properties have
/// the identifier that the owner gives, so any change is one of the owner's material.
///
/// Owners store it as one of their fields, in a tree under a key of their own, and lead visitors on to it.
class MaterialProperty {
  public:
    using BoundingBox = Core::Types::Composite::BoundingBox;
    using Matrix4f = Core::Types::Composite::Matrix4f;

    /// Along the model's texture coordinates, or along the position on the surface through the inverse of
    /// MappingTransformation.
    enum class MappingStyles : uint32_t { Automatic, Manual };

    MaterialProperty(ProjectItem* owner, uint32_t identifier)
        : Material(owner, identifier)
        , MappingStyle(owner, identifier, MappingStyles::Automatic)
        , MappingTransformation(owner, identifier) {}

    DocumentNodeProperty<Base::Material> Material;
    DocumentProperty<MappingStyles> MappingStyle;
    DocumentProperty<Matrix4f> MappingTransformation;

    /// Takes a copy of the material, or with null none, and sees to it that the project lists the material.
    void SetMaterial(const Base::Material* material, bool undoable);
    /// From the same place of another object, without undo.
    void CopyFrom(const MaterialProperty& source);

    // Where the textures of an object lie in the scene. The matrix places the object there.
    Matrix4f GetMappingInScene(const Matrix4f& placement) const { return MappingTransformation.Get() * placement; }
    /// Lays a picture over the whole of a flat body, which the matrix places in the scene. On others it repeats, so
    /// nothing happens.
    void FitPicture(const BoundingBox& body, const Matrix4f& placement);
    /// Keeps it there when the body gets another size.
    void RefitPicture(const BoundingBox& before, const BoundingBox& after, bool undoable);
    /// From then on the mapping is manual. Nothing happens without a material.
    void SetMappingInScene(const Matrix4f& placement, const Matrix4f& mapping, bool undoable);
    /// Around the region of the pictures, or with null around all of them; empty without a material.
    BoundingBox GetMappingExtent(const Matrix4f& placement, const MappingRegion* region) const;

    void Accept(ProjectVisitor& visitor) const;

    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);

  private:
    Project* GetProject() const { return static_cast<ProjectItem*>(Material.GetOwner())->GetProject(); }
};

} // namespace Model::Base
