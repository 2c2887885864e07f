/*
 * Reads reports from streams and block trees, and tells listeners when the content of one changes.
 * Streams since FirstWithTables hold the tables themselves; older streams and all trees go through
 * OldReport, which builds tables from their settings. Changes in the report or its children are
 * passed on first, and those that count are then raised again as ContentChanged.
 */
#include "Model/Reports/Report.h"

#include "Model/Base/Project/Project.h"
#include "Model/Reports/OldReport.h"

namespace Model::Reports {

using namespace Core;

void Report::NotifyPropertyChanged(uint32_t property, Base::Change change) {
    Stored::NotifyPropertyChanged(property, change);
    // This call comes back here with ContentChanged, which therefore must not count as an own
    // property, or it would never end.
    if (IsAttached() && IsOwnProperty(property)) NotifyPropertyChanged(ContentChanged, change);
}

void Report::NotifyChildChanged(DocumentNode* child, uint32_t property, Base::Change change) {
    Stored::NotifyChildChanged(child, property, change);
    // Of a table each own property counts, of a column only its text, of a sorting column only its
    // direction.
    bool isContent = false;
    if (Base::As<ReportTable>(child)) {
        isContent = child->IsOwnProperty(property);
    } else if (auto* column = Base::As<ReportColumn>(child)) {
        isContent = property == column->Text.GetIdentifier();
    } else if (auto* sorting = Base::As<ReportSortingColumn>(child)) {
        isContent = property == sorting->Direction.GetIdentifier();
    }
    if (IsAttached() && isContent) NotifyPropertyChanged(ContentChanged, change);
}

void Report::CommonFields(Base::StreamArchive& archive) {
    // Streams between 2019001000 and FirstWithTables hold just an identifier here; still older
    // ones begin with the name.
    if (archive.Since(FirstWithTables)) {
        archive.Item(*this);
    } else if (archive.Since(2019001000)) {
        archive.Identifier(*this);
    }
    archive(Name);
    archive(GeneralText);
    archive.Reference(Layers, GetProject()->FilterSets);
    archive.Since(2020000005, PageBreak);
}

void Report::StreamFields(Base::StreamArchive& archive) {
    if (archive.Since(FirstWithTables)) {
        CommonFields(archive);
        archive.Items(Tables);
        return;
    }
    OldReport::Kinds kind{};
    archive(kind);
    // The number comes straight from the file: 3 is Grouped, 4 and above fail before anything else
    // is read by a wrong layout.
    if (kind > OldReport::Kinds::Grouped) return archive.SetFailed();
    CommonFields(archive);
    OldReport settings(kind);
    settings.StreamFields(archive);
    // Settings read only in part make no tables.
    if (!archive.HasFailed()) settings.AddTables(*this);
}

std::unique_ptr<Report> Report::ReadTree(Base::ProjectDeserializationContext& context, const IO::BlockTree& node,
                                         Base::Project* project) {
    std::optional<OldReport::Kinds> kind = OldReport::FindKind(node.GetName());
    if (!kind) return nullptr;
    auto report = std::make_unique<Report>(project);
    Base::TreeArchive archive(context, node, project);
    archive(u"Name"_s, report->Name);
    archive(u"GeneralText"_s, report->GeneralText);
    archive.Reference(u"Layers"_s, report->Layers, project->FilterSets);
    OldReport settings(*kind);
    settings.TreeFields(archive);
    // Checked once for all the fields above. The unfinished report is deleted on return, and the
    // caller gets null just as for an unknown node name.
    if (archive.HasFailed()) return nullptr;
    settings.AddTables(*report);
    return report;
}

} // namespace Model::Reports
