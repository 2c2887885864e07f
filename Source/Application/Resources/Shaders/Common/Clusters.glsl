// Which lights of a group reach a part of the view: runs of a list, for each tile of the screen and slice of depth, and
// after them for whole tiles. The light buffer fills both.
#include "Common/Stage.glsl"

layout(std430, binding = 19) readonly buffer ClusterTileData { uvec2 clusterTiles[]; };  // first, count
layout(std430, binding = 20) readonly buffer ClusterLightIndexList { uint clusterLights[]; };

const uvec3 ClusterCount = uvec3(16, 8, 24);

uint GetTile(vec2 place) {  // 0 to 1 from the upper left
    uvec2 tile = min(uvec2(vec2(place.x, 1 - place.y) * ClusterCount.xy), ClusterCount.xy - 1);
    return tile.y * ClusterCount.x + tile.x;
}

/// The lights that may reach a surface.
uvec2 GetCluster(vec2 place, float depth) {
    float viewDepth = 200 / (2000 - 1999.9 * depth);
    uint slice = min(uint(max(log2(10 * viewDepth) * 1.67977, 0)), ClusterCount.z - 1);
    return clusterTiles[slice * ClusterCount.x * ClusterCount.y + GetTile(place)];
}

/// The lights that may be seen at all.
uvec2 GetWholeTile(vec2 place) {
    return clusterTiles[ClusterCount.z * ClusterCount.x * ClusterCount.y + GetTile(place)];
}
