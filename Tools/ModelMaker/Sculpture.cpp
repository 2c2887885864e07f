/*
 * Describes solids by distance functions and turns them into triangles. The shape functions return
 * closures that hold their parameters by value, and the combining methods hold copies of their
 * operands' functions, so a result doesn't depend on the life of its parts, but asking for a
 * distance runs the whole chain. All of it relies on one convention: negative is inside. Mesh
 * samples that function on a grid, puts a vertex into each cell the surface crosses, joins
 * neighbouring cells to faces, and lets meshoptimizer reduce the result.
 */
#include "Sculpture.h"

#include <algorithm>
#include <cmath>
#include <meshoptimizer.h>

using Vector3f = Sculpture::Vector3f;

namespace {

Vector3f Divide(const Vector3f& a, const Vector3f& b) {
    return {a.x / b.x, a.y / b.y, a.z / b.z};
}

/// The smaller one, with a rounded transition.
float Blend(float a, float b, float width) {
    // A sharp joint, which also keeps the division below away from a width of 0.
    if (width <= 0) return std::min(a, b);
    // Falls from 1 where both are equal to 0 where they differ by the width or more; there the
    // plain minimum remains. With a = b = 0 and a width of 0.02 the result is -0.005, so the joint
    // is filled by a quarter of the width.
    float overlap = std::max(width - std::abs(a - b), 0.0f) / width;
    return std::min(a, b) - overlap * overlap * width / 4;
}

} // namespace

Sculpture Sculpture::Ellipsoid(const Vector3f& centre, const Vector3f& radii) {
    return Sculpture([=](const Vector3f& point) {
        // Measured in radii, the surface has length 1. Dividing by the slope turns the excess back
        // into metres, as an estimate for unequal radii and exactly for a sphere: with radius 0.1
        // and a point 0.2 away, length is 2, slope 20, and 2 * 1 / 20 = 0.1.
        const Vector3f scaled = Divide(point - centre, radii);
        const float length = scaled.GetLength(), slope = Divide(scaled, radii).GetLength();
        // The slope is 0 at the centre, where the nearest surface is the smallest radius away.
        return slope > 0 ? length * (length - 1) / slope : -std::min({radii.x, radii.y, radii.z});
    });
}

Sculpture Sculpture::Limb(const Vector3f& start, const Vector3f& end, float startRadius, float endRadius) {
    const Vector3f axis = end - start;
    return Sculpture([=](const Vector3f& point) {
        // The nearest place on the axis, from 0 at the start to 1 at the end. Clamping makes the
        // ends round. Start and end must differ, as the length of the axis is a divisor.
        const float along = std::clamp(Dot(point - start, axis) / Dot(axis, axis), 0.0f, 1.0f);
        return (point - start - axis * along).GetLength() - std::lerp(startRadius, endRadius, along);
    });
}

Sculpture Sculpture::Box(const Vector3f& centre, const Vector3f& halfSize, float rounding) {
    return Sculpture([=](const Vector3f& point) {
        const Vector3f from = point - centre;
        // Measures from a core that is smaller by the rounding, which is subtracted again at the
        // end, so the outer size stays halfSize. The rounding must not exceed the smallest half
        // size.
        const Vector3f outside{std::abs(from.x) - halfSize.x + rounding, std::abs(from.y) - halfSize.y + rounding,
                               std::abs(from.z) - halfSize.z + rounding};
        const Vector3f beyond{std::max(outside.x, 0.0f), std::max(outside.y, 0.0f), std::max(outside.z, 0.0f)};
        // Outside the core the first term counts, inside it the second, which is negative; one of
        // them is 0.
        return beyond.GetLength() + std::min(std::max({outside.x, outside.y, outside.z}), 0.0f) - rounding;
    });
}

Sculpture Sculpture::HalfSpace(const Vector3f& point, const Vector3f& normal) {
    // Normalized so that the result is in metres for a normal of whatever length.
    const Vector3f direction = normal.Normalized();
    return Sculpture([=](const Vector3f& at) { return Dot(at - point, direction); });
}

