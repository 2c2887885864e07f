#pragma once

#include "Model/Base/StoredObject.h"

namespace Model::Base {

/// Equipment that reports count though it has no shape in the scene; they decide what its texts and numbers mean.
class ReportItem final : public StoredObject<ReportItem> {
  public:
    static constexpr uint32_t ClassCode = 0x480000;
    static constexpr auto VisitorOperation = &ProjectVisitor::VisitReportItem;

    explicit ReportItem(Project* project)
        : StoredObject(ObjectType::ReportItem, project, ClassCode) {}

    DocumentProperty<int32_t> Category{this, 0x480001, 1}; ///< 0, 1 or 2
    DocumentProperty<String> FirstText{this, 0x480002, String::Empty()};
    DocumentProperty<String> SecondText{this, 0x480003, String::Empty()};
    DocumentProperty<int32_t> FirstNumber{this, 0x480005, 1};
    DocumentProperty<int32_t> SecondNumber{this, 0x480006, 0};
    DocumentProperty<int32_t> ThirdNumber{this, 0x480007, 0};

    std::unique_ptr<Object> Clone(Project* target) const override;
    /// The point where it stands.
    BoundingBox GetExtent(const ExtentView& view) const override;

    bool CanWriteStream(const ProjectSerializationContext& context) const override;
    void StreamFields(StreamArchive& archive);
};

} // namespace Model::Base
