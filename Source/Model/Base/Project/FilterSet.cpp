/*
 * Stores a set's members as records that hold just an identifier, so membership is decided by
 * comparing identifiers, not pointers. Add asks Contains first and so doesn't enter an item twice.
 * The archive functions use the same code to read and write: on reading they append an empty
 * record, then fill it in place.
 */
#include "Model/Base/Project/FilterSet.h"

#include "Model/Base/Project/Project.h"

namespace Model::Base {

using namespace Core;

bool FilterSet::Contains(const ProjectItem& item) const {
    return Members.AnyOf([&](const ItemRecord* record) { return record->member == item.GetIdentifier(); });
}

void FilterSet::Add(const ProjectItem& item, bool undoable) {
    if (Contains(item)) return;
    auto record = std::make_unique<ItemRecord>(GetProject(), item.GetIdentifier());
    undoable ? Members.Insert(std::move(record)) : Members.Add(std::move(record));
}

void FilterSet::AddToAll(const DocumentNodeList<FilterSet>& sets, const ProjectItem& item) {
    Document::WriteTransactionLock lock(sets.GetOwner()->GetDocument());
    sets.Walk([&](FilterSet* set) { set->Add(item, true); });
}

void FilterSet::StreamFields(StreamArchive& archive) {
    archive.Identifier(*this);
    archive(Name);
    archive(DMXControlSlot);
    uint32_t count = Members.GetCount();
    archive(count);
    // When reading, count now holds the stored number, and a failed archive ends the loop early.
    // The index meets the new record only if the list was empty before.
    for (uint32_t i = 0; i < count && !archive.HasFailed(); ++i) {
        if (archive.IsReading()) Members.Add(std::make_unique<ItemRecord>(GetProject(), Uuid()));
        archive(Members[i]->member);
    }
}

void FilterSet::TreeFields(TreeArchive& archive) {
    archive.Identifier(*this);
    archive(u"Name"_s, Name);
    archive(u"DMXControlSlot"_s, DMXControlSlot);
    archive.Children(u"LayerRecord"_s, Members.GetCount(), [&](TreeArchive& node, uint32_t index) {
        if (node.IsReading()) Members.Add(std::make_unique<ItemRecord>(GetProject(), Uuid()));
        node(u"Identifier"_s, Members[index]->member);
    });
}

} // namespace Model::Base
