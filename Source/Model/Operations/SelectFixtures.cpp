/*
 * Widens a selection to fixtures of the same type, place, fixture group or truss. The first two
 * only supply a key and leave the lock, the walk and the selecting to SelectSameKey. The other two
 * gather their fixtures first, select them afterwards and then bring the groups in line with their
 * members.
 */
#include "Model/Operations/SelectFixtures.h"

#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Operations/SelectSameKey.h"
#include "Model/Operations/TrussLocator.h"

namespace Model::Operations {

using namespace Base;

static Fixture* AsFixture(Object* object) {
    return object->GetObjectType() == ObjectType::Fixture ? static_cast<Fixture*>(object) : nullptr;
}

/// Those that hang: lamps, and shapes that stand for them.
static Fixture* AsLamp(Object* object) {
    Fixture* fixture = AsFixture(object);
    if (!fixture) return nullptr;
    return fixture->GetKind() == Fixture::Kinds::Lighting || fixture->GetKind() == Fixture::Kinds::Shape ? fixture
                                                                                                         : nullptr;
}

void SelectByFixtureTypeOperation::Run(Project& project) {
    SelectSameKey(project, [](Object* object) -> std::optional<Core::Types::Uuid> {
        Fixture* fixture = AsFixture(object);
        // Without a key a fixture matches nothing; otherwise all those without a valid identifier
        // would count as one type.
        if (!fixture || !fixture->library.identifier.IsValid()) return std::nullopt;
        return fixture->library.identifier;
    });
}

void SelectByFixtureLocationOperation::Run(Project& project) {
    TrussLocator locator(project);
    SelectSameKey(project, [&](Object* object) -> std::optional<std::u16string> {
        Fixture* fixture = AsLamp(object);
        if (!fixture) return std::nullopt;
        // Written locations and truss units share one key space: a lamp marked "A" matches an
        // unmarked one on a truss whose unit is "A".
        if (!fixture->Location.Get().IsEmpty()) return std::u16string(fixture->Location.Get().View());
        const Truss* truss = locator.FindTruss(*fixture);
        if (!truss) return std::nullopt;
        if (!truss->Unit.Get().IsEmpty()) return std::u16string(truss->Unit.Get().View());
        // A truss without a name is a place of its own; no text begins like this.
        return u'\0' + std::u16string(truss->GetIdentifier().ToString().View());
    });
}

void SelectByFixtureGroupOperation::Run(Project& project) {
    Document::WriteTransactionLock lock(&project);
    // Selecting waits until all groups are tested. Otherwise, with a fixture in both A and B and
    // only another one of A selected, taking A would make B match too.
    std::vector<Fixture*> found;
    for (const FixtureGroup* group : project.FixtureGroups) {
        auto isSelected = [](const FixtureGroup::FixtureEntry* entry) {
            return entry->Fixture && entry->Fixture->Selected;
        };
        if (!group->Entries.AnyOf(isSelected)) continue;
        for (const FixtureGroup::FixtureEntry* entry : group->Entries) {
            if (entry->Fixture) found.push_back(entry->Fixture.Get());
        }
    }
    for (Fixture* fixture : found) Selection::SelectSubtree(fixture, true);
    SynchronizeGroups(GetGroups(project));
}

void SelectByTrussOperation::Run(Project& project) {
    Document::WriteTransactionLock lock(&project);
    TrussLocator locator(project);
    std::vector<Object*> lamps;
    FunctionVisitor collector([&](Object* object) {
        Fixture* fixture = AsFixture(object);
        if (!fixture || fixture->GetKind() != Fixture::Kinds::Lighting || fixture->Selected) return;
        // What hangs on a lamp is left out here, as SelectLamps takes each lamp with all beneath
        // it.
        if (Selection::HangsOnPassing(StateFilter::All, *fixture)) return;
        const Truss* truss = locator.FindTruss(*fixture);
        if (truss && truss->Selected) lamps.push_back(fixture);
    });
    project.VisitObjects(collector);
    Selection::SelectLamps(std::move(lamps));
    // Selecting lamps does not touch the groups around them, so these are settled last.
    SynchronizeGroups(GetGroups(project));
}

} // namespace Model::Operations
