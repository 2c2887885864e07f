#pragma once

#include "Model/Base/Document/DocumentStructure.h"

namespace Model::Base {

class Project;
class StreamArchive;
class TreeArchive;

/// Anything that a project keeps in one of its lists. Carries blocks of bytes that other versions of the program may
/// have attached under a key; they are never interpreted and come back in the order in which they were.
class ProjectItem : public DocumentNode {
  public:
    /// The project may be null for an item built outside of any.
    ProjectItem(Project* project, uint32_t classCode);

    Project* GetProject() const { return project_; }

    struct CustomProperty {
        Uuid key;
        Core::Types::Collections::ValBuffer<uint8_t> data;
    };
    std::vector<CustomProperty>& GetCustomProperties() { return customProperties_; }

  private:
    Project* project_;
    std::vector<CustomProperty> customProperties_;
};

} // namespace Model::Base
