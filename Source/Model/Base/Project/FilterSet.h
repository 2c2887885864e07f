#pragma once

#include "Model/Base/Stored.h"

namespace Model::Base {

/// A layer set: a named choice of layers and DMX universes that a view lets through.
class FilterSet final : public Stored<FilterSet, ProjectItem> {
  public:
    using String = Core::Types::String;

    static constexpr uint32_t ClassCode = 0x140000;
    static constexpr auto TreeName = u"LayerSet";

    /// Names a member by identifier. A record outlives its member and then matches nothing.
    class ItemRecord final : public ProjectItem {
      public:
        static constexpr uint32_t ClassCode = 0x370000;
        ItemRecord(Project* project, const Uuid& member)
            : ProjectItem(project, ClassCode)
            , member(member) {}
        Uuid member;
    };

    explicit FilterSet(Project* project)
        : Stored(project, ClassCode) {}

    DocumentProperty<String> Name{this, 0x140001, String::Empty()};
    /// The DMX level with which a patched camera chooses this set; 0 is never chosen.
    DocumentProperty<int32_t> DMXControlSlot{this, 0x140002, 0};
    DocumentNodeList<ItemRecord> Members{this, 0x140003};

    bool Contains(const ProjectItem& item) const;
    /// Does nothing when the item is a member already.
    void Add(const ProjectItem& item, bool undoable);
    static void AddToAll(const DocumentNodeList<FilterSet>& sets, const ProjectItem& item);

    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);
};

} // namespace Model::Base
