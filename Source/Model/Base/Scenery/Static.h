#pragma once

#include "Model/Base/Labels/Annotation.h"
#include "Model/Base/StoredObject.h"
#include "Model/Base/Surfaces/ObjectBody.h"

namespace Model::Base {

/// Fixed geometry that came from a drawing or a model, such as the walls of a venue. Unlike other objects it stores its
/// model, which others may share.
class Static final : public StoredObject<Static> {
  public:
    static constexpr uint32_t ClassCode = 0x80000;
    static constexpr auto TreeName = u"Static";
    static constexpr auto VisitorOperation = &ProjectVisitor::VisitStatic;

    explicit Static(Project* project);

    DocumentProperty<float> DrawingUnit{this, 0x80002, 1.0f}; ///< metres; the body's scale follows it
    DocumentProperty<String> DrawingName{this, 0x80003};
    DocumentProperty<String> DrawingBlock{this, 0x80004};
    DocumentProperty<Matrix4f> DrawingBlockRotation{this, 0x80005};
    MaterialProperty Material{this, 0x80006};
    DocumentNodeProperty<Base::Body> Body{this, 0x80007, std::make_unique<Base::Body>(GetProject())};
    DocumentNodeProperty<Annotation> UnitAnnotation;

    Annotation* GetLabel() const override { return UnitAnnotation.Get(); }
    void NotifyPropertyChanged(uint32_t property, Change change) override;
    void NotifyChildChanged(DocumentNode* child, uint32_t property, Change change) override;
    std::unique_ptr<Object> Clone(Project* target) const override;
    void Dump(const String& source, uint32_t indent) const override;
    bool AcceptChildren(ProjectVisitor& visitor) override;
    void CopyProperties(const Object& source, uint32_t flags) override;
    BoundingBox GetExtent(const ExtentView& view) const override;
    std::vector<ObjectBody> GetBodies() override;
    void CollectGeometry(GeometryCollector& collector) const override { Body->CollectGeometry({}, collector); }

    void TransformMaterialMapping(const Matrix4f& matrix, bool undoable) override;
    void SetMaterialMappingTransformation(const Matrix4f& matrix, bool undoable) override;
    void ResetMaterialMappingTransformation(bool undoable) override;
    BoundingBox GetMaterialMappingExtent(const MappingRegion* region) const override;

    // Surfaces without a material are given one, so a model with several becomes a group of statics.
    static std::unique_ptr<Object> ReadStream(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                                              Project* project);
    static std::unique_ptr<Object> ReadTree(ProjectDeserializationContext& context, const BlockTree& node,
                                            Project* project);
    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);
    void FinishReading();

  private:
    static std::unique_ptr<Object> Convert(ProjectDeserializationContext& context, std::unique_ptr<Static> object);
    void SetBlockMaterial(ProjectDeserializationContext& context, const BodyModel::PolygonBlock& block);
    std::unique_ptr<Object> SplitIntoGroup(ProjectDeserializationContext& context);

    // Of surfaces in old files, where it wasn't part of their material.
    float transparency_ = 0;
};

} // namespace Model::Base
