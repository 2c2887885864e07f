/*
 * Reads the settings of reports from before there were tables, and builds tables that list the
 * same. An object serves one kind: StreamFields or TreeFields fills the settings first, then
 * AddTables turns them into one table, or for equipment into one for each source of the included
 * sections. Settings that were not read keep the defaults of the header, and AddTables works with
 * those.
 */
#include "Model/Reports/OldReport.h"

#include "Model/Base/Project/Project.h"

namespace Model::Reports {

using namespace Core;

std::optional<OldReport::Kinds> OldReport::FindKind(const String& nodeName) {
    // The index becomes the kind, so the order has to be that of Kinds: "FixturesReport" at 1
    // gives Fixtures. Grouped has no name here, so a tree never yields it.
    constexpr const char16_t* Names[] = {u"EquipmentReport", u"FixturesReport", u"FrameListsReport"};
    for (uint32_t kind = 0; kind < std::size(Names); ++kind) {
        if (nodeName == Names[kind]) return Kinds(kind);
    }
    return std::nullopt;
}

// --- settings ---

void OldReport::StreamFields(Base::StreamArchive& archive) {
    switch (kind_) {
    case Kinds::Equipment:
        // Six pairs of flag and heading follow one another in the order of Sections.
        for (Section& section : sections_) {
            archive(section.isIncluded);
            // Archives older than 240000001 hold one more string between the flag and the heading
            // of the last section. No setting takes it, but skipping this step would shift all
            // that follows.
            if (&section == &sections_[OtherSection] && !archive.Since(240000001)) archive.Constant(String());
            archive(section.heading);
        }
        break;
    case Kinds::Fixtures:
        // The order of these lines is the layout of the stream, not that of the versions:
        // has10009_ came later than its neighbours, yet stands between them. Sorting the lines
        // would misread old archives.
        archive(sortKey_);
        archive.Since(240000002, has10006_);
        archive.Since(2019000017, has10009_);
        archive.Since(240000002, has10005_);
        archive.Since(240000002, has4_);
        archive.Since(240000002, has10007_);
        archive.Since(240000002, has10008_);
        archive.Since(240000006, has1000A_);
        archive(withNotesOnly_);
        archive(includeNotes_);
        break;
    case Kinds::FrameLists:
        break;
    case Kinds::Grouped:
        archive(includeTrusses_);
        break;
    }
}

void OldReport::TreeFields(Base::TreeArchive& archive) {
    if (kind_ == Kinds::Equipment) {
        // In the order of Sections, as the index picks the section. The third one gives the keys
        // "IncludeGobos" and "GobosText".
        constexpr const char16_t* Names[] = {u"Fixtures", u"Filters", u"Gobos", u"Accessories", u"Trusses", u"Others"};
        for (size_t i = 0; i < std::size(sections_); ++i) {
            archive.Bool32(u"Include"_s + Names[i], sections_[i].isIncluded);
            archive(String::FromLiteral(Names[i]) + u"Text", sections_[i].heading);
        }
    } else if (kind_ == Kinds::Fixtures) {
        // A tree says nothing about the optional columns, so their flags keep the defaults:
        // has10009_, has4_, has10007_ and has10008_ are on, the other three off.
        archive(u"SortKey"_s, sortKey_);
        archive.Bool32(u"WithNotesOnly"_s, withNotesOnly_);
        archive.Bool32(u"IncludeNotes"_s, includeNotes_);
    }
}

// --- tables ---

namespace {

using Codes = std::vector<uint32_t>;

// The codes that describe one table. Lists that a caller does not name stay empty, and designated
// initializers have to follow the order of these members.
struct TableForm {
    Codes sources;
    Codes columns;
    Codes grouping = {};
    Codes sorting = {};
    Codes filtering = {};
};

ReportTable::Kinds ToKinds(const Codes& codes) {
    ReportTable::Kinds kinds;
    kinds.AppendRange(codes.data(), codes.size());
    return kinds;
}

// Fills the table completely before the report takes ownership of it, so the report never holds a
// half-built one. Columns and sorting columns are nodes of their own, made in the order of their
// codes; the other lists are loaded as plain values.
void AddTable(Report& report, const TableForm& form, const Types::String& text = Types::String::Empty()) {
    Base::Project* project = report.GetProject();
    auto table = std::make_unique<ReportTable>(project);
    table->Sources.Load(ToKinds(form.sources));
    table->Grouping.Load(ToKinds(form.grouping));
    table->Filtering.Load(ToKinds(form.filtering));
    table->Text.Load(text);
    for (uint32_t kind : form.columns) table->Columns.Add(std::make_unique<ReportColumn>(project, kind));
    for (uint32_t kind : form.sorting) table->Sorting.Add(std::make_unique<ReportSortingColumn>(project, kind));
    report.Tables.Add(std::move(table));
}

} // namespace

void OldReport::AddTables(Report& report) const {
    switch (kind_) {
    case Kinds::Equipment:
        AddEquipmentTables(report);
        break;
    case Kinds::Fixtures:
        AddFixtureTable(report);
        break;
    case Kinds::FrameLists:
        AddTable(report,
                 {.sources = {0x20000}, .columns = {0x20001, 0x20002, 2}, .grouping = {0x20001}, .sorting = {0x20002}});
        break;
    case Kinds::Grouped: {
        TableForm form{.sources = {0x10000, 0x90000, 0x40000},
                       .columns = {4, 0xF000, 1, 2, 0x10006, 5, 6},
                       .grouping = {4},
                       .sorting = {1, 2},
                       .filtering = {4}};
        // Goes to the front, so the sources are then 0x30000, 0x10000, 0x90000 and 0x40000.
        if (includeTrusses_) form.sources.insert(form.sources.begin(), 0x30000);
        AddTable(report, form);
        break;
    }
    }
}

void OldReport::AddEquipmentTables(Report& report) const {
    // One row makes one table, in this order. OtherSection has three rows, so its flag switches
    // three tables, and each gets the same heading: with all six sections included there are eight
    // tables.
    const struct {
        Sections section;
        uint32_t source;
        Codes columns;
        Codes sorting;
    } tables[] = {{FixtureSection, 0x10000, {0xF000, 2, 0x10006, 5, 6}, {2}},
                  {FilterSection, 0x60000, {0xF000, 2, 3}, {2, 3}},
                  {GoboSection, 0x70000, {0xF000, 2, 3}, {2, 3}},
                  {AccessorySection, 0x50000, {0xF000, 2, 3}, {2, 3}},
                  {TrussSection, 0x30000, {0xF000, 2, 5}, {2}},
                  {OtherSection, 0x90000, {0xF000, 1, 2, 5, 6}, {2}},
                  {OtherSection, 0xA0000, {0xF000, 2, 0x1000E, 5}, {2}},
                  {OtherSection, 0x40000, {0xF000, 1, 2, 5, 6}, {2}}};
    for (const auto& table : tables) {
        const Section& section = sections_[table.section];
        if (!section.isIncluded) continue;
        AddTable(report, {.sources = {table.source}, .columns = table.columns, .sorting = table.sorting},
                 section.heading);
    }
}

void OldReport::AddFixtureTable(Report& report) const {
    constexpr uint32_t notes = 0x1000B;
    // The rows stand in the order in which the columns appear. With the default settings the table
    // gets 0x10001, 0x10002, 2, 0x10009, 0x10003, 0x10004, 4, 0x10007, 0x1000D and 0x10008.
    const struct {
        bool isShown;
        Codes columns;
    } parts[] = {{true, {0x10001, 0x10002, 2}},
                 {includeNotes_ || withNotesOnly_, {notes}},
                 {has10006_, {0x10006}},
                 {has10009_, {0x10009}},
                 {true, {0x10003, 0x10004}},
                 {has10005_, {0x10005}},
                 {has4_, {4}},
                 {has1000A_, {0x1000A}},
                 {has10007_, {0x10007, 0x1000D}},
                 {has10008_, {0x10008}}};
    // Indexed by sortKey_. The second code settles ties of the first: key 2 sorts by 2, then by
    // 0x10004. Only key 3 starts with 0x10004 and needs another one to follow.
    const Codes sorting[] = {{0x10001, 0x10004}, {0x10002, 0x10004}, {2, 0x10004},      {0x10004, 0x10002},
                             {0x10003, 0x10004}, {4, 0x10004},       {0x10009, 0x10004}};
    TableForm form{.sources = {0x10000}, .columns = {}};
    for (const auto& part : parts) {
        if (part.isShown) form.columns.insert(form.columns.end(), part.columns.begin(), part.columns.end());
    }
    // The key comes unchecked from the file. Anything above 6 leaves the table unsorted instead of
    // reading past the array.
    if (sortKey_ < std::size(sorting)) form.sorting = sorting[sortKey_];
    // The filter works on the notes, and the same flag has already added their column above, even
    // when includeNotes_ is off.
    if (withNotesOnly_) form.filtering = {notes};
    AddTable(report, form);
}

} // namespace Model::Reports
