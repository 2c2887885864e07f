#pragma once

#include "Model/Base/StoredObject.h"
#include "Model/Base/Surfaces/Body.h"

namespace Model::Base {

/// A horizontal mirror, such as a shiny stage floor, centred on its origin.
class ReflectionPlane final : public StoredObject<ReflectionPlane> {
  public:
    static constexpr uint32_t ClassCode = 0x4F0000;
    static constexpr auto VisitorOperation = &ProjectVisitor::VisitReflectionPlane;

    explicit ReflectionPlane(Project* project)
        : StoredObject(ObjectType::ReflectionPlane, project, ClassCode) {}
    /// With its body; one that was made by hand gets it from RebuildBody.
    static std::unique_ptr<ReflectionPlane> Create(Project* project);

    DocumentProperty<float> Width{this, 0x4F0001, 12.0f}; ///< along X
    DocumentProperty<float> Depth{this, 0x4F0002, 8.0f};  ///< along Z
    DocumentNodeProperty<Base::Body> Body{this, 0x4F0003, std::make_unique<Base::Body>(GetProject())};

    void RebuildBody();

    void NotifyPropertyChanged(uint32_t property, Change change) override;
    std::unique_ptr<Object> Clone(Project* target) const override;
    BoundingBox GetExtent(const ExtentView& view) const override;

    bool CanWriteStream(const ProjectSerializationContext& context) const override;
    void StreamFields(StreamArchive& archive);
    void FinishReading() { RebuildBody(); }
};

} // namespace Model::Base
