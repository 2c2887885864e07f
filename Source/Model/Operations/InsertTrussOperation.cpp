/*
 * Creates a generic truss of the given type, lets InsertObjectOperation place and select it, and
 * returns a pointer to it that doesn't own it.
 */
#include "Model/Operations/InsertTrussOperation.h"

#include "Model/Operations/InsertObjectOperation.h"

namespace Model::Operations {

Base::Truss* InsertTrussOperation::Run(Base::Project& project, const Base::TrussType& type,
                                       const Core::Types::Composite::Vector3f& point) {
    std::unique_ptr<Base::Truss> truss = Base::Truss::CreateGeneric(&project, type.type);
    // Taken before the move, which empties truss.
    Base::Truss* inserted = truss.get();
    InsertObjectOperation::Run(project, std::move(truss), point);
    return inserted;
}

} // namespace Model::Operations
