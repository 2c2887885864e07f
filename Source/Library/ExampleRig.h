#pragma once

#include "Model/Base/Project/Project.h"

namespace Library {

/// A small show on two trusses, patched to one universe whose levels light it: 6 spots, 4 washes, 8 PARs and 2 flashes
/// in haze, before a wall.
std::unique_ptr<Model::Base::Project> MakeExampleRig();

} // namespace Library
