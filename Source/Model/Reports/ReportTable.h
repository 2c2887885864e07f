#pragma once

#include "Model/Base/Stored.h"

namespace Model::Reports {

/// A column of a table. The kind says which value of the listed objects it shows.
class ReportColumn final : public Base::Stored<ReportColumn, Base::ProjectItem> {
  public:
    using String = Core::Types::String;
    static constexpr uint32_t ClassCode = 0x520000;

    explicit ReportColumn(Base::Project* project, uint32_t kind = 0)
        : Stored(project, ClassCode)
        , Kind(this, 0x520001, kind) {}

    Base::DocumentProperty<uint32_t> Kind;
    Base::DocumentProperty<String> Text{this, 0x520002, String::Empty()};

    void StreamFields(Base::StreamArchive& archive);
};

/// A column by which the rows of a table are sorted.
class ReportSortingColumn final : public Base::Stored<ReportSortingColumn, Base::ProjectItem> {
  public:
    static constexpr uint32_t ClassCode = 0x530000;

    explicit ReportSortingColumn(Base::Project* project, uint32_t kind = 0)
        : Stored(project, ClassCode)
        , Kind(this, 0x530001, kind) {}

    Base::DocumentProperty<uint32_t> Kind;
    Base::DocumentProperty<uint32_t> Direction{this, 0x530002, 0};

    void StreamFields(Base::StreamArchive& archive);
};

/// Says which objects of the project a report lists, and how. Kinds that this version doesn't know are kept.
class ReportTable final : public Base::Stored<ReportTable, Base::ProjectItem> {
  public:
    using String = Core::Types::String;
    using Kinds = Core::Types::Collections::ValBuffer<uint32_t>;

    static constexpr uint32_t ClassCode = 0x4B0000;

    explicit ReportTable(Base::Project* project)
        : Stored(project, ClassCode) {}

    Base::DocumentProperty<Kinds> Sources{this, 0x4B0001};  ///< kinds of objects
    Base::DocumentProperty<Kinds> Grouping{this, 0x4B0002}; ///< kinds of columns, the outermost group first
    Base::DocumentNodeList<ReportColumn> Columns{this, 0x4B0003};
    Base::DocumentNodeList<ReportSortingColumn> Sorting{this, 0x4B0004};
    Base::DocumentProperty<Kinds> Filtering{this, 0x4B0005}; ///< kinds of columns
    Base::DocumentProperty<String> Name{this, 0x4B0006, String::Empty()};
    Base::DocumentProperty<String> Text{this, 0x4B0007, String::Empty()};

    void StreamFields(Base::StreamArchive& archive);

  private:
    bool HasSource(uint32_t kind) const;
    /// Whether a version knows a kind of column in this table.
    bool IsKindStorable(uint32_t kind, uint32_t version) const;
    template<class Column>
    void ColumnFields(Base::StreamArchive& archive, Base::DocumentNodeList<Column>& columns,
                      Base::SoftwareVersion::Known firstWithRecords);
};

} // namespace Model::Reports
