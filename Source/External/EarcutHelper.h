#pragma once

#include "Core/Types/Composite.h"

#include <functional>
#include <span>

namespace External {

class EarcutHelper {
  public:
    using Vector2f = Core::Types::Composite::Vector2f;

    // Set for each edge of a triangle that is an edge of the polygon and no diagonal.
    enum OutlineEdge : uint8_t { FirstToSecond = 1, SecondToThird = 2, ThirdToFirst = 4 };
    using Callback = std::function<void(const Vector2f (&corners)[3], uint8_t outlineEdges)>;

    /// Three corners for each triangle of a polygon without holes; none for one without an area.
    static std::vector<uint32_t> GetTriangles(std::span<const Vector2f> polygon);
    /// Calls back for each triangle of a polygon without holes; not at all for one without an area.
    static void Triangulate(std::span<const Vector2f> polygon, const Callback& callback);
};

} // namespace External
