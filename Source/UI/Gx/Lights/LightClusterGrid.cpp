/*
 * Sorts lights into the pieces of a view by testing simple volumes, spheres and pyramids, against
 * the frustum of each piece. The constructor spreads the rows of tiles over worker threads, where
 * AssignTile finds the lights that reach a whole tile and then tests just those against its
 * slices. The results are bitsets in which a light's bit number is its index in the given list, so
 * that list must not be longer than MaximumLights. Flatten turns the bitsets into ranges and one
 * list of indices.
 */
#include "UI/Gx/Lights/LightClusterGrid.h"

#include "Core/Concurrency/WorkerThread.h"

namespace UI::Gx {

using Core::Concurrency::WorkerThread;
using Core::Types::Composite::Frustum;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Plane;
using Core::Types::Composite::Vector3f;

namespace {

// Neighbours overlap a little, so that rounding never loses a light between them.
constexpr float Overlap = 1.01f;

/// Where a slice begins; the next one's beginning is its end.
float GetDepth(uint32_t slice) {
    // Each slice is about 1.51 times as deep as the one before: slice 0 begins at 0.1, slice 12 at
    // about 14.1, and the last one ends at 2000.
    return 0.1f * std::pow(20000.f, float(slice) / LightClusterGrid::Slices);
}

/// Maps the tile onto the whole clip space.
Matrix4f GetTileMatrix(uint32_t column, uint32_t row) {
    // Dividing by Overlap makes the piece slightly larger than its tile: the edges of column 0, at
    // -1 and -0.875, land on -0.99 and 0.99. The elements not set below rely on a new matrix being
    // the identity.
    constexpr float X = LightClusterGrid::Columns / Overlap, Y = LightClusterGrid::Rows / Overlap;
    Matrix4f matrix;
    matrix[0] = X;
    matrix[5] = Y;
    matrix[12] = (1 - (2 * float(column) + 1) / LightClusterGrid::Columns) * X;
    matrix[13] = (1 - (2 * float(row) + 1) / LightClusterGrid::Rows) * Y;
    return matrix;
}

/// A piece of the view, in world units.
struct Cluster {
    Frustum frustum;
    Vector3f corners[8];

    explicit Cluster(const Matrix4f& matrix)
        : frustum(Frustum::FromMatrix(matrix)) {
        Matrix4f inverse = matrix;
        inverse.Invert();
        for (int i = 0; i < 8; ++i) {
            // Bits 0, 1 and 2 of i choose x, y and z. Clip depth runs from 0 to 1, unlike the
            // other two.
            corners[i] = inverse.TransformProjective({i & 1 ? 1.f : -1.f, i & 2 ? 1.f : -1.f, i & 4 ? 1.f : 0.f});
        }
    }
};

bool IsAnyInside(const Plane& plane, std::span<const Vector3f> points) {
    return std::ranges::any_of(points, [&](const Vector3f& point) { return plane.GetDistance(point) > 0; });
}

bool Reaches(const std::monostate&, const Cluster&) {
    return false;
}

bool Reaches(const LightClusterGrid::Sphere& sphere, const Cluster& cluster) {
    return cluster.frustum.Test(sphere.center, sphere.radius) != Frustum::Outside;
}

// Two convex bodies are apart if all corners of one lie outside a plane of the other, which is
// tried both ways. Planes along an edge of each are not tried, so some near misses count as
// reached.
bool Reaches(const LightClusterGrid::Beam& beam, const Cluster& cluster) {
    return std::ranges::all_of(beam.planes, [&](const Plane& plane) { return IsAnyInside(plane, cluster.corners); }) &&
           std::ranges::all_of(cluster.frustum.planes,
                               [&](const Plane& plane) { return IsAnyInside(plane, beam.corners); });
}

} // namespace

LightClusterGrid::Beam::Beam(const Matrix4f& clipMatrix, const Vector3f& apex) {
    // The near plane cuts off only the tip.
    Frustum frustum = Frustum::FromMatrix(clipMatrix);
    std::copy_n(frustum.planes, 5, planes);
    Matrix4f inverse = clipMatrix;
    inverse.Invert();
    corners[0] = apex;
    for (int i = 0; i < 4; ++i) {
        corners[i + 1] = inverse.TransformProjective({i & 1 ? 1.f : -1.f, i & 2 ? 1.f : -1.f, 1});
    }
}

LightClusterGrid::LightClusterGrid(std::span<const Light> lights, const Matrix4f& view, const Matrix4f& projection) {
    int32_t jobs = 0;
    for (uint32_t row = 0; row < Rows; ++row) {
        // The jobs write to separate rows of tiles_ and so need no lock. They refer to the
        // constructor's arguments, which is why it must wait for them, but row changes in the loop
        // and is copied.
        WorkerThread::Submit(&jobs, [&, row] {
            for (uint32_t column = 0; column < Columns; ++column) {
                tiles_[row * Columns + column] = AssignTile(column, row, lights, view, projection);
            }
        });
    }
    WorkerThread::WaitForGroup(&jobs);
}

LightClusterGrid::Tile LightClusterGrid::AssignTile(uint32_t column, uint32_t row, std::span<const Light> lights,
                                                    const Matrix4f& view, const Matrix4f& projection) {
    auto find = [&](const Matrix4f& matrix, const Lights& candidates) {
        Cluster cluster(matrix);
        Lights found;
        for (size_t i = 0; i < lights.size(); ++i) {
            found[i] =
                candidates[i] && std::visit([&](const auto& light) { return Reaches(light, cluster); }, lights[i]);
        }
        return found;
    };
    Tile tile;
    Matrix4f tileMatrix = GetTileMatrix(column, row);
    tile.lights = find(view * projection * tileMatrix, Lights().set());
    // The slices start as empty sets, so a tile that no light reaches is done.
    if (tile.lights.none()) return tile;
    for (uint32_t slice = 0; slice < Slices; ++slice) {
        float near = GetDepth(slice) / Overlap, far = GetDepth(slice + 1) * Overlap;
        Matrix4f sliceProjection = projection;
        // These two elements set the depth range of a view that looks along -z, taking near to 0
        // and far to 1. With the overlap, slice 12 spans about 14.0 to 21.6 rather than 14.1 to
        // 21.4.
        sliceProjection[10] = far / (near - far);
        sliceProjection[14] = near * far / (near - far);
        tile.slices[slice] = find(view * sliceProjection * tileMatrix, tile.lights);
    }
    return tile;
}

// A piece without lights still gets a range, with a count of 0, so a range's index follows from
// its piece. Slice 2, row 1, column 3 is at (2 * 8 + 1) * 16 + 3 = 275, and the whole tiles begin
// at 24 * 128 = 3072.
void LightClusterGrid::Flatten(std::vector<Range>& ranges, std::vector<uint32_t>& lights) const {
    ranges.clear();
    lights.clear();
    auto add = [&](const Lights& set) {
        ranges.push_back({uint32_t(lights.size()), uint32_t(set.count())});
        for (uint32_t light = 0; light < MaximumLights; ++light) {
            if (set[light]) lights.push_back(light);
        }
    };
    for (uint32_t slice = 0; slice < Slices; ++slice) {
        for (const Tile& tile : tiles_) add(tile.slices[slice]);
    }
    for (const Tile& tile : tiles_) add(tile.lights);
}

} // namespace UI::Gx
