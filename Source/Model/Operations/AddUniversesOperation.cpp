#include "Model/Operations/AddUniversesOperation.h"

#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Project.h"

namespace Model::Operations {

using namespace Base;

void AddUniversesOperation::Run(Project& project, int32_t count, int32_t firstName) {
    Document::WriteTransactionLock lock(&project);
    for (int32_t i = 0; i < count; ++i) {
        auto universe = std::make_unique<DmxUniverse>(&project);
        universe->Name.Load(Core::Types::String::FromInteger(firstName + i));
        universe->PatchBase.Load(int32_t(project.DmxUniverses.GetCount()) + 1);
        const DmxUniverse& added = *universe;
        project.DmxUniverses.Insert(std::move(universe));
        FilterSet::AddToAll(project.FilterSets, added);
    }
}

} // namespace Model::Operations
