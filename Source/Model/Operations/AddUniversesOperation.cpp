/*
 * Adds DMX universes to a project within a write transaction. Run and AddNext both create them
 * through Add, which also enters them in the filter sets. They differ in the number: Run takes
 * free ones from the count upwards, while AddNext goes past the highest.
 */
#include "Model/Operations/AddUniversesOperation.h"

#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Project.h"

namespace Model::Operations {

using namespace Base;

static DmxUniverse& Add(Project& project, int32_t name, int32_t number) {
    auto universe = std::make_unique<DmxUniverse>(&project);
    universe->Name.Load(Core::Types::String::FromInteger(name));
    universe->PatchBase.Load(number);
    // Taken before the move, which empties the pointer.
    DmxUniverse& added = *universe;
    project.DmxUniverses.Insert(std::move(universe));
    FilterSet::AddToAll(project.FilterSets, added);
    return added;
}

/// From this one on.
static int32_t FindFreeNumber(const Project& project, int32_t number) {
    auto isTaken = [&](const DmxUniverse* universe) { return universe->PatchBase == number; };
    while (project.DmxUniverses.AnyOf(isTaken)) ++number;
    return number;
}

int32_t AddUniversesOperation::GetNextNumber(const Project& project) {
    // With patch bases 1, 2 and 4 the count suggests 4, which is taken, so the result is 5.
    return FindFreeNumber(project, int32_t(project.DmxUniverses.GetCount()) + 1);
}

void AddUniversesOperation::Run(Project& project, int32_t count, int32_t firstName) {
    Document::WriteTransactionLock lock(&project);
    int32_t number = GetNextNumber(project);
    const bool areNumbers = firstName == number;
    for (int32_t i = 0; i < count; ++i) {
        // If 4 and 6 are the free numbers, a first name of 4 gives the names 4 and 6, but a first
        // name of 10 gives 10 and 11.
        Add(project, areNumbers ? number : firstName + i, number);
        number = FindFreeNumber(project, number + 1);
    }
}

DmxUniverse& AddUniversesOperation::AddNext(Project& project) {
    Document::WriteTransactionLock lock(&project);
    auto highest = int32_t(project.DmxUniverses.GetCount()); // those of old files have no numbers
    for (const DmxUniverse* universe : project.DmxUniverses) highest = std::max(highest, universe->PatchBase.Get());
    // Capped before the addition, so that the sum can't overflow.
    const int32_t number = std::min(highest, INT32_MAX - 1) + 1;
    return Add(project, number, number);
}

} // namespace Model::Operations
