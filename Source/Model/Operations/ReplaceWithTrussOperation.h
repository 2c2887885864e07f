#pragma once

#include "Model/Base/Visitor.h"

#include <memory>

namespace Model::Base {
class DocumentNode;
class Object;
class Project;
class Truss;
} // namespace Model::Base

namespace Model::Operations {

class ReplaceWithTrussOperation {
  public:
    /// Puts copies of the truss in the place of the statics and trusses that pass the filter, with their texts,
    /// layers and whatever refers to them.
    static void Run(Base::Project& project, Base::StateFilter filter, const Base::Truss& truss);
};

/// Labels that are new begin beside their object, which plots may show elsewhere than it stands.
void PlaceNewLabels(const Base::Object& object);

/// What all replacements end with: references go over, and the new object takes the old one's list.
void ReplaceObject(Base::Project& project, Base::Object* old, std::unique_ptr<Base::Object> replacement);

} // namespace Model::Operations
