#pragma once

#include "Core/Types/Composite.h"

#include <bitset>
#include <span>
#include <variant>
#include <vector>

namespace UI::Gx {

/// Cuts what a view shows into tiles of the screen and these into slices of depth, and finds the lights that reach each
/// piece, so that a pixel asks only the few that may light it.
class LightClusterGrid final {
  public:
    static constexpr uint32_t Columns = 16, Rows = 8, Slices = 24;
    static constexpr uint32_t TileCount = Columns * Rows;
    static constexpr uint32_t MaximumLights = 128;

    struct Sphere {
        Core::Types::Composite::Vector3f center;
        float radius;
    };
    /// The pyramid that a beam lights.
    struct Beam {
        Core::Types::Composite::Plane planes[5];
        Core::Types::Composite::Vector3f corners[5];

        Beam(const Core::Types::Composite::Matrix4f& clipMatrix, const Core::Types::Composite::Vector3f& apex);
    };
    /// The first kind reaches nothing.
    using Light = std::variant<std::monostate, Sphere, Beam>;

    /// Works on the pool and waits for it. The projection is a perspective. A light may be found where it only comes
    /// near, never the other way round.
    LightClusterGrid(std::span<const Light> lights, const Core::Types::Composite::Matrix4f& view,
                     const Core::Types::Composite::Matrix4f& projection);

    struct Range {
        uint32_t first, count;
    };
    /// The shaders' form: for every slice, row (from the bottom) and column a range of the list; then the same for
    /// whole tiles.
    void Flatten(std::vector<Range>& ranges, std::vector<uint32_t>& lights) const;

  private:
    using Lights = std::bitset<MaximumLights>;
    struct Tile {
        Lights lights;
        Lights slices[Slices];
    };

    static Tile AssignTile(uint32_t column, uint32_t row, std::span<const Light> lights,
                           const Core::Types::Composite::Matrix4f& view,
                           const Core::Types::Composite::Matrix4f& projection);

    Tile tiles_[TileCount];
};

} // namespace UI::Gx
