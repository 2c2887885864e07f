#pragma once

#include "Model/Base/Labels/Annotation.h"
#include "Model/Base/StoredObject.h"
#include "Model/Wizards/FieldList.h"

namespace Model::Wizards {

/// An object that makes its geometry from a few parameters, anew whenever one of them changes. Objects of the same
/// parameters share it.
///
/// A kind derives from WizardOf, declares its parts and parameters, and builds the geometry of each part. Enter it in
/// WizardFactory.cpp.
class Wizard : public Base::Object {
  public:
    using Expression = Core::Types::Expression;
    using Surfaces = WizardPart::Surfaces;
    using Part = Base::DocumentNodeProperty<WizardPart>;
    using BodyModelBuilder = Base::BodyModelBuilder;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    /// Of all kinds that have none of their own.
    static constexpr auto VisitorOperation = &Base::ProjectVisitor::VisitWizard;

    Wizard(Base::Project* project, uint32_t classCode, uint32_t kind);

    Base::DocumentNodeProperty<Base::Annotation> UnitAnnotation{this, 0x1E0004,
                                                                std::make_unique<Base::Annotation>(this)};

    /// The kind's number in streams.
    uint32_t GetKind() const { return kind_; }
    const std::vector<WizardPart*>& GetParts() const { return parts_; }
    const std::vector<ParameterBase*>& GetParameters() const { return parameters_; }
    /// For use before the object is attached, which does it too.
    virtual void BuildBody();

    Base::Annotation* GetLabel() const override { return UnitAnnotation.Get(); }
    void Attach(Base::DocumentNode* parent, bool restoring, bool silent) override;
    void NotifyPropertyChanged(uint32_t property, Base::Change change) override;
    void NotifyChildChanged(Base::DocumentNode* child, uint32_t property, Base::Change change) override;
    void Dump(const String& source, uint32_t indent) const override;
    bool AcceptChildren(Base::ProjectVisitor& visitor) override;
    void CopyProperties(const Object& source, uint32_t flags) override;
    BoundingBox GetExtent(const Base::ExtentView& view) const override;
    void CollectGeometry(Base::GeometryCollector& collector) const override;
    std::vector<Base::ObjectBody> GetBodies() override;

    void TransformMaterialMapping(const Matrix4f& matrix, bool undoable) override;
    void SetMaterialMappingTransformation(const Matrix4f& matrix, bool undoable) override;
    void ResetMaterialMappingTransformation(bool undoable) override;
    BoundingBox GetMaterialMappingExtent(const Base::MappingRegion* region) const override;
    Matrix4f GetDefaultMaterialMapping(const Base::Material& material) const override;

    void StreamFields(Base::StreamArchive& archive);
    void TreeFields(Base::TreeArchive& archive);

  protected:
    // For the initialisers of a kind's parts, in the order in which their materials are stored.

    /// The only part that the user gives a material.
    Part AddCommonPart(uint32_t identifier, Surfaces surface = Surfaces::MappedMaterial,
                       const MaterialKeys& keys = {.material = u"Material"});
    /// One of several, by its phrase.
    Part AddPart(uint32_t identifier, const char16_t* name, Surfaces surface, const MaterialKeys& keys);
    Part AddFixedPart(uint32_t identifier, const FixedLook& look);

    /// All parameters, then the materials; for kinds with another record.
    virtual void Fields(FieldList& list);
    /// What tells shapes of this kind apart: the parameters that shape it, in the order of their identifiers.
    virtual void AddShape(Base::GeometryKey& key) const;
    virtual void Build(BodyModelBuilder& builder, const WizardPart& part) const = 0;

    void CopyParameters(const Wizard& source);
    void WriteTypeCode(Base::ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;

  private:
    friend class ParameterBase;
    Part AddPart(uint32_t identifier, std::unique_ptr<WizardPart> part);
    /// Visits the materials that the user may place on their parts.
    template<class F>
    void ForEachMapping(F&& visit) const;

    const uint32_t kind_;
    std::vector<WizardPart*> parts_;
    std::vector<ParameterBase*> parameters_;
};

} // namespace Model::Wizards
