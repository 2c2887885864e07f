/*
 * Keeps a group's entries, each of which refers to one fixture, in line with the project and
 * stores them as fixture identifiers. Add and Remove edit inside a write transaction, while
 * NotifyChildChanged drops an entry whose reference has been cleared.
 */
#include "Model/Base/Fixtures/FixtureGroup.h"

#include "Model/Base/Project/Project.h"

namespace Model::Base {

void FixtureGroup::Add(Fixture& fixture) {
    // Checked before the transaction is opened, so adding a fixture twice changes nothing.
    if (Entries.AnyOf([&](const FixtureEntry* entry) { return entry->Fixture.Get() == &fixture; })) return;
    Document::WriteTransactionLock lock(GetDocument());
    auto entry = std::make_unique<FixtureEntry>(GetProject());
    entry->Fixture.Set(&fixture, false);
    Entries.Insert(std::move(entry));
}

void FixtureGroup::Remove(const Fixture& fixture) {
    Document::WriteTransactionLock lock(GetDocument());
    Entries.Walk([&](FixtureEntry* entry) {
        if (entry->Fixture.Get() == &fixture) Entries.Remove(entry);
    });
}

void FixtureGroup::NotifyChildChanged(DocumentNode* child, uint32_t property, Change change) {
    ProjectItem::NotifyChildChanged(child, property, change);
    auto* entry = As<FixtureEntry>(child);
    if (!IsAttached() || !change.undoable || !entry) return;
    // Entry and reference go in the same kind of undoable change; changes that can't be undone
    // leave the entry in place.
    if (property == entry->Fixture.GetIdentifier() && !entry->Fixture) Entries.Remove(entry);
}

void FixtureGroup::StreamFields(StreamArchive& archive) {
    archive.Identifier(*this);
    archive(Number);
    archive(Name);
    // An entry without its fixture has nothing to be stored by.
    uint32_t count = Entries.CountIf([](const FixtureEntry* entry) { return bool(entry->Fixture); });
    // Counts just the entries the loop below writes, or reading would run past them.
    archive(count);
    if (!archive.IsReading()) {
        for (const FixtureEntry* entry : Entries) {
            if (entry->Fixture) archive.Constant(entry->Fixture->GetIdentifier());
        }
        return;
    }
    for (uint32_t i = 0; i < count; ++i) {
        Uuid identifier;
        archive(identifier);
        Object* object = GetProject() && !archive.HasFailed()
                             ? archive.GetReadingContext().FindObject(*GetProject(), identifier)
                             : nullptr;
        // The fixture must already be found in the project when its group is read. One that is
        // missing, or is another type of object, fails the whole archive.
        if (!object || object->GetObjectType() != ObjectType::Fixture) {
            archive.SetFailed();
            return;
        }
        auto entry = std::make_unique<FixtureEntry>(GetProject());
        entry->Fixture.Set(static_cast<Fixture*>(object), false);
        Entries.Add(std::move(entry));
    }
}

} // namespace Model::Base
