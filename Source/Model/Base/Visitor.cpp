/*
 * Maps a state filter to the flag of the object it asks for. Visitor::Filter relies on it by
 * default, and All falls to the default case, which passes everything.
 */
#include "Model/Base/Visitor.h"

#include "Model/Base/Object.h"

namespace Model::Base {

bool PassesFilter(StateFilter filter, const Object& object) {
    switch (filter) {
    case StateFilter::Selected:
        return object.Selected;
    case StateFilter::Unselected:
        return !object.Selected;
    case StateFilter::Highlighted:
        return object.Highlighted;
    case StateFilter::Marked:
        return object.Marked;
    case StateFilter::Unmarked:
        return !object.Marked;
    default:
        return true;
    }
}

} // namespace Model::Base
