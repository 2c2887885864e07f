#pragma once

#include "Core/Types/Composite.h"

namespace UI::Gx {

/// Where points of the world stand in a viewport.
struct ViewportProjection {
    int32_t x = 0, y = 0, width = 0, height = 0;
    Core::Types::Composite::Matrix4f viewProjection;

    /// Pixels from the viewport's own upper left corner, y downwards, and a depth of -0.5 - z / 2. Points behind the
    /// camera come out mirrored.
    Core::Types::Composite::Vector3f Project(const Core::Types::Composite::Vector3f& point) const;
};

} // namespace UI::Gx
