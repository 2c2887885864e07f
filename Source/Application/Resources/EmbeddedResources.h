#pragma once

#include "Core/Resources.h"

/// The table that the resource compiler makes; the target Resources holds it. For Core::Resources::SetTable.
extern "C" const Core::Resources::Entry EmbeddedResources[];
