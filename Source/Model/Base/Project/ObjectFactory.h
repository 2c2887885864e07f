#pragma once

#include "Model/Base/Object.h"

namespace Model::Base {

/// Reads placed objects, whose records begin with their kind. A class that can be stored has its readers in the tables
/// of ObjectFactory.cpp.
class ObjectFactory {
  public:
    /// Null with the context's failure flag set: the length of a record that nobody knows is unknown, too.
    static std::unique_ptr<Object> ReadStream(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                                              Project* project);
    /// Null without a failure for a node that isn't an object.
    static std::unique_ptr<Object> ReadTree(ProjectDeserializationContext& context, const Core::IO::BlockTree& node,
                                            Project* project);
};

} // namespace Model::Base
