// What the beams of a group add to the surfaces.
#include "Common/BeamLight.glsl"
#include "Common/Response.glsl"

layout(location = 0) out vec4 target;

void main() {
    Surface surface;
    if (!ReadSurface(surface)) discard;
    vec2 place = gl_FragCoord.xy / viewportSize;
    uvec2 cluster = GetCluster(place, texelFetch(depthBuffer_pointSampler, ivec2(gl_FragCoord.xy), 0).r);
    if (cluster.y == 0) discard;

    Material material = GetMaterial(surface);
    vec3 normal = normalize(surface.normal), toCamera = normalize(cameraPosition.xyz - surface.position);
    vec3 sum = vec3(0);
    for (uint i = 0; i < cluster.y; ++i) {
        uint beam = clusterLights[cluster.x + i];
        vec3 toLight = normalize(beams[beam].Position.xyz - surface.position);
        if (dot(normal, toLight) <= 0) continue;
        vec3 light = GetLampLight(beam, surface.position, toLight);
        if (light == vec3(0)) continue;
        sum += GetResponse(material, normal, toCamera, toLight) * Fluoresce(material, light);
    }
    target = vec4(sum, 1);
}