Sculpture Sculpture::With(const Sculpture& other, float smooth) const {
    return Sculpture([a = distance_, b = other.distance_, smooth](const Vector3f& point) {
        return Blend(a(point), b(point), smooth);
    });
}

Sculpture Sculpture::Without(const Sculpture& other, float smooth) const {
    return Sculpture([a = distance_, b = other.distance_, smooth](const Vector3f& point) {
        // Joins the outside of this solid with the other one and takes the outside of that.
        // Without smoothing it is max(a, -b).
        return -Blend(-a(point), b(point), smooth);
    });
}

Sculpture Sculpture::Within(const Sculpture& other, float smooth) const {
    return Sculpture([a = distance_, b = other.distance_, smooth](const Vector3f& point) {
        // The same turn with both solids inverted, so max(a, b) for a sharp joint. Smoothing takes
        // material off the edge here, where With adds some.
        return -Blend(-a(point), -b(point), smooth);
    });
}

Sculpture Sculpture::Mirrored() const {
    return Sculpture([a = distance_](const Vector3f& point) {
        // The joint in the middle is sharp, and the function runs twice for each point. Parts that
        // already lie symmetrically are better joined after mirroring.
        return std::min(a(point), a({-point.x, point.y, point.z}));
    });
}

Sculpture Sculpture::Extruded(float y) const {
    return Sculpture([a = distance_, y](const Vector3f& point) { return a({point.x, y, point.z}); });
}

Sculpture Sculpture::Grown(float distance) const {
    return Sculpture([a = distance_, distance](const Vector3f& point) { return a(point) - distance; });
}

Vector3f Sculpture::GetNormal(const Vector3f& point) const {
    // Half a millimetre to both sides. The differences aren't divided by the distance, because
    // only the direction survives normalizing.
    constexpr float step = 0.0005f;
    auto getSlope = [&](const Vector3f& axis) {
        return distance_(point + axis * step) - distance_(point - axis * step);
    };
    return Vector3f{getSlope({1, 0, 0}), getSlope({0, 1, 0}), getSlope({0, 0, 1})}.Normalized();
}

