#pragma once

#include "Model/Base/Project/ModelResources.h"

namespace Interoperability {

class ModelResourceLoader {
  public:
    /// From the pack. Null when something is missing that the program can't do without.
    static std::unique_ptr<Model::Base::ModelResources> Load();
};

} // namespace Interoperability
