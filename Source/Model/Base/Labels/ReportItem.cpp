/*
 * Copies, places and streams a report item, whose content is a few plain texts and numbers.
 * Nothing is drawn for it, so its extent is a single point.
 */
#include "Model/Base/Labels/ReportItem.h"

#include "Model/Base/ProjectVisitor.h"

namespace Model::Base {

using Core::Types::Composite::BoundingBox;

void ProjectVisitor::VisitReportItem(ReportItem* item) {
    VisitObject(item);
}

BoundingBox ReportItem::GetExtent(const ExtentView& view) const {
    BoundingBox box;
    box.Include(GetViewTransformation(view).GetTranslation());
    return box;
}

std::unique_ptr<Object> ReportItem::Clone(Project* target) const {
    auto copy = std::make_unique<ReportItem>(target);
    copy->CopyProperties(*this, CopyTypeData | CopyState);
    // The item's own properties are named one by one; a new one has to be added here and in
    // StreamFields.
    CopyValues(*copy, *this, &ReportItem::Category, &ReportItem::FirstText, &ReportItem::SecondText,
               &ReportItem::FirstNumber, &ReportItem::SecondNumber, &ReportItem::ThirdNumber);
    return copy;
}

bool ReportItem::CanWriteStream(const ProjectSerializationContext& context) const {
    return context.targetVersion >= 240000002;
}

void ReportItem::StreamFields(StreamArchive& archive) {
    WithValue(Category, archive.IsReading(), [&](int32_t& category) {
        // Where the target version has no category 2, it is written as 1; 0 and 1 stay as they
        // are.
        if (!archive.IsReading() && !archive.Since(2022000012)) category = std::min(category, 1);
        archive(category);
    });
    archive(FirstText);
    archive(SecondText);
    archive.Since(2019000016, Location);
    archive.Since(240000015, FirstNumber);
    archive(SecondNumber);
    archive(ThirdNumber);
}

} // namespace Model::Base
