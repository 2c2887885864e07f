#pragma once

#include "Model/Base/Project/Project.h"

/// The project that opens at the first start.
std::unique_ptr<Model::Base::Project> MakeStage();
