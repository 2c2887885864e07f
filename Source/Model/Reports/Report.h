#pragma once

#include "Model/Base/Project/FilterSet.h"
#include "Model/Reports/ReportTable.h"

namespace Model::Reports {

/// Lists of what the project holds. They come with files and go back into them; nothing here makes their rows.
class Report final : public Base::Stored<Report, Base::ProjectItem> {
  public:
    using String = Core::Types::String;

    static constexpr uint32_t ClassCode = 0x300000;
    /// Raised by the report itself whenever anything in it has changed.
    static constexpr uint32_t ContentChanged = 0x30F001;
    /// Older versions have reports without tables, which are only read.
    static constexpr uint32_t FirstWithTables = 2020000003;

    explicit Report(Base::Project* project)
        : Stored(project, ClassCode) {}

    Base::DocumentProperty<String> Name{this, 0x300001, String::Empty()};
    Base::DocumentProperty<String> GeneralText{this, 0x300002, String::Empty()};
    Base::DocumentNodeReferenceProperty<Base::FilterSet> Layers{this, 0x300003};
    Base::DocumentProperty<bool> PageBreak{this, 0x300004, false};
    Base::DocumentNodeList<ReportTable> Tables{this, 0x300005};

    void NotifyPropertyChanged(uint32_t property, Base::Change change) override;
    void NotifyChildChanged(DocumentNode* child, uint32_t property, Base::Change change) override;

    void StreamFields(Base::StreamArchive& archive);
    /// The block tree knows only reports without tables, under a name for each kind.
    static std::unique_ptr<Report> ReadTree(Base::ProjectDeserializationContext& context,
                                            const Core::IO::BlockTree& node, Base::Project* project);

  private:
    void CommonFields(Base::StreamArchive& archive);
};

} // namespace Model::Reports
