/*
 * Reads and writes reports in the binary layouts of many versions and reads them from block trees,
 * checking which kinds of columns, sources, sorting and filtering come out. Records for single
 * layouts are put together by hand, while PassThrough and ExpectStable write for a version and
 * read that again. The project of the fixture owns the filter set that reports use as their
 * layers, as a binary record holds just its identifier.
 */
#include "Model/Reports/Report.h"

#include "Model/Base/Project/Project.h"
#include "Model/ChangeCounter.h"
#include "Model/Record.h"

namespace Model::Reports {
namespace {

using namespace Core;
using Base::SoftwareVersion::Current;
using Types::Uuid;
using Codes = std::vector<uint32_t>;

class ReportTest : public testing::Test {
  protected:
    void SetUp() override { project->FilterSets.Add(std::make_unique<Base::FilterSet>(project.get())); }

    static Codes ToCodes(const ReportTable::Kinds& kinds) { return {kinds.begin(), kinds.end()}; }
    template<class Column>
    static Codes ToCodes(const Base::DocumentNodeList<Column>& columns) {
        Codes codes;
        for (const Column* column : columns) codes.push_back(column->Kind);
        return codes;
    }
    // The length in front counts bytes, not codes: two codes are stored as 8 and then the codes
    // themselves.
    static Record List(const Codes& codes) {
        Record list(uint32_t(codes.size() * 4));
        for (uint32_t code : codes) list.Add(code);
        return list;
    }
    static Record Item() { return Record::Item(Uuid::Create()); }

    std::unique_ptr<ReportTable> MakeTable(uint32_t source, const Codes& columns) {
        auto table = std::make_unique<ReportTable>(project.get());
        ReportTable::Kinds sources;
        sources.Append(source);
        table->Sources.Load(sources);
        for (uint32_t kind : columns) table->Columns.Add(std::make_unique<ReportColumn>(project.get(), kind));
        return table;
    }

    std::unique_ptr<Report> ReadTree(const IO::BlockTree& node) {
        Base::ProjectDeserializationContext context;
        auto report = Report::ReadTree(context, node, project.get());
        // A node that gives no report must not count as a failure either, so a test can expect
        // null from here.
        EXPECT_FALSE(context.HasFailed());
        return report;
    }

