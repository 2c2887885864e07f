/*
 * Reads and writes a report's tables and their columns in the layout of the version the archive is
 * for. The same functions serve both directions, so the order of their calls is the order of the
 * stored data. Writing leaves out kinds that the target version doesn't know; reading takes the
 * kinds unfiltered and then brings older contents up to date. Whether a kind is known can depend
 * on the table's sources, which are looked up in the table itself.
 */
#include "Model/Reports/ReportTable.h"

#include "Model/Base/Project/Project.h"

namespace Model::Reports {

namespace {

// Kinds of objects and columns whose storage changed between versions.
constexpr uint32_t Fixtures = 0x10000;
constexpr uint32_t NewestSource = 0xA0000;
constexpr uint32_t NewestColumn = 0x1000E;
constexpr uint32_t FirstWithNewest = 2022000012;
constexpr uint32_t Unsortable = 0xF000;
// What the first of these showed was divided among both.
constexpr uint32_t DividedColumn = 0x10007;
constexpr uint32_t SecondColumn = 0x1000D;
constexpr uint32_t FirstDivided = 2021000025;

template<class F>
void KindsField(Base::StreamArchive& archive, Base::DocumentProperty<ReportTable::Kinds>& kinds, F&& isStorable) {
    // Filters into a copy, so that writing for an older version takes nothing away from the table
    // in the project.
    ReportTable::Kinds stored;
    if (!archive.IsReading()) {
        for (uint32_t kind : kinds.Get()) {
            if (isStorable(kind)) stored.Append(kind);
        }
    }
    archive(stored);
    if (archive.IsReading()) kinds.Load(std::move(stored));
}

// Puts the second column right behind the first: {0x10007, 0x10001} becomes {0x10007, 0x1000D,
// 0x10001}.
ReportTable::Kinds Divide(const ReportTable::Kinds& kinds) {
    ReportTable::Kinds result;
    for (uint32_t kind : kinds) {
        result.Append(kind);
        if (kind == DividedColumn) result.Append(SecondColumn);
    }
    return result;
}

} // namespace

void ReportColumn::StreamFields(Base::StreamArchive& archive) {
    archive.Item(*this);
    archive(Kind);
    archive(Text);
}

void ReportSortingColumn::StreamFields(Base::StreamArchive& archive) {
    archive.Item(*this);
    archive(Kind);
    archive(Direction);
}

bool ReportTable::HasSource(uint32_t kind) const {
    return std::ranges::find(Sources.Get(), kind) != Sources.Get().end();
}

bool ReportTable::IsKindStorable(uint32_t kind, uint32_t version) const {
    if (kind == NewestColumn && version < FirstWithNewest) return false;
    if (kind == 6 && version < 2022000008 && !HasSource(Fixtures) && !HasSource(0x90000) && !HasSource(0x40000)) {
        return false;
    }
    if (version >= FirstDivided) return true;
    // Before FirstDivided these two kinds need Fixtures among the sources, and the second of the
    // divided columns isn't written at all.
    if ((kind == 0x10001 || kind == 0x10003) && !HasSource(Fixtures)) return false;
    return kind != SecondColumn;
}

/// At first only the kinds of the columns were stored.
template<class Column>
void ReportTable::ColumnFields(Base::StreamArchive& archive, Base::DocumentNodeList<Column>& columns,
                               Base::SoftwareVersion::Known firstWithRecords) {
    bool hasRecords = archive.Since(firstWithRecords);
    Kinds kinds;
    if (archive.IsReading()) {
        if (hasRecords) return archive.Items(columns);
        archive(kinds);
        // Both versions passed as firstWithRecords come before FirstDivided, so kinds stored
        // without records still have the undivided column.
        for (uint32_t kind : Divide(kinds)) columns.Add(std::make_unique<Column>(GetProject(), kind));
        return;
    }
    std::vector<const Column*> stored;
    for (const Column* column : columns) {
        if (!IsKindStorable(column->Kind, archive.GetVersion())) continue;
        kinds.Append(column->Kind);
        stored.push_back(column);
    }
    if (!hasRecords) return archive(kinds);
    // The count has to be that of the filtered columns, so they are collected before anything is
    // written.
    archive.Constant(uint32_t(stored.size()));
    for (const Column* column : stored) column->WriteStream(archive.GetWritingContext(), archive.GetWriter());
}

void ReportTable::StreamFields(Base::StreamArchive& archive) {
    auto isStorable = [&](uint32_t kind) { return IsKindStorable(kind, archive.GetVersion()); };
    archive.Item(*this);
    KindsField(archive, Sources, [&](uint32_t kind) { return kind != NewestSource || archive.Since(FirstWithNewest); });
    ColumnFields(archive, Columns, 2021000023);
    KindsField(archive, Grouping, isStorable);
    ColumnFields(archive, Sorting, 2021000024);
    KindsField(archive, Filtering, isStorable);
    archive.Since(2021000022, Name);
    archive(Text);
    if (!archive.IsReading()) return;
    if (!archive.Since(FirstDivided)) Filtering.Load(Divide(Filtering));
    // Runs after reading whatever the version is, so such a column is dropped from new files as
    // well.
    Sorting.Walk([&](ReportSortingColumn* column) {
        if (column->Kind == Unsortable) Sorting.Delete(column);
    });
}

} // namespace Model::Reports
