/*
 * Builds a shell with an outer and an inner skin by walking a grid of azimuths and heights.
 * GetDirection turns the two angles of a corner into a unit vector, GetSurfacePoint scales that to
 * either skin, and Build adds a smooth quad to both for each cell. Where the shell is open, seams
 * join the skins along its rims.
 */
#include "Model/Wizards/SphereHull.h"

namespace Model::Wizards {

using Core::Types::Degree;
using Core::Types::Composite::Vector3f;

namespace {

// Both angles are in degrees. Height counts from the top: 0 is +y, 90 the equator and 180 -y. On
// the equator azimuth 0 is +z and 90 is -x.
Vector3f GetDirection(float azimuth, float height) {
    const float a = azimuth * Degree, b = height * Degree;
    return {-std::sin(a) * std::sin(b), std::cos(b), std::cos(a) * std::sin(b)};
}

} // namespace

// The inner point moves towards the origin, not along the surface's normal, and stops there if the
// wall is thicker than the radius. A radius of 1 and the default Thickness give 0.995.
Vector3f SphereHull::GetSurfacePoint(const Vector3f& direction, bool inner) const {
    const Vector3f point{direction.x * Width / 2, direction.y * Height / 2, direction.z * Depth / 2};
    const float radius = point.GetLength();
    if (!inner || radius == 0) return point;
    return point * std::max((radius - Thickness / 2) / radius, 0.0f);
}

void SphereHull::Build(BodyModelBuilder& builder, const WizardPart&) const {
    const auto columns = std::clamp(RotationSections.Get(), 0, int32_t(BodyModelBuilder::MaximumSections));
    // Rows are limited so that columns times rows stays within MaximumCells. The inner max keeps 0
    // columns from dividing by zero.
    const auto most =
        std::min(BodyModelBuilder::MaximumSections, BodyModelBuilder::MaximumCells / std::max(columns, 1));
    const auto rows = std::clamp(HeightRotationSections.Get(), 0, int32_t(most));
    // An offset of 120 cuts 90 degrees down to the 60 that are left above the bottom, but the
    // extent never falls below 1.
    const float top = HeightRotationOffset, extent = std::max(1.0f, std::min(HeightRotation.Get(), 180 - top));
    // A negative rotation starts at its far end, so that -90 covers -90 to 0. Columns then run the
    // same way for both signs, and faces keep their side.
    const float first = std::min(Rotation.Get(), 0.0f), turn = std::abs(Rotation);
    const bool isRing = turn == 360;

    struct Corner {
        Vector3f direction, outer, inner;
    };
    auto getCorner = [&](int32_t column, int32_t row) {
        // A ring ends exactly where it began, and a shell that reaches the bottom has a single point there.
        const float part = isRing && column == columns ? 0 : float(column) / float(columns);
        // Row 0 is treated apart because rows may be 0, and 0 / 0 would not give a number.
        const float height = row == 0 ? top : top + extent * float(row) / float(rows);
        Vector3f direction = GetDirection(first + turn * part, height);
        if (height == 180) direction = {0, -1, 0};
        return Corner{direction, GetSurfacePoint(direction, false), GetSurfacePoint(direction, true)};
    };
    auto addSeam = [&](const Corner& a, const Corner& b, Vector2f atA, Vector2f atB) {
        builder.AddQuad({a.outer, a.inner, b.inner, b.outer}, {atA, atA, atB, atB});
    };

    // Texture runs to -x along the equator and down from the top. All columns have the rows of the first meridian, so
    // that it has no seams, and each step is as long as the one before it: stored projects were mapped so.
    auto getEquatorStep = [&](int32_t column) {
        auto getPoint = [&](int32_t at) {
            return GetSurfacePoint(GetDirection(first + turn * float(at) / float(columns), 90), false);
        };
        return (getPoint(column + 1) - getPoint(column)).GetLength();
    };
    auto getMeridianStep = [&](int32_t row) {
        auto getPoint = [&](int32_t at) {
            return GetSurfacePoint(GetDirection(0, top + extent * float(at) / float(rows)), false);
        };
        return (getPoint(row + 1) - getPoint(row)).GetLength();
    };
    float u = 0;
    for (int32_t column = 0; column < columns; ++column) {
        // Columns 0 and 1 both take the first step, and each later one that of its predecessor.
        // Rows below do the same with row - 2, as they count from 1.
        const float nextU = u - getEquatorStep(std::max(column - 1, 0));
        float v = 0;
        Corner left = getCorner(column, 0), right = getCorner(column + 1, 0);
        // At the very top the corners of row 0 meet in one point, so there is no rim to close.
        if (top > 0) addSeam(right, left, {nextU, v}, {u, v});
        for (int32_t row = 1; row <= rows; ++row) {
            const Corner lowLeft = getCorner(column, row), lowRight = getCorner(column + 1, row);
            const float nextV = v - getMeridianStep(std::max(row - 2, 0));
            const Vector2f coordinates[] = {{nextU, v}, {nextU, nextV}, {u, nextV}, {u, v}};
            builder.AddSmoothQuad({left.outer, lowLeft.outer, lowRight.outer, right.outer},
                                  {left.direction, lowLeft.direction, lowRight.direction, right.direction},
                                  {coordinates[3], coordinates[2], coordinates[1], coordinates[0]});
            builder.AddSmoothQuad({right.inner, lowRight.inner, lowLeft.inner, left.inner},
                                  {-right.direction, -lowRight.direction, -lowLeft.direction, -left.direction},
                                  coordinates);
            if (!isRing && column == 0) addSeam(left, lowLeft, {u, v}, {u, nextV});
            if (!isRing && column + 1 == columns) addSeam(lowRight, right, {nextU, nextV}, {nextU, v});
            left = lowLeft;
            right = lowRight;
            v = nextV;
        }
        if (top + extent < 180) addSeam(left, right, {u, v}, {nextU, v});
        u = nextU;
    }
    builder.RefineEdges(0.1f, false);
}

} // namespace Model::Wizards
