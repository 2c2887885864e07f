/*
 * Splits a simple polygon into triangles with the earcut library, whose access to the points is
 * supplied by the two nth specialisations. Triangulate builds on GetTriangles and adds which sides
 * lie on the outline.
 */
#include "External/EarcutHelper.h"

#include <earcut.hpp>

namespace mapbox::util {

template<>
struct nth<0, External::EarcutHelper::Vector2f> {
    static float get(const External::EarcutHelper::Vector2f& point) { return point.x; }
};
template<>
struct nth<1, External::EarcutHelper::Vector2f> {
    static float get(const External::EarcutHelper::Vector2f& point) { return point.y; }
};

} // namespace mapbox::util

namespace External {

std::vector<uint32_t> EarcutHelper::GetTriangles(std::span<const Vector2f> polygon) {
    // The library turns coordinates into integers, which fails for what is no number.
    if (!std::ranges::all_of(polygon, [](Vector2f p) { return std::isfinite(p.x) && std::isfinite(p.y); })) return {};
    // The library expects a list of rings, the outline first and then holes; this is a list of
    // one.
    return mapbox::earcut(std::span(&polygon, 1));
}

void EarcutHelper::Triangulate(std::span<const Vector2f> polygon, const Callback& callback) {
    auto areNeighbours = [&](size_t i, size_t j) {
        return j == (i + 1) % polygon.size() || i == (j + 1) % polygon.size();
    };
    std::vector<uint32_t> indices = GetTriangles(polygon);
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        uint32_t a = indices[i], b = indices[i + 1], c = indices[i + 2];
        // In a square, corners 2, 3 and 0 give 1 | 2 = 3: the side from 3 to 0 wraps around, and 0
        // to 2 is a diagonal.
        uint8_t edges = 0;
        if (areNeighbours(a, b)) edges |= FirstToSecond;
        if (areNeighbours(b, c)) edges |= SecondToThird;
        if (areNeighbours(c, a)) edges |= ThirdToFirst;
        callback({polygon[a], polygon[b], polygon[c]}, edges);
    }
}

} // namespace External
