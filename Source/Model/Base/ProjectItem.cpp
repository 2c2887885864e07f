/*
 * Passes the project to the base node and keeps it for GetProject.
 */
#include "Model/Base/ProjectItem.h"

#include "Model/Base/Project/Project.h"

namespace Model::Base {

ProjectItem::ProjectItem(Project* project, uint32_t classCode)
    : DocumentNode(project, classCode)
    , project_(project) {}

} // namespace Model::Base
