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
        vec3 toLight, light = GetLampLight(clusterLights[cluster.x + i], worldPosition, toLight);
        // From either side.
        sum += GetLuminance(light) * abs(dot(normalize(worldNormal), toLight));
    }
    target = vec4(sum, sum, sum, 1);
}
