#include "UI/Gx/Lights/VideoPlacement.h"

#include <optional>

namespace UI::Gx {

using Core::Types::Composite::Vector2f;

namespace {

float Distance(Vector2f a, Vector2f b) {
    return std::hypot(a.x - b.x, a.y - b.y);
}

/// Where the lines a-b and c-d cross.
std::optional<Vector2f> Intersect(Vector2f a, Vector2f b, Vector2f c, Vector2f d) {
    Vector2f u = b - a, v = d - c, w = c - a;
    float area = u.x * v.y - u.y * v.x;
    if (area == 0) return std::nullopt;
    return a + u * ((w.x * v.y - w.y * v.x) / area);
}

VideoCorners AddWeights(Vector2f lowerLeft, Vector2f upperLeft, Vector2f lowerRight, Vector2f upperRight) {
    const Vector2f positions[] = {lowerLeft, upperLeft, lowerRight, upperRight};
    constexpr Vector2f Places[] = {{0, 1}, {0, 0}, {1, 1}, {1, 0}};
    std::optional<Vector2f> center = Intersect(lowerLeft, upperRight, upperLeft, lowerRight);
    VideoCorners result;
    for (int i = 0; i < 4; ++i) {
        float weight = 1;
        if (center) {
            float opposite = std::max(Distance(*center, positions[3 - i]), 0.0001f);
            weight = (Distance(*center, positions[i]) + Distance(*center, positions[3 - i])) / opposite;
        }
        result.corners[i] = {positions[i], {Places[i].x * weight, Places[i].y * weight, weight}};
    }
    return result;
}

/// Scales both ends of a line about the point where it meets the other direction's axis.
void ScaleAbout(float pivot, float scale, float& first, float& second) {
    first = pivot + (first - pivot) * scale;
    second = pivot + (second - pivot) * scale;
}

} // namespace

VideoCorners PlaceSurfaceVideo(const Vector2f& corner, const Vector2f& size) {
    float right = 1 - 2 * corner.x, left = right - 2 * size.x;
    float top = 2 * corner.y - 1, bottom = top + 2 * size.y;
    return AddWeights({right, -bottom}, {right, -top}, {left, -bottom}, {left, -top});
}

VideoCorners PlaceProjectedVideo(const Vector2f& scale, const Vector2f& keystone, float aspect) {
    // The picture fits into the square aperture.
    const float marginX = aspect < 1 ? 1 - aspect : 0, marginY = aspect < 1 ? 0 : 1 - 1 / aspect;
    const float upper = keystone.y < 0 ? keystone.y + 1 : 1, lower = keystone.y > 0 ? 1 - keystone.y : 1;
    const float left = keystone.x < 0 ? keystone.x + 1 : 1, right = keystone.x > 0 ? 1 - keystone.x : 1;

    // Horizontal places of the upper and the lower edge's ends; the left edge of the picture is the first of each.
    float upperWidth = (1 - (upper - 1) * (marginY - 1)) * (1 - marginX);
    float lowerWidth = (1 - (1 - lower) * (1 - marginY)) * (1 - marginX);
    float h = -upperWidth, g = upperWidth, f = -lowerWidth, e = lowerWidth;
    // Vertical ones, downwards: a and b above, c and d below.
    float a = (1 - h * (right - 1)) * (marginY - 1), b = (1 - g * (1 - left)) * (marginY - 1);
    float c = (1 - f * (right - 1)) * (1 - marginY), d = (1 - e * (1 - left)) * (1 - marginY);

    if (g > h) {
        ScaleAbout(a - h * (b - a) / (g - h), scale.x, a, b);
        g *= scale.x, h *= scale.x;
    }
    if (e > f) {
        ScaleAbout(c - f * (d - c) / (e - f), scale.x, c, d);
        f *= scale.x, e *= scale.x;
    }
    if (c > a) {
        ScaleAbout(h - a * (f - h) / (c - a), scale.y, h, f);
        a *= scale.y, c *= scale.y;
    }
    if (d > b) {
        ScaleAbout(g - b * (e - g) / (d - b), scale.y, g, e);
        b *= scale.y, d *= scale.y;
    }
    return AddWeights({f, -c}, {h, -a}, {e, -d}, {g, -b});
}

} // namespace UI::Gx
