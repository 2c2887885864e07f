// What the beams of a group add to the surfaces.
#include "Common/BeamLight.glsl"
#include "Common/Response.glsl"

layout(location = 0) out vec4 target;

void main() {
    Surface surface = ReadSurface();
#ifdef LASER
    pixelSteps = vec3[](dFdx(surface.position), dFdy(surface.position));
#endif
    vec2 place = gl_FragCoord.xy / viewportSize;
    uvec2 cluster = GetCluster(place, texelFetch(depthBuffer_pointSampler, ivec2(gl_FragCoord.xy), 0).r);
    if (cluster.y == 0) discard;

    Material material = GetMaterial(surface);
    vec3 normal = normalize(surface.normal), toCamera = normalize(cameraPosition.xyz - surface.position);
    vec3 sum = vec3(0);
    for (uint next = 0; next < cluster.y;) {
        uint beam = 0;
        bool isFaced = false;
        for (; next < cluster.y && !isFaced; ++next) {
            beam = clusterLights[cluster.x + next];
            isFaced = dot(normal, beams[beam].Position.xyz - surface.position) > 0 && IsInCone(beam, surface.position);
        }
        if (isFaced) {
            vec3 toLight, light = GetLampLight(beam, surface.position, toLight);
            sum += GetResponse(material, normal, toCamera, toLight) * Fluoresce(material, light);
        }
        if (next == cluster.y) break;
    }
    target = vec4(sum, 1);
}
