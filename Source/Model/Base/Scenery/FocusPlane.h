#pragma once

#include "Model/Base/StoredObject.h"
#include "Model/Base/Surfaces/ObjectBody.h"

namespace Model::Base {

/// A horizontal plane, centred on its origin, on which the light of the rig is judged, such as the acting area.
class FocusPlane final : public StoredObject<FocusPlane> {
  public:
    static constexpr uint32_t ClassCode = 0x4C0000;
    static constexpr auto VisitorOperation = &ProjectVisitor::VisitFocusPlane;

    explicit FocusPlane(Project* project)
        : StoredObject(ObjectType::FocusPlane, project, ClassCode) {}
    /// With its body; one that was made by hand gets it from RebuildBody.
    static std::unique_ptr<FocusPlane> Create(Project* project);

    DocumentProperty<float> Width{this, 0x4C0001, 12.0f}; ///< along X
    DocumentProperty<float> Depth{this, 0x4C0002, 8.0f};  ///< along Z
    // The distances between the lines that plots draw.
    DocumentProperty<float> GridWidth{this, 0x4C0003, 1.0f};
    DocumentProperty<float> GridDepth{this, 0x4C0004, 1.0f};
    DocumentNodeProperty<Base::Body> Body{this, 0x4C0005, std::make_unique<Base::Body>(GetProject())};

    void RebuildBody();

    void NotifyPropertyChanged(uint32_t property, Change change) override;
    std::unique_ptr<Object> Clone(Project* target) const override;
    BoundingBox GetExtent(const ExtentView& view) const override;
    std::vector<ObjectBody> GetBodies() override;

    bool CanWriteStream(const ProjectSerializationContext& context) const override;
    void StreamFields(StreamArchive& archive);
    void FinishReading();
};

} // namespace Model::Base
