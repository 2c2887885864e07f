/*
 * Turns a laser's figure into geometry in the frame of the lens: each lit step from one point to
 * the next becomes a sheet of two triangles, and a point that stays in place becomes a single
 * line. The figure is closed, as the first point follows on the last, and dark points leave gaps.
 */
#include "UI/Gx/Lights/LaserRays.h"

namespace UI::Gx {

using Core::Types::Composite::Vector3f;
using Core::Types::Composite::Vector4f;
using Point = Communication::Base::LaserImage::Point;

LaserRays BuildLaserRays(const Communication::Base::LaserImage& image, const LaserLens& lens,
                         const uint32_t* flickerTime) {
    constexpr uint32_t DefaultRate = 30000;
    constexpr float FadeTime = 500; // ms
    const std::vector<Point> points = image.GetPoints();
    const uint32_t count = uint32_t(points.size()), rate = image.pointRate ? image.pointRate : DefaultRate;
    // Milliseconds for one round of the figure: 600 points at 30000 a second take 20. Very short
    // figures round down to 0, which must not reach the remainder below.
    const uint32_t period = uint32_t(uint64_t(count) * 1000 / rate);
    const uint32_t newest = flickerTime && period ? uint32_t(uint64_t(*flickerTime % period) * count / period) : 0;

    LaserRays rays;
    for (uint32_t i = 0; i < count; ++i) {
        const Point &from = points[i == 0 ? count - 1 : i - 1], &to = points[i];
        if (to.red == 0 && to.green == 0 && to.blue == 0) continue;
        float fade = 1;
        if (flickerTime) {
            uint32_t age = (i + count - newest) % count;
            // Falls in a straight line to zero at 500 ms, which is 15000 points at the default
            // rate.
            fade = std::max(0.0f, 1 - float(age) * 1000 / float(rate) / FadeTime);
        }
        auto getPosition = [&](const Point& point, float distance) {
            // The width of the cone at that distance: 0.1 at the lens with a tangent of 0.1 gives
            // 2.1 at 10 metres.
            float size = lens.size + 2 * distance * lens.tangent;
            return Vector3f{(point.x - 0.5f) * lens.scaleX * size, (point.y - 0.5f) * lens.scaleY * size, distance};
        };
        auto getColor = [&](float strength) {
            strength *= fade / 255;
            return Vector4f{float(to.red) * strength, float(to.green) * strength, float(to.blue) * strength, 1};
        };
        const bool isDot = from.x == to.x && from.y == to.y;
        const Vector4f color = getColor(isDot ? 0.1f : float(to.startScale + to.endScale) / 510);
        const LaserRays::Vertex near = {getPosition(to, 0), color}, far = {getPosition(to, lens.range), color};
        if (isDot) {
            rays.lines.insert(rays.lines.end(), {near, far});
            continue;
        }
        const LaserRays::Vertex oldNear = {getPosition(from, 0), color},
                                oldFar = {getPosition(from, lens.range), color};
        rays.triangles.insert(rays.triangles.end(), {oldNear, oldFar, near, near, oldFar, far});
    }
    return rays;
}

} // namespace UI::Gx
