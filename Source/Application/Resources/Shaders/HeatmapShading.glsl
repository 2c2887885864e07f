// The light that the lamps of a group throw on a focus plane, in lux.
#include "Common/Material.glsl"
#include "Common/BodyVaryings.glsl"
#include "Common/Luminance.glsl"
#ifdef SPHERES
#include "Common/Spheres.glsl"
#else
#include "Common/BeamLight.glsl"
#endif

layout(location = 0) out vec4 target;

void main() {
    uvec2 cluster = GetCluster(gl_FragCoord.xy / viewportSize, gl_FragCoord.z);
    float sum = 0;
    for (uint i = 0; i < cluster.y; ++i) {
        uint lamp = clusterLights[cluster.x + i];
        vec3 toLight, light = GetLampLight(lamp, worldPosition, toLight);
#ifndef SPHERES
        // Pictures soften the light near lamps. Here it falls with the square of the distance from the apex,
        // which for one of several lenses lies nearer than for the whole lamp.
        vec3 fromApex = worldPosition - beams[lamp].Position.xyz;
        float range = length(fromApex), lens = GetLensDistance(lamp, fromApex, range);
        vec2 size = beams[lamp].UseMaskMap != 0 ? vec2(1) : apertures[beams[lamp].ApertureDataStart].zw;
        vec2 ranges = lens + (range - lens) * size;
        light *= (lens + 1) * (lens + 1) / max(ranges.x * ranges.y, 0.000001);
#endif
        // From either side.
        sum += GetLuminance(light) * abs(dot(normalize(worldNormal), toLight));
    }
    target = vec4(sum, sum, sum, 1);
}