    std::unique_ptr<Base::Project> project = Base::Project::Create();
};

TEST_F(ReportTest, ReadsTablesOfAllVersions) {
    // Kinds alone, then records for the columns, for the sorting, and kinds that were divided.
    auto table = ReadRecord<ReportTable>(
        project.get(), 2021000020,
        Record(Item(), List({0x10000}), List({0xF000, 0x10007}), List({4}), List({0xF000, 0x10007}), List({}), "Text"));
    ASSERT_TRUE(table);
    EXPECT_EQ(ToCodes(table->Sources), Codes({0x10000}));
    // 0x10007 was divided, so the one stored kind becomes 0x10007 and 0x1000D. The sorting is
    // treated alike, but also loses 0xF000, which stays among the columns.
    EXPECT_EQ(ToCodes(table->Columns), Codes({0xF000, 0x10007, 0x1000D}));
    EXPECT_EQ(ToCodes(table->Grouping), Codes({4}));
    EXPECT_EQ(ToCodes(table->Sorting), Codes({0x10007, 0x1000D}));
    EXPECT_TRUE(table->Text.Get() == u"Text");

    const Record column(Item(), 0x10007u, "Patch");
    // Columns are records with a text here, and their kinds are taken as they stand, so 0x10007
    // stays alone. The sorting is still a list of kinds.
    table = ReadRecord<ReportTable>(
        project.get(), 2021000023,
        Record(Item(), List({}), 1u, column, List({}), List({0xF000, 2}), List({}), "Name", "Text"));
    ASSERT_TRUE(table);
    EXPECT_EQ(ToCodes(table->Columns), Codes({0x10007}));
    EXPECT_TRUE(table->Columns[0]->Text.Get() == u"Patch");
    EXPECT_EQ(ToCodes(table->Sorting), Codes({2}));
    EXPECT_TRUE(table->Name.Get() == u"Name");

    // Sorting has records here too, of identifier, kind and direction. The one for 0xF000 is
    // dropped, but its fields must be read all the same, or the next record would begin in the
    // wrong place. Filtering is still a bare list, so 0x10007 is divided there.
    table = ReadRecord<ReportTable>(project.get(), 2021000024,
                                    Record(Item(), List({}), 0u, List({}), 2u, Item(), 0xF000u, 1u, Item(), 2u, 1u,
                                           List({0x10007, 0x1000B}), "", ""));
    ASSERT_TRUE(table);
    EXPECT_EQ(ToCodes(table->Sorting), Codes({2}));
    EXPECT_EQ(table->Sorting[0]->Direction, 1u);
    EXPECT_EQ(ToCodes(table->Filtering), Codes({0x10007, 0x1000D, 0x1000B}));

    // The first length, 3, is no multiple of four. The second is one, but reaches far beyond the
    // four bytes that follow. Both must be refused.
    for (const Record& sources : {Record(3u, uint16_t(0), uint8_t(0)), Record(0xFFFFFFFCu, 1u)}) {
        EXPECT_FALSE(ReadRecord<ReportTable>(project.get(), Current, Record(Item(), sources)));
    }
}

TEST_F(ReportTest, OldVersionsGetTheKindsTheyKnow) {
    struct Case {
        uint32_t version, source;
        Codes columns, stored;
    };
    // Whether a version knows a kind can depend on the source: at 2022000005, 6 is lost for
    // 0x60000 but kept for 0x10000. 0x1000D comes back at 2020000010, because a bare 0x10007 is
    // divided on reading, but not at 2021000024, where columns are records.
    for (const Case& expected : {
             Case{2022000008, 0xA0000, {0xF000, 2, 0x1000E, 5}, {0xF000, 2, 5}},
             Case{2022000012, 0xA0000, {0xF000, 2, 0x1000E, 5}, {0xF000, 2, 0x1000E, 5}},
             Case{2020000010, 0x10000, {0x10007, 0x1000D, 0x1000B}, {0x10007, 0x1000D, 0x1000B}},
             Case{2021000024, 0x10000, {0x10007, 0x1000D, 0x1000B}, {0x10007, 0x1000B}},
             Case{2022000005, 0x60000, {2, 6}, {2}},
             Case{2022000005, 0x10000, {2, 6}, {2, 6}},
             Case{2022000008, 0x60000, {2, 6}, {2, 6}},
             Case{2021000024, 0x60000, {2, 0x10001, 0x10003}, {2}},
             Case{2021000025, 0x60000, {2, 0x10001, 0x10003}, {2, 0x10001, 0x10003}},
         }) {
        auto read = PassThrough(*MakeTable(expected.source, expected.columns), expected.version);
        ASSERT_TRUE(read) << expected.version;
        EXPECT_EQ(ToCodes(read->Columns), expected.stored) << expected.version;
        // A table whose only source is unknown to the version is still read, with no source left.
        // The flag is compared with the count, as 0 or 1.
        bool isKnown = expected.source != 0xA0000 || expected.version >= 2022000012;
        EXPECT_EQ(read->Sources.Get().GetCount(), isKnown) << expected.version;
    }
}

TEST_F(ReportTest, EveryVersionReadsWhatIsWrittenForIt) {
    Report report(project.get());
    report.Name.Load(u"List"_s);
    report.Layers.Set(project->FilterSets[0], false);
    report.PageBreak.Load(true);
    auto table = std::make_unique<ReportTable>(project.get());
    table->Name.Load(u"Fixtures"_s);
    for (uint32_t kind : {2u, 0x10007u, 0x1000Du}) {
        table->Columns.Add(std::make_unique<ReportColumn>(project.get(), kind));
        table->Sorting.Add(std::make_unique<ReportSortingColumn>(project.get(), kind));
    }
    report.Tables.Add(std::move(table));
    // The version before each of these is tried as well, which covers both sides of a change in
    // the layout. Only bytes are compared, so a field that a version leaves out goes unnoticed;
    // the checks that follow look at the values.
    ExpectStable(report, {2020000004, 2020000005, 2021000022, 2021000023, 2021000024, 2021000025, 2022000008,
                          2022000012, Current});
    auto read = PassThrough(report, Current);
    EXPECT_EQ(read->GetIdentifier(), report.GetIdentifier());
    EXPECT_EQ(read->Layers.Get(), project->FilterSets[0]);
    EXPECT_TRUE(read->PageBreak);
    // This version has no place for the page break, so it comes back as false, although the report
    // has it set.
    EXPECT_FALSE(PassThrough(report, 2020000004)->PageBreak);
}

TEST_F(ReportTest, ReadsOldBinaryReports) {
    const Uuid layers = project->FilterSets[0]->GetIdentifier();
    auto read = [&](uint32_t version, uint32_t kind, const Record& settings) {
        Record record(kind);
        // Numbers such as 240000005 are smaller than 2019001000 and so count as older: their
        // records have no identifier.
        if (version >= 2019001000) record.Add(Uuid::Create());
        return ReadRecord<Report>(project.get(), version, record.Add("List").Add("").Add(layers).Add(settings));
    };
    // Without the columns that are on by default, but for the one that this version can't turn off.
    auto report = read(240000005, 1, Record(9u, true, true, false, false, false, false, true));
    ASSERT_TRUE(report);
    EXPECT_TRUE(report->Name.Get() == u"List");
    EXPECT_EQ(report->Layers.Get(), project->FilterSets[0]);
    EXPECT_EQ(ToCodes(report->Tables[0]->Columns),
              Codes({0x10001, 0x10002, 2, 0x1000B, 0x10006, 0x10009, 0x10003, 0x10004, 0x10005}));
    // Sort key 9 leads to no sorting, while key 6 in the next record leads to two columns.
    EXPECT_TRUE(report->Tables[0]->Sorting.IsEmpty());
    EXPECT_TRUE(report->Tables[0]->Filtering.Get().IsEmpty());
    // All fields: the sort key, then which columns, the notes alone, the notes.
    report = read(2020000002, 1, Record(6u, false, false, false, false, true, false, true, false, false));
    ASSERT_TRUE(report);
    EXPECT_EQ(ToCodes(report->Tables[0]->Columns),
              Codes({0x10001, 0x10002, 2, 0x10003, 0x10004, 0x1000A, 0x10007, 0x1000D}));
    EXPECT_EQ(ToCodes(report->Tables[0]->Sorting), Codes({0x10009, 0x10004}));

    const Record noneButOthers(false, "", false, "", false, "", false, "", false, "", true);
    // At 240000000 one more text stands before the last one. It must be read and ignored, or it
    // would end up in the third table; 240000001 goes without it.
    report = read(240000000, 0, Record(noneButOthers, "dropped", "Others"));
    ASSERT_TRUE(report);
    ASSERT_EQ(report->Tables.GetCount(), 3u);
    EXPECT_TRUE(report->Tables[2]->Text.Get() == u"Others");
    EXPECT_EQ(ToCodes(report->Tables[1]->Columns), Codes({0xF000, 2, 0x1000E, 5}));
    EXPECT_TRUE(read(240000001, 0, Record(noneButOthers, "Others")));

    // Kind 2 has no settings at all, and ReadRecord would notice bytes that are left over.
    report = read(240000000, 2, Record());
    ASSERT_TRUE(report);
    EXPECT_EQ(ToCodes(report->Tables[0]->Grouping), Codes({0x20001}));
    // The only setting of kind 3 decides whether 0x30000 leads the sources.
    EXPECT_EQ(ToCodes(read(240000000, 3, Record(false))->Tables[0]->Sources), Codes({0x10000, 0x90000, 0x40000}));
    EXPECT_EQ(ToCodes(read(240000000, 3, Record(true))->Tables[0]->Sources),
              Codes({0x30000, 0x10000, 0x90000, 0x40000}));
    // Kinds end at 3, so 4 must be refused and not read as one of the others.
    EXPECT_FALSE(read(240000000, 4, Record()));
}

TEST_F(ReportTest, ReadsBlockTreeReports) {
    Types::Ref<IO::BlockTree> equipment = IO::BlockTree::Create(u"EquipmentReport"_s, nullptr);
    // Reads the node anew on each call, so an entry put in between shows in the next result. Only
    // the first source of each table is taken.
    auto sources = [&] {
        Codes codes;
        auto report = ReadTree(*equipment);
        for (const ReportTable* table : report->Tables) codes.push_back(table->Sources.Get()[0]);
        return codes;
    };
    // Entries that are missing count as switched on: the bare node gives eight tables, and a 0 for
    // one entry takes away just the table of 0x30000.
    EXPECT_EQ(sources(), Codes({0x10000, 0x60000, 0x70000, 0x50000, 0x30000, 0x90000, 0xA0000, 0x40000}));
    equipment->PutInt32(nullptr, u"IncludeTrusses"_s, 0);
    EXPECT_EQ(sources(), Codes({0x10000, 0x60000, 0x70000, 0x50000, 0x90000, 0xA0000, 0x40000}));

    Types::Ref<IO::BlockTree> fixtures = IO::BlockTree::Create(u"FixturesReport"_s, nullptr);
    // This entry becomes a filter on 0x1000B, while columns and sorting come from the defaults.
    fixtures->PutInt32(nullptr, u"WithNotesOnly"_s, 1);
    auto report = ReadTree(*fixtures);
    const ReportTable& table = *report->Tables[0];
    EXPECT_EQ(ToCodes(table.Columns),
              Codes({0x10001, 0x10002, 2, 0x1000B, 0x10009, 0x10003, 0x10004, 4, 0x10007, 0x1000D, 0x10008}));
    EXPECT_EQ(ToCodes(table.Sorting), Codes({0x10001, 0x10004}));
    EXPECT_EQ(ToCodes(table.Filtering), Codes({0x1000B}));

    // A node of another name is no old report, and an empty one gives none.
    EXPECT_FALSE(ReadTree(*Types::Ref<IO::BlockTree>(IO::BlockTree::Create(u"Report"_s, nullptr))));
}

TEST_F(ReportTest, AnnouncesEveryChangeOfItsContent) {
    project->Reports.Add(std::make_unique<Report>(project.get()));
    Report& report = *project->Reports[0];
    report.Tables.Add(std::make_unique<ReportTable>(project.get()));
    report.Tables[0]->Columns.Add(std::make_unique<ReportColumn>(project.get(), 2));
    // Counting starts once the report, its table and its column are in place, so adding them does
    // not count. The three changes lie at three depths, and each must reach the report exactly
    // once.
    ChangeCounter changes(report, Report::ContentChanged);
    report.PageBreak.Set(true);
    report.Tables[0]->Text.Set(u"Heading"_s);
    report.Tables[0]->Columns[0]->Text.Set(u"Type"_s);
    EXPECT_EQ(changes.Take(), 3);
}

} // namespace
} // namespace Model::Reports
