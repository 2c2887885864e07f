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
    DmxUniverse& added = *universe;
    project.DmxUniverses.Insert(std::move(universe));
    FilterSet::AddToAll(project.FilterSets, added);
    return added;
}

int32_t AddUniversesOperation::GetNextNumber(const Project& project) {
    auto highest = int32_t(project.DmxUniverses.GetCount()); // those of old files have no numbers
    for (const DmxUniverse* universe : project.DmxUniverses) highest = std::max(highest, universe->PatchBase.Get());
    return std::min(highest, INT32_MAX - 1) + 1;
}

void AddUniversesOperation::Run(Project& project, int32_t count, int32_t firstName) {
    Document::WriteTransactionLock lock(&project);
    for (int32_t i = 0; i < count; ++i) Add(project, firstName + i, GetNextNumber(project));
}

DmxUniverse& AddUniversesOperation::AddNext(Project& project) {
    Document::WriteTransactionLock lock(&project);
    const int32_t number = GetNextNumber(project);
    return Add(project, number, number);
}

} // namespace Model::Operations