std::vector<Sculpture::Triangle> Sculpture::Mesh(const Vector3f& low, const Vector3f& high, float cell,
                                                 size_t triangles) const {
    const Vector3f size = (high - low) / cell;
    // Rounding down and adding 2 puts the last sample at or beyond the high side: 10.5 cells give
    // 12 samples, the last one at 11 cells.
    const int count[] = {int(size.x) + 2, int(size.y) + 2, int(size.z) + 2};
    auto getIndex = [&](int x, int y, int z) { return size_t((z * count[1] + y) * count[0] + x); };
    auto getPoint = [&](int x, int y, int z) { return low + Vector3f{float(x), float(y), float(z)} * cell; };
    // The index just behind the last layer is the number of all samples.
    std::vector<float> samples(getIndex(0, 0, count[2]));
    for (int z = 0; z < count[2]; ++z) {
        for (int y = 0; y < count[1]; ++y) {
            for (int x = 0; x < count[0]; ++x) samples[getIndex(x, y, z)] = distance_(getPoint(x, y, z));
        }
    }

    // One vertex in each cell through which the surface goes: the middle of where it crosses the cell's edges, moved
    // onto the surface.
    std::vector<unsigned> vertexOf(samples.size(), ~0u), indices;
    std::vector<Vector3f> vertices;
    for (int z = 0; z + 1 < count[2]; ++z) {
        for (int y = 0; y + 1 < count[1]; ++y) {
            for (int x = 0; x + 1 < count[0]; ++x) {
                Vector3f sum;
                int crossings = 0;
                for (int corner = 0; corner < 8; ++corner) {
                    for (int axis = 0; axis < 3; ++axis) {
                        // The bits of a corner are its x, y and z. Going only from a clear bit to
                        // a set one visits each of the 12 edges once instead of twice.
                        if (corner >> axis & 1) continue;
                        const int other = corner | 1 << axis;
                        const int a[] = {x + (corner & 1), y + (corner >> 1 & 1), z + (corner >> 2)};
                        const int b[] = {x + (other & 1), y + (other >> 1 & 1), z + (other >> 2)};
                        const float from = samples[getIndex(a[0], a[1], a[2])],
                                    to = samples[getIndex(b[0], b[1], b[2])];
                        // A sample of exactly 0 counts as outside. The faces below test the same
                        // way, which they must to find a vertex in their cells.
                        if ((from < 0) == (to < 0)) continue;
                        const Vector3f start = getPoint(a[0], a[1], a[2]), end = getPoint(b[0], b[1], b[2]);
                        // Where a straight line between both samples reaches 0: from -0.001 to
                        // 0.003 that is a quarter of the way. The signs differ, so the divisor
                        // can't be 0.
                        sum += start + (end - start) * (from / (from - to));
                        ++crossings;
                    }
                }
                if (crossings == 0) continue;
                Vector3f vertex = sum / float(crossings);
                // Steps along the normal by the distance, twice because it is an estimate. The
                // clamp keeps a bad estimate from throwing the vertex further than one cell per
                // step.
                for (int i = 0; i < 2; ++i) vertex -= GetNormal(vertex) * std::clamp(distance_(vertex), -cell, cell);
                vertexOf[getIndex(x, y, z)] = unsigned(vertices.size());
                vertices.push_back(vertex);
            }
        }
    }
    // Around each edge of the grid that the surface crosses, four cells make a face.
    for (int z = 1; z + 1 < count[2]; ++z) {
        // Starts at 1 because the cells one step back are needed too. Edges on the outer border
        // thus get no face, which is why the box must leave room around the solid.
        for (int y = 1; y + 1 < count[1]; ++y) {
            for (int x = 1; x + 1 < count[0]; ++x) {
                const bool isInside = samples[getIndex(x, y, z)] < 0;
                for (int axis = 0; axis < 3; ++axis) {
                    const int step[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
                    const int* along = step[axis];
                    const int* u = step[(axis + 1) % 3];
                    const int* v = step[(axis + 2) % 3];
                    // Past this test the edge is crossed. It belongs to all four cells asked for
                    // below, so each of them has a vertex.
                    if (isInside == (samples[getIndex(x + along[0], y + along[1], z + along[2])] < 0)) continue;
                    auto getCell = [&](int du, int dv) {
                        return vertexOf[getIndex(x - du * u[0] - dv * v[0], y - du * u[1] - dv * v[1],
                                                 z - du * u[2] - dv * v[2])];
                    };
                    // Goes around the edge so that the face looks along the axis, which is
                    // outwards if the solid is at the start of the edge. Otherwise the swap
                    // reverses the turn, and all faces look outwards.
                    unsigned face[] = {getCell(0, 0), getCell(1, 0), getCell(1, 1), getCell(0, 1)};
                    if (!isInside) std::swap(face[1], face[3]);
                    for (int corner : {0, 1, 2, 2, 3, 0}) indices.push_back(face[corner]);
                }
            }
        }
    }

    std::vector<unsigned> simplified(indices.size());
    // The target must have room for all indices, then shrinks to the count returned. The target
    // count is in indices, hence triangles * 3. The last number limits the error relative to the
    // size of the mesh, so more triangles than wanted can remain.
    simplified.resize(meshopt_simplify(simplified.data(), indices.data(), indices.size(), &vertices[0].x,
                                       vertices.size(), sizeof(Vector3f), triangles * 3, 0.05f));
    std::vector<Triangle> result;
    for (size_t i = 0; i + 2 < simplified.size(); i += 3) {
        result.push_back({{vertices[simplified[i]], vertices[simplified[i + 1]], vertices[simplified[i + 2]]}});
    }
    return result;
}
