// What the glowing balls of a group add to the surfaces.
#include "Common/Response.glsl"
#include "Common/Spheres.glsl"

layout(location = 0) out vec4 target;

void main() {
    Surface surface = ReadSurface();
    uvec2 cluster = GetCluster(gl_FragCoord.xy / viewportSize,
                               texelFetch(depthBuffer_pointSampler, ivec2(gl_FragCoord.xy), 0).r);
    if (cluster.y == 0) discard;

    Material material = GetMaterial(surface);
    vec3 normal = normalize(surface.normal), toCamera = normalize(cameraPosition.xyz - surface.position);
    vec3 sum = vec3(0);
    for (uint i = 0; i < cluster.y; ++i) {
        uint sphere = clusterLights[cluster.x + i];
        vec3 toLight = spheres[sphere].Position.xyz - surface.position;
        float distance = length(toLight);
        vec3 light = GetSphereLight(sphere, distance) * GetSphereVisibility(sphere, surface.position);
        sum += GetResponse(material, normal, toCamera, toLight / distance) * Fluoresce(material, light);
    }
    target = vec4(sum, 1);
}
