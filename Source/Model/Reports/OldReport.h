#pragma once

#include "Model/Reports/Report.h"

namespace Model::Reports {

/// Once a report was one of four kinds with a few settings. Reading turns them into the tables that list the same.
class OldReport {
  public:
    using String = Core::Types::String;

    enum class Kinds : uint32_t { Equipment, Fixtures, FrameLists, Grouped };

    explicit OldReport(Kinds kind)
        : kind_(kind) {}

    /// By the name of its node in a block tree.
    static std::optional<Kinds> FindKind(const String& nodeName);

    // For reading alone.
    void StreamFields(Base::StreamArchive& archive);
    void TreeFields(Base::TreeArchive& archive);

    void AddTables(Report& report) const;

  private:
    void AddEquipmentTables(Report& report) const;
    void AddFixtureTable(Report& report) const;

    Kinds kind_;

    /// A part of an equipment report.
    struct Section {
        bool isIncluded = true;
        String heading = String::Empty();
    };
    enum Sections { FixtureSection, FilterSection, GoboSection, AccessorySection, TrussSection, OtherSection };
    Section sections_[OtherSection + 1];

    // Of a fixture report. The columns are named by their kinds.
    uint32_t sortKey_ = 0;
    bool has10006_ = false;
    bool has10009_ = true;
    bool has10005_ = false;
    bool has4_ = true;
    bool has1000A_ = false;
    bool has10007_ = true;
    bool has10008_ = true;
    bool includeNotes_ = false;
    bool withNotesOnly_ = false;

    // Of a grouped report.
    bool includeTrusses_ = false;
};

} // namespace Model::Reports
